/*
 * Checks backups from both ends: which files are refused, which are read without their bad fields,
 * and whether wallets that were written come back with their keys and addresses. What the writer
 * makes is turned into JSON text before it is read, as a saved file would be. The last tests cover
 * the reader of Yours exports. Phrase and keys are fixed, so each run sees the same data.
 */
import { expect, test } from 'vitest'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { keysFromBook } from '../discovery/address-book.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { keyMaterial } from '../keys/key-material.ts'
import { addressesForWif, wifOf } from '../keys/wif.ts'
import { BACKUP_WARNING, readBackup } from './backup-file.ts'
import { writeBackup } from './write-backup.ts'
import { parseYoursExport } from './yours-export.ts'

const PHRASE = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'

/** Key number n, the same in every run. */
const keyOf = (n: number) =>
  new Uint8Array(32)
    .fill(1)
    .fill(n >> 8, 30, 31)
    .fill(n & 255, 31)
/**
 * The last two bytes of a key hold its number: key 300 ends in 1 and 44. The keys therefore differ
 * for all numbers below 65,536.
 */
const wifs = (count: number) => Array.from({ length: count }, (_, n) => wifOf(keyOf(n)))
const ADDRESS = addressOf(publicKeyOf(keyOf(0)))

/**
 * Has no `warning`, because the reader doesn't ask for one and puts in its own.
 */
const fileOf = (...wallets: object[]) => ({ quenrix: 'wallet backup', version: 1, made: 'today', wallets })
const phrase = { label: 'Mine', type: 'phrase', phrase: PHRASE }

// One bad wallet refuses the whole file, so that nobody takes a partial restore for a full one.
// 501 wallets and 2,001 keys are each one over the limit.
test.each([
  ['text that is not JSON', '{'],
  ['another file', { ...fileOf(phrase), quenrix: 'something' }],
  ['a later version', { ...fileOf(phrase), version: 2 }],
  ['one bad wallet beside a good one', fileOf(phrase, { ...phrase, type: 'seed' })],
  [
    'a watched address that is not valid',
    fileOf({ label: 'W', type: 'watch', watch: [ADDRESS, ADDRESS + ADDRESS.slice(19)] }),
  ],
  ['501 wallets', fileOf(...Array<object>(501).fill(phrase))],
  ['2,001 keys in one wallet', fileOf({ label: 'K', type: 'keys', keys: wifs(2001) })],
])('a backup file is refused: %s', (_, file) => {
  expect(readBackup(file)).toBeNull()
  // For the text "{", this second form is valid JSON that holds a string, so it tests a different
  // refusal from the line above.
  expect(readBackup(JSON.stringify(file))).toBeNull()
})

// Each row has the fields put into the wallet, then those that must remain. A bad optional field
// is dropped without refusing the file. A name over 80 characters is replaced, not cut, while
// 10,000 characters is the longest passphrase that is kept.
test.each([
  ['a name of 90 characters', { label: 'x'.repeat(90) }, { label: 'Restored wallet' }],
  ['an origin nobody knows', { origin: 'moon' }, {}],
  ['a path of another notation', { identityPath: 'm/44h/0' }, {}],
  ['a long passphrase', { passphrase: 'p'.repeat(10_000) }, { passphrase: 'p'.repeat(10_000) }],
  [
    'a row without a path',
    {
      templates: [],
      addresses: [
        [ADDRESS, '', 'root'],
        [ADDRESS, 'm', 'root', 1],
      ],
    },
    { templates: [], addresses: [[ADDRESS, 'm', 'root', 1]] },
  ],
])('a backup file is read, even if its wallet has %s', (_, fields, kept) => {
  expect(readBackup(fileOf({ ...phrase, ...fields }))).toEqual({
    ...fileOf({ ...phrase, ...kept }),
    warning: BACKUP_WARNING,
  })
})

const source = (fields: Partial<WalletSource>): WalletSource => ({
  id: 'a',
  kind: 'mnemonic',
  role: 'imported',
  label: 'Mine',
  secret: PHRASE,
  createdAt: 0,
  activeTemplates: [],
  keys: [],
  ...fields,
})

