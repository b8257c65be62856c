// Wallets lost with their device, and rebuilt from what the user had kept.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { generateMnemonic, loadMnemonic } from '#chain/keys/bip39.ts'
import { childOfPublicKey } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { BRC29_PROTOCOL, IDENTITY_PATH, YOURS_IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { wifOf } from '#chain/keys/wif.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../../network/open.ts'
import { sharedBooks } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { inWallet, onLedger, openChain, walletWith } from '../../payments/on-chain.testing.ts'

const SENDER = new Uint8Array(32).fill(7)
const SOMEBODY = addressOf(publicKeyOf(SENDER))

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/** Somebody pays the wallet at a key that only the two of them can make. */
async function payDerived(wallet: MasterWallet, satoshis: number) {
  const identity = publicKeyOf(wallet.identityRootKey())
  const address = addressOf(childOfPublicKey(SENDER, BRC29_PROTOCOL, 'cHJl c3Vm', toHex(identity)))
  const { raw } = network.main.pay(address, satoshis)
  return wallet.internalizePayment({
    rawTx: toHex(raw),
    outputIndex: 0,
    senderIdentityKey: toHex(publicKeyOf(SENDER)).toUpperCase(),
    derivationPrefix: 'cHJl',
    derivationSuffix: 'c3Vm',
  })
}

/**
 * A wallet with money in four places: at its own address, at an app's key, at a payer's key, and far along an odd path.
 */
async function wealthyWallet() {
  const wallet = new MasterWallet(null)
  const { source, recoveryPhrase } = await wallet.createNativeWallet('Quenrix')
  const { root } = wallet.material.get(source.id) ?? {}
  const far = addressOf(root?.at("m/44'/0'/0'/1/70").publicKey ?? SENDER)
  expect(wallet.rememberDerivedKey([2, 'an app'], 'shop'.repeat(200), 'anyone')).toBe(true)
  const shop = source.keys.at(-1)?.address ?? ''
  for (const [n, address] of [(await wallet.receiveAddress()).address, far, shop].entries())
    network.main.pay(address, 10_000 + n)
  await payDerived(wallet, 20_000)
  network.main.mine()

  const found = await wallet.locateAddress(source.id, far)
  expect(found).toMatchObject({ path: "m/44'/0'/0'/1/70", templateId: 'bip44-btc' })
  expect(await wallet.adoptPath(source.id, found ?? { templateId: '', branch: 0, index: 0 })).toBe(91)
  expect(Object.values(inWallet(wallet)).sort()).toEqual([10_000, 10_001, 10_002, 20_000])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  return { wallet, source, recoveryPhrase }
}

test('the same money is found again from a phrase and its address book, and from a backup file', async () => {
  const { wallet, source, recoveryPhrase } = await wealthyWallet()
  const books = sharedBooks()
  wallet.setBookStore(books.store)
  await wallet.syncBooks()

  const typedIn = new MasterWallet(null)
  typedIn.setBookStore(books.store)
  await typedIn.restoreFirst(recoveryPhrase)
  await typedIn.syncBooks()

  const added = new MasterWallet(null)
  added.setBookStore(books.store)
  await added.addMnemonic(recoveryPhrase, 'Old phone')

  const restored = new MasterWallet(null)
  await restored.restoreBackup(JSON.stringify(wallet.backupFile('all')), { first: true })
  expect(restored.identitySource()?.id).toBe(restored.sources[0]?.id)

  for (const again of [typedIn, added, restored]) {
    await again.refresh()
    expect(inWallet(again)).toEqual(inWallet(wallet))
    again.setBookStore(null)
  }

  // Another search of the phrase's addresses drops nothing that holds money.
  await wallet.rescan(source.id)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(inWallet(added))
  wallet.setBookStore(null)
})

test('a phrase typed in before its backup is restored still gets the received payments of the backup', async () => {
  const { wallet, recoveryPhrase } = await wealthyWallet()
  const backup = JSON.stringify(wallet.backupFile('all'))
  const again = new MasterWallet(null)
  const { source } = await again.restoreFirst(recoveryPhrase)
  expect(await again.restoreBackup(backup)).toEqual([source])
  await again.refresh()
  expect(inWallet(again)).toEqual(inWallet(wallet))
  await expect(again.restoreBackup(backup)).rejects.toThrow('Every wallet in that file is here already.')
  expect(again.sources).toHaveLength(1)
})

test('a wallet of private keys keeps its received payments when another key is added', async () => {
  const wallet = new MasterWallet(null)
  const [first, second] = [11, 12].map((n) => new Uint8Array(32).fill(n)) as [Uint8Array, Uint8Array]
  const source = await wallet.addWif(wifOf(first), 'Paper')
  await payDerived(wallet, 30_000)
  network.main.pay(addressOf(publicKeyOf(second, false)), 5_000)
  network.main.mine()

  expect(await wallet.appendWif(source.id, `${wifOf(first)} ${wifOf(second)}`)).toBe(source)
  await expect(wallet.appendWif(source.id, wifOf(second))).rejects.toThrow('Those keys are already in this wallet.')
  await wallet.refresh()
  expect(Object.values(inWallet(wallet)).sort()).toEqual([30_000, 5_000])
  expect(source.activeTemplates).toEqual(['wif', 'wif-uncompressed'])
})

test.each([
  ['Yours alone', [YOURS_IDENTITY_PATH], ['yours']],
  ['both wallets', [YOURS_IDENTITY_PATH, IDENTITY_PATH], ['quenrix', 'yours']],
])(
  'a phrase that %s used opens as the same wallets, and comes back whole from a backup',
  async (_who, paths, origins) => {
    const paper = new MasterWallet(null)
    const { source, recoveryPhrase } = await paper.createNativeWallet('Paper')
    const { root } = paper.material.get(source.id) ?? {}
    for (const path of paths) network.main.pay(addressOf(root?.at(path).publicKey ?? SENDER), 40_000)
    network.main.mine()

    const wallet = new MasterWallet(null)
    const opened = await wallet.restoreFirst(` ${recoveryPhrase.toUpperCase()} `)
    expect(wallet.sources.map(({ origin }) => origin)).toEqual(origins)
    expect(wallet.identitySource()).toBe(opened.source)
    await wallet.refresh()
    expect(Object.values(inWallet(wallet))).toEqual(paths.map(() => 40_000))

    const again = new MasterWallet(null)
    await again.restoreBackup(JSON.stringify(wallet.backupFile('all')))
    expect(again.sources.map(({ id }) => again.identityAddressOf(id))).toEqual(
      wallet.sources.map(({ id }) => wallet.identityAddressOf(id)),
    )
  },
)

test('money is found by its phrase though hundreds of addresses were used before it', async () => {
  const paper = new MasterWallet(null)
  const { source, recoveryPhrase } = await paper.createNativeWallet('Paper')
  const { root } = paper.material.get(source.id) ?? {}
  const used = Array.from({ length: 530 }, (_, at) => addressOf(root?.at(`m/44'/0'/0'/1/${at}`).publicKey ?? SENDER))
  network.main.pay(used.map((address) => ({ script: network.main.lockOf(address), satoshis: 1_000 })))
  network.main.mine()

  const added = new MasterWallet(null)
  await added.addMnemonic(recoveryPhrase, 'Old wallet')
  expect(added.allAddresses()).toEqual(expect.arrayContaining(used))

  const restored = new MasterWallet(null)
  await restored.restoreFirst(recoveryPhrase)
  await restored.refresh()
  expect(restored.state().totalSatoshis).toBe(530_000)
})

test('money is found by its phrase though the explorer first leaves its address out of the answers', async () => {
  const words = generateMnemonic()
  const address = addressOf(loadMnemonic(words).at("m/44'/0'/0'/0/3").publicKey)
  network.main.pay(address, 60_000)
  network.main.mine()
  const putBack = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!url.includes('/addresses/history')) return answer
    const rows: { address: string }[] = await answer.json()
    return Response.json(rows.filter((row) => row.address !== address))
  })
  const wallet = new MasterWallet(null)
  await wallet.restoreFirst(words)
  await wallet.refresh()
  putBack()
  await wallet.refresh()
  expect(Object.values(inWallet(wallet))).toEqual([60_000])
})

