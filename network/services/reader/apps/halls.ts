// What hangs in the endless galleries: the posts and memes on chain. Reported ones come down until a founder rules on
// them.
import { now } from '#common/clock.ts'
import { Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { people } from '../people/directory.ts'
import { memesOn } from '../pieces/memes.ts'
import type { AppService } from './apps.ts'
import { feedPosts } from './feed/feed.ts'

/**
 * What was reported about a picture, and how a founder ruled. Cases are kept by the picture's reference, as in the
 * catalog.
 */
export interface PictureCase {
  title: string | null
  whys: string[]
  /** Unix milliseconds. */
  lastReport: number | null
  ruling: 'up' | 'down' | null
}

interface HallsDesk {
  readonly cases: Map<string, PictureCase>
  readonly janitor: string[]
}

const JANITOR = [
  'I have swept this hall for eleven years. It is longer on Mondays.',
  'Somebody hung a picture upside down in the north. I left it. It is better.',
  'Mind the wet floor. I can only be in one place, and the floor is in all of them.',
  'You type a word and the walls move. I type nothing. I have a broom.',
  'If you find a bucket between the pillars, it is mine.',
]

const WHYS = ['Not for kids', 'Hateful', "Someone's private picture", 'Spam or a scam', 'Something else']

/** How the halls name a picture: inscriptions lose their "ord://". */
const referenceOf = (picture: unknown): string | null =>
  typeof picture === 'string' && picture ? picture.replace(/^ord:\/\//, '') : null

/** Every work with its picture's reference. */
export function hallsWorks(world: World) {
  const known = people(world)
  const posts = feedPosts(world, world.apps.feed).map(({ txid, body, image, ts, author_name, board, app }) => ({
    id: txid,
    picture: referenceOf(image),
    title: String(body),
    row: [txid, body, referenceOf(image), ts, author_name, board, app],
  }))
  const memes = memesOn(world)
    .filter(({ shelf }) => shelf)
    .map(({ txid, image, title, owner }) => ({
      id: txid,
      picture: referenceOf(image),
      title,
      row: [txid, referenceOf(image), title, owner && (known.get(owner)?.name ?? null), null],
    }))
  return { posts, memes }
}

export const halls: AppService<HallsDesk> = {
  desk: () => ({ cases: new Map(), janitor: [...JANITOR] }),
  routes: (world, { cases, janitor }) => {
    const hangs = ({ picture }: { picture: string | null }) => {
      const { ruling, whys } = cases.get(picture ?? '') ?? { ruling: null, whys: [] }
      return ruling ? ruling === 'up' : whys.length === 0
    }
    return {
      'GET /api/halls/catalog': () => {
        const { posts, memes } = hallsWorks(world)
        return { posts: posts.filter(hangs).map(({ row }) => row), memes: memes.filter(hangs).map(({ row }) => row) }
      },
      'POST /api/halls/report': async (call) => {
        const { id, why } = await recordIn(call)
        const { posts, memes } = hallsWorks(world)
        const work = [...posts, ...memes].find((one) => one.id === id)
        if (!work?.picture) throw new Refused(404, { error: 'There is no such picture.' })
        if (!WHYS.includes(String(why))) throw new Refused(400, { error: 'Say why.' })
        const known = cases.get(work.picture) ?? { title: work.title, whys: [], lastReport: null, ruling: null }
        // A picture that a founder has put up again stays up.
        cases.set(work.picture, { ...known, whys: [...known.whys, String(why)], lastReport: now() })
        return { ok: true }
      },
      'GET /api/halls/janitor': () => ({ lines: janitor }),
    }
  },
}
