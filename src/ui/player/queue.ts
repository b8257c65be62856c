// What the player plays, and in which order: the items of a queue always stand in the order in which they will play.
import type { PlayerItem } from './player-item.ts'

export interface Queue {
  readonly queue: readonly PlayerItem[]
  /** The place of the current item; 0 while there is none. */
  readonly at: number
  /** The items in their order from before the queue was shuffled; null if it is not shuffled. */
  readonly straight: readonly PlayerItem[] | null
}

export type Repeat = 'off' | 'all' | 'one'

export const EMPTY_QUEUE: Queue = { queue: [], at: 0, straight: null }

const has = (items: readonly PlayerItem[], { key }: PlayerItem) => items.some((item) => item.key === key)

/** Each item once, and only those that have an address to play from. */
const playable = (items: readonly PlayerItem[]): PlayerItem[] => [
  ...new Map(items.flatMap((item) => (item.urls.length > 0 ? [[item.key, item] as const] : []))).values(),
]

/**
 * Makes a queue of only these items. It starts at the item at `index`. If that one can't be played, it starts at the
 * next that can, or else at the first.
 */
export function queueOf(items: readonly PlayerItem[], index: number): Queue {
  const queue = playable(items)
  const first = playable(items.slice(index))[0]
  return { queue, at: first ? queue.findIndex(({ key }) => key === first.key) : 0, straight: null }
}

/** Adds the items that are not queued yet, right after the current one. */
export function queuedNext(before: Queue, items: readonly PlayerItem[]): Queue {
  const added = playable(items).filter((item) => !has(before.queue, item))
  if (added.length === 0) return before
  const current = before.queue[before.at]
  const behindCurrent = (list: readonly PlayerItem[]) =>
    list.toSpliced(current ? list.findIndex(({ key }) => key === current.key) + 1 : 0, 0, ...added)
  return { ...before, queue: behindCurrent(before.queue), straight: before.straight && behindCurrent(before.straight) }
}

/** Puts the current item first, and the others in random order. `random` returns numbers from 0 to below 1. */
export function shuffled(before: Queue, random: () => number): Queue {
  const current = before.queue[before.at]
  const others = before.queue.filter((item) => item !== current)
  for (let last = others.length - 1; last > 0; last--) {
    const other = Math.floor(random() * (last + 1))
    const a = others[last]
    const b = others[other]
    if (a && b) [others[last], others[other]] = [b, a]
  }
  return { queue: current ? [current, ...others] : others, at: 0, straight: before.straight ?? before.queue }
}

/** Puts the queue back in the order from before it was shuffled. */
export function straightened({ queue, at, straight }: Queue): Queue {
  const order = straight ?? queue
  return {
    queue: order,
    at: Math.max(
      0,
      order.findIndex(({ key }) => key === queue[at]?.key),
    ),
    straight: null,
  }
}

/**
 * The place of the item after (`step` 1) or before (-1) the current one. If the queue has no such item, returns the
 * place at its other end, or null if `repeat` is "off" or the queue is empty.
 */
export function placeBeside({ queue, at }: Queue, step: 1 | -1, repeat: Repeat): number | null {
  const place = at + step
  if (queue[place]) return place
  return repeat === 'off' || queue.length === 0 ? null : (place + queue.length) % queue.length
}