test('money at an address that a stranger’s backup watches can be spent once the phrase is added', async () => {
  const cold = await walletWith(network, 100_000)
  const { address } = await cold.receiveAddress()
  const wallet = await walletWith(network)
  const watch = { label: 'Savings', type: 'watch', watch: [address] }
  await wallet.restoreBackup(JSON.stringify({ quenrix: 'wallet backup', version: 1, wallets: [watch] }))
  await wallet.refresh()
  const { id } = await wallet.addMnemonic(cold.sources[0]?.secret ?? '', 'Cold')
  await wallet.refresh()
  const sent = await wallet.send({ to: SOMEBODY, satoshis: 50_000, fromSourceIds: [id] })
  expect(sent.sourcesUsed).toEqual([id])

  // Without the key, the wallet goes back to only watching the address.
  network.main.pay(address, 30_000)
  network.main.mine()
  await wallet.refresh()
  wallet.removeSource(id)
  await wallet.refresh()
  expect(wallet.utxos.filter((coin) => coin.address === address).map(({ satoshis }) => satoshis)).toEqual([30_000])
})

test('thousands of tiny payments to derived keys push no money out of the backup and the address book', async () => {
  const { wallet, source, recoveryPhrase } = await wealthyWallet()
  const tiny = Array.from({ length: 20_000 }, (_, n) => ({
    address: addressOf(utf8(`tiny ${n}`)),
    path: `brc29:${n}`,
    templateId: 'brc29',
    sourceId: source.id,
  }))
  source.keys = [...tiny.slice(0, 10_000), ...source.keys, ...tiny.slice(10_000)]
  wallet.invalidateKeys()
  const books = sharedBooks()
  wallet.setBookStore(books.store)
  await wallet.syncBooks()

  const added = new MasterWallet(null)
  added.setBookStore(books.store)
  await added.addMnemonic(recoveryPhrase, 'New phone')
  const restored = new MasterWallet(null)
  await restored.restoreBackup(JSON.stringify(wallet.backupFile('all')))
  for (const again of [added, restored]) {
    await again.refresh()
    expect(inWallet(again)).toEqual(inWallet(wallet))
    again.setBookStore(null)
  }
  wallet.setBookStore(null)
})
