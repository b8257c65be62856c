// Bundles raw transactions for apps and payees who want more than a txid: BEEF version 2 (BRC-96), without merkle
// paths.
import type { Bytes } from '#common/bytes.ts'
import { yieldToPage } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hexToBytes } from './hex.ts'
import { parentTxids } from './read.ts'

export interface RawTx {
  readonly txid: string
  /** Hex. */
  readonly rawTx: string
}

/** How a version 2 bundle begins. */
const BEEF_HEADER: readonly number[] = [0x02, 0x00, 0xbe, 0xef]
const NO_MERKLE_PATHS = 0
const WITHOUT_MERKLE_PATH = 0

export function varIntBytes(n: number): number[] {
  if (n < 0xfd) return [n]
  const size = n <= 0xffff ? 2 : 4
  if (n > 0xffffffff) throw new Failure('invalid', 'Too many transactions for one BEEF.')
  return [size === 2 ? 0xfd : 0xfe, ...Array.from({ length: size }, (_, i) => (n >>> (8 * i)) & 0xff)]
}

/** Lists every transaction once. If it spends from others in the set, those come first. */
function parentsFirst(items: readonly RawTx[]): string[] {
  const raws = new Map<string, string>()
  for (const { txid, rawTx } of items) if (!raws.has(txid.toLowerCase())) raws.set(txid.toLowerCase(), rawTx)

  const ordered: string[] = []
  const state = new Map<string, 'visiting' | 'placed'>()
  // Keep a stack here instead of recursing: a long chain of unconfirmed payments would overflow the call stack.
  const open = [...raws.keys()].reverse()
  while (open.length > 0) {
    const txid = open.at(-1) ?? ''
    const raw = raws.get(txid) ?? ''
    if (!state.has(txid)) {
      state.set(txid, 'visiting')
      open.push(
        ...parentTxids(raw)
          .filter((parent) => raws.has(parent) && !state.has(parent))
          .reverse(),
      )
      continue
    }
    open.pop()
    if (state.get(txid) === 'visiting') ordered.push(raw)
    state.set(txid, 'placed')
  }
  return ordered
}

/** Puts the transactions into one bundle. Lets the page draw each time `pauseEvery` bytes are written. */
export async function assembleBeef(items: readonly RawTx[], { pauseEvery = 2_000_000 } = {}): Promise<Bytes> {
  const raws = parentsFirst(items)
  const head = [...BEEF_HEADER, NO_MERKLE_PATHS, ...varIntBytes(raws.length)]
  const beef = new Uint8Array(raws.reduce((size, raw) => size + 1 + Math.ceil(raw.length / 2), head.length))
  beef.set(head)
  let at = head.length
  let pausedAt = at
  for (const raw of raws) {
    beef[at] = WITHOUT_MERKLE_PATH
    hexToBytes(raw, beef, at + 1)
    at += 1 + raw.length / 2
    if (at - pausedAt < pauseEvery) continue
    pausedAt = at
    await yieldToPage()
  }
  return beef
}
