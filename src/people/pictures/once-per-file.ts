// Files that the user pays to put on chain for a post, a poll, an ad or a proof. If the post fails, or its form is opened again, the file
// is not paid for a second time.
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, isCalledOff, txidOfBefore } from '#common/errors.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { count, maybe, type Read, readAs, record, text } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { checkStillInFront } from '../signer.ts'

type OnStep = (step: string) => void

interface Begun {
  put: (onStep: OnStep) => Promise<string>
  /** null before anything was paid, and when nobody knows whether the payment went out. */
  outpoint: Promise<string> | null
}

const Paid = record({
  /** For what, by whom, and the file's hash. */
  key: text,
  /** Empty until it is known. */
  outpoint: text,
  /** What goes on chain with the file. Missing in older notes, and once the outpoint is known. */
  said: maybe(text),
  /** Milliseconds. */
  at: count,
})
type Paid = Read<typeof Paid>

const isFresh = (value: unknown): value is Paid => {
  const read = readAs(Paid, value)
  return read !== null && !isPastWish(read.at)
}

/** Kept for the next start: the app may be closed before the post that the file belongs to is on chain, too. */
const paid = storedList('quenrix.paid.files.v1', isFresh, writeNote)

/** The SHA-256 of a file, in hex. The browser works it out in the background. */
export const hashOfFile = async (file: Blob): Promise<string> =>
  toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', await file.arrayBuffer())))

/** Whether the payment for the file was lost, so that nobody will ever see the file. */
export async function isLost(outpoint: string): Promise<boolean> {
  const { unsent = [] } = await window.quenrix.wallet.state()
  return unsent.some(({ txid }) => outpoint.startsWith(txid))
}

/**
 * Wraps a `put` that pays for a file, so that each identity pays only once for the same content; if the app is closed in between, that
 * holds for a day. Both functions return the outpoint. `said` is what goes on chain with the file, and `use` names what the file is for.
 */
export function oncePerFile<Content extends Blob>(
  use: string,
  put: (file: Content, said: string, onStep: OnStep) => Promise<string>,
): (file: Content, said: string, onStep?: OnStep) => Promise<string> {
  const all = new Map<string, Begun>()
  return async (file, said, onStep = () => {}) => {
    const { address } = await window.quenrix.wallet.identityAddress()
    const hash = await hashOfFile(file)
    const key = `${use} ${address} ${hash}`
    const isThis = (one: Paid) => one.key === key
    const noted = () => paid.all().find(isThis)
    const first: Begun = {
      put: (tell) => {
        if (!noted()) paid.add({ key, outpoint: '', said, at: now() })
        return put(file, noted()?.said ?? said, tell)
      },
      outpoint: null,
    }
    const left = noted()
    if (left?.outpoint && !all.has(key)) all.set(key, { ...first, outpoint: Promise.resolve(left.outpoint) })
    const before = all.get(key)
    if (before?.outpoint && (await isLost(await before.outpoint)) && all.get(key) === before) {
      all.delete(key)
      paid.drop(isThis)
    }
    // If the answer was lost, the first try is repeated exactly: with another file name, the wallet would pay again.
    const begun = all.get(key) ?? first
    all.set(key, begun)
    if (!begun.outpoint) await checkStillInFront(address)
    begun.outpoint ??= begun
      .put(onStep)
      .catch((error) => {
        const before = txidOfBefore(error)
        if (before) return `${before}_0`
        begun.outpoint = null
        if (codeOf(error) !== 'outcome-unknown') all.delete(key)
        if (isCalledOff(error)) paid.drop(isThis)
        throw error
      })
      .then((outpoint) => {
        paid.drop(isThis)
        paid.add({ key, outpoint, at: now() })
        return outpoint
      })
    return begun.outpoint
  }
}