test('a backup holds 2,500 private keys as two wallets, and restores all of their addresses', async () => {
  const secrets = wifs(2500)
  // Each key gets two rows, one for each form of its address, and both paths carry the key's place
  // in the list.
  const keys = secrets.flatMap((_, n): KeyEntry[] => {
    const { compressed, uncompressed } = addressesForWif(keyOf(n))
    return [
      { address: compressed, path: `wif:${n}`, templateId: 'wif', sourceId: 'a', compressed: true },
      { address: uncompressed, path: `wif-u:${n}`, templateId: 'wif', sourceId: 'a', compressed: false },
    ]
  })
  const file = writeBackup([source({ kind: 'wif', secret: secrets.join('\n'), keys })])
  const { wallets = [] } = readBackup(JSON.stringify(file)) ?? {}
  expect(wallets.flatMap((wallet) => (wallet.type === 'keys' ? [wallet.keys.length] : []))).toEqual([2000, 500])

  const restored: string[] = []
  // Each entry is restored by itself, because its paths count from its own first key: "wif:2100"
  // is written as "wif:100" in the second entry.
  for (const wallet of wallets) {
    const material = keyMaterial(wallet.type === 'keys' ? wallet.keys.join('\n') : '', 'wif')
    const found = await keysFromBook(material, 'b', { keys: wallet.addresses ?? [] })
    restored.push(...found.keys.map(({ address }) => address))
  }
  expect(new Set(restored)).toEqual(new Set(keys.map(({ address }) => address)))
})

test('if a wallet has too many addresses for a backup, those that no search finds again are kept', () => {
  // The ten brc42 rows come last, so simply cutting the list at 20,000 would lose exactly those.
  // The number in each address has "a" for 0, which Base58 lacks, and is padded with "b": 10
  // becomes "bbb1a".
  const keys = Array.from({ length: 20_010 }, (_, n) => ({
    address: `${ADDRESS.slice(0, 28)}${String(n).replaceAll('0', 'a').padStart(5, 'b')}`,
    path: 'm',
    templateId: n < 20_000 ? 'bip44-bsv' : 'brc42',
    sourceId: 'a',
  }))
  const [wallet] = readBackup(JSON.stringify(writeBackup([source({ keys })])))?.wallets ?? []
  expect(wallet?.addresses).toHaveLength(20_000)
  expect(wallet?.addresses?.filter(([, , templateId]) => templateId === 'brc42')).toHaveLength(10)
})

test('a backup that would not bring everything back is not written', () => {
  const watch = Array.from({ length: 5_001 }, () => ({
    address: ADDRESS,
    path: 'watch:0',
    templateId: 'watch',
    sourceId: 'a',
  }))
  // 5,001 watched addresses become entries of 5,000 and 1. Repeated addresses are not merged.
  expect(writeBackup([source({ kind: 'watch', secret: '', keys: watch })]).wallets).toHaveLength(2)
  expect(() => writeBackup(Array<WalletSource>(501).fill(source({})))).toThrow('up to 500 wallets')
  // The reader drops a passphrase of 10,001 characters, and also a list of 51 extra keys. The
  // writer reads its file back, sees that a secret is gone, and throws.
  expect(() => writeBackup([source({ passphrase: 'p'.repeat(10_001) })])).toThrow('"Mine" does not fit')
  expect(() => writeBackup([source({ extraWifs: wifs(51) })])).toThrow('"Mine" does not fit')
})

const [payPk = '', ordPk = ''] = wifs(2)

// The rows follow the order of the checks: each text passes those before the one that refuses it.
// Only a part of the message has to match.
test.each([
  ['', 'That file is empty.'],
  ['PK\u0003\u0004', 'That is a Yours master backup (a zip)'],
  ['words', 'That is not a JSON file.'],
  ['[]', 'That JSON does not describe a wallet.'],
  [JSON.stringify({ payPk }), 'That JSON has no payPk / ordPk'],
  [JSON.stringify({ payPk, ordPk: 'K' }), 'That is not a valid private key.'],
  [JSON.stringify({ payPk, ordPk, mnemonic: 'one two' }), 'The recovery phrase in that file is not valid.'],
])('%j is refused as a Yours export', (text, reason) => expect(() => parseYoursExport(text)).toThrow(reason))

test('a Yours export gets the usual key paths only if it has a phrase', () => {
  // A blank phrase counts as none, so no paths are filled in.
  expect(parseYoursExport(JSON.stringify({ payPk, ordPk, mnemonic: ' ' }))).toEqual({ payPk, ordPk })
  // Capitals, a space in front and a double space must all disappear from the phrase that is
  // returned.
  const mnemonic = ` ${PHRASE.toUpperCase().replace(' ', '  ')}`
  expect(parseYoursExport(JSON.stringify({ payPk, ordPk, mnemonic, ordDerivationPath: 'm/1' }))).toEqual({
    mnemonic: PHRASE,
    payPk,
    payPath: "m/44'/236'/0'/1/0",
    ordPk,
    ordPath: 'm/1',
    identityPath: "m/0'/236'/0'/0/0",
  })
})
