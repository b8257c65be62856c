// Mints one piece: pays, then asks the network for the piece until it is there. If that takes too long, asks again
// later, without paying again.
import { addressOf } from '#chain/keys/address.ts'
import { agreeToPayees } from '#chain/payments/known-payees.ts'
import { fromHex } from '#common/bytes.ts'
import { deadline, now, pause, unixNow } from '#common/clock.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import { ordersOf, type Paid } from '#common/paying/orders.ts'
import { count, listOf, maybe, type Read, readAs, record, text, words } from '#common/shape.ts'
import { readStoredJson, writeStored } from '#common/storage/storage.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { mayPayAgain } from '#people/paying/earlier-payment.ts'
import { noteMinted } from '#people/paying/minted.ts'
import { oneOrder, orderId, type Press } from '#people/paying/one-purchase.ts'
import { payNetwork } from '#people/paying/pay-network.ts'
import { bodyOf, jsonPost, networkAnswerError, readAnswer, readerAnswer, reasonIn } from '#reader/answer.ts'
import { checkClock } from '#reader/network-time.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { type Collection, readCollection, Traits } from './collection.ts'

/** `a` is the address that paid. */
const Wish = record({ id: words, a: words, seed: text })
type PaidMint = Paid<Read<typeof Wish>>

/** Orders for pieces. Each is kept until the network has made or refused its piece, but for two weeks at most. */
export const mintOrders = ordersOf('mints', 'your order', Wish)

/** How earlier versions of the app stored orders: with the request to the network, and with the payment's txid. */
const Pending = listOf(record({ req: Wish, pay: words, ts: count }))
const PENDING_KEY = 'quenrix.mint.pending'

const Made = record({ txid: words, number: maybe(count), traits: Traits })
/** null if the piece had already been made, and the answer about it was lost. */
export type MintAnswer = (Read<typeof Made> & { isFromBefore?: true }) | null

type Say = (text: string) => void
type Outcome = { ok: true; answer: MintAnswer } | { ok: false; error: string; fatal: boolean }

const ANSWER_MS = 90_000
const FIRST_WAIT_MS = 2_500
const LONGEST_WAIT_MS = 15_000
const ASK_MS = 600_000
const ASK_LATER_MS = 60_000
const FORGET_MS = 14 * 86_400_000
/** Refusals that are temporary: the payment was not seen yet, or the network is busy. */
const PASSING = new Set([408, 409, 425, 429])

const short = (txid: string) => `${txid.slice(0, 12)}…`
const paidIn = (error: string, txid: string) => `${error} (paid in ${short(txid)})`

/**
 * Mints a piece. If the same piece is already being minted, this waits for it and pays nothing. Two random pieces of a
 * collection count as the same.
 */
export const mintPiece = oneOrder(mint, ([{ id }, seed]) => [id, seed])

async function mint(press: Press, collection: Collection, seed: string, say: Say): Promise<MintAnswer> {
  const isHeard = hearing()
  const { id, houseAddress, housePays } = collection
  const { address } = await window.quenrix.wallet.identityAddress()
  say('Checking…')
  const left = mintOrders.paid(press.id)
  for (const one of left) {
    if (await mayPayAgain(one)) continue
    const piece = await pieceFor(one, say, isHeard, true)
    return piece && { ...piece, isFromBefore: true }
  }
  await Promise.all([checkMayMint(id, address), checkPrice(collection), checkClock()])
  if (!houseAddress && housePays.length === 0)
    throw new Failure('refused', 'The network did not say where to pay. Nothing was spent.')
  say('Paying…')
  // Go on with an order that was cut short. The wallet recognises its payment by the time when the order began, and
  // does not pay twice.
  const order = left[0] ?? { id: press.id, at: now(), said: { id, a: address, seed } }
  return pieceFor(await payFor(collection, order), say, isHeard)
}

