// A small Saito chain: slips that belong to keys, and payments that spend slips whole.
import { base58 } from '@scure/base'
import { readSaitoAddress, type Slip, slipTotal } from '#chains/saito/snapshot.ts'
import { txForSignature, verifySaito } from '#chains/saito/transaction.ts'
import { sameBytes, toHex } from '#common/bytes.ts'
import { Cursor } from './cursor.ts'
import { ChainRefusal } from './refusal.ts'

/**
 * What identifies a slip. The amount is not part of it, so `accept` has to compare that
 * separately.
 */
const nameOf = ({ publicKey, blockId, txOrdinal, slipIndex }: Slip): string =>
  [toHex(publicKey), blockId, txOrdinal, slipIndex].join()

/**
 * The fields are read in the order written here, which is the order of the bytes: 33 + 3 × 8 + 2,
 * so 59 for a slip. Reordering the properties would break the reading.
 */
const slipAt = (cursor: Cursor): Slip => ({
  publicKey: cursor.take(33),
  amount: cursor.big(8),
  blockId: cursor.big(8),
  txOrdinal: cursor.big(8),
  slipIndex: cursor.byte(),
  slipType: cursor.byte(),
})

/**
 * `#slips` holds what is unspent, and `#latest` is the number of the newest block. New slips enter
 * through `#mine`, which opens a block for each call.
 */
export class SaitoLedger {
  readonly genesisPeriod = 100
  #latest = 1_000n
  #slips: Slip[] = []

  /** Pays out of nothing, in a block of its own. */
  pay(address: string, amount: bigint): void {
    const publicKey = readSaitoAddress(address)
    if (!publicKey) throw new ChainRefusal('That is not a Saito address.')
    // The block id 0 is replaced in `#mine`. The new number keeps two equal payments to one key
    // apart.
    this.#mine([{ publicKey, amount, blockId: 0n, txOrdinal: 0n, slipIndex: 0, slipType: 0 }])
  }

  slips(address: string): Slip[] {
    const key = readSaitoAddress(address)
    // An address that cannot be read gives an empty list.
    return this.#slips.filter(({ publicKey }) => key && sameBytes(publicKey, key))
  }

  balance(address: string): bigint {
    return slipTotal(this.slips(address))
  }

  empty(address: string): void {
    const gone = this.slips(address)
    // Compares by identity, which works because `slips` returns the stored objects and not copies.
    this.#slips = this.#slips.filter((slip) => !gone.includes(slip))
  }

  /** What a node answers when it is asked for a balance. */
  snapshot(address: string): string {
    const rows = this.slips(address).map(({ publicKey, blockId, txOrdinal, slipIndex, amount, slipType }) =>
      [base58.encode(publicKey), blockId, txOrdinal, slipIndex, amount, slipType].join(' '),
    )
    return [`${Date.now()}-${this.#latest}-${'0'.repeat(64)}.snap`, ...rows].join('\n')
  }

  /** Takes a payment that the holder of the key `sender` hands to the node with the key `node`. */
  accept(bytes: Uint8Array, sender: Uint8Array, node: Uint8Array): void {
    const cursor = new Cursor(bytes)
    // The counts stand together at the front, ahead of the signature, and decide how much is read
    // further down.
    const [fromCount = 0n, toCount = 0n, dataLength = 0n, hops] = cursor.times(4, () => cursor.big(4))
    const signature = cursor.take(64)
    const timestamp = Number(cursor.big(8))
    if (cursor.big(5) !== 0n) throw new ChainRefusal('not a payment')
    const from = cursor.times(fromCount, () => slipAt(cursor))
    const to = cursor.times(toCount, () => slipAt(cursor))
    const data = cursor.take(Number(dataLength))
    const first = cursor.take(33)
    const second = cursor.take(33)
    const hopSignature = cursor.take(64)

    // One signature covers all inputs, so the first slip's key stands for the payer. A payment
    // without inputs is checked against the sender's key.
    const owner = from[0]?.publicKey ?? sender
    const message = txForSignature({ timestamp, signature, from, to, data })
    if (!verifySaito(owner, message, signature)) throw new ChainRefusal('the signature does not hold')
    const routed = hops === 1n && sameBytes(first, sender) && sameBytes(second, node)
    // The sender signs the payment's signature followed by the node's key, which ties this
    // handover to this one node.
    if (!routed || !verifySaito(sender, Uint8Array.from([...signature, ...node]), hopSignature))
      throw new ChainRefusal('the path does not hold')

    // Inputs of amount 0 need not exist on the chain; they are left out of the checks for spent
    // slips and ownership.
    const spent = from.filter(({ amount }) => amount > 0n)
    const held = new Map(this.#slips.map((slip) => [nameOf(slip), slip.amount]))
    const names = new Set(spent.map(nameOf))
    // A slip listed twice makes the set smaller than the list: two entries, one name. A slip that
    // is gone has no held amount, so the comparison fails for it, too.
    if (names.size !== spent.length || spent.some((slip) => held.get(nameOf(slip)) !== slip.amount))
      throw new ChainRefusal('a slip is spent')
    if (spent.some(({ publicKey }) => !sameBytes(publicKey, owner))) throw new ChainRefusal('a slip is not yours')
    // Slips are spent whole, so change needs an output of its own. Spending 100 to pay 30 and 65
    // makes the remaining 5 disappear.
    if (slipTotal(from) < slipTotal(to)) throw new ChainRefusal('pays more than it has')
    this.#slips = this.#slips.filter((slip) => !names.has(nameOf(slip)))
    this.#mine(to)
  }

  #mine(slips: readonly Slip[]): void {
    this.#latest += 1n
    // Stores copies with the new block's number and drops empty outputs. The first call on a new
    // ledger gives block 1001.
    this.#slips.push(...slips.filter(({ amount }) => amount > 0n).map((slip) => ({ ...slip, blockId: this.#latest })))
  }
}
