/*
 * Follows keys from text to bytes: `keyMaterial` unlocks a wallet, and `privateKeyForPath` picks a
 * key from it by the form of the path. Derived paths are also encoded and decoded by themselves,
 * and path templates are turned into paths and addresses below one fixed phrase. Because that
 * phrase never changes, the expected addresses can be written down as constants. The tests share
 * only read-only values, so their order does not matter.
 */
import { describe, expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { childOfKey } from './brc42.ts'
import { publicKeyOf } from './curve.ts'
import { keyMaterial, privateKeyForPath } from './key-material.ts'
import { decodeBrc29Path, decodeBrc42Path, depositPaths, encodeBrc29Path, encodeBrc42Path } from './key-paths.ts'
import {
  customTemplate,
  deriveAt,
  deriveWindow,
  nextIndexFor,
  PATH_TEMPLATES,
  type PathTemplate,
  renderPath,
  templateById,
  uniqueTemplates,
} from './templates.ts'
import { twetchNftKeys } from './twetch-keys.ts'
import { wifOf } from './wif.ts'

const PHRASE = `${'abandon '.repeat(11)}about`
/**
 * Each key is one byte repeated 32 times, so the fill value alone shows which key came back.
 */
const [one, two] = [1, 2].map((n) => wifOf(new Uint8Array(32).fill(n)))
const template = (id: string) => templateById(id) ?? customTemplate('m')

describe('private keys by their path', () => {
  // Imported keys are numbered from 0 in the order given, so `two` is at position 1. The identity
  // key comes from the phrase here, while in `keys`, which has no root, it is the first imported
  // key.
  const phrase = keyMaterial(PHRASE, 'mnemonic', '', { extraWifs: [one ?? '', two ?? ''] })
  const keys = keyMaterial(`${one}\n${two}`, 'wif')

  // A path without a number means position 0, and `-u` does not change which key is found. The
  // last row shows that a wallet with a phrase still looks up `wif` paths among its imported keys.
  test.each([
    [keys, 'wif', 1],
    [keys, 'wif:0', 1],
    [keys, 'wif-u:1', 2],
    [phrase, 'wif:1', 2],
  ])('an imported key is found by its path: %#', (material, path, fill) =>
    expect(privateKeyForPath(material, path)).toEqual(new Uint8Array(32).fill(fill)),
  )

  test('the key of a received payment is derived as the published protocol says', () => {
    const sender = toHex(publicKeyOf(new Uint8Array(32).fill(9)))
    const identity = phrase.identity ?? new Uint8Array()
    expect(privateKeyForPath(phrase, encodeBrc29Path(sender, 'a', 'b'))).toEqual(
      childOfKey(identity, [2, '3241645161d8'], 'a b', sender),
    )
    // Empty prefix and suffix are allowed. They are still joined by a space, so the key ID is a
    // single space, not an empty text.
    expect(privateKeyForPath(phrase, `brc29:${sender}::`)).toEqual(
      childOfKey(identity, [2, '3241645161d8'], ' ', sender),
    )
  })

  // The third path has an empty counterparty, so `decodeBrc42Path` returns null and the text falls
  // through to `derivePath`, which refuses it. The full stop in the fourth message matters:
  // `toThrow` looks for a part of the message, and the fifth one goes on with a comma.
  test.each([
    [keyMaterial(PHRASE, 'mnemonic'), 'wif:0', 'This source has no imported private key at position 0.'],
    [keys, "m/44'/236'/0'/0/0", 'This source has no recovery phrase.'],
    [phrase, 'brc42:2:YWJjZGU:MQ:', 'Not a valid derivation path'],
    [{}, 'identity', 'This wallet has no identity key.'],
    [{}, depositPaths(1)[0] ?? '', 'This wallet has no identity key, so it cannot hold derived keys.'],
  ])('a path for which the wallet has no key is refused: $2', (material, path, message) =>
    expect(() => privateKeyForPath(material, path)).toThrow(message),
  )
})

test('derived paths are read back as they were written', () => {
  // The name and key ID are stored as Base64 of their UTF-8 bytes, so spaces, umlauts and even
  // colons cannot disturb the fields between the colons.
  const path = encodeBrc42Path([2, 'peer chat'], 'Käse 1', 'self')
  expect(decodeBrc42Path(path)).toEqual({ protocolID: [2, 'peer chat'], keyID: 'Käse 1', counterparty: 'self' })
  // The sender is not checked while decoding; it only must not be empty.
  expect(decodeBrc29Path('brc29:02ab::')).toEqual({ sender: '02ab', prefix: '', suffix: '' })
  // In turn: an empty counterparty, missing fields, another prefix and an empty level. Each gives
  // null instead of an error, so that the caller can try the other kinds of path.
  for (const text of ['brc42:2:YQ:MQ:', 'brc42:2:YQ', 'wif', 'brc42::YQ:MQ:self'])
    expect(decodeBrc42Path(text)).toBeNull()
  expect(depositPaths().map((deposit) => decodeBrc42Path(deposit)?.keyID)).toEqual(
    Array.from({ length: 12 }, (_, n) => `1sat ${n}`),
  )
})

/**
 * For each template, the second address on its last branch, made from `PHRASE`; for `root`, its only address. Other
 * wallets show the same addresses.
 */
const WHERE_MONEY_LIES = {
  'bare-branch': '18iqyVc1JbZfDp1YBGvsEQMhqxSxubURXt',
  'bare-flat': '1KFsa2JY6RVQtkRut4eo2GH46DgDBNaU7u',
  'bare-hardened': '19H1tZfC5doXVdacEdD3sLrYTTUJUu2G6v',
  'bip44-bch': '1KppryE5x4uenFWhia92bgRdkeTyS3qQMx',
  'bip44-bsv': '1AhG6RCyUgs1qXCziEcmawv85QGA8MS1hG',
  'bip44-bsv-acct1': '1DYg54xo6EHES9kq7CtfmaiK4AdnohLHSy',
  'bip44-bsv-flat': '1LQWF3GxazYPn6EeLPXxnYSHMseYNm3qiV',
  'bip44-bsv-ord': '1DYg54xo6EHES9kq7CtfmaiK4AdnohLHSy',
  'bip44-btc': '13vKxXzHXXd8HquAYdpkJoi9ULVXUgfpS5',
  dotwallet: '1HB1TYZAQBu84TUfAVVkqnZDWX1JTizALU',
  'electrum-bsv': '18pBoqRpHUYf9udsab5G9LT3vQUPxEyMFf',
  'handcash-v1': '1AopQaJaiEt9sw2cDyf3CqSHZfiNtrWzxd',
  'onesat-standard': '17gmJKxBQgF2nFR8VyttWMzSzudmW2LadU',
  root: '1BZ9j3F7m4H1RPyeDp5iFwpR31SB6zrs19',
  volt: '1DhquSu6ky8QQnf88b1d3tRYeUkMLASZg9',
  'yours-identity': '13CYqJnNVtHLXWCbv9NbXvoPQt6dMmR9Vr',
}

test('each path template gives the addresses that its wallets show', () => {
  // For `bip44-bsv` the last branch is 2, which gives m/44'/236'/0'/2/1. The pattern of `root` has
  // no index, so the 1 has no effect there.
  const root = keyMaterial(PHRASE, 'mnemonic').root ?? failed()
  const second = (one: PathTemplate) => deriveAt(root, one, one.branches.at(-1) ?? 0, 1).address
  // The whole object is compared, so a new template fails here until its address is added.
  expect(Object.fromEntries(PATH_TEMPLATES.map((one) => [one.id, second(one)]))).toEqual(WHERE_MONEY_LIES)
})

test('path templates make key paths, and texts that are not templates are refused', () => {
  expect(renderPath(template('bip44-bsv'), 2, 7)).toBe("m/44'/236'/0'/2/7")
  expect(deriveWindow(keyMaterial(PHRASE, 'mnemonic').root ?? failed(), template('root'), 0, 0, 20)).toHaveLength(1)
  // `bip44-bsv-acct1` repeats both the pattern and the branches of `bip44-bsv-ord`. `dotwallet`
  // stays, as it shares the pattern of `bip44-bsv` but has two branches instead of three.
  expect(uniqueTemplates().map(({ id }) => id)).toEqual(
    PATH_TEMPLATES.map(({ id }) => id).filter((id) => id !== 'bip44-bsv-acct1'),
  )
  expect(customTemplate(" m/44'/236'/5'/{c}/{i} ")).toMatchObject({
    id: "custom:m/44'/236'/5'/{c}/{i}",
    branches: [0, 1],
  })
  for (const text of ["44'/0'", 'm/{i}/{i}', 'm/x'])
    expect(() => customTemplate(text)).toThrow(`Not a valid derivation path: ${text}.`)
})

test('a search for addresses goes on after the highest index that the wallet holds', () => {
  // Branch 0 holds indexes 0 and 5, so 6 is next; branch 1 holds 2, so 3 is next. For the pattern
  // m/{i} the rest of each path, such as "0/5", is not a plain number, so the search starts at 0.
  const next = nextIndexFor({ keys: ['m/0/0', 'm/0/5', 'm/1/2'].map((path) => ({ path })) })
  expect([next(template('bare-branch'), 0), next(template('bare-branch'), 1), next(template('bare-flat'), 0)]).toEqual([
    6, 3, 0,
  ])
})

test('a wallet that looks like Twetch’s gets the four keys that Twetch reserves', () => {
  const root = keyMaterial(PHRASE, 'mnemonic').root ?? failed()
  const held = { address: '1', path: "m/44'/0'/0'/0/0", templateId: 'bip44-btc', sourceId: 's' }
  expect(twetchNftKeys(root, 's', [held]).map(({ path }) => path)).toEqual(['m/0/0', 'm/0/1', 'm/0/2', 'm/0/3'])
  expect(twetchNftKeys(root, 's', [])).toEqual([])
})

/**
 * The return type `never` lets `?? failed()` remove undefined from the type of the root.
 */
function failed(): never {
  throw new Error('This phrase must have a root.')
}