/** Waits for a piece that was paid for. */
async function pieceFor(mint: PaidMint, say: Say, isHeard: () => boolean, mayBeMade = false): Promise<MintAnswer> {
  say('Minting…')
  const outcome = await pollMint(mint, ASK_MS, mayBeMade, say)
  noteOutcome(mint, outcome, isHeard)
  if (outcome.ok) return outcome.answer
  // The user reads this next to the mint button. Without the warning, "paid" would sound as if the next press were
  // free.
  if (outcome.fatal)
    throw new Failure('refused', paidIn(`${withoutStop(outcome.error)}. If you press again, you pay again.`, mint.txid))
  throw new Failure(
    'busy',
    `Your payment is safe (${short(mint.txid)}). The network has not seen it yet; Mint finishes it the next time it opens.`,
  )
}

/**
 * Ends the order if its piece was made or refused, and tells the history and the wallet about a new piece. If the app
 * was locked in the meantime, the order is kept and asked about again: the user has not heard of the piece, and might
 * pay for another one.
 */
function noteOutcome(mint: PaidMint, outcome: Outcome, isHeard: () => boolean): void {
  if ((outcome.ok || outcome.fatal) && isHeard()) mintOrders.drop(mint)
  if (!outcome.ok) return
  if (outcome.answer) noteMinted({ pay: mint.txid, piece: outcome.answer.txid })
  // If this fails, a later pass of the wallet finds the piece.
  window.quenrix.wallet.refresh(undefined, { delivered: mint.said.a }).catch(() => {})
}

/** If the network won't mint this, throws its reason. If the network is silent or broken, the mint goes on. */
async function checkMayMint(id: string, address: string): Promise<void> {
  const who = encodeURIComponent(address)
  const path = `/api/collections/${encodeURIComponent(id)}/can-mint?minter=${who}&to=${who}`
  const answer = await readerAnswer(path, { signal: deadline(20_000) }).catch(() => null)
  if (!answer) return
  const { ok, hint } = answer.body
  const reason = reasonIn(answer)
  // A server error is not a refusal. Any other answer is a refusal if it says `ok: false`, or if it has an error status
  // and a reason from the network itself.
  const isRefusal = answer.status < 500 && (ok === false || (!answer.ok && reason !== ''))
  if (!isRefusal) return
  throw new Failure('refused', [reason || 'The network will not mint this.', hint].filter(Boolean).join(' '))
}

/**
 * Throws if the price has changed, because the old price would buy nothing. If the network is silent, the mint goes on.
 */
async function checkPrice({ id, houseCutSats, creatorCutSats }: Collection): Promise<void> {
  const now = (await readCollection(id).catch(() => null))?.collection
  if (now && (now.houseCutSats !== houseCutSats || now.creatorCutSats !== creatorCutSats))
    throw new Failure('refused', 'Its price has changed since you opened it, so nothing was paid. Open it again.')
}

/**
 * The txids of payments that are being sent right now. `finishPendingMints` must leave them alone: the user waits for
 * the answer next to the mint button, and might pay again if it were shown elsewhere.
 */
const leaving = new Set<string>()

async function payFor(collection: Collection, order: Omit<PaidMint, 'txid'>): Promise<PaidMint> {
  const { id, houseCutSats, creatorCutSats, creator, houseAddress = null, housePays } = collection
  if (creatorCutSats > 0)
    await agreeToPayees({
      name: `collection ${id}`,
      keys: [creator],
      satoshis: houseCutSats + creatorCutSats,
      title: 'Pay a different maker?',
      message: 'The network names a different maker of this collection than when you last minted from it.',
    })
  let signed = ''
  const pay = (onSigned: OnSigned) =>
    payNetwork(
      { pays: housePays, payTo: houseAddress },
      houseCutSats,
      { kind: 'mint', of: order.at, by: order.said.a },
      creatorCutSats > 0 ? [{ to: creator, satoshis: creatorCutSats }] : [],
      (payment) => {
        signed = payment.txid
        leaving.add(signed)
        onSigned(payment)
      },
    )
  try {
    return await mintOrders.buy(order, pay)
  } catch (error) {
    if (!signed || isUnpaid(error)) throw error
    const said = 'Your payment may have gone out. If it did, Mint finishes this the next time you open it.'
    throw new Failure('outcome-unknown', said, { cause: error, txid: signed })
  } finally {
    leaving.delete(signed)
  }
}

