import { isPackedSite } from '#chain/content/collections.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { plainLine } from '#common/texts/quoted.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { ReadInscription, ReadRecord, TokenMove, TxInside } from '../records/read.ts'
import { describeRecord, isClickRecord } from './describe-record.ts'
import { clipText, scalarText, shortAddress } from './texts.ts'

/** One line of the wallet's activity in words. */
interface ActivityWords extends Pick<ActivityEntry, 'what' | 'detail' | 'group'> {
  /** The word that was clicked. */
  word?: string
  /** A payment that came from somebody's click. */
  click?: true
}

export interface TransactionFacts {
  readonly inside: TxInside
  /** Whether a record's author is the user. */
  readonly mine: (author: string) => boolean
  /** Whether an address belongs to the wallet. */
  readonly ours: (address: string) => boolean
  /** The satoshis of the wallet's inputs. */
  readonly sent: number
  /** The satoshis of the wallet's outputs. */
  readonly received: number
  /** The satoshis of all other outputs. */
  readonly outside: number
  /** How many outputs of 1 satoshi the wallet received. */
  readonly ordinalsIn: number
  /** How many outputs of 1 satoshi the wallet spent. */
  readonly ordinalsOut: number
  /** The first outside address that was paid. */
  readonly counterparty: string | null
  /** Whether an input spent a piece that the wallet had put up for sale. */
  readonly spentListing: boolean
  /** How many deeds the transaction locks for party mode. */
  readonly partyLocks: number
  /** Whether an input spent a deed that party mode held. */
  readonly spentPartyLock: boolean
  /** A token's symbol, when it is known. */
  readonly tokenName: (id: string) => string | null | undefined
  readonly tokenDecimals: (id: string) => number | undefined
  /** Why tokens that somebody sent may not be what they seem; null if they are fine. */
  readonly tokenDoubt?: (token: TokenMove) => string | null
  /** The tokens in the wallet's inputs; null if not all of them are known. */
  readonly tokensSpent: readonly TokenMove[] | null
  /** Whether the first outputs look like a coin's pool. */
  readonly pool: boolean
}

/** In satoshis. If the wallet paid more than this when a piece arrived, it bought the piece. Less is only the fee. */
const LEAST_PRICE = 1000
/** In satoshis. If no more than this went to other addresses, the wallet only moved its own money. */
const LEAST_PAYMENT = 3
const TOKEN_NAME_MAX = 20

const words = (
  group: ActivityWords['group'],
  what: string,
  detail?: string | null,
  more?: Partial<ActivityWords>,
): ActivityWords => ({ what, ...(detail ? { detail } : {}), group, ...more })

const to = (address: string | null) => address && `to ${shortAddress(address)}`
const from = (address: string | null) => address && `from ${shortAddress(address)}`
const times = (n: number) => (n > 1 ? ` ×${n}` : '')
const andMore = (n: number) => (n > 0 ? ` (and ${groupDigits(n)} more)` : '')

const looksBought = ({ sent, received, counterparty }: TransactionFacts) =>
  received - sent < -LEAST_PRICE && counterparty !== null

const clickedWord = (record: ReadRecord) => {
  const word = isClickRecord(record) ? scalarText(record.record?.m) : null
  return word === null ? {} : { word }
}

function ownRecords({ inside, mine, sent }: TransactionFacts): ActivityWords | null {
  const own = inside.records.filter(({ author }) => (author === null ? sent > 0 : mine(author)))
  const [first] = own
  if (!first) return null
  const { what, detail } = describeRecord(first, true)
  return words('record', what + andMore(own.length - 1), detail, clickedWord(first))
}

function othersRecord({ inside, mine }: TransactionFacts, before: 'From' | 'With'): ActivityWords | null {
  const record = inside.records.find(({ author }) => author === null || !mine(author))
  if (!record) return null
  const { what, detail } = describeRecord(record, false)
  const click = before === 'From' && isClickRecord(record) ? { click: true as const, ...clickedWord(record) } : {}
  return words('money', `${before} ${what}`, detail, click)
}

/** Adds up amounts, which are whole numbers as texts. Anything else that a stranger wrote counts as nothing. */
const sumOf = (tokens: readonly TokenMove[]): bigint =>
  tokens.reduce((sum, { amt }) => (/^\d+$/.test(amt) ? sum + BigInt(amt) : sum), 0n)

const isSameToken = (a: TokenMove, b: TokenMove): boolean => (a.id || a.tick) === (b.id || b.tick)

