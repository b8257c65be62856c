// One small BSV chain. It checks every transaction that it takes, and all services answer from it.
import type { Transaction } from '@bsv/sdk'
import { now } from '#common/clock.ts'
import { hashOfAddress, lockOfHash, scriptHashOf } from './address.ts'
import { blockHash, type ChainName, FIRST_BITS, FIRST_BLOCKS, FIRST_TRANSACTION, firstTransaction } from './block.ts'
import { EmptyBlocks } from './empty-blocks.ts'
import { FAUCET_LOCK, payFrom } from './faucet.ts'
import { merkleRoot } from './merkle.ts'
import { OutputIndex } from './output-index.ts'
import { readTransactions } from './read-transaction.ts'
import type { Block, Output, Payment, Tx } from './records.ts'
import { Refusal } from './refusal.ts'
import { checkTransaction } from './rules.ts'

const COIN = 100_000_000
/** The faucet starts with many coins, so that its payments seldom depend on each other. */
const FAUCET_COINS = Array.from({ length: 200 }, () => ({ script: FAUCET_LOCK, satoshis: 10_000 * COIN }))
const FAUCET_SCRIPT = scriptHashOf(FAUCET_LOCK)
/** Nobody holds the key of this address. */
const REWARD = [{ script: lockOfHash('00'.repeat(20)), satoshis: 3.125 * COIN }]

export class Ledger {
  readonly chain: ChainName
  readonly index = new OutputIndex()
  /** The fee that miners ask for, in satoshis for 1,000 bytes. */
  feePerKb = 100
  /** The first block, and those after the empty ones. */
  readonly #blocks: Block[] = []
  readonly #empty: EmptyBlocks | null = null
  readonly #madeEmpty = new Map<number, Block>()
  readonly #txs = new Map<string, Tx>()
  readonly #waiting = new Set<Tx>()
  readonly #faucetCoins = new Set<Output>()
  #serial = 0

  /**
   * `emptyBlocks` is how many empty blocks lie between the first block and the faucet's: the land has a district for
   * each.
   */
  constructor(chain: ChainName, { emptyBlocks = 0 } = {}) {
    this.chain = chain
    const [first] = readTransactions(FIRST_TRANSACTION)
    if (first) this.#addBlock([this.#add(first, [])], FIRST_BLOCKS[chain])
    if (emptyBlocks > 0) this.#empty = new EmptyBlocks(this.tip, emptyBlocks, REWARD)
    this.#mineOnto([], FAUCET_COINS)
  }

  get tip(): Block {
    // There is always one: the constructor adds two.
    return this.#blocks.at(-1) as Block
  }

