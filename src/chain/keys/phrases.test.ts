/*
 * Compares the ways into a wallet with known results: phrase to seed, seed to key, key to address,
 * and private keys or a tripcode read from text. Expected values are published vectors, constants
 * or results of the BSV library, so our code is not measured only against itself. Malformed input
 * is tried beside the good, since a mistyped phrase or key must be refused and not open another,
 * empty wallet.
 */
import { PrivateKey } from '@bsv/sdk'
import { expect, test, vi } from 'vitest'
import { fromHex, toHex } from '#common/bytes.ts'
import { addressOf, hashOfAddress } from './address.ts'
import { derivePath, HdKey } from './bip32.ts'
import { generateMnemonic, isValidMnemonic, loadMnemonic, normaliseMnemonic, prepareSeed, seedOf } from './bip39.ts'
import { tripcodeKey } from './tripcode.ts'
import { addressesForWif, loadWif, splitWifs, wifOf } from './wif.ts'

const ABANDON = `${'abandon '.repeat(11)}about`

test.each([
  // The published vectors of BIP-39, passphrase TREZOR.
  [
    ABANDON,
    'c55257c360c07c72029aebc1b53c05ed0362ada38ead3e3e9efa3708e53495531f09a6987599d18264c1e1c92f2cf141630c7a3c4ab7c81b2f001698e7463b04',
  ],
  [
    'legal winner thank year wave sausage worth useful legal winner thank yellow',
    '2e8905819b8723fe2c1d161860e5ee1830318dbf49a83bd451cfb8440c28bd6fa457fe1296106559a3c80937a1c1069be3a3a5bd381ee6260e8d9739fce1f607',
  ],
])('the phrase "%s" gives the published seed, also if the browser prepared it', async (phrase, seed) => {
  expect(toHex(seedOf(phrase, 'TREZOR'))).toBe(seed)
  // The first `seedOf` had nothing prepared for this phrase; the next one follows the preparation
  // and must give the same bytes.
  await prepareSeed(phrase, 'TREZOR')
  expect(toHex(seedOf(phrase, 'TREZOR'))).toBe(seed)
})

test('a prepared seed can be used more than once, and is forgotten within ten seconds', async () => {
  // The clock must be faked before the seed is prepared, or the timer that forgets it would run in
  // real time.
  vi.useFakeTimers()
  await prepareSeed(ABANDON)
  // `toBe` compares the arrays by identity: the same object comes back while the seed is kept, and
  // a new one for each call afterwards.
  expect(seedOf(ABANDON)).toBe(seedOf(ABANDON))
  vi.advanceTimersByTime(10_000)
  expect(seedOf(ABANDON)).not.toBe(seedOf(ABANDON))
  vi.useRealTimers()
})

test.each([
  // The published vectors of BIP-32, first and second seed.
  ['000102030405060708090a0b0c0d0e0f', 'm', 'e8f32e723decf4051aefac8e2c93c9c5b214313817cdb01a1494b917c8436b35'],
  [
    '000102030405060708090a0b0c0d0e0f',
    "m/0'/1/2'/2/1000000000",
    '471b76e389e528d6de6d816857e012c5455051cad6660850e58372a6c3e6e7c8',
  ],
  [
    'fffcf9f6f3f0edeae7e4e1dedbd8d5d2cfccc9c6c3c0bdbab7b4b1aeaba8a5a29f9c999693908d8a8784817e7b7875726f6c696663605d5a5754514e4b484542',
    "m/0/2147483647'/1/2147483646'/2",
    'bb7d39bdb83ecf58f2fd82b6d918341cbef428661ef01ab97c28a4842125ac23',
  ],
])('the seed %s gives the published key at %s', (seed, path, key) => {
  expect(toHex(derivePath(HdKey.fromSeed(fromHex(seed)), path))).toBe(key)
})

