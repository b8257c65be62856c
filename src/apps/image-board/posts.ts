// How posts of the image board are numbered, quoted and told apart.
import { listOf, or, orNull, record, text } from '#common/shape.ts'
import { twoDigits } from '#common/texts/numbers.ts'
import type { FeedPost, Thread } from '#people/feed/feed.ts'

export const APP = 'hexrel'

/** A post's number on the board, or the beginning of its txid if it has none. */
export const numberOf = ({ board_no, txid }: Pick<FeedPost, 'board_no' | 'txid'>): string =>
  board_no ? String(board_no) : txid.slice(0, 7)

/** A short name that tells posters apart: eight characters of their address. */
export const posterOf = ({ author_addr }: FeedPost): string | null => author_addr?.slice(1, 9) || null

/** A colour for each poster, as a hue from 0 to 359. */
export const hueOf = (poster: string): number =>
  [...poster].reduce((value, letter) => (value * 31 + letter.charCodeAt(0)) >>> 0, 0) % 360

interface ShownFlag {
  title: string
  picture?: string
  sign?: string
}

/** The earned flag that the poster chose, or their first one. If that gives no picture, the flag of their country. */
export function flagOf({ flags, flag_choice, geo }: FeedPost): ShownFlag | null {
  const flag = flags.find(({ code }) => code === flag_choice) ?? flags[0]
  if (flag?.image) return { title: flag.name, picture: flag.image }
  if (!geo || !/^[a-z]{2}$/i.test(geo)) return null
  const title = geo.toUpperCase()
  // The device itself draws these two letters as a flag, so no other server learns who reads the board.
  const sign = String.fromCodePoint(...[...title].map((letter) => letter.charCodeAt(0) + 0x1f1a5))
  return { title, sign }
}
const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']

/** "04/09/26(Thu)13:05:09", in local time. */
export function stampOf(ts: number): string {
  const date = new Date(ts * 1000)
  const day = [date.getMonth() + 1, date.getDate(), date.getFullYear() % 100].map(twoDigits).join('/')
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')
  return `${day}(${DAYS[date.getDay()]})${time}`
}

type Piece = { kind: 'text'; text: string } | { kind: 'quote'; of: string }
interface Line {
  green: boolean
  pieces: Piece[]
}

/** Splits a text into lines. ">>4821" becomes a quote of that post. A line that begins with a single ">" is green. */
export const linesOf = (body: string): Line[] =>
  body.split('\n').map((line) => ({
    green: line.startsWith('>') && !line.startsWith('>>'),
    pieces: line
      .split(/(>>\w+)/)
      .filter(Boolean)
      .map((part) => (/^>>\w+$/.test(part) ? { kind: 'quote', of: part.slice(2) } : { kind: 'text', text: part })),
  }))

export interface Index {
  /** The posts by their number, and by the beginning of their txid. */
  byNumber: ReadonlyMap<string, FeedPost>
  /** A quoted number → the numbers of the posts that quote it. */
  quotedBy: ReadonlyMap<string, readonly string[]>
  /** Poster → how many of these posts they wrote. */
  posts: ReadonlyMap<string, number>
}

export function indexOf(posts: readonly FeedPost[]): Index {
  const byNumber = new Map(posts.flatMap((post) => [[post.txid.slice(0, 7), post] as const, [numberOf(post), post]]))
  const quotedBy = new Map<string, string[]>()
  const count = new Map<string, number>()
  for (const post of posts) {
    const number = numberOf(post)
    const quoted = new Set([...post.body.matchAll(/>>(\w+)/g)].map(([, of = '']) => of))
    for (const of of quoted) quotedBy.set(of, [...(quotedBy.get(of) ?? []), number])
    const poster = posterOf(post)
    if (poster) count.set(poster, (count.get(poster) ?? 0) + 1)
  }
  return { byNumber, quotedBy, posts: count }
}

const bumpOf = ({ bumped, ts }: FeedPost): number => bumped ?? ts

/** Pinned threads first, then the ones with the latest activity. */
export const byBump = (posts: readonly FeedPost[]): FeedPost[] =>
  [...posts].sort((a, b) => Number(b.sticky) - Number(a.sticky) || bumpOf(b) - bumpOf(a))

export const inOrder = ({ post, replies }: Thread): FeedPost[] => [post, ...[...replies].sort((a, b) => a.ts - b.ts)]

const Banner = record({ url: orNull(text), file: orNull(text), enabled: or((value) => Number(value ?? 1), 1) })
export const Banners = record({ banners: listOf(Banner) })

const FALLBACK = ['4bstract.gif', 'hexrel-logo.gif', 'hexrel_gridblocks.gif', 'hexrelsaw.jpg', 'anaglyph.jpg']

/**
 * Returns the paths of the banners to choose from: those that are enabled and in the reader's own folder, or a fixed
 * list if there are none.
 */
export function bannerPaths(
  banners: readonly { url: string | null; file: string | null; enabled: number }[],
): string[] {
  const listed = banners
    .filter(({ enabled }) => enabled !== 0)
    .map(({ url, file }) => url ?? `/banners/${file}`)
    .filter((path) => /^\/banners\/[\w-]+\.\w+$/.test(path))
  return listed.length > 0 ? listed : FALLBACK.map((file) => `/banners/${file}`)
}
