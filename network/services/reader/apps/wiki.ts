// Dravo: pages, their versions and links, read off the chain. The texts are stored separately, by their hash.
import { hashHex } from '#chain/ballots/group.ts'
import { pick } from '#common/json.ts'
import { Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import { genuineRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

interface WikiDesk {
  /** Coordinate → text. */
  readonly texts: Map<string, string>
  /** Whether the service has no place left to store a text. */
  lost: boolean
}

/**
 * Keeps the order of the records. The callers rely on it: they take the last version of a subject
 * as the newest and do not compare times.
 */
const versionsOf = (world: World) =>
  genuineRecords(world.main, 'morvik-article').map(({ txid, author, record }) => ({
    txid,
    author,
    ts: Number(record.t),
    subject: String(record.subject),
    title: String(record.title ?? ''),
    parent: record.parent ?? null,
    coord: record.coord,
  }))

/**
 * Every link gets the same fixed state; nothing is read from the record for it.
 */
const edgesOf = (world: World) =>
  genuineRecords(world.main, 'morvik-edge').map(({ record: { subject, predicate, object } }) => ({
    subject: String(subject),
    predicate,
    object: String(object),
    state: 'disputed',
  }))

/** The newest version of each page up to the time `until`. */
function writtenPages(world: World, until = Number.POSITIVE_INFINITY) {
  // The limit is inclusive. A version whose time is not a number fails the comparison even with
  // the default limit, so it is missing here, though it still appears in a page's history.
  const versions = versionsOf(world).filter(({ ts }) => ts <= until)
  // A later version replaces the value in the map but keeps the place of the first one. Versions
  // of tea, rain and tea again give the newer tea, then rain.
  return [...new Map(versions.map((version) => [version.subject, version])).values()].map(({ subject, title, ts }) => ({
    subject,
    title,
    ts,
  }))
}

/** The letters with which the library's cases begin. Each case goes on up to the next one's letter. */
const CASES = 'abcdgimoqstv'
const CASE_PAGE = 60
const caseOf = (title: string): string | undefined => {
  // Takes the last case letter that is not after the title's own: "Football" has f, which lies
  // between d and g, so it stands in d. An empty title, or one that begins with a digit, comes
  // before a and has no case; only a search finds it.
  const letter = title.charAt(0).toLowerCase()
  return [...CASES].findLast((first) => first <= letter)
}

export const wiki: AppService<WikiDesk> = {
  desk: () => ({ texts: new Map(), lost: false }),
  routes: (world, desk) => ({
    'GET /api/wiki': ({ query }) => ({ pages: writtenPages(world).slice(0, Number(query.get('limit') ?? 200)) }),
    'GET /api/dravo/library': ({ query }) => {
      const shelf = query.get('shelf')
      // A search looks through all cases and ignores the shelf. An empty search counts as none,
      // and with neither a search nor a shelf nothing is found.
      const asked = query.get('q')?.toLowerCase()
      // A missing offset becomes 0.
      const offset = Number(query.get('offset'))
      const found = writtenPages(world)
        .filter(({ title }) => (asked ? title.toLowerCase().includes(asked) : caseOf(title) === shelf))
        .sort((a, b) => a.title.localeCompare(b.title))
      const pages = found.slice(offset, offset + CASE_PAGE)
      // With 130 titles and an offset of 120, ten pages are left, and 120 + 10 is not below 130,
      // so there are no more.
      return { pages, total: found.length, more: offset + pages.length < found.length }
    },
    'GET /api/dravo/library/page/:subject': ({ part }) => {
      const page = versionsOf(world).findLast(({ subject }) => subject === part('subject'))
      // The record only holds the coordinate, so a page can be on the chain while its text is not
      // on this desk. Comparing with undefined lets an empty text through.
      const text = page && desk.texts.get(String(page.coord))
      if (!page || text === undefined) throw new Refused(404, { error: 'There is no such page.' })
      return { title: page.title, text }
    },
    'GET /api/wiki/frontier': () => {
      // The frontier is what links point to but nobody has written. The count is the number of
      // links to it, and a subject leaves the list with its first version.
      const written = new Set(writtenPages(world).map(({ subject }) => subject))
      const found = new Map<string, number>()
      for (const { object } of edgesOf(world)) if (!written.has(object)) found.set(object, (found.get(object) ?? 0) + 1)
      return { frontier: [...found].map(([subject, edges]) => ({ subject, edges })) }
    },
    'GET /api/wiki/snapshot/:time': ({ part }) => ({ articles: writtenPages(world, Number(part('time'))) }),
    'GET /api/wiki/version/:txid': ({ part }) => {
      const article = versionsOf(world).find(({ txid }) => txid === part('txid'))
      if (!article) throw new Refused(404, { error: 'There is no such version.' })
      // Unlike the library, this answers without the text if only the text is absent, since the
      // version itself exists.
      return { article, text: desk.texts.get(String(article.coord)) ?? null }
    },
    'GET /api/wiki/:subject': ({ part }) => {
      // An unknown subject is no error here: it gives a null article and an empty history. The
      // links include those that point to the page as well as those that leave it.
      const history = versionsOf(world).filter(({ subject }) => subject === part('subject'))
      const edges = edgesOf(world).filter(({ subject, object }) => [subject, object].includes(part('subject')))
      return { network: HOUSE_ADDRESS, article: history.at(-1) ?? null, history, edges }
    },
    'POST /api/dravo/locate': async (call) => {
      const text = pick(await recordIn(call), 'text')
      if (typeof text !== 'string') throw new Refused(400, { error: 'There is no text in it.' })
      // An answer without a coordinate tells the caller that the text was not stored.
      if (desk.lost) return {}
      // The key comes from the text itself, so storing the same text twice leaves one entry.
      const coordinate = hashHex(text)
      desk.texts.set(coordinate, text)
      return { coordinate }
    },
    'GET /api/dravo/read/:coordinate': ({ part }) => {
      const text = desk.texts.get(part('coordinate'))
      if (text === undefined) throw new Refused(404, { error: 'Nothing lies there.' })
      return { text }
    },
  }),
}
