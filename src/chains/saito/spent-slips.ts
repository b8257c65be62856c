// Slips that went into a payment which no block holds yet. The node's balances still list them, and of two payments from one slip
// only one can go through.
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { Slip } from './snapshot.ts'

interface Spent {
  slip: string
  at: number
}

/** A payment that is in no block by then was lost, and its slips can be spent again. */
export const WAY_MS = 600_000

const spent = storedList(
  'quenrix.saito.spent.v1',
  (entry): entry is Spent => typeof pick(entry, 'slip') === 'string' && typeof pick(entry, 'at') === 'number',
)

export const nameOf = ({ publicKey, blockId, txOrdinal, slipIndex }: Slip): string =>
  [toHex(publicKey), blockId, txOrdinal, slipIndex].join(' ')

const isOver = ({ at }: Spent): boolean => timeSince(at) > WAY_MS

export function noteSpent(slips: readonly Slip[]): void {
  spent.drop(isOver)
  spent.add(...slips.map((slip) => ({ slip: nameOf(slip), at: now() })))
}

export function withoutSpent(slips: readonly Slip[]): Slip[] {
  const gone = new Set(spent.all().flatMap((entry) => (isOver(entry) ? [] : [entry.slip])))
  return slips.filter((slip) => !gone.has(nameOf(slip)))
}
