// A message as the chat shows it.
import { unixNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import type { FaceRing } from '#common/types/people.ts'
import { calledAt } from '#people/called-at.ts'
import { picsIn, stagedPicUrl } from '#people/chat/memes/references.ts'
import { picUrl } from '#people/pictures/references.ts'
import { ringOf } from '#people/rings.ts'

export interface Line {
  id: number
  /** The id by which a reaction names this message. If it is "", the reaction uses `id`. */
  mid: string
  /** null for somebody who hides their name. */
  from: string | null
  /** "you", "Anonymous", or the sender's name, number or short address. Anybody may choose any name. */
  who: string
  pic: string | null
  ring?: FaceRing
  /** Unix seconds. */
  ts: number
  /** The text without its pictures; null if this wallet cannot open the message. */
  words: string | null
  pics: readonly string[]
  own: boolean
  /**
   * Set for a message that the user has sent to the general room, until it comes back from the network. Until then,
   * messages that others wrote before it may be missing.
   */
  sent?: true
  /** Emoji → addresses. */
  reactions: Readonly<Record<string, readonly string[]>>
  flag?: { src: string; name: string }
}

const LINES_MAX = 80
/** How much of a message is shown. One endless word of Arabic letters could stop the page for seconds. */
const WORDS_MAX = 4_000
const SAME_BREATH_SECONDS = 300
const FLAG_NAME_MAX = 60

export const shortAddress = (address: string | null | undefined): string =>
  address ? `${address.slice(0, 5)}…${address.slice(-4)}` : 'someone'

export function senderName({ anon, nick, name, number, from }: ChatMessage): string {
  if (anon) return 'Anonymous'
  return nick || name || (number === null ? (calledAt(from) ?? shortAddress(from)) : `#${number}`)
}

const plain = (text: string | null): string => (text ?? '').replace(/\s+/g, ' ').trim()
const picturesOf = (refs: readonly string[]) => refs.flatMap((ref) => stagedPicUrl(ref) ?? [])

/**
 * Whether the user has written `body` since the line with the id `after`. Lines without a name also count, because the
 * user may have written them.
 */
export function wasSaid(lines: readonly Line[], body: string, after: number): boolean {
  const { words, refs } = picsIn(body)
  const pics = picturesOf(refs).join()
  return lines.some(
    (line) =>
      line.id > after && (line.own || !line.from) && plain(line.words) === plain(words) && line.pics.join() === pics,
  )
}

const FILE = /^(?:chat\/)?([0-9a-f]{32}\.[a-z0-9]{1,5})$/

/**
 * Returns the addresses of pictures that were sent as files. Leaves out encrypted messages, because their files are
 * encrypted, too.
 */
function filePictures({ enc, file, img }: ChatMessage): string[] {
  const refs = enc ? [] : [file?.mime.startsWith('image/') ? file.ref : undefined, img]
  return refs.flatMap((ref) => {
    const [, name] = FILE.exec(ref ?? '') ?? []
    return name ? `${hosts.reader}/api/chat/file/${name}` : []
  })
}

/**
 * Turns a message into a line. `text` is its readable text; null if this wallet cannot open it. `me` is the user's
 * address.
 */
export function toLine(message: ChatMessage, text: string | null, me: string): Line {
  const { id, mid, anon, from, pfp, pq, pr, ts, reactions = {}, flagImage, flagName } = message
  const files = filePictures(message)
  // Leave out the words "a picture" if the picture itself is shown.
  const { words, refs } = picsIn(files.length > 0 ? text?.replace(/^📎 a picture(?: · )?/, '') : text)
  const own = me !== '' && from === me
  const ring = anon || !pfp ? undefined : ringOf({ q: pq, r: pr })
  return {
    id,
    mid,
    own,
    reactions,
    from: anon ? null : from,
    who: own && !anon ? 'you' : senderName(message),
    pic: anon ? null : picUrl(pfp),
    ts: ts || unixNow(),
    words: text === null ? null : words.length > WORDS_MAX ? `${words.slice(0, WORDS_MAX)}…` : words,
    pics: [...picturesOf(refs), ...files],
    ...(ring && { ring }),
    ...(flagImage &&
      !anon && { flag: { src: hosts.reader + flagImage, name: (flagName || 'A flag').slice(0, FLAG_NAME_MAX) } }),
  }
}

/**
 * Returns the newest `most` lines of both lists, in order. If a line is in both, only the copy in `added` is returned.
 */
export function mergeLines(old: readonly Line[], added: readonly Line[], most = LINES_MAX): readonly Line[] {
  const newest = old.at(-1)?.id ?? 0
  const [line] = added
  // Most often, there is just one new line, at the end.
  if (line && added.length === 1 && line.id > newest) return [...old, line].slice(-most)
  const byId = new Map([...old, ...added].map((one) => [one.id, one]))
  return [...byId.values()].sort((a, b) => a.id - b.id).slice(-most)
}

/** How old a message has to be before the network's answers are sure to contain it. */
const SETTLED_SECONDS = 60

/** The id of the newest line that is old enough to have reached all of the network; 0 if there is none. */
export const settledTo = (lines: readonly Line[]): number =>
  lines.findLast(({ sent, ts }) => !sent && unixNow() - ts > SETTLED_SECONDS)?.id ?? 0

/**
 * Leaves out the lines that were deleted on the network. `page` is the network's newest page of messages, oldest first,
 * and `settled` is what `settledTo` returned before that page was asked for.
 */
export function withoutGone(
  lines: readonly Line[],
  page: readonly Pick<ChatMessage, 'id' | 'hidden'>[],
  settled: number,
): readonly Line[] {
  const ids = new Set(page.flatMap(({ id, hidden }) => (hidden ? [] : id)))
  // An empty page means that everything was deleted.
  const first = page[0]?.id ?? 0
  const last = Math.max(settled, page.at(-1)?.id ?? 0)
  return lines.filter(({ id }) => id < first || id > last || ids.has(id))
}

/**
 * The id of the newest line that came from the network. A message that the user has just sent doesn't count: messages
 * that others wrote before it may still be missing.
 */
export const heardTo = (lines: readonly Line[]): number | undefined => lines.findLast(({ sent }) => !sent)?.id

/**
 * Whether a line needs no name and face of its own, because the same person wrote the line before it a short time ago.
 * This compares addresses, because anybody may choose any name.
 */
export const goesOn = (line: Line, before: Line | undefined): boolean =>
  line.from !== null && line.from === before?.from && line.ts - before.ts < SAME_BREATH_SECONDS

export const lineText = ({ words, pics }: Pick<Line, 'words' | 'pics'>): string =>
  words || (pics.length > 0 ? '🖼 a picture' : '')

/** Returns the line with the user's reaction if `stands` is true, and without it otherwise. */
export function withReaction(line: Line, emoji: string, me: string, stands: boolean): Line {
  const others = (line.reactions[emoji] ?? []).filter((address) => address !== me)
  const people = stands ? [...others, me] : others
  const { [emoji]: _, ...rest } = line.reactions
  if (people.length === 0) return { ...line, reactions: rest }
  return { ...line, reactions: { ...line.reactions, [emoji]: people } }
}
