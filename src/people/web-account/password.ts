// Derives two keys from the password of a web account: one encrypts the account, the other proves the password to the
// reader.
import { type Bytes, fromBase64, fromHex, fromUtf8, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { isEntropy } from './account.ts'

const ACCOUNT_KDF_ITERATIONS = 600_000
/**
 * How many rounds of PBKDF2 the network may ask for. With fewer rounds, the network could guess the password; more
 * would freeze the device.
 */
const ITERATIONS_MIN = 100_000
const ITERATIONS_MAX = 5_000_000

const FIRST_TRIES = new Set([
  'password',
  'password1',
  'passw0rd',
  '12345678',
  '123456789',
  '1234567890',
  '87654321',
  '11223344',
  'qwertyui',
  'qwertyuiop',
  'asdfghjkl',
  'iloveyou',
  'abcdefgh',
])
const OWN_NAMES = [/^varnok\w*$/, /^quenrix\w*$/]

/** What is wrong with a password, or null. */
export function passwordProblem(password: string, repeated?: string): string | null {
  const typed = password.toLowerCase()
  if (password.length < 8) return 'A password is 8 characters or more.'
  if (FIRST_TRIES.has(typed) || OWN_NAMES.some((name) => name.test(typed)) || /^(.)\1*$/su.test(password))
    return 'That password is one people try first. Pick another.'
  if (repeated !== undefined && repeated !== password) return 'The two passwords are not the same.'
  return null
}

interface PasswordKeys {
  /** The key that encrypts the account. It never leaves the device. */
  seal: CryptoKey
  /** The key that proves the password to the reader. */
  auth: string
}

/** Derives both keys from a password. `salt` is in hex. */
export async function passwordKeys(
  password: string,
  salt: string,
  iterations = ACCOUNT_KDF_ITERATIONS,
): Promise<PasswordKeys> {
  if (!(iterations >= ITERATIONS_MIN && iterations <= ITERATIONS_MAX))
    throw new Failure('refused', 'The network asked for an unsafe check of your password, so it was not sent.')
  const typed = await crypto.subtle.importKey('raw', utf8(password.normalize('NFKC')), 'PBKDF2', false, ['deriveBits'])
  const derivation = { name: 'PBKDF2', hash: 'SHA-256', salt: fromHex(salt), iterations }
  const bits = new Uint8Array(await crypto.subtle.deriveBits(derivation, typed, 512))
  const seal = await crypto.subtle.importKey('raw', bits.subarray(0, 32), 'AES-GCM', false, ['encrypt', 'decrypt'])
  const auth = toHex(bits.subarray(32))
  bits.fill(0)
  return { seal, auth }
}

const encrypted = async (key: CryptoKey, iv: Bytes, text: string): Promise<Bytes> =>
  new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, utf8(text)))

/** Encrypts an account's random bytes. The result is "g1.<iv>.<ciphertext>" in Base64. */
async function sealEntropy(seal: CryptoKey, entropy: string): Promise<string> {
  const iv = randomBytes(12)
  return `g1.${toBase64(iv)}.${toBase64(await encrypted(seal, iv, JSON.stringify({ v: 1, e: entropy })))}`
}

interface SealedAccount extends PasswordKeys {
  salt: string
  iters: number
  /** The encrypted account. */
  blob: string
}

/**
 * Encrypts an account with a password. The reader stores the result except `seal`, so that the user can log in on any
 * device.
 */
export async function sealAccount(password: string, entropy: string): Promise<SealedAccount> {
  const salt = toHex(randomBytes(16))
  const keys = await passwordKeys(password, salt)
  return { ...keys, salt, iters: ACCOUNT_KDF_ITERATIONS, blob: await sealEntropy(keys.seal, entropy) }
}

/** Decrypts an account. Returns its random bytes in hex. */
export async function openSealedEntropy(seal: CryptoKey, blob: string): Promise<string> {
  const notSealed = new Failure('damaged', 'That is not a sealed key.')
  const [, iv, sealed] = /^g1\.([A-Za-z0-9+/]{16})\.([A-Za-z0-9+/]+={0,2})$/.exec(blob) ?? []
  if (!iv || !sealed) throw notSealed
  let opened: unknown
  try {
    const box = { name: 'AES-GCM', iv: fromBase64(iv) }
    opened = parseJson(fromUtf8(new Uint8Array(await crypto.subtle.decrypt(box, seal, fromBase64(sealed)))))
  } catch {
    opened = undefined
  }
  if (opened === undefined) throw new Failure('wrong-password', 'That password does not open this account.')
  const entropy = pick(opened, 'e')
  if (pick(opened, 'v') !== 1 || !isEntropy(entropy)) throw notSealed
  return entropy
}
