/*
 * Checks how private keys, phrases, watched addresses and wallet files enter a wallet, and what is
 * left once a wallet is removed. Each test builds its own `MasterWallet`; some start from
 * `before`, whose stubbed history decides which old-style addresses count as used. A few fixed
 * keys serve throughout, so that an address in an input can be matched with the key or path in a
 * result.
 */
import { expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { loadMnemonic } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { YOURS_IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { addressesForWif, wifOf } from '#chain/keys/wif.ts'
import { keyHashOf } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { coin, hold, PHRASE, phraseWallet } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'

/**
 * A key of 32 equal bytes is a valid private key for the small values used here, and each number
 * gives a different one.
 */
const keyOf = (n: number) => new Uint8Array(32).fill(n)
const [one, two] = [1, 2].map((n) => addressesForWif(keyOf(n))) as [
  ReturnType<typeof addressesForWif>,
  ReturnType<typeof addressesForWif>,
]
const [wif1 = '', wif2 = ''] = [1, 2].map((n) => wifOf(keyOf(n)))

/** An empty wallet on a chain where these addresses were used; with null, the chain does not answer. */
function before(used: string[] | null): MasterWallet {
  // The stub answers with one transaction for a used address and an empty list for the others.
  // When it throws, the wallet cannot tell whether an address was used, which is not the same as
  // unused.
  const wallet = new MasterWallet(null)
  wallet.woc.history = async (addresses) => {
    if (!used) throw new Error('no answer')
    return addresses.map((address) => ({
      address,
      history: used.includes(address) ? [{ tx_hash: 'a'.repeat(64) }] : [],
    }))
  }
  return wallet
}

test('keys and phrases are not added if the wallet is locked in the meantime, since no file would keep them', async () => {
  const wallet = before([])
  const paper = await wallet.addWif(wif1, 'Paper')
  const adding = [
    wallet.addWif(wif2, 'More paper'),
    wallet.appendWif(paper.id, wif2),
    wallet.addMnemonic(PHRASE, 'Old'),
  ]
  // All three calls are still waiting at this point, since none was awaited. `appendWif` calls
  // `ensureOpen` after its lookup and before it changes the list, so closing here must stop it.
  wallet.close()
  const told = { status: 'rejected', reason: { message: 'The wallet is locked.' } }
  expect(await Promise.allSettled(adding)).toMatchObject([told, told, told])
  // `toMatchObject` also compares the length of an array, so this shows that no second wallet was
  // added.
  expect(wallet.sources).toMatchObject([{ label: 'Paper', secret: wif1 }])
})

/**
 * The last twelve entries are cut off because they do not belong to the imported private keys. If
 * another number of entries came to follow those keys, this count would have to change too.
 */
const entriesOf = ({ keys }: WalletSource) => keys.slice(0, -12).map(({ address, path }) => [address, path])

test.each([
  ['was used is kept', [two.uncompressed], [two.uncompressed]],
  ['was never used is left out', [], []],
  ['nobody can tell about is kept', null, [one.uncompressed, two.uncompressed]],
])('an old-style address of a private key that %s', async (_what, used, watched) => {
  const wallet = before(used)
  // The text mixes separators and repeats the first key. The repeat must not take a place of its
  // own, so the paths end at place 1.
  const source = await wallet.addWif(`${wif1},\n${wif2} ${wif1}`, 'Paper')
  const all = [
    [one.compressed, 'wif:0'],
    [one.uncompressed, 'wif-u:0'],
    [two.compressed, 'wif:1'],
    [two.uncompressed, 'wif-u:1'],
  ]
  // Usual addresses are expected in every case, old ones only if listed in `watched`. With only
  // the old address of key two used, that leaves "wif:0", "wif:1" and "wif-u:1".
  expect(entriesOf(source)).toEqual(
    all.filter(([address = '', path]) => path?.startsWith('wif:') || watched.includes(address)),
  )
})

test('if private keys are added to a wallet twice at the same time, none is lost', async () => {
  const wallet = before([])
  const { id } = await wallet.addWif(wif1, 'Paper')
  const wif3 = wifOf(keyOf(3))
  // Both calls read the list while it holds only the first key. `appendWif` must read it again
  // after its lookup, or the call that ends last would overwrite the other's key.
  await Promise.all([wallet.appendWif(id, wif2), wallet.appendWif(id, wif3)])
  const [source] = wallet.sources
  // The order of the keys depends on which addresses were looked up first.
  expect(source?.secret.split('\n').sort()).toEqual([wif1, wif2, wif3].sort())
  // The text of the secret is not enough: the wallet must also find each private key by the hash
  // of its address.
  for (const n of [1, 2, 3]) {
    const { compressed } = addressesForWif(keyOf(n))
    expect(wallet.holderOf(toHex(keyHashOf(compressed)))?.key).toEqual(keyOf(n))
  }
})

// In the second case one bad word makes the whole text fail, although a valid address comes first.
test.each([
  ['', 'No addresses found'],
  [`${one.compressed} nonsense`, 'That is not a valid Bitcoin SV address.'],
  ['mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn', 'That is a testnet address.'],
])('watching %j is refused', (text, reason) => {
  expect(() => new MasterWallet(null).addWatch(text, 'W')).toThrow(reason)
})

test('only addresses that are new are watched', () => {
  const wallet = new MasterWallet(null)
  wallet.addWatch(one.compressed, 'First')
  // The only new address comes third in this text, yet its path is "watch:0": places are counted
  // after held and repeated addresses are dropped.
  const second = wallet.addWatch(`${one.compressed}, ${one.compressed}\n${two.compressed}`, 'Second')
  expect(second.keys.map(({ address, path }) => [address, path])).toEqual([[two.compressed, 'watch:0']])
  expect(() => wallet.addWatch(two.compressed, 'Third')).toThrow('This wallet already holds that address.')
})

test('a Yours export keeps keys that its phrase does not make, and its identity', async () => {
  const root = loadMnemonic(PHRASE)
  const wallet = before([])
  // The phrase does not make `payPk`, so it must end up in `extraWifs`. It does make `ordPk`,
  // which therefore appears only under its derivation path.
  const given = { mnemonic: PHRASE, payPk: wif1, ordPk: wifOf(root.at("m/44'/236'/1'/0/0").key) }
  const source = await wallet.addYours(JSON.stringify(given), 'Yours')
  expect(source).toMatchObject({ kind: 'mnemonic', extraWifs: [wif1], identityPath: YOURS_IDENTITY_PATH })
  expect(source.keys.slice(0, 2).map(({ path }) => path)).toEqual(['wif:0', "m/44'/236'/1'/0/0"])
  expect((await wallet.receiveAddress(source.id)).address).toBe(one.compressed)

  // Without a phrase, the two keys become an ordinary wallet of private keys, whose identity
  // address must differ from its payment address.
  const keysAlone = await wallet.addYours(JSON.stringify({ payPk: wif1, ordPk: wif2 }), 'Yours')
  expect(keysAlone).toMatchObject({ kind: 'wif', secret: `${wif1}\n${wif2}` })
  expect(wallet.identityAddressOf(keysAlone.id)).not.toBe(one.compressed)
})

test('an outside wallet file cannot plant an address of a stranger, nor hide a second pocket', async () => {
  const { wallet: theirs, id } = await phraseWallet()
  theirs.createPocket()
  const file = theirs.export()
  // The path and template look genuine, but the address belongs to key one and not to the phrase,
  // so deriving the path exposes it.
  const planted = { address: one.compressed, path: "m/44'/236'/0'/0/1", templateId: 'bip44-bsv', sourceId: id }
  const [first] = file.sources
  if (first) first.keys = [planted, ...first.keys]

  const wallet = new MasterWallet(null)
  wallet.createPocket()
  // The last two entries are no wallets: one is null, the other has no secret. `readSource` skips
  // them without failing the rest.
  const [main, pocket] = await wallet.addSourcesFrom([...file.sources, null, { kind: 'mnemonic' }])
  expect(wallet.lookupKey(one.compressed)).toBeUndefined()
  expect(main?.keys.map(({ address }) => address)).toEqual(first?.keys.slice(1).map(({ address }) => address))
  // The receiving wallet already has a pocket, so `fitted` turns the incoming one into an ordinary
  // imported wallet, and only one stays apart.
  expect(pocket).toMatchObject({ role: 'imported' })
  expect(wallet.apartSourceIds().size).toBe(1)

  await expect(wallet.addSourcesFrom(file.sources)).rejects.toThrow('Every wallet in that file is here already.')
  await expect(wallet.addSourcesFrom([])).rejects.toThrow('That file holds no wallet.')
  // The first entry is valid and the second is not. The error comes before `takeIn` runs, so
  // neither is added and the count stays at three: the wallet's own pocket and the two from the
  // file.
  const bad = [
    { kind: 'wif', secret: wif1 },
    { kind: 'wif', secret: 'K' },
  ]
  await expect(wallet.addSourcesFrom(bad)).rejects.toThrow('That is not a valid private key.')
  expect(wallet.sources).toHaveLength(3)
})

test('junk in a wallet file from outside does not prevent backups, and is cut to a harmless size', async () => {
  const { wallet } = await phraseWallet()
  const junk = {
    passphrase: {},
    identityPath: 5,
    identityWif: [],
    extraWifs: null,
    role: 'native',
    label: 'x'.repeat(1e6),
    twetch: { userId: 42, name: {}, icon: [] },
    origin: {},
    ballast: 'x'.repeat(1e6),
  }
  const keys = [{ address: one.compressed, path: 'watch:0', templateId: 'watch', sourceId: '' }]
  // The third entry needs an address that no earlier wallet holds, or `fitted` would drop it. Its
  // passphrase and extra key must be ignored, since a watching wallet has no keys.
  await wallet.addSourcesFrom([
    { ...junk, kind: 'watch', secret: '', keys },
    { ...junk, kind: 'wif', secret: wif2 },
    {
      kind: 'watch',
      secret: '',
      keys: [{ ...keys[0], address: two.uncompressed }],
      passphrase: 'x',
      extraWifs: [wif1],
    },
  ])
  expect(wallet.backupFile('all').wallets.map(({ type }) => type)).toEqual(['phrase', 'watch', 'keys', 'watch'])
  expect(wallet.sources.find(({ kind }) => kind === 'watch')).toMatchObject({ role: 'imported', label: 'x'.repeat(80) })
  // A file that a stranger sends "to help" leaves nothing behind that fills the device or breaks a screen.
  expect(JSON.stringify(wallet.sources).length).toBeLessThan(50_000)
  // The number fits its field and stays, while the object and the array given for texts are
  // dropped one by one.
  expect(wallet.sources.find(({ kind }) => kind === 'wif')).toHaveProperty('twetch', { userId: 42 })
})

test('the last own wallet cannot be removed, and a removed wallet leaves no addresses, keys or coins behind', async () => {
  const { wallet, id } = await phraseWallet()
  const pocket = wallet.createPocket()
  // A pocket does not count as an own wallet here, so the phrase wallet cannot go until another
  // native one exists.
  expect(() => wallet.removeSource(id)).toThrow('That is your only Quenrix identity.')
  wallet.removeSource(pocket.id)
  const { source: other } = await wallet.createNativeWallet('Other')
  // Each wallet gets one coin, so removing the first must leave just the second.
  const coins = [id, other.id].map((sourceId, n) => coin(n, { sourceId }))
  hold(wallet, { utxos: coins })
  wallet.removeSource(id)
  expect(wallet.utxos).toEqual(coins.slice(1))
  expect(wallet.settings).toMatchObject({ identitySourceId: other.id, appSpendingSourceIds: [] })
  expect(wallet.allAddresses()).toEqual(other.keys.map(({ address }) => address))
  expect(wallet.material.has(id)).toBe(false)
  // The identity must really move to the other wallet: the root key in use has to match its
  // address, not just the setting.
  expect(addressOf(publicKeyOf(wallet.identityRootKey()))).toBe(wallet.identityAddressOf(other.id))
})
