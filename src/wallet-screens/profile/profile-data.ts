// What the network knows of the user: the saved profile, numbers, flags, and the collectible worn as a picture.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { networkAnswerError, readerAnswer, textOr } from '#reader/answer.ts'

/** The flag of the country somebody writes from. */
export const COUNTRY_FLAG = 'geo'

export interface SavedProfile {
  name: string
  bio: string
  /** References: "ord://…", "b://…", a web address. */
  pfp: string | null
  banner: string | null
  /** The number shown, when one was chosen. */
  number: number | null
  flag: string
}

export interface EarnedFlag {
  code: string
  name?: string
}

/** What the network found about a collectible worn as a picture. */
export interface NftFace {
  nft: string
  /** null while it is being checked. */
  ok: boolean | null
  rarity?: string
  rank?: number
  name?: string
  why?: string
}

export interface ProfileData {
  saved: SavedProfile
  /** Ascending. */
  numbers: number[]
  /** The address that holds the user's number. */
  holder: string | null
  flags: EarnedFlag[]
  face: NftFace | null
}

/** Fails when the saved profile cannot be read: saving over it unread would wipe it. */
export async function readProfile(address: string): Promise<ProfileData> {
  const [saved, numbers, flags, face] = await Promise.all([
    readSaved(address),
    readNumbers(address).catch(() => []),
    readFlags(address).catch(() => []),
    readNftFace(`/api/nft-face/${address}`).catch(() => null),
  ])
  return { saved, numbers, holder: await readHolder(numbers), flags, face }
}

async function readSaved(address: string): Promise<SavedProfile> {
  const answer = await readerAnswer(`/api/profile-addr/${address}`)
  // Somebody without a profile is not found, or has an empty one.
  if (!answer.ok && answer.status !== 404) throw networkAnswerError(answer)
  const { profile } = answer.body
  const field = (name: string) => textOr(pick(profile, name), null)
  const number = pick(profile, 'display_handle')
  return {
    name: field('name') ?? '',
    bio: field('bio') ?? '',
    pfp: field('pfp'),
    banner: field('banner'),
    number: number === null || number === undefined || !Number.isInteger(Number(number)) ? null : Number(number),
    flag: field('flag') ?? COUNTRY_FLAG,
  }
}

async function readNumbers(address: string): Promise<number[]> {
  const { body } = await readerAnswer(`/api/owned/${address}`)
  const owned = Array.isArray(body.owned) ? body.owned : []
  const numbers = owned.map((entry) => Number(typeof entry === 'object' ? pick(entry, 'number') : entry))
  return numbers.filter(Number.isFinite).sort((a, b) => a - b)
}

async function readHolder(numbers: readonly number[]): Promise<string | null> {
  for (const number of numbers) {
    const answer = await readerAnswer(`/api/handle/${number}`).catch(() => null)
    const holder = pick(answer?.body, 'handle', 'owner_addr')
    if (typeof holder === 'string' && holder) return holder
  }
  return null
}

export async function readFlags(address: string): Promise<EarnedFlag[]> {
  const { body } = await readerAnswer(`/api/flags/${address}`)
  return Array.isArray(body.earned) ? body.earned.filter((flag) => typeof pick(flag, 'code') === 'string') : []
}

async function readNftFace(path: string, init?: RequestInit): Promise<NftFace | null> {
  const { ok, status, body } = await readerAnswer(path, init)
  if (status === 429) throw new Failure('busy', 'The network checks it later.')
  return ok && typeof body.nft === 'string' && body.nft ? (body as unknown as NftFace) : null
}

/** Asks the network to look at the collectible again; null when it has not settled. */
export async function checkNftFace(address: string, nft: string, wait: () => Promise<void>): Promise<NftFace | null> {
  for (let tries = 0; tries < 5; tries++) {
    if (tries > 0) await wait()
    try {
      const face = await readNftFace(`/api/nft-face/${address}/check`, { method: 'POST' })
      if (face?.nft === nft && typeof face.ok === 'boolean') return face
    } catch (error) {
      if (error instanceof Failure) return null
    }
  }
  return null
}