  /** The transactions that wait for a block, in the order in which they came. */
  get waiting(): readonly Tx[] {
    return [...this.#waiting]
  }

  block(height: number): Block | null {
    const empty = this.#empty?.count ?? 0
    if (height > 0 && height <= empty) return this.#emptyBlock(height)
    return this.#blocks[height > 0 ? height - empty : height] ?? null
  }

  /** A block's hash, without making the block. */
  hashAt(height: number): string | null {
    const isEmpty = this.#empty && height > 0 && height <= this.#empty.count
    return isEmpty ? this.#empty.hash(height) : (this.block(height)?.hash ?? null)
  }

  tx(txid: string): Tx | null {
    return this.#txs.get(txid.toLowerCase()) ?? null
  }

  transactions(): IterableIterator<Tx> {
    return this.#txs.values()
  }

  /**
   * Takes a transaction (bytes or hex; plain, extended or BEEF) that a miner would take, or throws a `Refusal`. With
   * `overRivals`, it replaces waiting transactions that spend the same coins.
   */
  accept(given: string | Uint8Array, { overRivals = false } = {}): Tx {
    const transactions = readTransactions(given)
    const meant = transactions.pop()
    if (!meant) throw new Refusal('malformed')
    for (const parent of transactions) if (!this.tx(parent.id('hex'))) this.#accept(parent, false)
    return this.#accept(meant, overRivals)
  }

  /** Forgets a waiting transaction and all that spend its outputs, as if no miner had kept them. */
  drop(txid: string): void {
    const tx = this.tx(txid)
    if (tx && !tx.block) this.#remove(tx)
  }

  /** Puts everything that waits into a new block. */
  mine(): Block {
    return this.#mineOnto([...this.#waiting], REWARD)
  }

  /**
   * Lets another branch win: it replaces the last `depth` blocks with one more than that, and their transactions wait
   * again. The new coins of the lost blocks are gone. `rivals` are transactions of the new branch that win over
   * whatever they conflict with; those that no miner would take are left out.
   */
  reorganise(depth = 1, rivals: readonly (string | Uint8Array)[] = []): void {
    if (!Number.isInteger(depth) || depth < 1 || depth >= this.#blocks.length - 1)
      throw new RangeError(`Cannot take back ${depth} blocks.`)
    const came = this.waiting
    const lost = this.#blocks.splice(-depth)
    this.#waiting.clear()
    for (const tx of [...lost.flatMap((block) => block.txs.slice(1)), ...came]) {
      tx.block = null
      this.#waiting.add(tx)
    }
    for (const { txs } of lost) for (const first of txs.slice(0, 1)) this.#remove(first)
    const winners = rivals.flatMap((rival) => this.#winner(rival))
    for (let i = 0; i <= depth; i++) this.#mineOnto(i ? [] : withParents(winners), REWARD)
  }

  /** Pays an address or any scripts from the faucet; the payment waits for a block. */
  pay(to: string | readonly Payment[], satoshis = COIN): Tx {
    const payments = typeof to === 'string' ? [{ script: this.lockOf(to), satoshis }] : to
    if (!payments.every((payment) => Number.isSafeInteger(payment.satoshis) && payment.satoshis >= 0))
      throw new RangeError('An amount is a whole number of satoshis.')
    // One whole coin more covers any fee.
    let wanted = payments.reduce((sum, payment) => sum + payment.satoshis, COIN)
    const coins: Output[] = []
    for (const coin of this.#faucetCoins) {
      if (wanted <= 0) break
      coins.push(coin)
      wanted -= coin.satoshis
    }
    if (wanted > 0) throw new RangeError('The faucet does not hold that much.')
    return this.accept(payFrom(coins, payments, this.feePerKb).toUint8Array())
  }

  /** The script that pays an address of this chain. */
  lockOf(address: string): Uint8Array {
    const hash = hashOfAddress(address, this.chain)
    if (!hash) throw new TypeError(`${address} is not an address on the ${this.chain} network.`)
    return lockOfHash(hash)
  }

  #winner(rival: string | Uint8Array): Tx[] {
    try {
      return [this.accept(rival, { overRivals: true })]
    } catch (error) {
      if (error instanceof Refusal) return []
      throw error
    }
  }

  #accept(transaction: Transaction, overRivals: boolean): Tx {
    const txid = transaction.id('hex')
    const known = this.tx(txid)
    if (known) throw new Refusal(known.block ? 'mined' : 'known', txid)
    const spent = this.#outputsSpentBy(transaction, txid, overRivals)
    checkTransaction(transaction, spent, this.feePerKb, this.tip)
    for (const { spentBy } of spent) if (spentBy) this.#remove(spentBy.tx)
    const tx = this.#add(transaction, spent)
    this.#waiting.add(tx)
    return tx
  }

  #outputsSpentBy(transaction: Transaction, txid: string, overRivals: boolean): Output[] {
    if (transaction.inputs.length === 0) throw new Refusal('empty', txid)
    const spent = transaction.inputs.map(({ sourceTXID = '', sourceOutputIndex }) => {
      const output = this.tx(sourceTXID)?.outputs[sourceOutputIndex]
      if (!output || output.spentBy?.tx.block) throw new Refusal('missing-inputs', txid)
      if (output.spentBy && !overRivals) throw new Refusal('double-spend', txid)
      return output
    })
    if (new Set(spent).size < spent.length) throw new Refusal('spends-twice', txid)
    // A transaction cannot replace one that it depends on.
    const rivals = new Set(spent.flatMap(({ spentBy }) => spentBy?.tx ?? []))
    if (withParents(spent.map(({ tx }) => tx)).some((tx) => rivals.has(tx))) throw new Refusal('missing-inputs', txid)
    return spent
  }

