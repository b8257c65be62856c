// Makes sure that a file for something like a post or an ad is only paid for once, even if the post fails and the user
// tries again.
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, isCalledOff, txidOfBefore } from '#common/errors.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { count, maybe, type Read, readAs, record, text } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { checkStillInFront } from '../signer.ts'
import { bytesOf } from './shrink.ts'

type OnStep = (step: string) => void

interface Begun {
  put: (onStep: OnStep) => Promise<string>
  /** The outpoint of the file; null before the first try, and after a try that failed. */
  outpoint: Promise<string> | null
}

const Paid = record({
  /** The purpose, the user's address and the file's hash. */
  key: text,
  /** The outpoint of the file; empty while it is unknown. */
  outpoint: text,
  /** The text that `put` got with the file, such as a title. Not set once the outpoint is known. */
  said: maybe(text),
  /** The file's name and type at the first try. Not set for a file without a name, or once the outpoint is known. */
  file: maybe(record({ name: text, type: text })),
  /** Milliseconds. */
  at: count,
})
type Paid = Read<typeof Paid>

const isFresh = (value: unknown): value is Paid => {
  const read = readAs(Paid, value)
  return read !== null && !isPastWish(read.at)
}

/**
 * The files that were paid for, or may have been. They are stored, since the app may be closed before the post is
 * finished.
 */
const paid = storedList('quenrix.paid.files.v1', isFresh, writeNote)

/** The SHA-256 of a file in hex. */
export const hashOfFile = async (file: Blob): Promise<string> =>
  toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', await bytesOf(file))))

const labelsOf = (file: Blob): Paid['file'] => (file instanceof File ? { name: file.name, type: file.type } : undefined)

/** Returns the file with the name and type of an earlier try. With others, it would be another payment. */
const named = <Content extends Blob>(file: Content, labels: Paid['file']): Content =>
  labels ? (new File([file], labels.name, { type: labels.type }) as Blob as Content) : file

/** Whether the payment for a file was lost, or never accepted. Then the file is not on chain. */
export async function isLost(outpoint: string): Promise<boolean> {
  const { unsent = [] } = await window.quenrix.wallet.state()
  return unsent.some(({ txid }) => outpoint.startsWith(txid))
}

/**
 * Wraps a function that pays to put a file on chain. For at least a day, the same identity pays only once for the same
 * content. `use` names the purpose, and `said` is a text that `put` needs, such as a title.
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
        if (!noted()) paid.add({ key, outpoint: '', said, file: labelsOf(file), at: now() })
        const before = noted()
        return put(named(file, before?.file), before?.said ?? said, tell)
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
    // If nobody knows whether the first try was paid, repeat it exactly. With another file name, it would be a second
    // payment.
    const begun = all.get(key) ?? first
    all.set(key, begun)
    if (!begun.outpoint) await checkStillInFront(address)
    const isFirst = !noted()
    begun.outpoint ??= begun
      .put(onStep)
      .catch((error) => {
        const before = txidOfBefore(error)
        if (before) return `${before}_0`
        begun.outpoint = null
        if (codeOf(error) !== 'outcome-unknown') all.delete(key)
        // If a later try fails, the first one may still have been paid. Only a refusal means that it was not.
        if (isCalledOff(error) && (isFirst || codeOf(error) === 'refused')) paid.drop(isThis)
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
