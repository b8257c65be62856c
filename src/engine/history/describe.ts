// Describes one transaction, or one record that the network paid for, as a line of the activity.
import { looksLikePool } from '#chain/pools/pool-outputs.ts'
import { CONTENT_RECORD_KINDS, isClickRecord } from '#chain/scripts/activity/describe-record.ts'
import { describeTransaction, type TransactionFacts } from '#chain/scripts/activity/describe-transaction.ts'
import { clipText, joinTexts, shortAddress } from '#chain/scripts/activity/texts.ts'
import {
  insideOfRecords,
  insideOfScripts,
  isListingScript,
  isPartyLock,
  ownerOfScript,
  type ReadRecord,
  readOutputScript,
  type TokenMove,
  type TxInside,
} from '#chain/scripts/records/read.ts'
import { signerAddressOf } from '#chain/tx/locks.ts'
import { outputAt, readTxHex, type TxInput } from '#chain/tx/read.ts'
import { breather } from '#common/clock.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import { SMALL_IN_SATS, UNMINED_HEIGHT } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { RecordRow, TxDescription } from '../records.ts'
import { tokenNameOf } from '../views/tokens-shown.ts'
import { blockTime } from './block-times.ts'
import type { ActivityCandidate } from './candidates.ts'
import { tokenDoubt } from './token-doubt.ts'

/** Whose history a page shows. */
export interface Chosen {
  addresses: ReadonlySet<string>
  identities: ReadonlySet<string>
  /** Those of the `addresses` that belong to wallets kept apart from the others. */
  apart: ReadonlySet<string>
  /** The transactions found so far in the histories of these addresses. */
  txids: ReadonlySet<string>
  /** The transactions found so far in the histories of the user's other addresses. */
  elsewhere: ReadonlySet<string>
  /** The transactions whose coins the wallet holds. */
  held: ReadonlySet<string>
}

const TINY_SELF_SATS = 1_000
/** A payment that sends others no more than this counts as a move within the wallet. */
const SELF_OUTSIDE_SATS = 3
/**
 * How to recognise a payment that prepares coins for paid clicks: it begins with `least` or more equal coins for the
 * wallet itself, and pays others at most `tips` satoshis for each coin.
 */
const CLICK_COINS = { least: 20, tips: 30 }
const FOR_CLICKS: ReturnType<typeof describeTransaction> = { what: 'Paid ahead for clicks', group: 'record' }

const UNREADABLE = 'A transaction that could not be read just now'
const HALF_READ = 'A transaction that could not all be read just now'

const readRecords = (rows: readonly Pick<RecordRow, 'tag' | 'record' | 'author'>[]): ReadRecord[] =>
  rows.map(({ tag, record, author }) => ({ tag, record, author: author ?? null }))

/**
 * Returns "click-own" for a click that the user made, and "click-in" for one that paid the user. The history shows
 * several such clicks in a row as one line. Returns null for anything else, and also if the records are not known or
 * the transaction is not in the history of any chosen address.
 */
export function clickFold(
  { addrs, txid }: ActivityCandidate,
  told: TxDescription | null | undefined,
  { identities, held }: Chosen,
): 'click-own' | 'click-in' | null {
  if (addrs.length === 0 || !told || told.outputs !== undefined || told.records.length === 0) return null
  if (!readRecords(told.records).every(isClickRecord)) return null
  // A click that pays the user leaves a satoshi at their identity address, and the wallet never pays with that satoshi.
  // The address alone proves nothing: a new wallet also pays for its own clicks from there.
  return held.has(txid) && addrs.every((address) => identities.has(address)) ? 'click-in' : 'click-own'
}

const blank = ({ txid, height }: ActivityCandidate): ActivityEntry => ({
  txid,
  height: height === UNMINED_HEIGHT ? null : height,
  time: null,
  delta: 0,
  sent: 0,
  received: 0,
  kind: 'unknown',
  counterparty: null,
  ordinalsIn: 0,
  ordinalsOut: 0,
  what: UNREADABLE,
  group: 'money',
})

/** The line of a transaction that could not be described. */
export const untoldLine = blank

