// The user's name and picture and the price of a dollar, for pages that use the Yours interface.

import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { picUrl } from '#people/pictures/references.ts'
import { readSatsPerUsd } from '#reader/rate.ts'
import { fetchReaderJson } from '#reader/reader.ts'
import { isUnlocked } from '../session.ts'
import { identityAddress } from '../wallet/identity.ts'

const RATE_GOOD_FOR_MS = 5 * 60_000

const NOBODY = { displayName: 'Quenrix', avatar: '' }

/**
 * The user's name and picture, as the network knows them. The name is "Quenrix" for users without a number, and while
 * the wallet is locked.
 */
export async function yoursProfile(): Promise<{ displayName: string; avatar: string }> {
  if (!isUnlocked()) return NOBODY
  const { address } = await identityAddress()
  const person = pick(await fetchReaderJson(`/api/who?addrs=${address}`), address)
  const number = pick(person, 'number')
  if (typeof number !== 'number') return NOBODY
  const name = pick(person, 'name')
  return { displayName: typeof name === 'string' && name ? name : `#${number}`, avatar: await avatarOf(number) }
}

async function avatarOf(number: number): Promise<string> {
  const answer = await fetchReaderJson(`/api/profile/${number}`).catch(() => null)
  const picture = pick(answer, 'profile', 'pfp')
  return (typeof picture === 'string' && picUrl(picture)) || ''
}

let rate = { at: 0, sats: 0 }

/**
 * How many satoshis a dollar buys; 0 if the reader does not know. Throws if the reader gives no answer, or an error.
 */
export async function satsPerUsd(): Promise<number> {
  if (now() - rate.at < RATE_GOOD_FOR_MS) return rate.sats
  const sats = await readSatsPerUsd()
  if (sats > 0) rate = { at: now(), sats }
  return sats
}