test('a phrase gives the address that other wallets show for it', () => {
  const root = loadMnemonic(`  ${ABANDON.toUpperCase()} `)
  expect(addressOf(root.at("m/44'/0'/0'/0/0").publicKey)).toBe('1LqBGSKuX5yYUonjxT5qGfpUsXKYYWeabA')
  // The path "m" has no steps, so it gives the root's own key; spaces around it are ignored.
  expect(derivePath(root, ' m ')).toEqual(root.key)
})

// The last number is 2^31, one more than the highest index a step can have, because the upper half
// of the 32-bit range is for hardened keys.
test.each(['m/0x', '44', 'm/', "m/1''", 'm/2147483648'])('"%s" is refused as a key path', (path) =>
  expect(() => derivePath(loadMnemonic(ABANDON), path)).toThrow(`Not a valid derivation path: ${path}`),
)

test('recovery phrases are told apart from other words', () => {
  expect(isValidMnemonic(generateMnemonic())).toBe(true)
  expect(normaliseMnemonic(' Abandon\n  ABOUT ')).toBe('abandon about')
  // In turn: nothing, too few words, thirteen words, and twelve words from the list whose checksum
  // is wrong.
  for (const text of ['', 'abandon abandon abandon', `${ABANDON} about`, ABANDON.replace('about', 'zoo')]) {
    expect(isValidMnemonic(text)).toBe(false)
    expect(() => loadMnemonic(text)).toThrow('That recovery phrase is not valid.')
  }
})

test('a private key is read in every form and written in the usual two', () => {
  const key = new PrivateKey(7)
  expect(toHex(loadWif(` ${key.toWif()} `))).toBe(key.toHex())
  // 0xef is the version byte of the test network; the key inside is the same.
  expect(toHex(loadWif(key.toWif([0xef])))).toBe(key.toHex())
  expect(wifOf(loadWif(key.toWif()))).toBe(key.toWif())
  // The published example of an uncompressed key.
  const plain = '5HueCGU8rMjxEXxiPuD5BDku4MkFqeZyd4dZ1jvhTVqvbTLvyTJ'
  expect(wifOf(loadWif(plain), false)).toBe(plain)
  expect(addressesForWif(loadWif(plain)).uncompressed).toBe('1GAehh7TsJAHuUAeKZcXf5CnwuGuGgyX2S')
  // `replace` changes only the first T, which breaks the checksum. The last text is an address:
  // its checksum fits, but it holds no private key.
  for (const text of ['', plain.replace('T', 'U'), '1GAehh7TsJAHuUAeKZcXf5CnwuGuGgyX2S'])
    expect(() => loadWif(text)).toThrow('That is not a valid private key.')
})

test('private keys are found in a pasted text, each of them once', () => {
  const a = new PrivateKey(1).toWif()
  const b = new PrivateKey(2).toWif()
  // The repeated key is dropped, the order of first appearance is kept, and the 49-character piece
  // is too short to be a key.
  expect(splitWifs(`${a}, ${b};\n${a} ${a.slice(0, 49)}`)).toEqual([a, b])
})

test('an address with a wrong checksum or of the test network is refused', () => {
  expect(toHex(hashOfAddress('1GAehh7TsJAHuUAeKZcXf5CnwuGuGgyX2S') ?? new Uint8Array())).toHaveLength(40)
  expect(hashOfAddress('1GAehh7TsJAHuUAeKZcXf5CnwuGuGgyX2T')).toBeNull()
  // This address has a correct checksum, so only its version byte can give it away.
  expect(hashOfAddress(new PrivateKey(7).toPublicKey().toAddress('testnet'))).toBeNull()
})

test('a tripcode always opens the same wallet', async () => {
  const key = 'ef03c2d890a083f25aad93767a5c33922091beace7a6f1b09708a7540490439b'
  // If the derivation changed, the same tripcode would open a different wallet.
  expect(toHex(await tripcodeKey('swordfish'))).toBe(key)
  // A space at the end counts as part of the tripcode.
  expect(toHex(await tripcodeKey('swordfish '))).not.toBe(key)
})
