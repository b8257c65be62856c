// Slips (Saito's coins) that were spent by a payment which no block has yet. The node still lists them as unspent, and
// of two payments from the same slip only one can go through.
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { NodeHoldings } from './node.ts'
import type { Slip } from './snapshot.ts'

interface Spent {
  slip: string
  /** The payee's address. */
  to: string
  /** When the payment was made; the same for all its slips. */
  at: number
  /** The newest block when the payment was made. */
  block: number
}

/** How long to wait for a payment to get into a block. After that, its slips can be spent again. */
export const WAY_MS = 600_000
/**
 * How many new blocks must also have come before a payment counts as lost. A node that is stuck would list spent slips
 * for ever.
 */
const WAY_BLOCKS = 10

const spent = storedList(
  'quenrix.saito.spent.v1',
  (entry): entry is Spent =>
    ['slip', 'to'].every((name) => typeof pick(entry, name) === 'string') &&
    ['at', 'block'].every((name) => typeof pick(entry, name) === 'number'),
  writeNote,
)

export const nameOf = ({ publicKey, blockId, txOrdinal, slipIndex }: Slip): string =>
  [toHex(publicKey), blockId, txOrdinal, slipIndex].join(' ')

const isOver = ({ at }: Spent): boolean => timeSince(at) >= WAY_MS

export function noteSpent(slips: readonly string[], to: string, block: bigint): void {
  const at = now()
  spent.add(...slips.map((slip) => ({ slip, to, at, block: Number(block) })))
}

/**
 * Returns the payees of lost payments, whose slips are still unspent. Then forgets these payments, so that the user
 * hears of each only once. Payments that arrived are forgotten, too.
 */
export function takeLost(
  { spendable, latestBlockId }: NodeHoldings,
  { publicKey }: { publicKey: Uint8Array },
): string[] {
  const free = new Set(withoutSpent(spendable).map(nameOf))
  const owner = toHex(publicKey)
  const over = spent.all().filter((one) => isOver(one) && one.slip.startsWith(owner))
  const lying = over.filter(({ slip }) => free.has(slip))
  const isSure = ({ block }: Spent) => latestBlockId >= block + WAY_BLOCKS
  const unsure = new Set(lying.filter((one) => !isSure(one)).map(({ at }) => at))
  if (over.length > 0) spent.drop((one) => over.includes(one) && !unsure.has(one.at))
  return [...new Map(lying.filter(isSure).map(({ at, to }) => [at, to])).values()]
}

export function withoutSpent(slips: readonly Slip[]): Slip[] {
  const gone = new Set(spent.all().flatMap((entry) => (isOver(entry) ? [] : [entry.slip])))
  return slips.filter((slip) => !gone.has(nameOf(slip)))
}
