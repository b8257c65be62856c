// The emoji by group, as Unicode lists them. The list is large, so only load this file together with a screen that
// shows emoji.

import unicode from 'unicode-emoji-json/data-by-group.json'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

export type Emoji = readonly [emoji: string, name: string]

export interface EmojiGroup {
  id: string
  name: string
  icon: string
  list: readonly Emoji[]
}

/** The newest version of the emoji list that phones from a few years ago can draw, too. */
const NEWEST_VERSION = 15

const listOf = (...names: readonly string[]): Emoji[] =>
  names.flatMap((wanted) =>
    (unicode.find(({ name }) => name === wanted)?.emojis ?? [])
      .filter(({ emoji_version }) => Number(emoji_version) <= NEWEST_VERSION)
      .map(({ emoji, name }) => [emoji, name] as const),
  )

export const EMOJI_GROUPS: readonly EmojiGroup[] = [
  { id: 'people', name: 'People', icon: '😀', list: listOf('Smileys & Emotion', 'People & Body') },
  { id: 'nature', name: 'Nature', icon: '🌿', list: listOf('Animals & Nature') },
  { id: 'food', name: 'Food', icon: '🍔', list: listOf('Food & Drink') },
  { id: 'activities', name: 'Activities', icon: '⚽', list: listOf('Activities') },
  { id: 'travel', name: 'Travel', icon: '✈️', list: listOf('Travel & Places') },
  { id: 'objects', name: 'Objects', icon: '💡', list: listOf('Objects') },
  { id: 'symbols', name: 'Symbols', icon: '❤️', list: listOf('Symbols') },
  { id: 'flags', name: 'Flags', icon: '🏳️', list: listOf('Flags') },
]

const ALL = EMOJI_GROUPS.flatMap(({ list }) => list)
export const EMOJI_COUNT = ALL.length

let names: ReadonlyMap<string, string> | null = null

/** Returns "" for an emoji that is not in the table. */
export function emojiNameOf(emoji: string): string {
  names ??= new Map(ALL)
  return names.get(emoji) ?? ''
}

const FOUND_MAX = 400

/** Finds emoji by words of their names: "thumbs up", ":thumbs_up:". Returns null if the search is empty. */
export function findEmoji(query: string): readonly Emoji[] | null {
  const words = query
    .trim()
    .toLowerCase()
    .replace(/^:|:$/g, '')
    .split(/[\s_]+/)
    .filter(Boolean)
  if (words.length === 0) return null
  return ALL.filter(([, name]) => words.every((word) => name.toLowerCase().includes(word))).slice(0, FOUND_MAX)
}

const RECENT_KEY = 'quenrix.emoji.recent.v1'
const RECENT_MAX = 24

/** The emoji that the user picked last, the latest first. */
export function readRecentEmoji(): string[] {
  const stored = readStoredJson(RECENT_KEY)
  if (!Array.isArray(stored)) return []
  return stored.filter((emoji): emoji is string => typeof emoji === 'string').slice(0, RECENT_MAX)
}

export function rememberEmoji(emoji: string): void {
  const others = readRecentEmoji().filter((one) => one !== emoji)
  writeStoredJson(RECENT_KEY, [emoji, ...others].slice(0, RECENT_MAX))
}
