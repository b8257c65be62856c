/*
 * Compares key derivation, address encoding and signing with fixed expected values, since a
 * changed byte in a derivation would silently open other accounts for the same phrase. The first
 * group runs the whole way from phrase through seed to accounts. The later groups call single
 * steps of that way, and the texts and signatures of proofs, directly, so a failure there shows
 * which step has changed.
 */
import { describe, expect, test } from 'vitest'
import { fromHex, toHex } from '#common/bytes.ts'
import { addressProofText, personalSign } from './address-proof.ts'
import { chainKeysOf } from './chain-keys.ts'
import { evmChecksum, isEvmAddress } from './evm-address.ts'
import { readSegwitAddress, segwitAddress } from './segwit-address.ts'
import { slip10Ed25519 } from './slip10.ts'

const PHRASE = `${'abandon '.repeat(11)}about`

describe('accounts of a phrase', () => {
  // Derived once and shared, because making the seeds is slow. An error here fails the whole
  // group, not a single test.
  const accounts = chainKeysOf(PHRASE)
  const addresses = (phrase: string, passphrase?: string) =>
    Object.values(chainKeysOf(phrase, passphrase)).map(({ address }) => address)

  test('are the same as in other wallets', () => {
    expect(accounts.sol.address).toBe('HAgk14JpMQLgt6rVgv7cBQFJWFto5Dqxi472uT3DKpqk')
    expect(accounts.evm.address).toBe('0x9858EfFD232B4033E47d90003D41EC34EcaEda94')
  })

  // chainKeysOf checks the phrase as typed but makes the seed from the normalised words, so both
  // steps have to cope with capitals, doubled spaces and spaces in front.
  test('do not depend on how the phrase was typed', () =>
    expect(addresses(`  ${PHRASE.toUpperCase().replaceAll(' ', '  ')}`)).toEqual(addresses(PHRASE)))

  test('a phrase without a passphrase opens the Bells account of the passphrase "bells"', () => {
    // Without a passphrase, only the Bells key comes from the seed of "bells"; the other keys use
    // the seed of the empty passphrase. With "bells" given, one seed serves every chain, so Bells
    // stays the same and the 0x account changes.
    expect(chainKeysOf(PHRASE, 'bells').bells).toEqual(accounts.bells)
    expect(chainKeysOf(PHRASE, 'bells').evm).not.toEqual(accounts.evm)
    expect(chainKeysOf(PHRASE, 'other').bells).not.toEqual(accounts.bells)
  })

  test('a phrase with a typo opens no accounts', () =>
    expect(() => chainKeysOf(PHRASE.replace('about', 'abuot'))).toThrow('That recovery phrase is not valid.'))
})

describe('SLIP-10, ed25519', () => {
  const seed = fromHex('000102030405060708090a0b0c0d0e0f')

  // The path m has no steps, so it gives the node made straight from the seed. The last path also
  // covers a large step number.
  test.each([
    ['m', '2b4be7f19ee27bbf30c667b642d5f4aa69fd169872f8fc3059c08ebae2eb19e7'],
    ["m/0'", '68e0fe46dfb67e368c75379acec591dad19df3cde26e63b93a8e704f1dade7a3'],
    ["m/0'/1'/2'/2'/1000000000'", '8f94d394a8e8fd6b1bc2f3f49f5c47e385281d5c17e65324b0f62483e37e8793'],
  ])('the key at %s is that of the standard’s example', (path, key) =>
    expect(toHex(slip10Ed25519(seed, path).key)).toBe(key),
  )

  // The second path fails at its last step, which lacks the mark. 2147483648 is 2^31, the first
  // number that is too large; 2147483647 would still pass.
  test.each([
    ["44'/501'", 'A key path starts at m.'],
    ["m/44'/0", "Every step of an ed25519 key path is hardened (ends in ')."],
    ["m/2147483648'", 'That key path has a step too large.'],
  ])('the key path %s is refused', (path, message) => expect(() => slip10Ed25519(seed, path)).toThrow(message))
})

