// The feed: posts of every app, with their votes and replies, read off the chain.
import { pick } from '#common/json.ts'
import { Refused, type Routes, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { people } from '../../people/directory.ts'
import { type GenuineRecord, genuineRecords } from '../../records/index.ts'
import { signedInCaller } from '../../sessions.ts'
import { isFounder } from '../../signed.ts'
import type { AppService } from '../apps.ts'
import { linesEverywhere } from './everywhere.ts'

interface FeedDesk {
  /** Threads that stay on top, by txid. */
  readonly sticky: Set<string>
  readonly banners: { url?: string; file?: string; enabled?: number }[]
}

const isAnonymous = ({ record }: GenuineRecord): boolean => record.anon === 1

/** Every post, oldest first. A post without a board belongs to its app. */
export function feedPosts(world: World, { sticky }: FeedDesk) {
  const known = people(world)
  // Polls and declarations stay out because `linesEverywhere` makes its own lines of them, and the
  // whole feed would otherwise show them twice.
  const posts = genuineRecords(world.main, 'morvik-post').filter(({ record }) => !record.poll && !record.declare)
  // By post, then by voter. A later reaction overwrites the voter's earlier one, so a like
  // followed by a dislike counts as one dislike and no like.
  const votes = new Map<unknown, Map<string, unknown>>()
  for (const { author, record } of genuineRecords(world.main, 'morvik-reaction')) {
    const of = votes.get(record.post) ?? new Map<string, unknown>()
    votes.set(record.post, of.set(author, record.kind))
  }
  const numbers = new Map<unknown, number>()
  const replies = new Map<unknown, GenuineRecord[]>()
  // Replies are gathered before any post is built, since the answers to a post come later in the
  // list than the post itself.
  for (const post of posts) {
    const { reply } = post.record
    if (reply) replies.set(reply, [...(replies.get(reply) ?? []), post])
  }
  const liked = (txid: string, kind: string) =>
    [...(votes.get(txid)?.values() ?? [])].filter((vote) => vote === kind).length
  return posts.map((post) => {
    const { txid, author, record } = post
    // Numbers run from 1 on each board in list order, replies included. They hold only if this
    // sees every post, which is why the routes filter afterwards.
    const number = record.board ? (numbers.get(record.board) ?? 0) + 1 : null
    if (number) numbers.set(record.board, number)
    // Null for an anonymous post, undefined for an author without a directory entry. Either way
    // the address, name, handle and seat below all come out as null.
    const person = isAnonymous(post) ? null : known.get(author)
    const answers = replies.get(txid) ?? []
    // A sage reply is counted but does not bump. With a post at 100, a reply at 110 and a sage
    // reply at 120, `replies` is 2 and `bumped` is 110.
    const last = answers.filter((answer) => !answer.record.sage).at(-1) ?? post
    return {
      txid,
      body: record.b ?? '',
      image: record.img ?? null,
      ts: Number(record.t),
      reply_to: record.reply ?? null,
      board: record.board ?? null,
      board_no: number,
      app: record.app ?? null,
      author_addr: person ? author : null,
      author_name: (person && (record.name ?? person.name)) ?? null,
      handle: person?.handle ?? null,
      anon: isAnonymous(post),
      flags: [],
      flag_choice: record.flag ?? null,
      seat: person && isFounder(world, author) ? 'founder' : null,
      sticky: sticky.has(txid),
      likes: liked(txid, 'like'),
      dislikes: liked(txid, 'dislike'),
      replies: answers.length,
      bumped: Number(last.record.t),
    }
  })
}

export const feed: AppService<FeedDesk> = {
  desk: () => ({ sticky: new Set(), banners: [] }),
  routes: (world, desk): Routes => ({
    'GET /api/feed': ({ query }) => {
      const board = query.get('board') ?? 'all'
      const app = query.get('app') ?? 'all'
      const posts = feedPosts(world, desk).filter(
        (post) => (board === 'all' || post.board === board) && (app === 'all' || post.app === app),
      )
      const isWhole = board === 'all' && app === 'all'
      // The extra lines arrive grouped by kind, so they must be sorted by time among the posts.
      // Posts alone keep their order from the chain.
      const found = isWhole ? [...posts, ...linesEverywhere(world)].sort((a, b) => a.ts - b.ts) : posts
      // Reversing comes before the cut, so the limit drops the oldest. It works in place, which is
      // fine because `found` is a fresh array in both cases.
      return { posts: found.reverse().slice(0, Number(query.get('limit') ?? 100)) }
    },
    'GET /api/post/:txid': ({ part }) => {
      const all = feedPosts(world, desk)
      const post = all.find(({ txid }) => txid === part('txid'))
      if (!post) throw new Refused(404, { error: 'There is no such post.' })
      const thread = new Set<unknown>([post.txid])
      // One pass finds nested replies because posts come oldest first and each match joins
      // `thread` at once. If B answers A and C answers B, B is added before C is tested. `add`
      // returns the set, which counts as true.
      const replies = all.filter(({ txid, reply_to }) => thread.has(reply_to) && thread.add(txid))
      return { post, replies }
    },
    'GET /api/banners': () => ({ banners: desk.banners }),
    'GET /api/admin/status/:address': ({ part }) => {
      const founder = isFounder(world, part('address'))
      return { curator: founder, seat: founder }
    },
    'POST /api/mod/sticky': async (call) => {
      // The caller comes from the session, not from a signed record as in the founders' routes of
      // the desktop, and is checked before the body is read.
      if (!isFounder(world, signedInCaller(world, call)))
        throw new Refused(403, { error: 'Only moderators may do that.' })
      const body = await recordIn(call)
      const txid = String(pick(body, 'txid'))
      // Setting or clearing twice changes nothing more. `feedPosts` reads this set on each
      // request, so the next answer already shows the change.
      if (body.sticky) desk.sticky.add(txid)
      else desk.sticky.delete(txid)
      return { ok: true }
    },
  }),
}
