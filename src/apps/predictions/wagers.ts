// Asking, betting and settling. Each is a signed record that the wallet itself pays to put on chain.
import { moskelTagOutput } from '#chain/scripts/prediction-pot.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { ordersOf } from '#common/paying/orders.ts'
import { allOf, count, record, text } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { oneOrder, onePurchase, type Press } from '#people/paying/one-purchase.ts'
import { type PaidOnce, payOnce } from '#people/paying/pay-once.ts'
import { payRecord } from '#people/paying/pay-record.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'
import { type Outcome, outcomeOf, potOf, type Question, readArbiters, readQuestion, type Side } from './questions.ts'

export const LEAST_BET = 1000
const QUESTION_MAX = 280
const HUNDREDTHS_CUT = 200

const sign = (type: string, payload: object, parent?: string): Promise<SignedRecord> =>
  window.quenrix.wallet.signRecord({
    p: 'morvik-assert',
    type,
    ...(parent && { parent }),
    payload,
    t: unixNow(),
    app: 'quenrix',
  })

const outputsOf = (signed: SignedRecord): ScriptOutput[] => [
  { satoshis: 0, lockingScript: recordScript('morvik-assert', signed) },
  moskelTagOutput(),
]

async function ask(typed: string, closes: number): Promise<string> {
  const q = typed.trim().slice(0, QUESTION_MAX)
  if (!q || !(closes > unixNow())) throw new Failure('invalid', 'A question, and when betting closes (in the future).')
  const signer = await currentSigner()
  const arbiters = await readArbiters()
  await checkStillInFront(signer?.address)
  const asked = await sign('market', { q, closes, fee: HUNDREDTHS_CUT, arbiters })
  return (await payRecord(asked, outputsOf(asked))).txid
}

export const askQuestion = onePurchase(ask, ([typed]) => typed)

async function settle({ txid }: Question, outcome: Outcome): Promise<string> {
  const settled = await sign('resolve', { outcome }, txid)
  return (await payRecord(settled, outputsOf(settled))).txid
}

export const settleQuestion = onePurchase(settle, ([{ txid }]) => txid)

/** A bet that is signed again would be a second bet, so what was signed is kept here. */
const bets = ordersOf('bets', 'the bet', allOf(record({ lockingScript: text, satoshis: count })))

/**
 * Bets on one side of a question. If it is not clear whether a bet went out, betting the same within a day sends that
 * bet again, not a second one. `seen` is the question as the user read it.
 */
export const placeBet = oneOrder(bet, ([txid, side, sats]) => [txid, side, sats])

async function bet({ id, by }: Press, txid: string, side: Side, sats: number, seen?: string): Promise<PaidOnce> {
  if (!(Number.isSafeInteger(sats) && sats >= LEAST_BET)) throw new Failure('invalid', 'A bet is at least 1,000 sats.')
  // Only the identity that signed a bet may pay for it. Otherwise, one identity would pay, and another one would win.
  if (!by) throw new Failure('locked', 'Open your wallet first, then bet.')
  // Read the question again, also before an earlier bet is sent again: a bet that comes too late is lost.
  const question = await readQuestion(txid)
  if (!question.open || outcomeOf(question) || question.closes <= unixNow()) {
    // If an earlier press got no answer, its bet may have gone out all the same.
    const isBegun = bets.open(id).length > 0
    const said = isBegun
      ? 'Nothing was bet now. Your earlier bet may have gone out: look at your activity.'
      : 'Nothing was bet.'
    throw new Failure('refused', `Betting on this question is over. ${said}`)
  }
  const placed = await bets.of(id, () => newBet({ ...question, q: seen ?? question.q }, side, sats))
  await checkStillInFront(by)
  return bets.pay(placed, () => payOnce(placed.said))
}

async function newBet(question: Question, side: Side, sats: number): Promise<ScriptOutput[]> {
  const pot = await potOf(question, sats)
  return [{ satoshis: sats, lockingScript: pot }, ...outputsOf(await sign('bet', { side, v: 0, sats }, question.txid))]
}
