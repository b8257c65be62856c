import { expect, test } from 'vitest'
import { wifOf } from '#chain/keys/wif.ts'
import { toHex } from '#common/bytes.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { coin, hold, phraseWallet, piece } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { asApart, POCKET_LABEL } from './apart.ts'
import { keysWorthKeeping } from './in-use.ts'
import { backupNote } from './list.ts'
import { isYoursExport, yoursIdentityFromKeys } from './yours-export.ts'

/** A wallet with three phrases: the user's, another one, and the posting pocket. */
async function threeWallets() {
  const { wallet, id: own } = await phraseWallet()
  const { source: other } = await wallet.createNativeWallet('Other')
  const pocket = wallet.createPocket()
  return { wallet, own, other: other.id, pocket: pocket.id }
}

test('the first wallet is the one the user is on, and the pocket never is', async () => {
  const { wallet, own, other, pocket } = await threeWallets()
  expect(wallet.identities().map(({ sourceId, active }) => [sourceId, active])).toEqual([
    [own, true],
    [other, false],
  ])
  wallet.setIdentitySource(other)
  expect(wallet.appSpendingSourceIds()).toEqual([other])
  expect(() => wallet.setIdentitySource(pocket)).toThrow('The posting pocket pays for posts')
  expect(() => wallet.setIdentitySource('?')).toThrow('That wallet is not in Quenrix.')

  // An older file may still name the pocket.
  wallet.updateSettings({ identitySourceId: pocket, appSpendingSourceIds: [pocket] })
  expect(wallet.identitySource()?.id).toBe(own)
  expect(wallet.keptOffThePocket()).toBe(true)
  expect(wallet.settings).toMatchObject({ identitySourceId: own, appSpendingSourceIds: [own] })
  expect(wallet.keptOffThePocket()).toBe(false)
})

test('no other wallet can have the name of the posting pocket', async () => {
  const { wallet, own } = await threeWallets()
  expect(() => wallet.renameSource(own, ` ${POCKET_LABEL}`)).toThrow('Choose another one.')
  await expect(wallet.createNativeWallet(POCKET_LABEL)).rejects.toThrow('Choose another one.')
  // This is refused before the search for the phrase's keys, which takes long.
  await expect(wallet.addMnemonic('any words', POCKET_LABEL)).rejects.toThrow('Choose another one.')
  expect(() => wallet.addWatch('1BitcoinEaterAddressDontSendf59kuE', POCKET_LABEL)).toThrow('Choose another one.')
  wallet.renameSource(own, 'Mine')
  expect(wallet.state().sources.map(({ label }) => label)).toEqual(['Mine', 'Other'])
})

test('the coins of the posting pocket are asked about in requests of their own', async () => {
  const { wallet, own, pocket } = await threeWallets()
  hold(wallet, { utxos: [coin(1, { sourceId: own }), coin(2, { sourceId: pocket })] })
  const [mine, hidden] = wallet.utxos.map(({ txid }) => txid)
  expect(asApart(wallet, [mine, hidden, 'x'], String)).toEqual([[mine, 'x'], [hidden]])

  hold(wallet, { utxos: [coin(3, { sourceId: pocket })] })
  expect(wallet.apartKeys()?.has(wallet.utxos[0]?.txid ?? '')).toBe(true)
  expect(wallet.apartKeys()).toBe(wallet.apartKeys())
})

test('an address that two wallets hold belongs to the first, and every address is listed once', async () => {
  const { wallet, id: own } = await phraseWallet()
  await wallet.createNativeWallet('The same again', wallet.sources[0]?.secret)
  const addresses = wallet.allAddresses()
  expect(addresses).toHaveLength(14)
  expect(addresses.map((address) => wallet.lookupKey(address)?.sourceId)).toEqual(Array(14).fill(own))
})

test.each<[Partial<WalletSource>, string]>([
  [{ kind: 'wif', origin: 'yours' }, ' (private keys)'],
  [{ origin: 'yours' }, ' (a Yours wallet: add it back as a Yours wallet)'],
  [{ origin: 'twetch' }, ' (a Twetch wallet: add it back as a Twetch wallet)'],
  [{ origin: 'quenrix', role: 'native' }, ' (your Quenrix wallet)'],
  [{ origin: 'quenrix', role: 'native', keepApart: true }, ' (pays for posts only)'],
  [{ origin: 'other' }, ''],
])('a backup of %o is noted as "%s"', (source, note) => {
  expect(backupNote({ kind: 'mnemonic', role: 'imported', ...source } as WalletSource)).toBe(note)
})

test('a backup of no wallet is refused', async () => {
  const { wallet, own } = await threeWallets()
  expect(wallet.backupSources([own])).toHaveLength(1)
  expect(wallet.backupSources('all')).toHaveLength(3)
  for (const none of [[], ['?']]) expect(() => wallet.backupSources(none)).toThrow('No such wallet.')
  expect(() => new MasterWallet(null).backupSources('all')).toThrow('No such wallet.')
})

test('an app that holds no wallet asks the user to create or import one', async () => {
  const empty = new MasterWallet(null)
  expect(() => empty.identityRootKey()).toThrow('Create one to connect applications.')
  await expect(empty.receiveAddress()).rejects.toThrow('Import a recovery phrase or private key first.')
})

test('a Yours export without an identity gets the same identity on every device', () => {
  const [pay, ord] = [7, 9].map((n) => wifOf(Uint8Array.from({ length: 32 }, (_, i) => (i === 31 ? n : 0))))
  expect(isYoursExport(JSON.stringify({ payPk: pay, ordPk: ord }))).toBe(true)
  for (const other of [JSON.stringify({ payPk: 5, ordPk: ord }), 'abandon abandon', 'null'])
    expect(isYoursExport(other)).toBe(false)
  // SHA-256 of the bytes 07 09.
  expect(toHex(yoursIdentityFromKeys(pay ?? '', ord ?? ''))).toBe(
    '13e645db6ab5483ac7a1529f1bf99d8a93a4319956e280262f4d663fc634ec45',
  )
})

test('a backup keeps the keys with money and earlier pieces, however many tiny payments or worthless pieces come', async () => {
  const { wallet } = await phraseWallet()
  const keys = Array.from({ length: 100 }, (_, n) => ({
    address: `address ${n}`,
    path: `brc29:${n}`,
    templateId: 'brc29',
    sourceId: 'a',
  }))
  const kept = () => keysWorthKeeping(wallet, keys, 20).map(({ path }) => path)
  const tiny = keys.slice(10).map(({ address }, n) => coin(n, { address, satoshis: 1_000 }))
  const rich = coin(200, { address: 'address 1', satoshis: 90_000 })
  hold(wallet, { utxos: [rich, ...tiny], ordinals: [piece(300, { address: 'address 0' })] })
  // The coins at this address are not read yet.
  wallet.reported.set('address 2', { confirmed: 90_000, unconfirmed: 0 })
  const worthKeeping = expect.arrayContaining(['brc29:0', 'brc29:1', 'brc29:2'])
  expect(kept()).toEqual(worthKeeping)
  const worthless = keys.slice(10).map(({ address }, n) => piece(400 + n, { address }))
  hold(wallet, { utxos: [rich], ordinals: [piece(300, { address: 'address 0' }), ...worthless] })
  expect(kept()).toEqual(worthKeeping)
  expect(kept()).toHaveLength(20)
})
