// Many payments at once: one transaction makes a coin for each payment, and each payment then spends its own coin.
import { broadcast, broadcastFast } from '#chain/broadcast/routes.ts'
import type { PrepareOptions } from '#chain/wallet.ts'
import { breather } from '#common/clock.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { OnSigned, ScriptOutput } from '#common/types/payments.ts'
import { ensureNotEnded } from '../../contents/close.ts'
import { saveLists } from '../../holdings/lists.ts'
import { spend } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { checkOutputs } from '../prepared/sign.ts'
import { noteTaken, strike, writeDown } from '../sending/journal.ts'
import { mayBeOut, sendAgain } from '../sending/unsure.ts'
import { type Child, signChildren } from './children.ts'
import { sendPatiently } from './one-coin-payment.ts'
import { sendInBatches } from './send-many.ts'

const AT_ONCE = 4
const AT_ONCE_MAX = 8
const PATIENCE = { tries: 5, waitMs: 1_500 }

export interface ManyOptions extends Pick<PrepareOptions, 'fromSourceIds' | 'asked'> {
  /**
   * What is left of each payment's coin goes to the miners instead of back to the wallet. A single payment always gets
   * its change.
   */
  noChange?: boolean
  /** Sends to the miners' broadcaster (ARC) first, not to the explorer. */
  arcFirst?: boolean
  /** With `arcFirst`: sends up to a hundred payments in one request. */
  batchArc?: boolean
  /** How many payments are sent at the same time: 4 by default, at most 8. */
  concurrency?: number
  onProgress?: (progress: ManyProgress) => void
  /** Called with the signed payment before it is sent, but only if there is just one payment. */
  onSigned?: OnSigned
}

interface ManyProgress {
  done: number
  total: number
  said: string
  txid?: string
}

/** `mayBeOut`: nobody could say whether the payment went out, so the payee may have been paid. */
type ManyOutcome = { txid: string; rawTx: string } | { error: string; mayBeOut?: true }

interface ManyResult {
  /** In the order of the payments. */
  results: ManyOutcome[]
  fee: number
  /** The txid of the transaction that made the coins; null if none was needed. */
  split: string | null
}

type Payment = readonly ScriptOutput[]

/**
 * Pays each list of outputs in a transaction of its own. If one of several payments fails, the others still go out. If
 * there is only one payment and it fails, throws.
 */
export async function payMany(
  wallet: MasterWallet,
  payments: readonly Payment[],
  options: ManyOptions = {},
): Promise<ManyResult> {
  for (const outputs of payments) {
    if (outputs.length === 0) throw new Failure('invalid', 'A payment with nothing in it.')
    checkOutputs(outputs)
  }
  const [only, ...others] = payments
  if (!only) return { results: [], fee: 0, split: null }
  const tell = teller(options, payments.length)
  if (others.length === 0) return payOnly(wallet, only, options, tell)

  const total = payments.length
  const onSplit = () => tell(0, `Splitting coins for ${total} transactions`)
  const { signed, refused, split, fee } = await signChildren(wallet, payments, { ...options, onSplit })
  const run: Run = { wallet, options, tell, total, results: [], fee, done: 0, open: new Set() }
  for (const { index, error } of refused) endChild(run, index, { error: messageOf(error) })
  ensureNotEnded(wallet)
  // Write the payments down, as far as the device has room: if the app is closed in the middle, the next start knows of
  // them.
  const end = writeDown(
    wallet,
    signed.map(({ payment }) => payment),
  )
  if (options.arcFirst && options.batchArc) await payInBatches(run, signed)
  else await payEach(run, signed)
  const isOut = ({ index }: Child) => 'txid' in (run.results[index] ?? {})
  // Don't strike payments from an earlier run: `sendAgain` has already noted how they ended.
  const isKept = (child: Child) => child.isAgain || isOut(child) || run.open.has(child)
  strike(
    wallet,
    signed.flatMap((child) => (isKept(child) ? [] : child.payment)),
  )
  saveLists(wallet)
  noteTaken(
    wallet,
    signed.flatMap((child) => (isOut(child) ? child.payment : [])),
  )
  end()
  return { results: run.results, fee: run.fee, split }
}

