// What a Saito key holds: slips, which are Saito's coins. Once a slip is too old to spend, the network carries it
// forward to a new block.
import { base58 } from '@scure/base'
import { isPublicKey } from '#chain/keys/curve.ts'
import { type Bytes, sameBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

export interface Slip {
  publicKey: Uint8Array
  amount: bigint
  blockId: bigint
  txOrdinal: bigint
  slipIndex: number
  slipType: number
}

interface Snapshot {
  latestBlockId: bigint
  slips: readonly Slip[]
}

export interface Holdings {
  spendable: readonly Slip[]
  balance: bigint
  /** Part of the balance that can't be spent just now: it is being carried forward to a new block. */
  waiting: bigint
}

/** The slip types that are money. */
const MONEY = [0, 1, 5, 7]

/** The public key that a Saito address stands for, or null if the text is not one. */
export function readSaitoAddress(text: string): Bytes | null {
  if (!/^[1-9A-HJ-NP-Za-km-z]{40,50}$/.test(text)) return null
  const key = base58.decode(text) as Bytes
  return key.length === 33 && isPublicKey(key) ? key : null
}

/** Reads the node's text: a line that names the latest block, then one for each slip. */
export function readSnapshot(text: string): Snapshot {
  const [head = '', ...lines] = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
  const latest = /^\d+-(\d+)-[0-9a-f]{64}\.snap$/.exec(head)?.[1]
  if (latest === undefined) throw new Failure('busy', "Saito's node did not answer with its balances.")
  return { latestBlockId: BigInt(latest), slips: lines.map(readSlip) }
}

function readSlip(line: string): Slip {
  const [, address, block, ordinal, index, amount, type] = /^(\S+) (\d+) (\d+) (\d+) (\d+) (\d+)$/.exec(line) ?? []
  if (!address || !block || !ordinal || !amount)
    throw new Failure('busy', "Saito's node answered with a balance line that does not read.")
  const publicKey = readSaitoAddress(address)
  if (!publicKey) throw new Failure('busy', "Saito's node answered with a key that does not read.")
  return {
    publicKey,
    amount: BigInt(amount),
    blockId: BigInt(block),
    txOrdinal: BigInt(ordinal),
    slipIndex: Number(index),
    slipType: Number(type),
  }
}

/** The oldest block whose slips can be spent, when the network keeps them for `period` blocks. */
export const oldestSpendable = (latest: bigint, period: bigint): bigint => (latest > period ? latest - period + 2n : 1n)

export function saitoHoldings({ latestBlockId, slips }: Snapshot, publicKey: Uint8Array, period: bigint): Holdings {
  const own = slips.filter(
    (slip) => slip.amount > 0n && MONEY.includes(slip.slipType) && sameBytes(slip.publicKey, publicKey),
  )
  const spendable = own.filter(({ blockId }) => blockId >= oldestSpendable(latestBlockId, period))
  const balance = slipTotal(own)
  return { spendable, balance, waiting: balance - slipTotal(spendable) }
}

export const slipTotal = (slips: readonly Slip[]): bigint => slips.reduce((sum, { amount }) => sum + amount, 0n)