export async function describeActivityCandidate(
  wallet: MasterWallet,
  candidate: ActivityCandidate,
  chosen: Chosen,
): Promise<ActivityEntry> {
  const told = wallet.actDesc.get(candidate.txid) ?? null
  if (candidate.addrs.length === 0) return describeRecords(wallet, candidate, chosen)
  const raw = wallet.woc.readTx(candidate.txid)
  const read = raw === undefined ? null : await describeRead(wallet, candidate, told, chosen, raw)
  const click = clickFold(candidate, told, chosen)
  // Don't call the transaction a click if it is known to have moved more than a little money: anyone can write a click
  // into a payment.
  const isSmall = !read || read.unpriced || Math.abs(read.delta) < SMALL_IN_SATS
  if (click && told && isSmall) return describeClick(wallet, candidate, told, click)
  return read ?? { ...blank(candidate), time: await minedAt(wallet, candidate) }
}

const minedAt = async (wallet: MasterWallet, { height }: ActivityCandidate): Promise<number | null> =>
  height === UNMINED_HEIGHT ? null : blockTime(wallet, height)

const firstOf = (rows: readonly RecordRow[], field: 'time' | 'seen'): number | undefined =>
  rows.find((row) => row[field] !== undefined)?.[field]

/**
 * Describes a record whose transaction is not in the history of any chosen address. Usually, the network paid for the
 * record. Otherwise, the wallet paid only a moment ago, or the user paid from a wallet that is not chosen.
 */
async function describeRecords(
  wallet: MasterWallet,
  candidate: ActivityCandidate,
  chosen: Chosen,
): Promise<ActivityEntry> {
  const { identities, addresses } = chosen
  const { recs, height } = candidate
  const { what, detail, group, word } = describeTransaction({
    ...facts(wallet, insideOfRecords(readRecords(recs))),
    mine: (address) => identities.has(address),
    ours: (address) => addresses.has(address),
  })
  const paid = wallet.justSent.get(candidate.txid)
  const line: ActivityEntry = {
    ...blank(candidate),
    ...(paid ? { kind: 'sent', delta: -paid.sent, sent: paid.sent } : { kind: 'record' }),
    ...(!paid && !involvesOther(wallet, candidate.txid, chosen) && { house: true }),
    what,
    group,
  }
  if (height !== UNMINED_HEIGHT && recs.every((row) => row.height == null)) {
    const lost = joinTexts([detail ?? null, 'never made it into a block'], ' · ')
    return { ...line, height: null, time: recs[0]?.seen ?? null, ...(lost && { detail: lost }) }
  }
  const time =
    height === UNMINED_HEIGHT
      ? null
      : (firstOf(recs, 'time') ??
        wallet.blockTimes.get(height) ??
        firstOf(recs, 'seen') ??
        (await minedAt(wallet, candidate)))
  const kind = recs[0]?.tag ?? ''
  const fold = group === 'record' && !CONTENT_RECORD_KINDS.has(kind) ? recordFold(what, word) : undefined
  return { ...line, time, ...(detail && { detail }), ...(fold && { fold }) }
}

/** Whether one of the user's wallets is involved in the transaction. Then it was not the house that paid. */
function involvesOther(wallet: MasterWallet, txid: string, { elsewhere }: Chosen): boolean {
  if (elsewhere.has(txid)) return true
  // The wallet may have paid since it last read the history of the address that paid.
  const raw = wallet.woc.readTx(txid)
  return (
    raw !== undefined &&
    readTxHex(raw).inputs.some(({ unlock }) => wallet.lookupKey(signerAddressOf(unlock) ?? '') !== undefined)
  )
}

/**
 * Returns the name of the group that a record is shown in. Records in a row with the same description can become one
 * line, and so can clicks in a row.
 */
const recordFold = (what: string | undefined, word: string | undefined): ActivityEntry['fold'] =>
  word === undefined ? `rec:${what}` : 'click-own'

