// The tab: what earlier answers cost, paid when the reader asks for it.
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { codeOf, messageOf } from '#common/errors.ts'
import { signedAt } from '#common/paying/orders.ts'
import { mayBeOnItsWay } from '#common/paying/same-wish.ts'
import { as, listOf, MISFIT, number, readAs, record, text } from '#common/shape.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { ReaderAnswer } from '#reader/answer.ts'
import { AssistantError } from './reply.ts'
import { postAssistantRecord } from './signing.ts'
import { type UntoldPayment, untold, untoldOf } from './untold.ts'

/** The largest bill that is paid. Nobody should ever owe more than this. */
const PAYMENT_MAX_SATS = 250_000
/** How long to go on reporting a payment that the reader refuses. */
const REFUSED_MS = 7 * 86_400_000

/** One entry of a bill, in whole satoshis. Entries below 1 satoshi are left out. */
const Due = record({ address: text, sats: as(number, (sats) => (sats >= 1 ? Math.floor(sats) : MISFIT)) })

const identity = async (): Promise<string> => (await window.quenrix.wallet.identityAddress()).address

/** Reports a payment to the reader, which then subtracts it from what the signer of the report owes. */
const report = ({ id, txid, said }: UntoldPayment): Promise<ReaderAnswer> =>
  postAssistantRecord('/api/oramel/paid', { p: 'oramel-paid', txid, persona: said.persona }, id)

/** The txids of the payments whose reports the reader has accepted since the app was started. */
const told = new Set<string>()

/**
 * How many reports of payments the reader has accepted since the app was started. If this grows while the reader is
 * being asked, the bill in its answer may already be paid.
 */
export const reportsTaken = (): number => told.size

/**
 * Notes that the reader has accepted the report of a payment, and returns how much is still owed. Fails if the reader
 * refused the report.
 */
function taken(payment: UntoldPayment, { ok, status, body }: ReaderAnswer): number {
  if (!ok) throw new AssistantError(String(body.error || `Oramel said ${status}.`), { status })
  untold.drop(payment)
  told.add(payment.txid)
  return Number(body.tab) || 0
}

/**
 * Reports a payment that the reader may not have heard of. If the reader refuses the report, sends the payment to the
 * miners again and reports it once more, or drops it if it never went out. Throws if the reader still refuses.
 */
async function tellAgain(payment: UntoldPayment): Promise<number> {
  const answer = await report(payment)
  if (answer.ok || !payment.said.raw) return taken(payment, answer)
  const isSent = await window.quenrix.wallet.radioBroadcast(payment.said.raw).then(
    () => true,
    () => false,
  )
  if (!isSent && (await rawTransaction(payment.txid)) === null && !mayBeOnItsWay(signedAt(payment))) {
    // The payment could not be sent again, and no service knows it after so long, so nothing was paid.
    untold.drop(payment)
    return 0
  }
  return taken(payment, await report(payment))
}

/**
 * Drops a payment that is more than a week old if the reader refuses it, because it would keep every further question
 * from being answered. In all other cases, rethrows the error.
 */
function giveUp(payment: UntoldPayment, error: unknown): void {
  const isRefused = error instanceof AssistantError && error.status < 500 && error.status !== 429
  if (!isRefused || timeSince(payment.at) <= REFUSED_MS) throw error
  untold.drop(payment)
}

function unpaidError(error: unknown, sats: number): Error {
  const isShort = [null, 'short-of-coins'].includes(codeOf(error))
  const short = `Oramel's answers so far come to ${groupDigits(sats)} sats: add a little BSV to this wallet to keep asking.`
  return new AssistantError(isShort ? short : messageOf(error))
}

/** Pays the bill with one transaction, and reports the payment to the reader. Returns how much is still owed. */
async function payTab(payTo: unknown, persona: string, onPaid: (sats: number) => void): Promise<number> {
  const due = readAs(listOf(Due), payTo) ?? []
  const sats = due.reduce((sum, entry) => sum + entry.sats, 0)
  if (sats === 0) return 0
  if (sats > PAYMENT_MAX_SATS) throw new AssistantError('Oramel was asked to pay more than it should owe; it did not.')

  const said = { persona, raw: '' }
  const order = { id: await identity(), at: now(), said }
  const outputs = due.map((entry) => ({ lockingScript: toHex(p2pkhScript(entry.address)), satoshis: entry.sats }))
  const pay = () =>
    untold
      .buy(order, (onSigned) =>
        window.quenrix.wallet.payScripts(outputs, {
          onSigned: (signed) => {
            said.raw = signed.rawTx
            onSigned(signed)
          },
          called: "Oramel's answers",
        }),
      )
      .catch((error: unknown) => {
        throw unpaidError(error, sats)
      })
  let payment = await pay()
  // If the answer to an earlier payment of the same sum was lost, the wallet returns that payment and pays nothing. If
  // the reader has already counted that payment, this bill is still unpaid.
  if (told.has(payment.txid)) {
    untold.drop(payment)
    payment = await pay()
  }
  onPaid(sats)
  return taken(payment, await report(payment))
}

/** The latest payment. It goes on even if its question was stopped, so the next payment waits for it. */
let last: Promise<unknown> = Promise.resolve()

/**
 * Pays the reader's bill, and returns how much is still owed. First reports older payments that the reader has not
 * heard of. If any payment was reported since the reader was asked, the bill is out of date: nothing is paid and this
 * returns null. `reportsThen` is what `reportsTaken` returned before the reader was asked.
 */
export function settleTab(
  payTo: unknown,
  persona: string,
  reportsThen: number,
  { signal, onPaid = () => {} }: { signal?: AbortSignal; onPaid?: (sats: number) => void } = {},
): Promise<number | null> {
  const settle = async () => {
    for (const payment of untoldOf(await identity())) await tellAgain(payment).catch((error) => giveUp(payment, error))
    // Switching to another wallet ends the question. The other wallet must not pay this bill.
    signal?.throwIfAborted()
    return told.size === reportsThen ? payTab(payTo, persona, onPaid) : null
  }
  const settled = last.then(settle)
  last = settled.catch(() => {})
  return settled
}
