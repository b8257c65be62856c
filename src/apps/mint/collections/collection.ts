// Collections whose pieces are stacks of picture layers, as the network keeps them.
import { deadline, unixNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import {
  allOf,
  as,
  count,
  flag,
  listOf,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
  words,
} from '#common/shape.ts'
import { askReader, bodyOf, jsonPost, readAnswer } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { startOf } from '#ui/lists/start-of.ts'

/** Which pieces people may mint: a random one, the one shown, or either. */
export const MODES = { both: 'Random, or the one shown', random: 'Random only', preview: 'The one shown only' } as const
export type Mode = keyof typeof MODES

const Layer = record({ name: text, variants: allOf(record({ name: text, weight: or(number, 0) })) })

const Collection = record({
  id: words,
  name: as(text, startOf),
  description: or(text, ''),
  /** "hidden" means taken down. An unknown status counts as hidden. */
  status: or(oneOf('draft', 'live', 'hidden'), 'hidden' as const),
  supply: or(count, 0),
  minted: or(count, 0),
  featured: or(flag, false),
  /** The maker's identity address. */
  creator: or(text, ''),
  houseCutSats: or(count, 0),
  creatorCutSats: or(count, 0),
  houseAddress: maybe(text),
  housePays: or(listOf(record({ address: text, sats: count })), []),
  /** The maker's share of resales, in hundredths of a percent. */
  royaltyBps: or(number, 0),
  width: or(number, 0),
  height: or(number, 0),
  mode: or(oneOf('both', 'random', 'preview'), 'both' as const),
  layers: or(allOf(Layer), []),
})
export type Collection = Read<typeof Collection>

/** Pairs of names: [layer, variant]. */
export const Traits = or(
  listOf((pair) => allOf(text)(pair)),
  [],
)
const Minted = record({ txid: words, number: count, traits: Traits })

const Collections = record({ collections: listOf(Collection) })
const Page = record({ collection: Collection, pieces: or(listOf(Minted), []) })
export type CollectionPage = Read<typeof Page>

const pathOf = (id: string, rest = '') => `/api/collections/${encodeURIComponent(id)}${rest}`

export const readCollections = async (creator?: string): Promise<Collection[]> =>
  (await askReader(`/api/collections${creator ? `?creator=${encodeURIComponent(creator)}` : ''}`, Collections))
    .collections

export const readCollection = (id: string): Promise<CollectionPage> => askReader(pathOf(id), Page)

/** Sends a request signed by the maker. The signature does not cover the fields in `beside`. */
export async function postSigned(
  path: string,
  order: { p: string } & Readonly<Record<string, unknown>>,
  beside: object = {},
  ms = 20_000,
) {
  const signed = await window.quenrix.wallet.signRecord({ ...order, t: unixNow() })
  const answer = await readerFetchOnce(path, { ...jsonPost({ ...signed, ...beside }), signal: deadline(ms) })
  return bodyOf(await readAnswer(answer), record({ id: or(text, '') }))
}

export const publish = (id: string) => postSigned(pathOf(id, '/publish'), { p: 'morvik-collection-publish', id })
/** Removes a collection from which nothing was minted; takes any other one down. */
export const takeDown = (id: string) => postSigned(pathOf(id, '/delete'), { p: 'morvik-collection-delete', id })

export const previewUrl = (id: string, seed: string): string =>
  `${hosts.reader}${pathOf(id, `/preview?seed=${encodeURIComponent(seed)}`)}`
export const pieceUrl = (txid: string): string => `${hosts.reader}/api/content/${encodeURIComponent(txid)}_0`

/** What one piece costs, in satoshis. */
export const priceOf = ({ houseCutSats, creatorCutSats }: Collection): number => houseCutSats + creatorCutSats

export const isMinting = ({ status, minted, supply }: Collection): boolean => status === 'live' && minted < supply

/** Returns a new seed. Any text can be a seed, except "": that asks for a random piece. */
export const newSeed = (): string => Math.random().toString(36).slice(2, 12)