const facts = (wallet: MasterWallet, inside: TxInside): TransactionFacts => ({
  inside,
  mine: () => false,
  ours: () => false,
  sent: 0,
  received: 0,
  outside: 0,
  ordinalsIn: 0,
  ordinalsOut: 0,
  counterparty: null,
  spentListing: false,
  partyLocks: 0,
  spentPartyLock: false,
  tokenName: (id) => tokenNameOf(wallet, id)?.sym,
  tokenDecimals: (id) => tokenNameOf(wallet, id)?.dec,
  tokensSpent: null,
  pool: false,
})

async function describeClick(
  wallet: MasterWallet,
  candidate: ActivityCandidate,
  told: TxDescription,
  fold: 'click-own' | 'click-in',
): Promise<ActivityEntry> {
  const isOwn = fold === 'click-own'
  const word = clipText(told.records[0]?.record.m, 60)
  const known = told.time ?? wallet.blockTimes.get(candidate.height) ?? told.seen ?? null
  return {
    ...blank(candidate),
    time: candidate.height === UNMINED_HEIGHT ? null : known,
    kind: isOwn ? 'sent' : 'received',
    what: isOwn ? 'Clicked' : 'From a click',
    ...(word && { detail: `"${word}"` }),
    group: isOwn ? 'record' : 'money',
    unpriced: true,
    fold,
  }
}

interface Received {
  received: number
  ordinalsIn: number
  outside: number
  counterparty: string | null
}

function readOutputs(outputs: readonly { sats: number; script: string }[], { addresses }: Chosen): Received {
  const sums: Received = { received: 0, ordinalsIn: 0, outside: 0, counterparty: null }
  for (const { sats, script } of outputs) {
    const owner = ownerOfScript(script)
    if (owner !== null && addresses.has(owner)) {
      sums.received += sats
      if (sats === 1) sums.ordinalsIn += 1
    } else if (sats > 0) {
      sums.outside += sats
      sums.counterparty ??= owner
    }
  }
  return sums
}

interface Spent {
  sent: number
  ordinalsOut: number
  spentListing: boolean
  spentPartyLock: boolean
  tokensSpent: TokenMove[]
  /** How many of the inputs that look like the wallet's own could not be read. */
  unread: number
}

/** The inputs that may be the wallet's own. */
export async function ownLookingInputs(raw: string, { addresses, txids }: Chosen): Promise<TxInput[]> {
  const own: TxInput[] = []
  const breathe = breather()
  for (const input of readTxHex(raw).inputs) {
    await breathe()
    if (txids.has(input.txid) || addresses.has(signerAddressOf(input.unlock) ?? '')) own.push(input)
  }
  return own
}

async function readInputs(wallet: MasterWallet, raw: string, chosen: Chosen): Promise<Spent> {
  const sums: Spent = {
    sent: 0,
    ordinalsOut: 0,
    spentListing: false,
    spentPartyLock: false,
    tokensSpent: [],
    unread: 0,
  }
  const breathe = breather()
  for (const { txid, vout } of await ownLookingInputs(raw, chosen)) {
    await breathe()
    const parent = wallet.woc.readTx(txid)
    const output = parent === undefined ? null : outputAt(parent, vout)
    if (!output) {
      sums.unread += 1
      continue
    }
    if (chosen.addresses.has(ownerOfScript(output.script) ?? '')) {
      sums.sent += output.sats
      if (output.sats === 1) sums.ordinalsOut += 1
      const token = output.sats === 1 ? readOutputScript(output.script).inscription?.token : null
      // The id of a new token is the output that deployed it.
      if (token) sums.tokensSpent.push(/deploy/.test(token.op) ? { ...token, id: `${txid}_${vout}` } : token)
    } else if (isListingScript(output.script)) sums.spentListing = true
    else if (isPartyLock(output.script)) sums.spentPartyLock = true
  }
  return sums
}

/**
 * Whether a payment prepares coins for later clicks. Without this check, the history would show it as a payment to
 * somebody who only got a small tip.
 */
function paysForClicks(outputs: readonly { sats: number; script: string }[], outside: number, { addresses }: Chosen) {
  const [first] = outputs
  if (!first || !addresses.has(ownerOfScript(first.script) ?? '')) return false
  const alike = outputs.findIndex(({ sats, script }) => sats !== first.sats || script !== first.script)
  return alike >= CLICK_COINS.least && outside <= alike * CLICK_COINS.tips
}