/**
 * A token's amount and name as people read them. Takes the sender's word for the name and the decimals only if the
 * token has no id. Senders could write whole sentences there, and in place of the amount: "500 dollars, open …".
 */
function amountText({ tokenName, tokenDecimals }: TransactionFacts, { amt, tick, id, dec }: TokenMove): string {
  const decimals = (id ? tokenDecimals(id) : dec) ?? 0
  const amount = /^[\d.]{1,40}$/.test(amt) ? formatTokenAmount(amt, decimals) : 'some'
  const name = id ? tokenName(id) || `${id.slice(0, 8)}…` : tick
  return `${amount} ${plainLine(name, TOKEN_NAME_MAX) || 'coins'}`
}

/**
 * How many of a pool's coins the wallet got; below zero if the wallet gave some. This is counted from the wallet's own
 * tokens, because the pool's output only says what the pool holds. Returns null if there is no pool, or if
 * `tokensSpent` is null.
 */
function fromPool({ inside, ours, tokensSpent, pool }: TransactionFacts): { token: TokenMove; gained: bigint } | null {
  if (!pool || !tokensSpent) return null
  const token = inside.inscriptions.find((one) => one.token)?.token
  if (!token) return null
  const got = inside.inscriptions.flatMap(({ token, owner }) => (token && owner !== null && ours(owner) ? token : []))
  const same = (some: readonly TokenMove[]) => sumOf(some.filter((one) => isSameToken(one, token)))
  return { token, gained: same(got) - same(tokensSpent) }
}

const POOL_RECORDS = new Set<unknown>(['pool', 'pool-add', 'pool-remove'])

/** Says how many coins the user put into a pool, or took out of it, for shares of the pool. */
function poolShare(facts: TransactionFacts): ActivityWords | null {
  const { inside, mine } = facts
  const isTold = inside.records.some(
    ({ tag, record, author }) =>
      tag === 'morvik-assert' && POOL_RECORDS.has(record?.type) && author !== null && mine(author),
  )
  const flow = isTold ? fromPool(facts) : null
  if (!flow || flow.gained === 0n) return null
  const { token, gained } = flow
  return gained > 0n
    ? words('token', `Took ${amountText(facts, { ...token, amt: String(gained) })} out of a pool`)
    : words('token', `Put ${amountText(facts, { ...token, amt: String(-gained) })} in a pool`)
}

/** Says how many tokens the user put up for sale: those that were spent and did not come back. */
function tokensListed(facts: TransactionFacts): ActivityWords | null {
  const { inside, ours, tokensSpent } = facts
  const [token] = tokensSpent ?? []
  if (!inside.listing || !tokensSpent || !token) return null
  const kept = inside.inscriptions.flatMap((one) =>
    one.token && one.owner !== null && ours(one.owner) ? one.token : [],
  )
  const sum = (moves: readonly TokenMove[]) => sumOf(moves.filter((move) => isSameToken(move, token)))
  const listed = sum(tokensSpent) - sum(kept)
  return listed > 0n ? words('token', `Listed ${amountText(facts, { ...token, amt: String(listed) })} for sale`) : null
}

function token(facts: TransactionFacts): ActivityWords | null {
  const { inside, ours, sent, received, ordinalsOut, counterparty, pool } = facts
  const isOurs = ({ owner }: ReadInscription) => owner !== null && ours(owner)
  const moves = inside.inscriptions.filter((inscription) => inscription.token !== null)
  const held = moves.find(isOurs)?.token
  const away = moves.find((inscription) => !isOurs(inscription))
  const amountOf = (move: TokenMove) => amountText(facts, move)

  if (held && sent > 0 && /deploy|mint/.test(held.op)) return words('token', `Made ${amountOf(held)}`)
  const flow = fromPool(facts)
  // After a sale, the pool holds more tokens than the wallet gave. If the output holds just as many, it is not a pool:
  // the wallet sent tokens and satoshis to somebody.
  if (flow && away?.token && flow.gained < 0n && sumOf([away.token]) > -flow.gained)
    return words('token', `Sold ${amountOf({ ...flow.token, amt: String(-flow.gained) })}`)
  // The wallet spent only satoshis, so it bought these tokens. Add them up, because a launch sells its coins in several
  // outputs.
  if (held && ordinalsOut === 0 && received - sent < -LEAST_PRICE) {
    const parts = moves.flatMap((move) =>
      isOurs(move) && move.token && isSameToken(move.token, held) ? move.token : [],
    )
    const amt = parts.length > 1 ? String(sumOf(parts)) : held.amt
    // Name no seller if the tokens came from a pool: the address that was paid is the pool's or the token index's.
    return words('token', `Bought ${amountOf({ ...held, amt })}`, pool ? null : from(counterparty))
  }
  // If the wallet spent nothing, somebody else gave these tokens away.
  if (away?.token && sent > 0)
    return words('token', `${received > sent ? 'Sold' : 'Sent'} ${amountOf(away.token)}`, to(away.owner))
  if (!held) return null
  if (sent === 0) return words('token', `Got ${amountOf(held)}`, facts.tokenDoubt?.(held))
  if (looksBought(facts)) return words('token', `Bought ${amountOf(held)}`, from(counterparty))
  return words('token', `Moved ${amountOf(held)} within the wallet`)
}

