// Reads posts from the reader. They come from all apps.
import {
  count,
  flag,
  listOf,
  maybe,
  number,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  TXID,
  text,
} from '#common/shape.ts'
import { calledAt } from '../called-at.ts'
import { PersonName } from '../person-name.ts'
import { communityClient } from '../reader/community.ts'

const truth: Shape<boolean> = (value) => value === true || value === 1

export const FeedPost = record({
  txid: TXID,
  body: or(text, ''),
  image: maybe(text),
  /** Unix seconds. */
  ts: or(number, 0),
  reply_to: maybe(text),
  board: maybe(text),
  board_no: maybe(number),
  app: maybe(text),
  author_addr: maybe(text),
  author_name: maybe(PersonName),
  handle: maybe(text),
  anon: truth,
  flags: listOf(record({ code: text, name: or(text, ''), image: maybe(text) })),
  flag_choice: maybe(text),
  /** The author's country, as a two-letter code. */
  geo: maybe(text),
  seat: maybe(text),
  sticky: truth,
  bumped: maybe(number),
  likes: or(number, 0),
  dislikes: or(number, 0),
  /** The number of replies; 0 if the reader does not say. Lists always have the number. */
  replies: or(count, 0),
})
export type FeedPost = Read<typeof FeedPost>

/** Splits a post. The title is the first line that is not empty; the text begins at the second line. */
export function partsOf(body: string): { title: string; text: string } {
  const lines = body.split('\n')
  return { title: lines.find((line) => line.trim())?.trim() ?? '(untitled)', text: lines.slice(1).join('\n').trim() }
}

/** The author's name, handle or number; if none is known, the start of their address, or "someone". */
export const authorName = ({ author_name, handle, author_addr }: FeedPost): string =>
  author_name || handle || calledAt(author_addr) || author_addr?.slice(0, 8) || 'someone'

const Board = record({
  slug: text,
  name: or(text, ''),
  description: or(text, ''),
  owner: orNull(text),
  private: or(flag, false),
})
export type Board = Read<typeof Board>

const client = communityClient({})

/** Returns the public boards. */
export async function readBoards(): Promise<Board[]> {
  const { boards } = await client.readerGet('/boards', record({ boards: listOf(Board) }))
  return boards.filter((board) => !board.private)
}

/** If a list has fewer posts than this, a longer one is read. */
const POSTS_MIN = 30

/**
 * Returns the newest posts, but no replies. `board` and `app` limit them to one board or app. The reader lists replies
 * among the posts, so the replies to a single post can fill a list and hide all others.
 */
export async function readFeed(board: string | null, limit: number, app?: string): Promise<FeedPost[]> {
  const asked = `/feed?board=${encodeURIComponent(board ?? 'all')}&app=${app ?? 'all'}${app ? '&strict=1' : ''}`
  const rowsIn = async (rows: number) =>
    (await client.readerGet(`${asked}&limit=${rows}`, record({ posts: listOf(FeedPost) }))).posts
  const postsIn = (rows: readonly FeedPost[]) => rows.filter(({ reply_to }) => !reply_to)
  const newest = await rowsIn(limit)
  const isEnough = newest.length < limit || postsIn(newest).length >= POSTS_MIN
  return postsIn(isEnough ? newest : await rowsIn(limit * 4).catch(() => newest)).slice(0, limit)
}

export interface Thread {
  post: FeedPost
  replies: FeedPost[]
}

export const readThread = (txid: string): Promise<Thread> =>
  client.readerGet(`/post/${txid}`, record({ post: FeedPost, replies: listOf(FeedPost) }))
