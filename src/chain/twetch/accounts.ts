// What Twetch says about its accounts, and the call that confirms an account's key to Twetch.
import { toHex } from '#common/bytes.ts'
import { networkNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import type { Request } from '#common/request.ts'
import type { TwetchProfile } from '#common/types/facade-twetch.ts'
import { addressOf, hashOfAddress } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { signMessage } from '../keys/signed-message.ts'
import { askTwetch, postTwetch, readTwetch } from './requests.ts'

const text = (value: unknown): string | null => (typeof value === 'string' ? value : null)
/**
 * Unlike `userNumber`, this does not convert strings: "5" gives null.
 */
const finite = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null)
/**
 * Takes a number or its text, so 42 and "42" both give 42. Zero, negatives, fractions and integers
 * too large to be exact give null.
 */
const userNumber = (value: unknown): number | null => {
  const id = typeof value === 'string' ? Number(value) : value
  return typeof id === 'number' && Number.isSafeInteger(id) && id > 0 ? id : null
}

const pathOf = (userId: number) => encodeURIComponent(String(userId))

/** The number of the user with this public key, or null. */
export async function twetchAccountOf(publicKeyHex: string, send?: Request): Promise<number | null> {
  // Runs before any request. Either case of hex passes, and the path below always carries the
  // lower-case form.
  if (!/^0[23][0-9a-f]{64}$/i.test(publicKeyHex)) throw new Failure('invalid', 'That is not a compressed public key.')
  const answer = await readTwetch(`/v1/auth/user-by-pubkey/${publicKeyHex.toLowerCase()}`, 12, send)
  // The answer may be the bare number or an object with `userId` or `id`. Each candidate must be a
  // valid user number, so a `userId` of 0 falls through to `id`.
  return userNumber(answer) ?? userNumber(pick(answer, 'userId')) ?? userNumber(pick(answer, 'id'))
}

interface TwetchPublicWallet {
  readonly balanceSats: number
  readonly coinCount: number | null
  /** When Twetch counted these holdings. */
  readonly asOfMs: number | null
}

/** What an account holds, according to Twetch; null if Twetch doesn't say. */
export async function twetchPublicWallet(userId: number, send?: Request): Promise<TwetchPublicWallet | null> {
  const answer = await askTwetch(`/v1/wallet/${pathOf(userId)}/public`, 12, send)
  // A refused request does not throw here: the wallet stays null, no balance is found, and the
  // caller gets null.
  const wallet = answer.ok ? parseJson(await answer.text()) : null
  const balance = finite(pick(wallet, 'balanceSats'))
  // The balance is the one required field. A missing count or time only leaves its own field null.
  if (balance === null) return null
  return {
    balanceSats: Math.round(balance),
    coinCount: finite(pick(wallet, 'coinCount')),
    asOfMs: finite(pick(wallet, 'asOfMs')),
  }
}

export async function twetchProfile(userId: number, send?: Request): Promise<TwetchProfile | null> {
  const user = await readTwetch(`/v1/users/${pathOf(userId)}`, 12, send)
  if (!user) return null
  // A field of the wrong type becomes null instead of failing the whole profile, and an unusable
  // `id` falls back to the number that was asked for. The public key is lower-cased so that it has
  // one spelling.
  return {
    id: userNumber(pick(user, 'id')) ?? userId,
    name: text(pick(user, 'name')),
    icon: text(pick(user, 'icon')),
    publicKey: text(pick(user, 'publicKey'))?.toLowerCase() ?? null,
  }
}

/** Where Twetch keeps an account's collectibles, or null. */
export async function twetchNftAddress(
  userId: number,
  send?: Request,
): Promise<{ address: string; derived: boolean } | null> {
  const answer = await readTwetch(`/v1/users/${pathOf(userId)}/derev-address`, 12, send)
  const address = text(pick(answer, 'address'))
  // The address must decode, or the result is null. `derived` is true only for a literal true, not
  // for 1 or "true".
  return address && hashOfAddress(address) ? { address, derived: pick(answer, 'derived') === true } : null
}

interface TwetchRegistration {
  /** The HTTP status. */
  readonly status: number
  /**
   * Null when the answer names no valid user number, which can happen whatever the status is.
   */
  readonly userId: number | null
  readonly existing: boolean
  readonly error: string | null
}

/**
 * Tells Twetch an account's key and the address of its collectibles, signed with that key. If Twetch refuses, `error`
 * says so.
 */
export async function twetchConfirm(
  key: Uint8Array,
  derevAddress: string,
  send?: Request,
  ts = networkNow(),
): Promise<TwetchRegistration> {
  const publicKey = publicKeyOf(key)
  const pubkey = toHex(publicKey)
  const address = addressOf(publicKey)
  // The signature covers these five values in this order, joined by single spaces. The record
  // below carries the same values, with `ts` as `healTs`; changing one of them, the order or the
  // separator in only one place would make the signature stop matching what is sent.
  const healSig = signMessage(key, ['twetch-wallet-heal', pubkey, address, derevAddress, ts].join(' '))
  const { origin } = new URL(hosts.twetchSite)
  const record = { pubkey, address, derevAddress, healTs: ts, healSig }
  // `origin` has no path and no trailing slash, so the referer adds the slash itself.
  const answer = await postTwetch('/v1/auth/register', record, 15, send, { origin, referer: `${origin}/` })
  // The body is read whatever the status is, so `userId` and `existing` may be filled even on a
  // refusal. Only `error` tells whether Twetch accepted, and it is null exactly when the answer
  // was ok.
  const said = parseJson(await answer.text())
  return {
    status: answer.status,
    userId: userNumber(pick(said, 'userId')),
    existing: pick(said, 'existing') === true,
    error: answer.ok ? null : `Twetch answered ${answer.status}`,
  }
}
