// What the user lets the assistant know about them, and what it must never see.
import { as, flag, or, type Read, readAs, record, text } from '#common/shape.ts'
import { readKept, writeKept } from './kept.ts'

export const NOTE_MAX = 1500
export const WORDS_MAX = 2000

const upTo = (most: number) =>
  or(
    as(text, (value) => value.slice(0, most)),
    '',
  )

const Profile = record({
  /** Whether the note and parts of earlier conversations are sent with each question. */
  on: or(flag, true),
  /** What the user wrote about themselves. */
  note: upTo(NOTE_MAX),
  /** Whether private details are replaced by made-up ones before anything is sent. */
  hide: or(flag, true),
  /** Names and places to keep private, as typed. `parseWordList` reads them. */
  words: upTo(WORDS_MAX),
})
export type Profile = Read<typeof Profile>

export const DEFAULT_PROFILE: Profile = { on: true, note: '', hide: true, words: '' }

export const loadProfile = async (address: string): Promise<Profile> =>
  readAs(Profile, await readKept('you', address)) ?? DEFAULT_PROFILE

export const saveProfile = (address: string, profile: Profile): Promise<void> =>
  writeKept('you', address, readAs(Profile, profile))
