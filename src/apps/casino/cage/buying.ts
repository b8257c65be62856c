// Buys chips: the wallet pays into the pot, and the chips are given exactly once, wherever the app is cut off in
// between.
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { Failure, isUnpaid, unsureTxidOf } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, readerAnswer, reasonIn } from '#reader/answer.ts'
import {
  creditPurchase,
  dropUntold,
  forgetPurchase,
  isCredited,
  notedPurchase,
  notePurchase,
  openPurchases,
  type Purchase,
  settlePurchases,
  untoldPayments,
} from '../chips/purchases.ts'
import { CAGE_AMOUNTS, chipSats, fetchPotStatus, potScript } from './pot.ts'

const OTHER_KEYS =
  'The network names different keys for the casino pot than this wallet knows, so nothing was paid. An update of the wallet will say which.'

interface Bought {
  readonly sats: number
  /** Whether nothing was paid now, because an earlier payment had gone through after all. */
  readonly isFromBefore: boolean
}

interface Wish {
  readonly who: string
  readonly dollars: number
  readonly order?: string
}

/** Payments that may have gone out, and have no chips yet. */
export const withoutChips = (who: string): Purchase[] => openPurchases(who).filter(({ txid }) => !isCredited(txid))

const buyOnce = onePurchase(buy, ([wish]) => wish)

/**
 * Pays for chips and gives them. `unheard` are the buyer's payments that had no chips yet when the button was pressed.
 * If one of them turns out to have paid for these chips, nothing is paid now.
 */
export const buyFromPot = (wish: Wish, unheard = withoutChips(wish.who)): Promise<Bought> => buyOnce(wish, unheard)

async function buy(wish: Wish, unheard: readonly Purchase[]): Promise<Bought> {
  const { who, dollars, order } = wish
  if (!CAGE_AMOUNTS.some((amount) => amount === dollars))
    throw new Failure('invalid', 'That is not one of the amounts the cage sells.')
  const sats = chipSats(dollars)
  const outputs = [{ lockingScript: potScript(), satoshis: sats }]
  const open = unheard.filter((one) => one.dollars === dollars && one.order === order)

  const status = await fetchPotStatus().catch(() => null)
  if (status?.ready && !status.keysOk) throw new Failure('refused', OTHER_KEYS)

  if (open.length > 0) await settleOpen(who)
  if ((order && isCredited(order)) || open.some(({ txid }) => isCredited(txid))) return { sats, isFromBefore: true }

  // If the outcome of an equal payment is still unknown, the wallet sends that payment again instead of a new one. If
  // that payment was for other chips, pay once more.
  const again = new Set(open.map(({ txid }) => txid))
  if (!(await payOnce(wish, outputs, again)) && !(await payOnce(wish, outputs, again)))
    throw new Failure('busy', 'An earlier payment is still being checked, so nothing was paid now. Try again later.')
  return { sats, isFromBefore: false }
}

/**
 * Pays for the chips that a player wants. The wallet may send an earlier payment again instead of a new one. That is
 * fine for the payments in `again`, which were for the same chips. Returns false if the wallet sent an earlier payment
 * that is another identity's, or that already has its chips. What the player wants now is then still unpaid.
 */
async function payOnce(
  wish: Wish,
  outputs: { lockingScript: string; satoshis: number }[],
  again: ReadonlySet<string>,
): Promise<boolean> {
  await checkStillInFront(wish.who)
  let signed = ''
  let isEarlier = false
  const onSigned = ({ txid }: { txid: string }) => {
    // If the wallet signed again with other coins, the first payment never went out.
    if (signed && signed !== txid) forgetPurchase(signed)
    signed = txid
    // The wallet may be sending an earlier payment again, even one that another of its identities began.
    isEarlier = !again.has(txid) && (isCredited(txid) || (notedPurchase(txid)?.who ?? wish.who) !== wish.who)
    if (!isEarlier) notePurchase({ ...wish, txid })
  }
  try {
    const { txid, rawTx } = await window.quenrix.wallet.payScripts(outputs, { onSigned, called: 'casino chips' })
    // If the payment was found while its answer was on the way, its chips have already been given, and this gives none.
    creditPurchase(notedPurchase(txid) ?? { ...wish, txid }, rawTx)
    return !isEarlier
  } catch (error) {
    const other = unsureTxidOf(error)
    if (!signed && other && isCredited(other)) return again.has(other)
    if (signed && isCredited(signed)) return !isEarlier
    if (signed && isUnpaid(error)) forgetPurchase(signed)
    if (!signed || isUnpaid(error)) throw error
    const sats = groupDigits(outputs[0]?.satoshis ?? 0)
    const said = `Your ${sats} sats may have gone out. If they did, your chips arrive automatically.`
    throw new Failure('outcome-unknown', said, { cause: error, txid: signed })
  }
}

/** Gives the chips for payments that went out although their answer was lost. */
export const settleOpen = (who: string): Promise<readonly Purchase[]> => settlePurchases(who, rawTransaction)

let telling: Promise<void> = Promise.resolve()

/**
 * Tells the network about payments into the pot that it has not noted yet. Never fails: whatever could not be told
 * waits for the next call.
 */
export function tellPotPaid(): Promise<void> {
  telling = telling.then(async () => {
    for (const payment of untoldPayments()) if (await isHeard(payment)) dropUntold(payment)
  })
  return telling
}

async function isHeard(payment: string): Promise<boolean> {
  const body = payment.startsWith('txid:') ? { txid: payment.slice('txid:'.length) } : { rawTx: payment }
  try {
    const answer = await readerAnswer('/api/casino/pot/paid', jsonPost(body))
    // A refusal is final only if it gives a reason. One without a reason comes from a gateway, not from the network
    // itself.
    return answer.ok || (answer.status < 500 && answer.status !== 429 && reasonIn(answer) !== '')
  } catch {
    return false
  }
}
