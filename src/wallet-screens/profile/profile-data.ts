// Reads the user's profile from the reader, with their numbers, flags and the collectible in their picture.
import { codeOf, Failure } from '#common/errors.ts'
import { flag, listOf, maybe, number, or, orNull, type Read, readAs, record, type Shape, words } from '#common/shape.ts'
import { readOwnNumbers, UserNumber } from '#people/numbers.ts'
import { askReader, networkAnswerError, readerAnswer } from '#reader/answer.ts'

/** The code for the flag of the country where the user is. */
export const COUNTRY_FLAG = 'geo'

export interface SavedProfile {
  name: string
  bio: string
  /** A reference to the picture: "ord://…", "b://…" or a web address. */
  pfp: string | null
  banner: string | null
  /** The user number to show next to the name; null if the user chose none. */
  number: number | null
  flag: string
}

const Flag = record({ code: words, name: maybe(words) })
type EarnedFlag = Read<typeof Flag>

/** The network's check of a collectible that somebody has as their picture. */
const Face = record({
  nft: words,
  /** Whether the collectible counts; null until the network has checked it. */
  ok: orNull(flag),
  rarity: maybe(words),
  rank: maybe(number),
  name: maybe(words),
  why: maybe(words),
})
export type NftFace = Read<typeof Face>

export interface ProfileData {
  saved: SavedProfile
  /** Ascending. */
  numbers: number[]
  /** The address that holds the user's number. */
  holder: string | null
  flags: EarnedFlag[]
  face: NftFace | null
}

/**
 * Reads a profile. Throws if a part that is saved with it can't be read at the moment: the next save would delete that
 * part.
 */
export async function readProfile(address: string): Promise<ProfileData> {
  const [saved, numbers, flags, face] = await Promise.all([
    readSaved(address),
    readOwnNumbers(address).catch((error) => {
      if (codeOf(error) === 'refused') return null
      throw error
    }),
    readFlags(address).catch(() => []),
    readIfThere(`/api/nft-face/${address}`, Face),
  ])
  // Both requests were refused. The reader never does that, so another server on the way must have answered.
  if (!saved && !numbers) throw new Failure('busy', 'Your profile could not be read just now. Try again later.')
  return {
    saved: saved ?? NO_PROFILE,
    numbers: numbers ?? [],
    holder: await readHolder(numbers ?? []),
    flags,
    face,
  }
}

const Profile = record({
  name: or(words, ''),
  bio: or(words, ''),
  pfp: orNull(words),
  banner: orNull(words),
  display_handle: orNull(UserNumber),
  flag: or(words, COUNTRY_FLAG),
})

const NO_PROFILE: SavedProfile = { name: '', bio: '', pfp: null, banner: null, number: null, flag: COUNTRY_FLAG }

/** Returns null if the reader answers "not found". For a user without a profile, it may also send an empty one. */
async function readSaved(address: string): Promise<SavedProfile | null> {
  const answer = await readerAnswer(`/api/profile-addr/${address}`)
  if (answer.status === 404) return null
  if (!answer.ok) throw networkAnswerError(answer)
  const profile = readAs(Profile, answer.body.profile ?? {})
  if (!profile) throw networkAnswerError(answer)
  const { display_handle, ...saved } = profile
  return { ...saved, number: display_handle }
}

const Handle = record({ handle: record({ owner_addr: words }) })

async function readHolder(numbers: readonly number[]): Promise<string | null> {
  let unread: unknown = null
  for (const number of numbers) {
    try {
      const known = await readIfThere(`/api/handle/${number}`, Handle)
      if (known) return known.handle.owner_addr
    } catch (error) {
      unread = error
    }
  }
  if (unread) throw unread
  return null
}

export async function readFlags(address: string): Promise<EarnedFlag[]> {
  return (await askReader(`/api/flags/${address}`, record({ earned: listOf(Flag) }))).earned
}

/**
 * Returns null if the network has no such record, refuses to send it, or sends something else. Throws if the request
 * may work later.
 */
async function readIfThere<Value>(path: string, shape: Shape<Value>): Promise<Value | null> {
  const answer = await readerAnswer(path)
  if (answer.ok) return readAs(shape, answer.body)
  const refusal = networkAnswerError(answer)
  if (codeOf(refusal) === 'busy') throw refusal
  return null
}

/** Asks the network to check a collectible, up to five times. Returns null if there is no result yet. */
export async function checkNftFace(address: string, nft: string, wait: () => Promise<void>): Promise<NftFace | null> {
  for (let tries = 0; tries < 5; tries++) {
    if (tries > 0) await wait()
    try {
      const { ok, status, body } = await readerAnswer(`/api/nft-face/${address}/check`, { method: 'POST' })
      // Too many requests. The network checks the collectible later by itself.
      if (status === 429) return null
      const face = ok ? readAs(Face, body) : null
      if (face?.nft === nft && typeof face.ok === 'boolean') return face
    } catch {
      // The loop asks again.
    }
  }
  return null
}
