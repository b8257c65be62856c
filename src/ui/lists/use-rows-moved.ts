import { useEffect, useState } from 'react'
import { later } from '#common/clock.ts'

const MOVED_MS = 1_500

/**
 * Whether a row has just come to a place where another one was. Until this is over, disable the buttons that pay or
 * remove something: a press may be meant for the row that was there before. `keys` names the rows in their order.
 */
export function useRowsMoved(keys: readonly string[]): boolean {
  /** The last row at each place, even if the list has become shorter. */
  const [places, setPlaces] = useState(keys)
  const isMoved = keys.some((key, at) => at < places.length && key !== places[at])
  if (!isMoved && keys.length > places.length) setPlaces(keys)
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another order counts, not another list of the same rows.
  useEffect(() => (isMoved ? later(MOVED_MS, () => setPlaces(keys)) : undefined), [isMoved, keys.join(' ')])
  return isMoved
}
