// The order of posts, and how comments branch.
import { unixNow } from '#common/clock.ts'
import { counted } from '#common/texts/numbers.ts'
import { authorName, type FeedPost, type Thread } from '#people/feed/feed.ts'

/** How many seconds newer a post with one point has to be to rank as high as a post with ten. */
const TEN_POINTS_S = 45_000
const EPOCH = 1_700_000_000

export const scoreOf = ({ likes, dislikes }: Pick<FeedPost, 'likes' | 'dislikes'>): number => likes - dislikes

export function hotRank(post: Pick<FeedPost, 'likes' | 'dislikes' | 'ts'>): number {
  const score = scoreOf(post)
  return Math.sign(score) * Math.log10(Math.max(Math.abs(score), 1)) + (post.ts - EPOCH) / TEN_POINTS_S
}

const RANKS = { hot: hotRank, new: ({ ts }: FeedPost) => ts, top: scoreOf } as const
export type Sort = keyof typeof RANKS

export const sorted = (posts: readonly FeedPost[], sort: Sort): FeedPost[] =>
  posts
    .map((post) => ({ post, rank: RANKS[sort](post) }))
    .sort((a, b) => b.rank - a.rank)
    .map(({ post }) => post)

export interface Comment extends FeedPost {
  kids: Comment[]
}

/** How deep replies are indented. A phone has no room for more, and too many levels could make the page hang. */
const DEEPEST = 8

/** The comments of a post as branches, the best first. A comment whose parent is missing is left out. */
export function branchesOf({ post, replies }: Thread): Comment[] {
  const under = new Map<string, FeedPost[]>()
  for (const reply of replies) {
    const parent = reply.reply_to || post.txid
    under.set(parent, [...(under.get(parent) ?? []), reply])
  }
  const top: Comment[] = []
  const waiting = [{ parent: post.txid, into: top, depth: 1 }]
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { parent, into, depth } = next
    const found = under.get(parent) ?? []
    // Remove these replies from the map, so that a faulty answer can't keep this loop running for ever.
    under.delete(parent)
    for (const reply of found.sort((a, b) => scoreOf(b) - scoreOf(a) || a.ts - b.ts)) {
      const comment: Comment = { ...reply, kids: [] }
      into.push(comment)
      const below = depth < DEEPEST ? { into: comment.kids, depth: depth + 1 } : { into, depth }
      waiting.push({ parent: reply.txid, ...below })
    }
  }
  return top
}

export const countIn = (comments: readonly Comment[]): number =>
  comments.reduce((sum, { kids }) => sum + 1 + countIn(kids), 0)

export const authorOf = (post: FeedPost): string => (post.anon ? '[anon]' : `u/${authorName(post)}`)

const UNITS = [
  [86_400, 'day'],
  [3600, 'hour'],
  [60, 'minute'],
] as const

export function ageOf(ts: number, now = unixNow()): string {
  const age = now - ts
  const unit = UNITS.find(([seconds]) => age >= seconds)
  return unit ? `${counted(Math.floor(age / unit[0]), unit[1])} ago` : 'just now'
}