function inscription({ inside, ours, sent, received }: TransactionFacts): ActivityWords | null {
  const plain = inside.inscriptions.filter((piece) => piece.token === null && piece.owner !== null)
  const [held, ...others] = plain.filter(({ owner }) => owner !== null && ours(owner))
  const nameOf = ({ map }: ReadInscription) => {
    const parcel = map?.p === 'morvik-deed' && scalarText(map.parcel)
    return clipText(map?.name, 80) ?? (parcel ? `the deed of plot ${parcel}` : clipText(map?.collection, 80))
  }
  if (held) {
    const name = nameOf(held)
    const isPicture = held.map?.p === 'morvik-picture'
    const more = andMore(others.length)
    if (sent > 0 && received <= sent)
      return isPicture
        ? words('ordinal', `Inscribed a picture${more}`, name)
        : words(
            'ordinal',
            `Inscribed ${name ?? 'something'}${more}`,
            isPackedSite(held.map) ? 'a site' : held.contentType,
          )
    if (isPicture) return words('ordinal', `Got a picture${more}`, name)
    const collection = held.map?.collection
    const isNamedAfterIt = name === clipText(collection, 80)
    return words('ordinal', `Got ${name ?? 'an inscription'}${more}`, isNamedAfterIt ? null : clipText(collection, 60))
  }
  const [away] = plain
  return away && sent > 0
    ? words('ordinal', `Inscribed ${nameOf(away) ?? 'something'} for someone`, to(away.owner))
    : null
}

function listing({ inside, spentListing, ordinalsIn, sent }: TransactionFacts): ActivityWords | null {
  if (spentListing) return words('ordinal', ordinalsIn > 0 ? 'Took an ordinal off sale' : 'Sold an ordinal')
  return inside.listing && sent > 0 ? words('ordinal', 'Listed an ordinal for sale') : null
}

function ordinals(facts: TransactionFacts): ActivityWords | null {
  const { ordinalsIn, ordinalsOut, counterparty, partyLocks, spentPartyLock } = facts
  const gained = ordinalsIn - ordinalsOut
  if (gained === 0) return null
  if (gained < 0 && partyLocks > 0) return words('ordinal', `Locked ${counted(partyLocks, 'deed')} for party mode`)
  if (gained > 0 && spentPartyLock) return words('ordinal', `Got ${counted(gained, 'deed')} back`)
  if (gained < 0) return words('ordinal', `Ordinal sent${times(-gained)}`, to(counterparty))
  if (!looksBought(facts)) return words('ordinal', `Ordinal received${times(gained)}`)
  return words('ordinal', gained === 1 ? 'Bought an ordinal' : `Bought ${gained} ordinals`, from(counterparty))
}

function payment({ sent, received, outside, counterparty }: TransactionFacts): ActivityWords {
  if (sent > 0 && received > 0 && outside <= LEAST_PAYMENT) return words('money', 'Moved within the wallet')
  return received >= sent ? words('money', 'Received') : words('money', 'Sent', to(counterparty))
}

/** Describes a transaction by the most interesting thing that it did. */
export function describeTransaction(facts: TransactionFacts): ActivityWords {
  return (
    poolShare(facts) ??
    ownRecords(facts) ??
    tokensListed(facts) ??
    token(facts) ??
    inscription(facts) ??
    listing(facts) ??
    (facts.received > facts.sent ? othersRecord(facts, 'From') : null) ??
    ordinals(facts) ??
    othersRecord(facts, 'With') ??
    payment(facts)
  )
}
