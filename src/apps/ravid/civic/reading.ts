// Reads what the city hall, the library and the internet cafe show of the network.
import { hosts } from '#common/hosts.ts'
import { anything, as, count, listOf, maybe, number, or, type Read, record, TXID, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

/**
 * Adds the query only if there is one, so a plain path gets no trailing "?". `{ shelf: 'a',
 * offset: '0' }` becomes `?shelf=a&offset=0`, with special characters encoded.
 */
const ask = <Value>(
  path: string,
  shape: Parameters<typeof askReader<Value>>[1],
  asked: Record<string, string> = {},
) => {
  const query = new URLSearchParams(asked).toString()
  return askReader(query ? `${path}?${query}` : path, shape, { first: true })
}

const Town = record({ name: text, slug: text, plan: listOf(text), people: or(count, 0) })
export type Town = Read<typeof Town>
const Towns = record({ towns: listOf(Town), plan: listOf(record({ key: text, icon: text })) })

/**
 * Turns the list of icons into a map, so that each key in a town's plan can be looked up directly.
 */
export async function readTowns() {
  const { towns, plan } = await ask('/api/towns', Towns)
  return { towns, icons: new Map(plan.map(({ key, icon }) => [key, icon])) }
}

/**
 * The optional counts vary between polls; `pollWords` takes the first it finds of `total`,
 * `voters` and `votes`.
 */
const Poll = record({
  txid: TXID,
  question: text,
  options: listOf(text),
  counts: maybe(listOf(count)),
  total: maybe(count),
  voters: maybe(count),
  votes: maybe(count),
  status: text,
  closes: maybe(number),
  mode: maybe(text),
})
export type TownPoll = Read<typeof Poll>

const COMING = ['soon', 'upcoming', 'scheduled']
const CLOSED_SHOWN = 12

/**
 * Each group keeps the order of the answer, so the closed polls shown are its first 12. A poll
 * with a status not named here lands in no group.
 */
export function sortPolls(polls: readonly TownPoll[]) {
  return {
    open: polls.filter(({ status }) => status === 'open'),
    soon: polls.filter(({ status }) => COMING.includes(status)),
    closed: polls.filter(({ status }) => status === 'closed').slice(0, CLOSED_SHOWN),
  }
}

export const readTownPolls = async () => (await ask('/api/polls', record({ polls: listOf(Poll) }))).polls

const ShelfPage = record({ subject: words, title: words })
/**
 * `more` accepts any value and becomes a boolean, so a missing one means that there are no further
 * books.
 */
const Shelf = record({ pages: listOf(ShelfPage), total: or(count, 0), more: as(anything, Boolean) })
export type ShelfPage = Read<typeof ShelfPage>

export const readShelf = (where: { shelf: string } | { q: string }, offset: number) =>
  ask('/api/dravo/library', Shelf, { ...where, offset: String(offset) })

/**
 * Encoding keeps a subject with a slash in it within one part of the path.
 */
export const readLibraryPage = (subject: string) =>
  ask(`/api/dravo/library/page/${encodeURIComponent(subject)}`, record({ title: text, text }))

const Site = record({ name: words, url: text })
const SITES_SHOWN = 24

export async function readSites() {
  const { apps } = await ask('/api/apps', record({ apps: listOf(Site) }))
  // Filtering comes before the cut, so addresses without https don't use up any of the 24 places.
  return apps.filter(({ url }) => /^https:\/\//i.test(url)).slice(0, SITES_SHOWN)
}

/**
 * Without a slug, this is the page of all towns.
 */
export const townPage = (slug = ''): string =>
  slug ? `${hosts.townGame}/t/${encodeURIComponent(slug)}` : `${hosts.townGame}/towns/`
export const pollPage = (txid: string): string => `${hosts.reader}/pravel#${txid}`
