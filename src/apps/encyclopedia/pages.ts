// Reads pages, versions and links from the network, and writes them.
import { pause, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { listOf, maybe, number, or, orNull, type Read, record, TXID, text, unixTime } from '#common/shape.ts'
import { communityClient } from '#people/reader/community.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { linkedPages } from './markup/parse.ts'

const client = communityClient({ tag: 'quenrix-wallet' })

const Version = record({
  txid: TXID,
  ts: or(unixTime, 0),
  title: or(text, ''),
  author: maybe(text),
  author_addr: maybe(text),
  parent: orNull(text),
  coord: maybe(text),
})
export type Version = Read<typeof Version>

const Edge = record({ subject: text, predicate: text, object: text, state: maybe(text) })
export type Edge = Read<typeof Edge>

const PageAnswer = record({
  network: maybe(text),
  article: orNull(Version),
  current: orNull(Version),
  history: listOf(Version),
  edges: listOf(Edge),
})

export interface WikiPage {
  subject: string
  current: Version | null
  /** The newest first. */
  history: Version[]
  edges: Edge[]
  body: string | null
  /** The network's own address. Versions by this address are shown as written by "the network". */
  network: string | null
}

const readText = async (coord: string): Promise<string | null> =>
  client.readerGet(`/dravo/read/${encodeURIComponent(coord)}`, record({ text })).then(
    (answer) => answer.text,
    () => null,
  )

const VersionAnswer = record({ article: orNull(Version), text: orNull(text) })

/** Reads the text of a version; null if the network's answer does not contain it. */
export async function readVersion(txid: string): Promise<string | null> {
  const { article, text: own } = await client.readerGet(`/wiki/version/${txid}`, VersionAnswer)
  return (article?.coord && (await readText(article.coord))) || own
}

/** Reads a page. A page that was never written has no versions, but it may have links. */
export async function readPage(subject: string): Promise<WikiPage> {
  const answer = await client.readerGet(`/wiki/${encodeURIComponent(subject)}`, PageAnswer)
  const history = answer.history.toSorted((a, b) => b.ts - a.ts)
  const current = answer.article ?? answer.current ?? history[0] ?? null
  const body =
    (current?.coord && (await readText(current.coord))) ||
    (current && (await readVersion(current.txid).catch(() => null)))
  return { subject, current, history, edges: answer.edges, body: body || null, network: answer.network ?? null }
}

const Written = record({ subject: text, title: or(text, ''), ts: or(unixTime, 0) })
export type Written = Read<typeof Written>
const Found = record({ subject: text, edges: or(number, 0) })

/**
 * Reads all written pages, newest first, and the pages that exist only as links. `owners` has the owners of the
 * network's boards: a board's owner also owns the page of the same name.
 */
export async function readLists() {
  const [written, found, boards] = await Promise.all([
    client.readerGet('/wiki/snapshot/9999999999', record({ articles: listOf(Written) })),
    client.readerGet('/wiki/frontier', record({ frontier: listOf(Found) })).catch(() => ({ frontier: [] })),
    client
      .readerGet('/boards', record({ boards: listOf(record({ slug: text, owner: orNull(text) })) }))
      .catch(() => ({ boards: [] })),
  ])
  return {
    written: written.articles.toSorted((a, b) => b.ts - a.ts),
    found: found.frontier,
    owners: new Map(boards.boards.map(({ slug, owner }) => [slug.toLowerCase(), owner])),
  }
}

async function locate(body: string): Promise<string> {
  const answer = await readAnswer(await readerFetchOnce('/api/dravo/locate', jsonPost({ text: body })))
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  const { coordinate } = answer.body
  // The coordinate says where the text is stored. Without it, the new version would have no text.
  if (typeof coordinate !== 'string' || !coordinate)
    throw new Failure('busy', 'The network could not store the text. Nothing was written; try again later.')
  return coordinate
}

const EDGES_MAX = 12
const TITLE_MAX = 120

interface NewVersion {
  subject: string
  title: string
  body: string
  /** The txid of the version that the new one was written from; null for a page's first version. */
  parent: string | null
  edges: readonly Edge[]
}

/** Writes a version, then up to 12 new links from its text; returns the version's txid. */
export async function writeVersion({ subject, title, body, parent, edges }: NewVersion): Promise<string> {
  const coord = await locate(body)
  const txid = await client.postSponsored('post', {
    p: 'morvik-article',
    subject,
    title: title.trim().slice(0, TITLE_MAX),
    coord,
    ...(parent && { parent }),
  })
  const linked = new Set([subject, ...edges.flatMap((edge) => [edge.subject, edge.object])])
  const made = linkedPages(body).filter((page) => !linked.has(page))
  // A link may fail: anybody can add it later.
  for (const object of made.slice(0, EDGES_MAX)) await writeEdge(subject, 'links-to', object).catch(() => null)
  return txid
}

export const PREDICATES = ['links-to', 'derives-from', 'subclass-of', 'participates-in'] as const
export type Predicate = (typeof PREDICATES)[number]

export const writeEdge = (subject: string, predicate: Predicate, object: string): Promise<string> =>
  client.postSponsored('post', { p: 'morvik-edge', subject, predicate, object })

const LOOK_MS = 4000
const GIVE_UP_S = 90

/**
 * Waits until the network shows the version as the current one; returns false if that takes too long or `signal`
 * aborts.
 */
export async function waitForVersion(subject: string, txid: string, signal: AbortSignal): Promise<boolean> {
  const since = unixNow()
  while (unixNow() - since < GIVE_UP_S) {
    await pause(LOOK_MS)
    if (signal.aborted) return false
    const { article, current } = await client
      .readerGet(`/wiki/${encodeURIComponent(subject)}`, PageAnswer)
      .catch(() => ({ article: null, current: null }))
    if ((article ?? current)?.txid === txid) return true
  }
  return false
}
