// Payments as others send them: an Atomic BEEF (BRC-95) has the transaction, its ancestors, and merkle paths for those
// that are in a block. The BSV library checks all the paths, and anybody can write some that take it hours. So this
// file reads the transactions, and leaves the paths out.
import { Failure } from '#common/errors.ts'
import { assembleBeef, type RawTx } from './beef.ts'
import { hexToBytes, readTxid, readUintLE, readVarInt } from './hex.ts'
import { parentTxids, txidOf } from './read.ts'

export interface SentPayment extends RawTx {
  /** Those that are in no block yet. The network may need them to accept the payment. */
  ancestors: RawTx[]
}

/** Steps through hex text. Reading behind its end fails, so a false count does not keep it busy. */
class Steps {
  at = 0
  readonly hex: string

  constructor(hex: string) {
    this.hex = hex
  }

  skip(bytes: number): void {
    this.at += 2 * bytes
  }

  byte(): number {
    const value = readUintLE(this.hex, this.at, 1)
    this.skip(1)
    return value
  }

  count(): number {
    const [value, next] = readVarInt(this.hex, this.at)
    this.at = next
    return value
  }
}

function skipMerklePaths(steps: Steps): void {
  for (let paths = steps.count(); paths > 0; paths--) {
    steps.count() // The block's height.
    for (let levels = steps.byte(); levels > 0; levels--)
      for (let leaves = steps.count(); leaves > 0; leaves--) {
        steps.count() // The leaf's place.
        const hasHash = steps.byte() % 2 === 0
        if (hasHash) steps.skip(32)
      }
  }
}

/**
 * How many bytes a transaction has if it has one input, one output, and no scripts. Anybody can write a million shorter
 * ones, and hashing them would stop a phone for half a minute.
 */
const TX_MIN = 60

function readTx(steps: Steps): string {
  const start = steps.at
  steps.skip(4)
  for (let inputs = steps.count(); inputs > 0; inputs--) {
    steps.skip(36)
    steps.skip(steps.count() + 4)
  }
  for (let outputs = steps.count(); outputs > 0; outputs--) {
    steps.skip(8)
    steps.skip(steps.count())
  }
  steps.skip(3)
  steps.byte() // Fails if the transaction ends too soon.
  if (steps.at - start < 2 * TX_MIN) throw new Failure('damaged', 'A transaction has no input or no output.')
  return steps.hex.slice(start, steps.at)
}

/** In version 2, each transaction begins with one of these; 0 means that it has no merkle path. */
const WITH_PATH = 1
const ONLY_TXID = 2

/** Reads a payment from hex. */
export function readAtomicBeef(beef: string): SentPayment {
  const steps = new Steps(beef)
  steps.skip(4)
  const paid = readTxid(beef, steps.at)
  steps.skip(32)
  const isVersion2 = steps.byte() === 2
  steps.skip(3)
  skipMerklePaths(steps)
  const found = new Map<string, string>()
  for (let left = steps.count(); left > 0; left--) {
    const kind = isVersion2 ? steps.byte() : 0
    if (kind === ONLY_TXID) {
      steps.skip(32)
      continue
    }
    if (kind === WITH_PATH) steps.count()
    const rawTx = readTx(steps)
    // In version 1, the number of the merkle path comes last.
    const isMined = isVersion2 ? kind === WITH_PATH : steps.byte() !== 0
    if (isMined && !isVersion2) steps.count()
    const txid = txidOf(rawTx)
    if (!isMined || txid === paid) found.set(txid, rawTx)
  }
  const rawTx = found.get(paid)
  if (rawTx === undefined) throw new Failure('damaged', 'The payment is not among its transactions.')
  const ancestors = new Map<string, RawTx>()
  // This list grows while the loop goes through it.
  const family = [rawTx]
  for (const child of family)
    for (const txid of parentTxids(child)) {
      const parent = found.get(txid)
      if (parent === undefined || ancestors.has(txid)) continue
      ancestors.set(txid, { txid, rawTx: parent })
      family.push(parent)
    }
  return { txid: paid, rawTx, ancestors: [...ancestors.values()] }
}

const ATOMIC = [0x01, 0x01, 0x01, 0x01]

export async function writeAtomicBeef(payment: SentPayment): Promise<number[]> {
  const beef = await assembleBeef([...payment.ancestors, payment])
  return [...ATOMIC, ...hexToBytes(payment.txid).reverse(), ...beef]
}
