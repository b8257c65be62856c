import type { ActivityEntry } from '#common/types/activity.ts'
import type { ReadInscription, ReadRecord, TokenMove, TxInside } from '../records/read.ts'
import { describeRecord, isClickRecord } from './describe-record.ts'
import { clipText, scalarText, shortAddress } from './texts.ts'

/** One line of the wallet's activity in words. */
export interface ActivityWords extends Pick<ActivityEntry, 'what' | 'detail' | 'group'> {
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
  /** Satoshis of the wallet's inputs, of its outputs, and paid to addresses that are not the wallet's. */
  readonly sent: number
  readonly received: number
  readonly outside: number
  /** How many outputs of 1 satoshi the wallet received, and how many it spent. */
  readonly ordinalsIn: number
  readonly ordinalsOut: number
  /** The first outside address that was paid. */
  readonly counterparty: string | null
  /** An input spent a listing. */
  readonly spentListing: boolean
  /** A token's symbol, when it is known. */
  readonly tokenName: (id: string) => string | null | undefined
}

/** A purchase costs more than this many satoshis; a piece that merely arrives costs its fee. */
const LEAST_PRICE = 1000
/** A move within the wallet leaves at most this much outside. */
const LEAST_PAYMENT = 3

const words = (
  group: ActivityWords['group'],
  what: string,
  detail?: string | null,
  more?: Partial<ActivityWords>,
): ActivityWords => ({ what, ...(detail ? { detail } : {}), group, ...more })

const to = (address: string | null) => address && `to ${shortAddress(address)}`
const from = (address: string | null) => address && `from ${shortAddress(address)}`
const times = (n: number) => (n > 1 ? ` ×${n}` : '')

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
  const more = own.length > 1 ? ` (and ${own.length - 1} more)` : ''
  return words('record', what + more, detail, clickedWord(first))
}

function othersRecord({ inside, mine }: TransactionFacts, before: 'From' | 'With'): ActivityWords | null {
  const record = inside.records.find(({ author }) => author === null || !mine(author))
  if (!record) return null
  const { what, detail } = describeRecord(record, false)
  const click = before === 'From' && isClickRecord(record) ? { click: true as const, ...clickedWord(record) } : {}
  return words('money', `${before} ${what}`, detail, click)
}

/** Amounts are whole numbers in texts; what a stranger wrote otherwise is told as it is. */
const sumOf = (amounts: readonly string[]): string =>
  amounts.every((amount) => /^\d+$/.test(amount))
    ? String(amounts.reduce((sum, amount) => sum + BigInt(amount), 0n))
    : (amounts[0] ?? '')

function token(facts: TransactionFacts): ActivityWords | null {
  const { inside, ours, sent, received, ordinalsOut, counterparty, tokenName } = facts
  const isOurs = ({ owner }: ReadInscription) => owner !== null && ours(owner)
  const moves = inside.inscriptions.filter((inscription) => inscription.token !== null)
  const held = moves.find(isOurs)?.token
  const away = moves.find((inscription) => !isOurs(inscription))
  const amountOf = ({ amt, tick, id }: TokenMove) =>
    `${amt} ${tick || (id && (tokenName(id) || `${id.slice(0, 8)}…`)) || 'coins'}`

  if (held && sent > 0 && /deploy|mint/.test(held.op)) return words('token', `Made ${amountOf(held)}`)
  // Paid in satoshis alone: what goes elsewhere is what a pool keeps, and a ladder's steps come one by one.
  if (held && ordinalsOut === 0 && received - sent < -LEAST_PRICE) {
    const parts = moves.flatMap((move) => (isOurs(move) && move.token?.id === held.id ? move.token.amt : []))
    return words('token', `Bought ${amountOf({ ...held, amt: sumOf(parts) })}`, from(counterparty))
  }
  if (away?.token && sent > 0) return words('token', `Sent ${amountOf(away.token)}`, to(away.owner))
  if (!held) return null
  if (sent === 0) return words('token', `Got ${amountOf(held)}`)
  if (looksBought(facts)) return words('token', `Bought ${amountOf(held)}`, from(counterparty))
  return words('token', `Moved ${amountOf(held)} within the wallet`)
}

function inscription({ inside, ours, sent, received }: TransactionFacts): ActivityWords | null {
  const plain = inside.inscriptions.filter((piece) => piece.token === null && piece.owner !== null)
  const held = plain.find(({ owner }) => owner !== null && ours(owner))
  const nameOf = ({ map }: ReadInscription) => clipText(map?.name, 80) ?? clipText(map?.collection, 80)
  if (held) {
    const name = nameOf(held)
    const isPicture = held.map?.p === 'morvik-picture'
    if (sent > 0 && received <= sent)
      return isPicture
        ? words('ordinal', 'Inscribed a picture', name)
        : words('ordinal', `Inscribed ${name ?? 'something'}`, held.contentType)
    if (isPicture) return words('ordinal', 'Got a picture', name)
    const collection = held.map?.collection
    const isNamedAfterIt = name === clipText(collection, 80)
    return words('ordinal', `Got ${name ?? 'an inscription'}`, isNamedAfterIt ? null : clipText(collection, 60))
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
  const { ordinalsIn, ordinalsOut, counterparty } = facts
  const gained = ordinalsIn - ordinalsOut
  if (gained === 0) return null
  if (gained < 0) return words('ordinal', `Ordinal sent${times(-gained)}`, to(counterparty))
  if (!looksBought(facts)) return words('ordinal', `Ordinal received${times(gained)}`)
  return words('ordinal', gained === 1 ? 'Bought an ordinal' : `Bought ${gained} ordinals`, from(counterparty))
}

function payment({ sent, received, outside, counterparty }: TransactionFacts): ActivityWords {
  if (sent > 0 && received > 0 && outside <= LEAST_PAYMENT) return words('money', 'Moved within the wallet')
  return received >= sent ? words('money', 'Received') : words('money', 'Sent', to(counterparty))
}

/** What a transaction was, in words: the most telling thing about it. */
export function describeTransaction(facts: TransactionFacts): ActivityWords {
  return (
    ownRecords(facts) ??
    token(facts) ??
    inscription(facts) ??
    listing(facts) ??
    (facts.received > facts.sent ? othersRecord(facts, 'From') : null) ??
    ordinals(facts) ??
    othersRecord(facts, 'With') ??
    payment(facts)
  )
}
