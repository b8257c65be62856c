/*
 * Reads rich lists, launched coins and disputes from the reader and turns their sparsely filled
 * rows into text for the screen. Each read goes through one helper that pairs a path with the
 * shape its answer must have. The shapes let many fields be missing, and the small functions at
 * the end choose what to show in their place.
 */
import { listOf, maybe, number, or, type Read, record, type Shape, TXID, text, yes } from '#common/shape.ts'
import { PersonName } from '#people/person-name.ts'
import { askReader } from '#reader/answer.ts'

const Holder = record({
  rank: maybe(number),
  number: maybe(number),
  name: maybe(PersonName),
  addr: or(text, ''),
  amount: maybe(number),
  count: maybe(number),
  share: maybe(number),
})
export type Holder = Read<typeof Holder>

const Launch = record({ txid: TXID, sym: or(text, ''), name: or(text, ''), ok: yes })
type Launch = Read<typeof Launch>

const Dispute = record({
  title: maybe(text),
  item: maybe(text),
  id: maybe(text),
  order: maybe(text),
  why: maybe(text),
  reason: maybe(text),
})
type Dispute = Read<typeof Dispute>

/** Asks only the reader's first host, because the second one does not have these lists. */
const ask = <Value>(path: string, shape: Shape<Value>): Promise<Value> =>
  askReader(`/api/${path}`, shape, { first: true })

/**
 * A total that arrives as text, such as "12", becomes 12; one that is no number becomes 0.
 */
const Holders = record({ holders: listOf(Holder), total: or((value) => Number(value) || 0, 0) })

export const readHolders = (of: 'numbers' | 'land') => ask(`richlist/${of}`, Holders)
export const readCoinHolders = (launch: string) => ask(`launch/${launch}/holders`, Holders)
export const readLaunches = async (): Promise<Launch[]> =>
  (await ask('launches', record({ launches: listOf(Launch) }))).launches
export const readDisputes = async (): Promise<Dispute[]> =>
  (await ask('escrow/disputes', record({ disputes: listOf(Dispute) }))).disputes

export const labelOf = ({ number: held, name, addr }: Holder): string =>
  held === undefined ? `${addr.slice(0, 10)}…` : `#${held}${name ? ` ${name}` : ''}`

/**
 * An amount of 0 is kept and not replaced by the count, because ?? skips only null and undefined.
 */
export const amountOf = ({ amount, count }: Holder): number => amount ?? count ?? 0
export const shareOf = ({ share }: Holder): string => (share === undefined ? '' : `${(share * 100).toFixed(1)}%`)

/**
 * Here an empty title or item is passed over too, because || also skips empty text.
 */
export const disputeTitle = ({ title, item, id, order }: Dispute): string =>
  title || item || `Order ${(id || order || '').slice(0, 10)}`
