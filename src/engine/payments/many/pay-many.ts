// Many payments at once: one transaction makes a coin for each, and then each pays from its own.
import type { Transaction } from '@bsv/sdk'
import { broadcast, broadcastFast } from '#chain/broadcast/routes.ts'
import { inputSatoshis, outputSatoshis } from '#chain/payments/fee.ts'
import { breather } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { checkOutputs } from '../prepared/sign.ts'
import { bookSpent, saved } from '../sending/book.ts'
import { feeAllowance, payFromOne, sendPatiently } from './one-coin-payment.ts'
import { sendInBatches } from './send-many.ts'
import { type Split, splitCoins } from './split-coins.ts'

const AT_ONCE = 4
const AT_ONCE_MAX = 8
const PATIENCE = { tries: 5, waitMs: 1_500 }
/** Satoshis beyond the allowance for the fee. */
const SPARE = 60
const SPARE_WITHOUT_CHANGE = 1

export interface ManyOptions {
  fromSourceIds?: readonly string[]
  /** What a payment leaves of its coin goes to the miners. */
  noChange?: boolean
  /** The broadcaster first, not the explorer. */
  arcFirst?: boolean
  /** With `arcFirst`: a hundred in one request. */
  batchArc?: boolean
  /** Payments under way at once: 4, at most 8. */
  concurrency?: number
  onProgress?: (progress: ManyProgress) => void
}

export interface ManyProgress {
  done: number
  total: number
  said: string
  txid?: string
}

export type ManyOutcome = { txid: string; rawTx: string } | { error: string }

export interface ManyResult {
  /** In the order of the payments. */
  results: ManyOutcome[]
  fee: number
  /** The transaction that made the coins; null for one payment alone. */
  split: string | null
}

type Payment = readonly ScriptOutput[]

/** Pays each list of outputs in a transaction of its own. One that fails does not stop the others. */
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
  if (others.length === 0) {
    tell(0, 'Sending')
    const { txid, rawTx, fee } = await wallet.sendToScripts(only, { fromSourceIds: options.fromSourceIds })
    tell(1, 'Sent', txid)
    return { results: [{ txid, rawTx }], fee, split: null }
  }

  tell(0, `Splitting coins for ${payments.length} transactions`)
  const feePerKb = wallet.feePerKb()
  const spare = options.noChange ? SPARE_WITHOUT_CHANGE : SPARE
  const amounts = payments.map((outputs) =>
    outputs.reduce((sum, { satoshis }) => sum + satoshis, feeAllowance(outputs, feePerKb, !options.noChange) + spare),
  )
  const split = await splitCoins(wallet, { amounts, fromSourceIds: options.fromSourceIds })
  const run: Run = { wallet, payments, options, feePerKb, split, tell, results: [], fee: split.fee, done: 0 }
  if (options.arcFirst && options.batchArc) await payInBatches(run)
  else await payEach(run, [...payments.keys()])
  saved(wallet)
  return { results: run.results, fee: run.fee, split: split.tx.id('hex') }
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
  payments: readonly Payment[]
  options: ManyOptions
  feePerKb: number
  split: Split
  tell: Tell
  // What came of it so far.
  results: ManyOutcome[]
  fee: number
  done: number
}

const signed = ({ wallet, payments, options, feePerKb, split }: Run, index: number): Promise<Transaction> =>
  payFromOne(wallet, { parent: split.tx, vout: index, key: split.home }, payments[index] ?? [], {
    feePerKb,
    change: !options.noChange,
  })

async function payEach(
  run: Run,
  indexes: readonly number[],
  ready: ReadonlyMap<number, Transaction> = new Map(),
): Promise<void> {
  const { woc } = run.wallet
  const { arcFirst, concurrency = AT_ONCE } = run.options
  await mapLimited(indexes, Math.max(1, Math.min(AT_ONCE_MAX, concurrency)), async (index) => {
    try {
      const tx = ready.get(index) ?? (await signed(run, index))
      const route = () => (arcFirst ? broadcastFast(tx, woc) : broadcast(tx.toHex(), woc))
      await sendPatiently(run.wallet, tx, route, PATIENCE)
      took(run, index, tx)
    } catch (error) {
      failed(run, index, error)
    }
  })
}

async function payInBatches(run: Run): Promise<void> {
  const ready = new Map<number, Transaction>()
  const breathe = breather()
  for (const index of run.payments.keys()) {
    await breathe()
    try {
      ready.set(index, await signed(run, index))
    } catch (error) {
      failed(run, index, error)
    }
  }
  const sent = await sendInBatches(run.wallet, [...ready.values()])
  const left: number[] = []
  for (const [place, [index, tx]] of [...ready].entries()) {
    await breathe()
    if (sent[place]) took(run, index, tx)
    else left.push(index)
  }
  await payEach(run, left, ready)
}

function took(run: Run, index: number, tx: Transaction): void {
  const { wallet, payments, split } = run
  const txid = tx.id('hex')
  wallet.noteSpent(tx, false)
  bookSpent(wallet, tx)
  wallet.registerChange(tx, split.home.address, payments[index]?.length ?? 0)
  run.fee += inputSatoshis(tx) - outputSatoshis(tx)
  run.results[index] = { txid, rawTx: tx.toHex() }
  over(run, index, txid)
}

function failed(run: Run, index: number, error: unknown): void {
  const open = codeOf(error) === 'outcome-unknown' ? '\nIt may have gone out all the same.' : ''
  run.results[index] = { error: messageOf(error) + open }
  over(run, index)
}

function over(run: Run, index: number, txid?: string): void {
  run.split.release[index]?.()
  run.done++
  run.tell(run.done, `Sent ${run.done} of ${run.payments.length}`, txid)
}
