// Keys and signatures over 1,000 random cases, compared with the BSV library's.
import { BigNumber, ECDSA, HD, KeyDeriver, PrivateKey } from '@bsv/sdk'
import { HdKey } from '#chain/keys/bip32.ts'
import { childOfKey } from '#chain/keys/brc42.ts'
import { publicKeyOf, signHash } from '#chain/keys/curve.ts'
import { toHex } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'

/**
 * Draws the random cases once, when the module loads, and runs four key operations over them with
 * our code and with the library. Both sides go through the same cases in the same order, so their
 * lists of hex strings can be compared one by one.
 */
const cases = Array.from({ length: 1000 }, (_, n) => ({
  key: randomBytes(32),
  hash: randomBytes(32),
  seed: randomBytes(64),
  path: `m/${n}${n % 2 ? "'" : ''}`,
  party: toHex(publicKeyOf(randomBytes(32))),
}))
type Case = (typeof cases)[number]

const overAll = (name: string, ours: (one: Case) => Uint8Array, theirs: (one: Case) => string) => ({
  name,
  atLeast: 15,
  // Ours gives bytes, so the time of turning them into hex counts as ours.
  ours: async () => cases.map((one) => toHex(ours(one))),
  theirs: async () => cases.map(theirs),
})

/**
 * The signatures can only match if both sides derive the same nonce from key and hash; a random
 * one would give other bytes each time.
 */
export const keysAndSignatures = [
  overAll(
    '1,000 public keys',
    ({ key }) => publicKeyOf(key),
    ({ key }) => new PrivateKey([...key]).toPublicKey().toString(),
  ),
  overAll(
    '1,000 signatures',
    ({ key, hash }) => signHash(key, hash),
    ({ key, hash }) => String(ECDSA.sign(new BigNumber([...hash]), new PrivateKey([...key]), true).toDER('hex')),
  ),
  overAll(
    '1,000 child keys of BIP-32',
    ({ seed, path }) => HdKey.fromSeed(seed).at(path).publicKey,
    ({ seed, path }) =>
      HD.fromSeed([...seed])
        .derive(path)
        .pubKey.toString(),
  ),
  overAll(
    '1,000 child keys of BRC-42',
    ({ key, party }) => childOfKey(key, [2, 'peer chat'], '1', party),
    ({ key, party }) => new KeyDeriver(new PrivateKey([...key])).derivePrivateKey([2, 'peer chat'], '1', party).toHex(),
  ),
]