  #add(transaction: Transaction, spends: readonly Output[]): Tx {
    const outputs: Output[] = []
    const txid = transaction.id('hex')
    const tx: Tx = {
      txid,
      raw: transaction.toUint8Array(),
      spends,
      outputs,
      block: null,
      takenAt: now(),
      serial: this.#serial++,
    }
    transaction.outputs.forEach(({ satoshis = 0, lockingScript }, vout) => {
      const script = lockingScript.toUint8Array()
      outputs.push({ tx, vout, satoshis, script, scriptHash: scriptHashOf(script), spentBy: null })
    })
    spends.forEach((output, vin) => {
      output.spentBy = { tx, vin }
      this.#faucetCoins.delete(output)
    })
    for (const output of outputs) {
      this.index.add(output)
      if (output.scriptHash === FAUCET_SCRIPT) this.#faucetCoins.add(output)
    }
    this.#txs.set(txid, tx)
    return tx
  }

  #remove(tx: Tx): void {
    for (const output of tx.outputs) {
      if (output.spentBy) this.#remove(output.spentBy.tx)
      this.index.remove(output)
      this.#faucetCoins.delete(output)
    }
    for (const output of tx.spends) {
      output.spentBy = null
      if (output.scriptHash === FAUCET_SCRIPT) this.#faucetCoins.add(output)
    }
    this.#txs.delete(tx.txid)
    this.#waiting.delete(tx)
  }

  #mineOnto(txs: readonly Tx[], reward: readonly Payment[]): Block {
    const note = `${this.chain} ${this.#nextHeight()} ${this.#serial}`
    const first = this.#add(firstTransaction(note, reward), [])
    return this.#addBlock([first, ...txs], { time: Math.floor(now() / 1000), nonce: 0 })
  }

  #addBlock(txs: readonly Tx[], { time, nonce }: { time: number; nonce: number }): Block {
    const before = this.#blocks.at(-1)
    const height = this.#nextHeight()
    const header = {
      version: 1,
      previous: (height > 0 && this.hashAt(height - 1)) || '',
      merkleRoot: merkleRoot(txs.map((tx) => tx.txid)),
      time: Math.max(time, before?.time ?? 0),
      bits: FIRST_BITS,
      nonce,
    }
    const block: Block = { ...header, height, hash: blockHash(header), txs }
    for (const tx of txs) {
      tx.block = block
      this.#waiting.delete(tx)
    }
    this.#blocks.push(block)
    return block
  }

  #nextHeight(): number {
    return this.#blocks.length && this.#blocks.length + (this.#empty?.count ?? 0)
  }

  #emptyBlock(height: number): Block | null {
    const known = this.#madeEmpty.get(height)
    const [transaction] = known || !this.#empty ? [] : readTransactions(this.#empty.transaction(height).slice())
    if (known || !transaction || !this.#empty) return known ?? null
    const tx = this.#add(transaction, [])
    const block: Block = { ...this.#empty.header(height), txs: [tx] }
    tx.block = block
    this.#madeEmpty.set(height, block)
    return block
  }
}

/** These transactions, and the waiting ones that they depend on, parents first. */
function withParents(txs: readonly Tx[]): Tx[] {
  const all = new Set<Tx>()
  const add = (tx: Tx) => {
    if (tx.block || all.has(tx)) return
    for (const { tx: parent } of tx.spends) add(parent)
    all.add(tx)
  }
  for (const tx of txs) add(tx)
  return [...all]
}