async function describeRead(
  wallet: MasterWallet,
  candidate: ActivityCandidate,
  told: TxDescription | null,
  chosen: Chosen,
  raw: string,
): Promise<ActivityEntry> {
  const { outputs } = readTxHex(raw)
  const { unread, sent, ordinalsOut, spentListing, spentPartyLock, tokensSpent } = await readInputs(wallet, raw, chosen)
  const { received, ordinalsIn, outside, counterparty } = readOutputs(outputs, chosen)
  const scripts = insideOfScripts(outputs.map(({ script }) => script))
  const toldRecords = readRecords(told?.records ?? [])
  const inside =
    toldRecords.length > 0 ? { ...scripts, records: toldRecords.filter(({ tag }) => !tag.startsWith('map:')) } : scripts

  const mine = (author: string) => chosen.identities.has(author) && (toldRecords.length > 0 || sent > 0)
  const said = describeTransaction({
    ...facts(wallet, inside),
    tokenDoubt: (token) => tokenDoubt(wallet, candidate.txid, token),
    mine,
    ours: (address) => chosen.addresses.has(address),
    sent,
    received,
    outside,
    ordinalsIn,
    ordinalsOut,
    counterparty,
    spentListing,
    partyLocks: outputs.filter(({ script }) => isPartyLock(script)).length,
    spentPartyLock,
    tokensSpent: unread > 0 ? null : tokensSpent,
    pool: looksLikePool(outputs.map(({ script }) => script)),
  })
  const words = said.what === 'Sent' && paysForClicks(outputs, outside, chosen) ? FOR_CLICKS : said

  const time = told?.time ?? (await minedAt(wallet, candidate))
  // If some inputs could not be read, show no amount: change would look like money received.
  if (unread > 0) {
    const { what, detail, group } = words.group === 'record' ? words : { what: HALF_READ, group: 'money' as const }
    return { ...blank(candidate), time, what, ...(detail && { detail }), group, unpriced: true }
  }
  const delta = received - sent
  const line: ActivityEntry = {
    ...blank(candidate),
    time,
    delta,
    sent,
    received,
    counterparty,
    ordinalsIn,
    ordinalsOut,
  }
  const isEmpty = inside.records.length === 0 && inside.inscriptions.length === 0
  if (sent === 0 && received === 0 && isEmpty)
    return {
      ...line,
      what: 'A transaction at your address',
      ...(counterparty && { detail: `with ${shortAddress(counterparty)}` }),
    }

  const kind = kindOf(line, outside)
  const own = inside.records.find(({ author }) => (author === null ? sent > 0 : mine(author)))
  const fold = foldOf({ ...line, kind, group: words.group }, own?.tag, words)
  return {
    ...line,
    kind,
    what: words.what,
    ...(words.detail && { detail: words.detail }),
    group: words.group,
    ...(fold && { fold }),
  }
}

function kindOf(
  { ordinalsIn, ordinalsOut, sent, received, delta }: ActivityEntry,
  outside: number,
): ActivityEntry['kind'] {
  if (ordinalsIn > ordinalsOut) return 'ordinal-in'
  if (ordinalsOut > ordinalsIn) return 'ordinal-out'
  if (sent > 0 && received > 0 && outside <= SELF_OUTSIDE_SATS) return 'self'
  return delta >= 0 ? 'received' : 'sent'
}

function foldOf(
  { kind, group, delta, sent }: ActivityEntry,
  ownKind: string | undefined,
  { what, word, click }: { what?: string; word?: string; click?: true },
): ActivityEntry['fold'] {
  if (group === 'record') {
    if (word !== undefined) return Math.abs(delta) < SMALL_IN_SATS ? 'click-own' : undefined
    return ownKind !== undefined && !CONTENT_RECORD_KINDS.has(ownKind) ? recordFold(what, word) : undefined
  }
  if (group !== 'money') return undefined
  if (kind === 'self' && Math.abs(delta) < TINY_SELF_SATS) return 'tiny-self'
  if (kind === 'received' && delta > 0 && delta < SMALL_IN_SATS && sent === 0) return click ? 'click-in' : 'small-in'
  return undefined
}
