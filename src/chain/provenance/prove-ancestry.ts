import { MerklePath, Transaction, type TransactionInput } from '@bsv/sdk'
import { Failure } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import { isTxid } from '../tx/read.ts'
import type { ProofChain } from './build.ts'

/**
 * How many inputs to follow at the same time. The user's next payment asks the same service, and waits behind these.
 */
const AT_ONCE = 8

/** The longest proof to read, in hex digits. Most have under a thousand. Two million would stop the page for seconds. */
const LONGEST_PROOF = 10_000

/** Reads a proof in BUMP form, hex. Throws if it does not prove this transaction. */
export function proofOf(txid: string, bump: string): MerklePath {
  if (bump.length > LONGEST_PROOF) throw new Failure('damaged', 'that is not a proof')
  const proof = MerklePath.fromHex(bump)
  if (proof.path[0]?.some(({ hash }) => hash === txid)) return proof
  throw new Failure('damaged', `the proof given for ${txid.slice(0, 12)}… is not for it`)
}

/**
 * Attaches the earlier transactions that a transaction builds on, back to mined ones with their proofs. With these,
 * others can check the transaction.
 */
export async function proveAncestry(
  tx: Transaction,
  chain: ProofChain,
  { maxDepth = 40, maxTransactions = 300 } = {},
): Promise<void> {
  const seen = new Map<string, Promise<Transaction>>()

  async function sourceOf(txid: string, attached: Transaction | undefined): Promise<Transaction> {
    if (seen.size >= maxTransactions)
      throw new Failure('refused', `more than ${maxTransactions} unmined transactions behind this one`)
    const source = attached ?? Transaction.fromHex(await chain.rawTx(txid))
    if (source.id('hex') !== txid)
      throw new Failure('damaged', `the chain gave another transaction for ${txid.slice(0, 12)}…`)
    return source
  }

  /** Whether the transaction is in a block. If so, attaches its proof. */
  async function isMined(txid: string, source: Transaction): Promise<boolean> {
    if (source.merklePath) return true
    const bump = await chain.bump(txid)
    if (!bump) return false
    source.merklePath = proofOf(txid, bump)
    return true
  }

  /**
   * Attaches the transaction that an input spends from. Returns that transaction if its own parents have to be attached
   * next, else null.
   */
  async function attach(input: TransactionInput): Promise<Transaction | null> {
    const txid = input.sourceTransaction?.id('hex') ?? input.sourceTXID
    if (!isTxid(txid)) throw new Failure('invalid', 'an input names no transaction')
    const known = seen.get(txid)
    const asked = known ?? sourceOf(txid, input.sourceTransaction)
    seen.set(txid, asked)
    const source = await asked
    input.sourceTransaction = source
    return known || (await isMined(txid, source)) ? null : source
  }

  // Attach all the parents first, then all of their parents. That way, `AT_ONCE` limits the requests for all of them
  // together.
  let unmined = [tx]
  for (let depth = 0; unmined.length > 0; depth++) {
    if (depth > maxDepth)
      throw new Failure('refused', `more than ${maxDepth} unmined transactions in a row behind this one`)
    const inputs = unmined.flatMap((child) => child.inputs)
    unmined = (await mapLimited(inputs, AT_ONCE, attach)).filter((source) => source !== null)
  }
  // Throws now if something is still missing. Otherwise, this would only be noticed when the transaction is handed on.
  tx.toBEEFBytes()
}
