// Finds and writes references to pictures on chain in chat messages.
import { picUrl } from '../../pictures/references.ts'

const REFS_MAX = 4
const STANDING_ALONE = /(^|\s)(ord:\/\/[0-9a-f]{64}_\d{1,6}|b:\/\/[0-9a-f]{64})(?=\s|$)/gi

/** Splits a message into up to four references to pictures, and the rest of the text. */
export function picsIn(text: string | null | undefined): { words: string; refs: string[] } {
  const refs: string[] = []
  const rest = (text ?? '').replace(STANDING_ALONE, (whole: string, before: string, found: string) => {
    const ref = found.toLowerCase()
    if (refs.includes(ref)) return before
    if (refs.length === REFS_MAX) return whole
    refs.push(ref)
    return before
  })
  if (refs.length === 0) return { words: rest, refs }
  const words = rest
    .replace(/[ \t]{2,}/g, ' ')
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{2,}/g, '\n')
    .trim()
  return { words, refs }
}

/**
 * Turns a reference into its usual form: "ORD://<txid>.007" → "ord://<txid>_7". A txid alone becomes "b://<txid>". null
 * for any other text.
 */
export function refOf(text: unknown): string | null {
  const given = typeof text === 'string' ? text.trim().toLowerCase() : ''
  const [, piece, vout] = /^(?:ord:\/\/)?([0-9a-f]{64})[._](\d{1,6})$/.exec(given) ?? []
  if (piece) return `ord://${piece}_${Number(vout)}`
  const [, file] = /^(?:b:\/\/)?([0-9a-f]{64})$/.exec(given) ?? []
  return file ? `b://${file}` : null
}

/** Returns the text of a message with a meme: the words, then the reference. */
export function memeBody(ref: string, words = ''): string {
  const said = words.trim()
  return said ? `${said}\n${ref}` : ref
}

const TITLE_MAX = 80

/** Makes a title from a file's name: "my_funny-cat.jpeg" → "my funny cat". */
export const titleOf = (fileName: string): string =>
  fileName
    .replace(/\.[a-z0-9]{1,5}$/i, '')
    .replace(/[_-]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, TITLE_MAX)

const TAG_MAX = 40
const TAGS_MAX = 24

/** Splits typed tags: "Pepe, #GM,  reaction ,pepe" → pepe, gm, reaction. */
export function cleanTags(text: string): string[] {
  const tags = text.split(/[,#\n\r]+/).map((tag) => tag.trim().toLowerCase().replace(/\s+/g, ' '))
  return [...new Set(tags)].filter((tag) => tag !== '' && tag.length <= TAG_MAX).slice(0, TAGS_MAX)
}

/** Local URLs of memes that were just added, by reference. The network may not show these memes yet. */
export const stagedPictures = new Map<string, string>()

export const stagedPicUrl = (ref: string): string | null => stagedPictures.get(ref) ?? picUrl(ref)