async function payOnly(
  wallet: MasterWallet,
  payment: Payment,
  { fromSourceIds, asked, onSigned }: ManyOptions,
  tell: Tell,
): Promise<ManyResult> {
  tell(0, 'Sending')
  const { txid, rawTx, fee } = await wallet.sendToScripts(payment, { fromSourceIds, asked, onSigned })
  tell(1, 'Sent', txid)
  return { results: [{ txid, rawTx }], fee, split: null }
}

type Tell = (done: number, said: string, txid?: string) => void

const teller =
  ({ onProgress }: ManyOptions, total: number): Tell =>
  (done, said, txid) => {
    try {
      onProgress?.({ done, total, said, ...(txid && { txid }) })
    } catch {
      // A screen that cannot show the progress must not stop the payments.
    }
  }

interface Run {
  wallet: MasterWallet
  options: ManyOptions
  tell: Tell
  total: number
  // What came of the payments so far.
  results: ManyOutcome[]
  fee: number
  done: number
  /** Payments that may have been sent, although no service has confirmed it. */
  open: Set<Child>
}

/** `unanswered` are the payments that a batch may already have sent. */
async function payEach(run: Run, children: readonly Child[], unanswered = new Set<Child>()): Promise<void> {
  const { wallet } = run
  const { arcFirst, concurrency = AT_ONCE } = run.options
  await mapLimited(children, Math.max(1, Math.min(AT_ONCE_MAX, concurrency)), async (child) => {
    const { tx } = child.payment
    const route = () => (arcFirst ? broadcastFast(tx, wallet.woc) : broadcast(tx.toHex(), wallet.woc))
    const send = () => sendPatiently(wallet, tx, route, { ...PATIENCE, mayBeOut: unanswered.has(child) })
    try {
      await (child.isAgain ? sendAgain(wallet, child.payment, send) : send())
      bookChild(run, child)
    } catch (error) {
      failChild(run, child, error)
    }
  })
}

async function payInBatches(run: Run, children: readonly Child[]): Promise<void> {
  const fresh = children.filter(({ isAgain }) => !isAgain)
  const sent = await sendInBatches(
    run.wallet,
    fresh.map(({ payment }) => payment.tx),
  )
  const breathe = breather()
  const left = children.filter(({ isAgain }) => isAgain)
  const unanswered = new Set<Child>()
  for (const [place, child] of fresh.entries()) {
    await breathe()
    if (sent[place] === 'out') {
      bookChild(run, child)
      continue
    }
    left.push(child)
    if (sent[place] === 'unknown') unanswered.add(child)
  }
  await payEach(run, left, unanswered)
}

function bookChild(run: Run, { index, payment, release }: Child): void {
  const { wallet } = run
  const { tx, change, selection } = payment
  wallet.noteSpent(tx)
  spend(wallet, tx)
  if (change) wallet.registerChange(tx, change.address, change.from ?? tx.outputs.length)
  release()
  run.fee += selection.estimatedFee
  endChild(run, index, { txid: tx.id('hex'), rawTx: tx.toHex() })
}

function failChild(run: Run, child: Child, error: unknown): void {
  const { index, payment, isAgain, release } = child
  release()
  const isOpen = !isUnpaid(error)
  if (isOpen) run.open.add(child)
  // If the payment was sent again, its error already says that it may have gone out.
  const told = isOpen && !isAgain ? mayBeOut(run.wallet, payment, error) : error
  endChild(run, index, { error: messageOf(told), ...(isOpen && { mayBeOut: true }) })
}

function endChild(run: Run, index: number, outcome: ManyOutcome): void {
  run.results[index] = outcome
  run.done++
  run.tell(run.done, `Sent ${run.done} of ${run.total}`, 'txid' in outcome ? outcome.txid : undefined)
}
