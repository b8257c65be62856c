// What a payment waits for before it leaves: its note must be on the disk and at the network, and this phone must know
// what the user's other phones were paying.
import { every, later, within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { notesOnDisk } from '#common/storage/on-disk.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { LEAVING, putDown } from '../payment-notes.ts'
import { areNotesNew, copyNotes } from './exchange.ts'
import { brought, isUnheard, takeUpSame } from './other-phones.ts'

const SETTLED_MS = 3_000
const AGAIN_MS = 15_000
/** How long a payment waits for the copy of its note. */
const PATIENCE_MS = 1_500
/**
 * How long a payment waits for the notes of the user's other phones, if this phone has not read them yet. One of those
 * phones may have made this very payment.
 */
const FIRST_PATIENCE_MS = 5_000
/** How long to wait after refusing a payment, so that the caller has certainly removed the payment's note. */
const STRUCK_MS = 300

const OTHER_PHONE =
  'Your other phone was paying at the same time, so nothing was sent. Look at your activity, then try again.'

const SAME_ELSEWHERE =
  'Your other phone started this payment and may not have finished it. Nothing was sent now. You can safely send it again: you only pay once.'

/**
 * Keeps the network's copy up to date until the returned function is called. A payment that has a note of its own waits
 * a moment for the copy. Until this phone has read the notes of the user's other phones, every payment waits.
 */
export function keepNotes(engine: MasterWallet): () => void {
  const copy = () => copyNotes(engine).catch(() => {})
  // Also copy the notes a moment after the start and after each payment. Most payments are over by then, so a new phone
  // does not have to finish them.
  let callOff = later(SETTLED_MS, copy)
  engine.beforeSending = async (txid) => {
    const isNew = areNotesNew()
    const isFirst = isUnheard(engine)
    const onDisk = notesOnDisk()
    if (isFirst) brought.length = 0
    // Try again if the copy fails: if the phone gets lost, so does every note that was not copied.
    const copied = copyNotes(engine).catch(copy)
    callOff()
    callOff = later(SETTLED_MS, copy)
    if (isNew || isFirst) await within(isFirst ? FIRST_PATIENCE_MS : PATIENCE_MS, copied, undefined)
    await onDisk
    // This sends no request: it looks at the notes of the other phones that the copy has brought.
    if (isNew && !isFirst && txid && (await takeUpSame(engine, txid))) throw new Failure('refused', SAME_ELSEWHERE)
    // If other phones had unfinished payments, this payment was made without knowing of them, and is refused.
    if (!isFirst || brought.length === 0) return
    // The caller now removes this payment's note, and with it another phone's note about the same payment. Put the
    // other phone's note back.
    const notes = brought.filter(([key]) => !key.startsWith(LEAVING))
    later(STRUCK_MS, () => putDown(notes))
    throw new Failure('refused', OTHER_PHONE)
  }
  const stop = every(AGAIN_MS, copy)
  // Copy the notes as soon as the user leaves the app. If they then open their other phone, it must know which payments
  // are over.
  window.addEventListener('visibilitychange', copy)
  return () => {
    engine.beforeSending = null
    window.removeEventListener('visibilitychange', copy)
    callOff()
    stop()
  }
}
