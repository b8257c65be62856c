// Files that the user pays for to go on chain with something else: a post, a poll, an ad, a proof. When that fails, or its form is
// opened anew, the file is there already.
import { toHex } from '#common/bytes.ts'
import { codeOf, txidOfBefore } from '#common/errors.ts'
import { checkStillInFront } from '../signer.ts'

type OnStep = (step: string) => void

interface Begun {
  put: (onStep: OnStep) => Promise<string>
  /** null when nobody knows whether it went out. */
  outpoint: Promise<string> | null
}

/** The SHA-256 of a file, in hex; the browser makes it beside the page. */
export const hashOfFile = async (file: Blob): Promise<string> =>
  toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', await file.arrayBuffer())))

/** Whether the miners lost the payment for it: then nobody will ever see the file. */
export async function isLost(outpoint: string): Promise<boolean> {
  const { unsent = [] } = await window.quenrix.wallet.state()
  return unsent.some(({ txid }) => outpoint.startsWith(txid))
}

/**
 * Makes a `put` that pays for a file pay once for the same content and the same identity, while the app runs. Both give the
 * outpoint; `said` is what goes on chain with the file.
 */
export function oncePerFile<Content extends Blob, Said>(
  put: (file: Content, said: Said, onStep: OnStep) => Promise<string>,
): (file: Content, said: Said, onStep?: OnStep) => Promise<string> {
  const all = new Map<string, Begun>()
  return async (file, said, onStep = () => {}) => {
    const { address } = await window.quenrix.wallet.identityAddress()
    const hash = await hashOfFile(file)
    const key = `${address} ${hash}`
    const before = all.get(key)
    if (before?.outpoint && (await isLost(await before.outpoint)) && all.get(key) === before) all.delete(key)
    // Where the answer was lost, the first try is made again as it was: under another name the wallet would pay anew.
    const begun = all.get(key) ?? { put: (tell) => put(file, said, tell), outpoint: null }
    all.set(key, begun)
    if (!begun.outpoint) await checkStillInFront(address)
    begun.outpoint ??= begun.put(onStep).catch((error) => {
      const before = txidOfBefore(error)
      if (before) return `${before}_0`
      begun.outpoint = null
      if (codeOf(error) !== 'outcome-unknown') all.delete(key)
      throw error
    })
    return begun.outpoint
  }
}
