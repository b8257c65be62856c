// Payments that are too large to be written down whole: files, above all. The device keeps only their names, so whoever asks for
// the same file again, after the phone ended the app in the middle, hears what became of it before paying a second time.
import type { Transaction } from '@bsv/sdk'
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { CutShortPayment } from '#common/types/wallet.ts'
import { OUR_PAYS_MS, UNSURE_SEND_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

interface LargePayment extends CutShortPayment {
  /** As `fileIn` names it. */
  file: string
  /** Of a coin that it spends. */
  address: string
  /** The first coin that it spent, once the miners took it. */
  spent?: string
}

const isLarge = (row: unknown): row is LargePayment =>
  ['txid', 'file', 'address'].every((name) => typeof pick(row, name) === 'string') &&
  ['at', 'sent'].every((name) => typeof pick(row, name) === 'number')

const large = storedList('quenrix.wallet.leaving-large.v1', isLarge)

const isOld = ({ at }: LargePayment): boolean => now() - at > OUR_PAYS_MS

/** The longest script holds the file. Where many coins made the payment large, it is the payee's, and the sum tells two apart. */
export function fileIn({ outputs }: Transaction): string {
  let longest: Uint8Array = new Uint8Array()
  let paid = 0
  for (const { lockingScript, satoshis = 0 } of outputs) {
    const script = lockingScript.toUint8Array()
    if (script.length > longest.length) [longest, paid] = [script, satoshis]
  }
  return `${toHex(sha256(longest))} ${paid}`
}

export const noteLarge = (payment: LargePayment): boolean => large.add(payment)

/** Their end is known. */
export function strikeLarge(txids: ReadonlySet<string>): void {
  if (large.all().length > 0) large.drop((one) => txids.has(one.txid) || isOld(one))
}

/** The miners took them: `spent` has the first coin of each, by txid. */
export function noteLargeTaken(spent: ReadonlyMap<string, string | undefined>): void {
  if (large.all().some(({ txid }) => spent.has(txid)))
    large.revise((one) => ({ ...one, spent: spent.get(one.txid) ?? one.spent }))
}

/** The wallet file tells of them. */
export function strikeLargeSaved(isSaved: (one: LargePayment) => boolean): void {
  const isOver = (one: LargePayment) => isSaved(one) || isOld(one)
  if (large.all().some(isOver)) large.drop(isOver)
}

/** Takes up those of a wallet that the app was sending, or had not saved yet, when it was closed. */
export function takeLarge(wallet: MasterWallet, isSaved: (one: LargePayment) => boolean): void {
  const isLeft = (one: LargePayment) => !isOld(one) && !isSaved(one) && wallet.leavingNow.get(one.txid) !== one.at
  const left = large.all().filter((one) => isLeft(one) && wallet.lookupKey(one.address))
  wallet.largeCutShort = new Set(left.map(({ txid }) => txid))
}

/** Those of them whose end is still open. */
export const largeLeft = ({ largeCutShort }: MasterWallet): LargePayment[] =>
  largeCutShort.size > 0 ? large.all().filter(({ txid }) => largeCutShort.has(txid)) : []

/** Refuses a payment whose file went out, or may have gone, with one that the phone cut short. */
export async function notTheSameFile(wallet: MasterWallet, tx: Transaction): Promise<void> {
  const left = largeLeft(wallet)
  if (left.length === 0) return
  const file = fileIn(tx)
  const before = left.find((one) => one.file === file)
  // The very same transaction pays once, however often it is sent.
  if (!before || before.txid === tx.id('hex')) return
  const isOut = await wallet.networkHas(before.txid, 'now')
  if (isOut === null || (!isOut && timeSince(before.at) < UNSURE_SEND_MS))
    throw new Failure(
      'busy',
      'The same was being sent when the app closed, and may still be on its way. Try again in a few minutes.',
    )
  strikeLarge(new Set([before.txid]))
  if (isOut)
    throw new Failure(
      'refused',
      `The same went out when the app closed (transaction ${before.txid.slice(0, 12)}…), so nothing was sent now. ` +
        'Send it again to pay a second time.',
      { txid: before.txid },
    )
}
