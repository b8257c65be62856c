// What ZEZ reads from the network, and how it names people and titles.
import {
  allOf,
  as,
  count,
  either,
  flag,
  like,
  listOf,
  number,
  oneOf,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  TXID,
  text,
} from '#common/shape.ts'
import { PersonName } from '#people/person-name.ts'
import { currentSigner } from '#people/signer.ts'
import { type Proof, zez } from '#people/zez.ts'

const OUTPOINT = like(/^[0-9a-f]{64}[._]\d+$/i)

const Person = record({ name: orNull(PersonName), number: orNull(count), addr: orNull(text), named: orNull(text) })
export type Person = Read<typeof Person>
const someone = orNull(Person)

const FileProof = record({ kind: oneOf('file'), ref: OUTPOINT, type: or(text, ''), name: or(text, '') })
const Fingerprint = record({ kind: oneOf('fingerprint'), sha256: like(/^[0-9a-f]{64}$/i), name: or(text, '') })
const proofs = listOf<Proof>(either(FileProof, Fingerprint))

const Reason = record({ txid: TXID, anon: or(flag, false), who: someone, body: or(text, ''), proofs })
export type Reason = Read<typeof Reason>

/** A pair of values, one for each side. */
const pair = <Value>(shape: Shape<Value>, none: Value): Shape<[Value, Value]> =>
  as(or(allOf(or(shape, none)), []), ([first = none, second = none]) => [first, second])

const Challenge = record({
  txid: TXID,
  challenger: someone,
  contender: someone,
  status: or(oneOf('open', 'closed'), 'closed'),
  winner: orNull(oneOf('claimant', 'contender')),
  closes: orNull(number),
  voters: or(count, 0),
  counts: pair(count, 0),
  reasons: pair(listOf(Reason), []),
})
export type Challenge = Read<typeof Challenge>

/** Some answers call the number of backings `agrees`. */
const withBacks = <Row extends { backs: number | null; agrees: number | null }>({ agrees, ...row }: Row) => ({
  ...row,
  backs: row.backs ?? agrees ?? 0,
})
const support = { backs: orNull(count), agrees: orNull(count), crushes: or(count, 0) }

const Title = record({
  slug: text,
  title: text,
  spark: listOf(number),
  leader: someone,
  claims: or(count, 0),
  challenges: or(count, 0),
  open: or(count, 0),
})
export type Title = Read<typeof Title>

const Trend = record({
  points: listOf(record({ t: number, v: or(allOf(or(number, 0)), []), s: or(allOf(or(number, 0)), []) })),
  people: or(allOf(record({ who: someone, key: or(text, '') })), []),
})
export type Trend = Read<typeof Trend>

const Rank = record({
  rank: count,
  who: someone,
  wins: or(count, 0),
  losses: or(count, 0),
  open: or(count, 0),
  ...support,
})

const TitlePage = record({
  title: text,
  trend: orNull(Trend),
  leaderboard: listOf(as(Rank, withBacks)),
  claims: listOf(
    as(
      record({ txid: TXID, claimant: someone, challenges: listOf(anyRow), proofs: listOf(anyRow), ...support }),
      withBacks,
    ),
  ),
})
export type TitlePage = Read<typeof TitlePage>

const ClaimPage = as(
  record({
    txid: TXID,
    slug: text,
    title: text,
    claimant: someone,
    about: or(text, ''),
    proofs,
    challenges: listOf(Challenge),
    backing: listOf(Reason),
    crushing: listOf(Reason),
    ...support,
  }),
  withBacks,
)
export type ClaimPage = Read<typeof ClaimPage>

/** Accepts any value. For lists of which only the length matters. */
function anyRow(value: unknown): unknown {
  return value
}

export async function readTitles(search: string): Promise<Title[]> {
  const query = search ? `?q=${encodeURIComponent(search)}` : ''
  return (await zez.readerGet(`/declare/titles${query}`, record({ titles: listOf(Title) }))).titles
}

export const readTitle = (slug: string): Promise<TitlePage> =>
  zez.readerGet(`/declare/title/${encodeURIComponent(slug)}`, TitlePage)

export const readClaim = (txid: string): Promise<ClaimPage> => zez.readerGet(`/declare/claim/${txid}`, ClaimPage)

/** Reads the number and name by which others see the user. If the network does not answer, returns only the address. */
export async function readSelf(address: string): Promise<Person> {
  const known = record({ [address]: record({ number: orNull(count), name: orNull(text) }) })
  const who = await zez.readerGet(`/who?addrs=${encodeURIComponent(address)}`, known).catch(() => null)
  return { number: null, name: null, ...who?.[address], addr: address, named: null }
}

export interface OwnNumber {
  /** null if the user has no number; undefined until the network has answered. */
  n: number | null | undefined
  /** Whether the user signs with a HandCash account, which can't hold a number. */
  handcash: boolean
}

/** Reads the number that the user votes with. */
export async function readNumber(): Promise<OwnNumber> {
  const signer = await currentSigner()
  if (!signer?.address) return { n: null, handcash: false }
  const path = `/declare/me/${encodeURIComponent(signer.address)}`
  const { number: n } = await zez.readerGet(path, record({ number: orNull(count) }))
  return { n, handcash: signer.via === 'handcash' }
}

/** "Lena #203", "#203", "1BoatS…tpyT" or "someone", depending on how much is known. */
export function labelOf(person: Person | null | undefined): string {
  const { name, number: n = null, addr } = person ?? {}
  if (name) return n === null ? name : `${name} #${n}`
  if (n !== null) return `#${n}`
  return addr ? `${addr.slice(0, 6)}…${addr.slice(-4)}` : 'someone'
}

/** "I'm the best at chess" → "chess", because the page itself says "the best at". */
export const titleText = (title: string): string => title.trim().replace(/^(?:i['’]m|im|i am) (?:the )?best at /i, '')

/** The percentage of backings among a claim's backings and crushings; 50 if there are none. */
export const backedShare = ({ backs, crushes }: { backs: number; crushes: number }): number =>
  backs + crushes === 0 ? 50 : Math.round((100 * backs) / (backs + crushes))

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** How much longer a challenge can be voted on; both times are in Unix seconds. */
export function timeLeft(closes: number | null, now: number): string {
  if (closes === null) return 'no end'
  const left = closes - now
  if (left <= 0) return 'closed'
  const many = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'} left`
  if (left >= DAY) return many(Math.floor(left / DAY), 'day')
  if (left >= HOUR) return many(Math.floor(left / HOUR), 'hour')
  return `${Math.max(1, Math.floor(left / MINUTE))} min left`
}

/** Puts facts into one line, which can break between two facts but not inside a fact. */
export const factsLine = (facts: readonly (string | false | null)[]): string =>
  facts
    .filter((fact) => typeof fact === 'string')
    .map((fact) => fact.replaceAll(' ', '\u00a0'))
    .join(' · ')