describe('0x addresses (EIP-55)', () => {
  // The first address has only capital letters and the second only small ones. isEvmAddress takes
  // such addresses without comparing the checksum; the others have mixed case and must match it
  // exactly.
  test.each([
    '0x52908400098527886E0F7030069857D2E4169EE7',
    '0xde709f2102306220921060314715629080e2fb77',
    '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed',
    '0xfB6916095ca1df60bB79Ce92cE3Ea74c37c5d359',
    '0xdbF03B407c01E7cD3CBea99509d93f8DDDC8C6FB',
    '0xD1220A0cf47c7B9Be7A2E6BA89F429762e7b9aDb',
  ])('%s has the right capitals', (address) => {
    expect(evmChecksum(address.toLowerCase())).toBe(address)
    expect([address, address.toLowerCase()].map(isEvmAddress)).toEqual([true, true])
  })

  // The first differs from a right address above in the case of one letter. The number is there
  // because isEvmAddress takes any value and must not throw.
  test.each(['0x5AAeb6053F3E94C9b9A09f33669435E7Ef1BeAed', '5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed', '0x5a', 7])(
    '%s is not a 0x address',
    (text) => expect(isEvmAddress(text)).toBe(false),
  )
})

describe('segwit addresses', () => {
  test.each([
    ['bc', 'BC1QW508D6QEJXTDG4Y5R3ZARVARY0C5XW7KV8F3T4', 0, '751e76e8199196d454941c45d1b3a323f1433bd6'],
    [
      'tb',
      'tb1qqqqqp399et2xygdj5xreqhjjvcmzhxw4aywxecjdzew6hylgvsesrxh6hy',
      0,
      '000000c4a5cad46221b2a187905e5266362b99d5e91c6ce24d165dab93e86433',
    ],
    [
      'bc',
      'bc1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vqzk5jj0',
      1,
      '79be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798',
    ],
    ['bc', 'BC1SW50QGDZ25J', 16, '751e'],
  ])('with the prefix %s, %s is read', (prefix, text, version, program) => {
    expect(readSegwitAddress(prefix, text)).toEqual({ version, program: fromHex(program) })
    // segwitAddress writes version 0 only, so only those rows can go back to text. It writes small
    // letters, while an address in capitals is read just as well.
    if (version === 0) expect(segwitAddress(prefix, fromHex(program))).toBe(text.toLowerCase())
  })

  // The version 1 address is intact under bech32, but versions from 1 on need bech32m. The last
  // program has 16 bytes, which a later version could have, but version 0 takes only 20 or 32.
  test.each([
    ['another prefix', 'tc1qw508d6qejxtdg4y5r3zarvary0c5xw7kg3g4ty'],
    ['a wrong checksum', 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t5'],
    ['mixed case', 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3T4'],
    ['the old checksum on a new version', 'bc1pw508d6qejxtdg4y5r3zarvary0c5xw7kw508d6qejxtdg4y5r3zarvary0c5xw7k7grplx'],
    ['a program of a wrong length', 'BC1QR508D6QEJXTDG4Y5R3ZARVARYV98GJ9P'],
  ])('an address with %s is refused', (_, text) => expect(readSegwitAddress('bc', text)).toBeNull())
})

test('a message is signed as Ethereum wallets do (EIP-191)', () => {
  const key = fromHex('4c0883a69102937d6231471b5dbb6204fe5129617082792ae468d01a3f362318')
  // The last byte, 1c, is 28: 27 plus a recovery value of 1. A fixed text can be expected only as
  // long as signing the same message gives the same signature each time.
  expect(personalSign(key, 'Some data')).toBe(
    '0xb91467e570a6466aa9e9876cbcd013baba02900b8979d43fe208a4a4f339f5fd6007e74cd82e037b800186422fc2da167c747ef045e5d18a5f5d4300f8e1a0291c',
  )
})

describe('an address proof', () => {
  // The challenge has the smallest length allowed, 16. The time ends in 678 milliseconds, which
  // the text drops: it says 03:04:05Z.
  const ask = { site: 'example.com:8443', chain: 'sol', address: 'A', challenge: 'x'.repeat(16), at: 1735787045678 }

  test('has six lines', () =>
    expect(addressProofText(ask)).toBe(
      `Quenrix address proof\nSite: example.com:8443\nChain: Solana\nAddress: A\nChallenge: ${ask.challenge}\nIssued: 2025-01-02T03:04:05Z`,
    ))

  // Each row replaces one field of a valid request. A line break in the site would otherwise add a
  // second "Chain:" line to the text that is signed.
  test.each([
    [{ site: 'https://example.com' }, 'only to a site it can name'],
    [{ site: 'example.com\nChain: x' }, 'only to a site it can name'],
    [{ challenge: 'short' }, 'A challenge is 16 to 128'],
    [{ chain: 'bells' }, 'That chain has no address proof.'],
  ])('with %j is refused', (part, message) => expect(() => addressProofText({ ...ask, ...part })).toThrow(message))
})
