/*
 * Checks that backups give back what the wallets held, both as texts to write down and as files.
 * Most tests build wallets from fixed keys, back them up, and compare the text or a freshly
 * restored wallet with the original. The later ones feed hand-made files to a restore, to show
 * what it refuses whole and what it merely leaves out.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { addressesForWif, wifOf } from '#chain/keys/wif.ts'
import { coin, hold, PHRASE, phraseWallet } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { POCKET_LABEL } from '../apart.ts'

// Only Date is faked, so real timers still run. Month 2 is March, and at 23:59 UTC any time zone
// ahead of UTC already has March 6, so a date not written in UTC could fail the test.
beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2026, 2, 5, 23, 59), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/**
 * Makes a distinct 32-byte key for each n up to 65,535: all bytes are 1, except that the last two
 * hold n. For 300 they are 1 and 44.
 */
const keyOf = (n: number) =>
  new Uint8Array(32)
    .fill(1)
    .fill(n >> 8, 30, 31)
    .fill(n & 255, 31)
const old = addressesForWif(keyOf(0))

/** The user's phrase, a paper key with money at its old address, and a watched address. */
async function threeWallets() {
  const { wallet, id } = await phraseWallet()
  // The lookup fails here, so the paper key is added without any answer about its addresses. Both
  // its address forms must still be held.
  wallet.woc.history = async () => {
    throw new Error('no answer')
  }
  const paper = await wallet.addWif(wifOf(keyOf(0)), 'Paper')
  const watch = wallet.addWatch(addressOf(publicKeyOf(keyOf(9))), 'Friend')
  hold(wallet, { utxos: [coin(1, { address: old.uncompressed, sourceId: paper.id })] })
  return { wallet, id, paper, watch }
}

test('a backup shows the words and keys of the wallets as texts to write down', async () => {
  const { wallet, id, watch } = await threeWallets()
  expect(wallet.backupWords('all')).toBe(
    `Quenrix wallet backup: recovery phrases (March 5, 2026)
Anyone who has these words can take everything in these wallets. Keep them offline, and never send them to anyone.
Another app finds the BSV of a Quenrix wallet only if you also give it the key path m/44'/236'/1000'/0/0.

Quenrix (your Quenrix wallet)
  ${PHRASE}

Paper (private keys)
  ${wifOf(keyOf(0))}
`,
  )
  const identity = wallet.identityAddressOf(id)
  // Skips the four heading lines and the blank line after them. The empty string at the end comes
  // from the newline that closes the text.
  expect(wallet.backupKeys('all').split('\n').slice(5)).toEqual([
    'Quenrix (your Quenrix wallet)',
    `  ${identity}  ${wifOf(wallet.identityRootKey())}`,
    '',
    'Paper (private keys)',
    `  ${old.compressed}  ${wifOf(keyOf(0))}`,
    `  ${old.uncompressed}  ${wifOf(keyOf(0), false)}`,
    '',
  ])
  expect(() => wallet.backupWords([watch.id])).toThrow('it has no words or keys to back up.')
  expect(() => wallet.backupKeys([watch.id])).toThrow('it has no keys to back up.')
})

test('a backup restores every wallet: one as the user’s own, and the pocket kept apart', async () => {
  const { wallet } = await threeWallets()
  wallet.createPocket()
  await wallet.createNativeWallet('Second')
  wallet.addWatch(addressOf(publicKeyOf(keyOf(8))), 'Another friend')
  const backup = JSON.stringify(wallet.backupFile('all'))

  const fresh = new MasterWallet(null)
  await fresh.restoreBackup(backup, { first: true })
  // A restore lets one own wallet keep the native role, and Quenrix comes first in the file. The
  // pocket does not count as an own wallet, so it stays native beside it.
  expect(fresh.sources.map(({ label, role }) => [label, role])).toEqual([
    ['Quenrix', 'native'],
    ['Paper', 'imported'],
    ['Friend', 'imported'],
    [POCKET_LABEL, 'native'],
    ['Second', 'imported'],
    ['Another friend', 'imported'],
  ])
  expect(fresh.identitySource()?.label).toBe('Quenrix')
  expect(fresh.apartSourceIds().size).toBe(1)
  expect(new Set(fresh.allAddresses())).toEqual(new Set(wallet.allAddresses()))
})

test('a backup restores every one of 2,001 private keys', async () => {
  const wallet = new MasterWallet(null)
  wallet.woc.history = async (addresses) => addresses.map((address) => ({ address, history: [] }))
  // The last n, 2,000, becomes the bytes 7 and 208, so the keys stay distinct although n goes past
  // 255.
  await wallet.addWif(Array.from({ length: 2_001 }, (_, n) => wifOf(keyOf(n))).join('\n'), 'Many')
  const fresh = new MasterWallet(null)
  await fresh.restoreBackup(JSON.stringify(wallet.backupFile('all')))
  const held = new Set(fresh.allAddresses())
  expect(wallet.allAddresses().filter((address) => !held.has(address))).toEqual([])
})

const entry = { label: 'X', type: 'phrase', phrase: PHRASE }
const fileOf = (...wallets: object[]) => JSON.stringify({ quenrix: 'wallet backup', version: 1, made: '', wallets })

// In the last two files a good wallet comes before the bad one. That the list stays empty shows
// that nothing enters the wallet until every entry has been read.
test.each([
  ['{}', 'That is not a Quenrix backup file.'],
  [fileOf(), 'That backup holds no wallet.'],
  [fileOf(entry, { ...entry, phrase: 'one two' }), 'The words for "X" are not a recovery phrase.'],
  [
    fileOf(entry, { label: 'X', type: 'keys', keys: [wifOf(keyOf(0)), 'Qx'] }),
    'The keys for "X" are not private keys.',
  ],
])('a file that cannot be restored adds nothing: %s', async (text, reason) => {
  const wallet = new MasterWallet(null)
  await expect(wallet.restoreBackup(text)).rejects.toThrow(reason)
  expect(wallet.sources).toEqual([])
})

test('a planted address in a backup is left out', async () => {
  const wallet = new MasterWallet(null)
  // This address belongs to keyOf(0), not to the phrase it is listed under. If the row were taken
  // as it stands, the wallet would show an address that its phrase cannot spend from.
  const addresses = [[old.compressed, "m/44'/236'/0'/0/0", 'bip44-bsv']]
  await wallet.restoreBackup(fileOf({ ...entry, addresses }))
  expect(wallet.lookupKey(old.compressed)).toBeUndefined()
})