/** Asks for a paid piece until it is there, the network refuses for good, or the time is up. */
async function pollMint(mint: PaidMint, limit: number, wasAsked: boolean, say?: Say): Promise<Outcome> {
  const start = now()
  // Whether the piece may have been made for an earlier request whose answer was lost.
  let mayBeMade = wasAsked
  let error = 'The network did not see the payment in time.'
  for (let wait = FIRST_WAIT_MS; now() - start < limit; wait = Math.min(Math.round(wait * 1.5), LONGEST_WAIT_MS)) {
    const outcome = await askForPiece(mint, mayBeMade)
    if (outcome.ok || outcome.fatal) return outcome
    mayBeMade = true
    error = outcome.error
    say?.(`Waiting for the network… ${Math.round((now() - start) / 1000)} s`)
    await pause(wait)
  }
  return { ok: false, error, fatal: false }
}

/**
 * Asks the network for a paid piece. Signs each request again, because the network refuses old signatures, and a
 * refusal would end a paid mint.
 */
async function askForPiece({ said, txid }: PaidMint, mayBeMade: boolean): Promise<Outcome> {
  try {
    const request = { p: 'morvik-collection-mint', ...said, pay: txid, t: unixNow() }
    const signed = await window.quenrix.wallet.signRecord(request)
    if (addressOf(fromHex(signed.pub)) !== said.a) throw new Failure('busy', 'You switched to another wallet.')
    const init = { ...jsonPost(signed), signal: deadline(ANSWER_MS) }
    const path = `/api/collections/${encodeURIComponent(said.id)}/mint`
    const answer = await readAnswer(await readerFetchOnce(path, init))
    if (answer.ok) {
      if (!pick(answer.body, 'txid')) return { ok: false, error: 'The network did not say what it made.', fatal: false }
      return { ok: true, answer: bodyOf(answer, Made) }
    }
    const { message } = networkAnswerError(answer)
    if (mayBeMade && /already used/i.test(message)) return { ok: true, answer: null }
    // A proxy in between may refuse, too, but gives no reason. Only the network itself can refuse for good.
    const isFinal = reasonIn(answer) !== '' && answer.status < 500 && !PASSING.has(answer.status)
    return { ok: false, error: message, fatal: isFinal }
  } catch (error) {
    return { ok: false, error: messageOf(error), fatal: false }
  }
}

let finishing: Promise<number> | null = null

/**
 * Asks again for pieces that were paid for earlier; returns how many came. Calls `refused` for each piece that the
 * network refuses for good. While one call is running, further calls get its result, and their `refused` is never
 * called.
 */
export function finishPendingMints(refused: (why: string) => void = () => {}): Promise<number> {
  finishing ??= finishAll(refused).finally(() => {
    finishing = null
  })
  return finishing
}

/** Turns what earlier versions of the app stored into orders. */
async function takePending(): Promise<void> {
  for (const { req: said, pay: txid, ts: at } of readAs(Pending, readStoredJson(PENDING_KEY)) ?? [])
    await mintOrders.buy({ id: orderId(said.a, [said.id, said.seed]), at, said }, async () => ({ txid }))
  writeStored(PENDING_KEY, null)
}

async function finishAll(refused: (why: string) => void): Promise<number> {
  const isHeard = hearing()
  await takePending()
  const left = mintOrders.paid().filter(({ txid }) => !leaving.has(txid))
  if (left.length === 0) return 0
  const { address } = await window.quenrix.wallet.identityAddress()
  // Ask for all pieces at the same time. If a payment never left the wallet, asking for its piece takes a minute, and
  // no other piece should have to wait for that.
  const pieces = await Promise.all(
    left.map(async (mint) => {
      if (now() - mint.at > FORGET_MS) mintOrders.drop(mint)
      // Only the identity that paid can ask for the piece, so the order waits until that identity is back in front.
      else if (mint.said.a === address) {
        const outcome = await pollMint(mint, ASK_LATER_MS, true).catch(() => null)
        if (outcome) noteOutcome(mint, outcome, isHeard)
        if (outcome?.ok) return true
        if (outcome?.fatal) refused(paidIn(outcome.error, mint.txid))
      }
      return false
    }),
  )
  return pieces.filter(Boolean).length
}
