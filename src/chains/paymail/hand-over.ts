// Tells a paymail service of a payment that was made. The money is on chain either way.
import { assembleBeef } from '#chain/tx/beef.ts'
import { txidOf } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { codeOf, messageOf } from '#common/errors.ts'
import { capabilityAddress, type PaymailDestination } from './destination.ts'
import { type PaymailOptions, postPaymail, refusalIn } from './service.ts'

/** A payment as a raw transaction, and as atomic BEEF if there is one. */
export interface MadePayment {
  atomicBeef?: ArrayLike<number>
  /** Hex. */
  rawTx: string
}

export interface PaymailMetadata {
  note?: string
  /** The payer's own paymail. */
  sender?: string
}

export type Told = { told: true } | { told: false; why: string }

/** Atomic BEEF begins with this many bytes: four of its own, and the transaction's id. Plain BEEF follows. */
const ATOMIC_HEAD_BYTES = 36
/** Where atomic BEEF says how many merkle paths it has. Without any, nobody can check the money that it spends. */
const PATHS_AT = ATOMIC_HEAD_BYTES + 4

/** The address to tell, and the transaction as that address wants it; null if the service has no such address. */
async function formFor(
  destination: PaymailDestination,
  { atomicBeef, rawTx }: MadePayment,
): Promise<{ url: string; transaction: { beef: string } | { hex: string } } | null> {
  const beefUrl = capabilityAddress(destination.caps, 'beef', destination)
  const rawUrl = capabilityAddress(destination.caps, 'receive', destination)
  if (beefUrl && atomicBeef && (atomicBeef[PATHS_AT] !== 0 || !rawUrl))
    return { url: beefUrl, transaction: { beef: toHex(Uint8Array.from(atomicBeef).subarray(ATOMIC_HEAD_BYTES)) } }
  if (rawUrl) return { url: rawUrl, transaction: { hex: rawTx } }
  if (!beefUrl) return null
  return { url: beefUrl, transaction: { beef: toHex(await assembleBeef([{ txid: txidOf(rawTx), rawTx }])) } }
}

/** Tells the service. Never fails: the result says what went wrong. */
export async function handPaymailPayment(
  destination: PaymailDestination,
  payment: MadePayment,
  metadata: PaymailMetadata,
  options: PaymailOptions = {},
): Promise<Told> {
  const { paymail, reference } = destination
  try {
    const form = await formFor(destination, payment)
    if (!form) return { told: false, why: `${paymail} has no way to be handed a payment, so it was paid but not told` }
    const { ok, status, j } = await postPaymail(options, form.url, { ...form.transaction, reference, metadata })
    // A service that took the payment says something about it, usually its txid. A page that says "Back soon" does not
    // count.
    if (ok && Object.keys(Object(j)).length > 0) return { told: true }
    return { told: false, why: refusalIn(j) || `${paymail} answered ${status}` }
  } catch (error) {
    // Leave out the browser's own words for a lost request: they are no help to a payer.
    return { told: false, why: codeOf(error) === null ? `${paymail} did not answer` : messageOf(error) }
  }
}
