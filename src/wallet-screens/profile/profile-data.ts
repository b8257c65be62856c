// What the network knows about the user: the saved profile, numbers, flags, and the collectible worn as a picture.
import { codeOf, Failure } from '#common/errors.ts'
import { flag, listOf, maybe, number, or, orNull, type Read, readAs, record, type Shape, words } from '#common/shape.ts'
import { readOwnNumbers, UserNumber } from '#people/numbers.ts'
import { askReader, networkAnswerError, readerAnswer } from '#reader/answer.ts'

/** The flag of the country somebody writes from. */
export const COUNTRY_FLAG = 'geo'

export interface SavedProfile {
  name: string
  bio: string
  /** References: "ord://…", "b://…", a web address. */
  pfp: string | null
  banner: string | null
  /** The number to show, if one was chosen. */
  number: number | null
  flag: string
}

const Flag = record({ code: words, name: maybe(words) })
type EarnedFlag = Read<typeof Flag>

/** What the network found about a collectible worn as a picture. */
const Face = record({
  nft: words,
  /** null while it is being checked. */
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

/** Fails if anything that is saved with the profile can't be read: the next save would wipe it. */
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
  // If neither the profile nor the numbers are found, the answer is not from the reader, but from something in front of
  // it that answers everything like that.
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

/** Returns null if no profile is found. The reader may also send an empty one for somebody who has none. */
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

/** Returns null if the network has no such record, or refuses. Throws if the network could not say. */
async function readIfThere<Value>(path: string, shape: Shape<Value>): Promise<Value | null> {
  const answer = await readerAnswer(path)
  if (answer.ok) return readAs(shape, answer.body)
  const refusal = networkAnswerError(answer)
  if (codeOf(refusal) === 'busy') throw refusal
  return null
}

/** Asks the network to look at the collectible again; null if there is no result yet. */
export async function checkNftFace(address: string, nft: string, wait: () => Promise<void>): Promise<NftFace | null> {
  for (let tries = 0; tries < 5; tries++) {
    if (tries > 0) await wait()
    try {
      const { ok, status, body } = await readerAnswer(`/api/nft-face/${address}/check`, { method: 'POST' })
      // The network checks it later.
      if (status === 429) return null
      const face = ok ? readAs(Face, body) : null
      if (face?.nft === nft && typeof face.ok === 'boolean') return face
    } catch {
      // Asked again in a moment.
    }
  }
  return null
}
