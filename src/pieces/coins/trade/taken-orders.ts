// Remembers what the user has just bought, because the reader goes on listing it for a while.
import { now } from '#common/clock.ts'

const TAKEN_ORDER_MS = 30 * 60_000

/** Outpoint of a step or listing → when it was bought. */
const TAKEN_ORDERS = new Map<string, number>()

export function noteTaken(outpoints: readonly string[]): void {
  for (const outpoint of outpoints) TAKEN_ORDERS.set(outpoint, now())
}

export function withoutTakenOrders<Order extends { outpoint: string }>(orders: readonly Order[]): readonly Order[] {
  for (const [outpoint, at] of TAKEN_ORDERS) if (now() - at > TAKEN_ORDER_MS) TAKEN_ORDERS.delete(outpoint)
  return TAKEN_ORDERS.size === 0 ? orders : orders.filter(({ outpoint }) => !TAKEN_ORDERS.has(outpoint))
}
