import { type RefObject, useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'
import type { CityInPlay } from '../../saves/city-in-play.ts'
import { takeBoughtFunds, waitingFunds } from '../../saves/funds.ts'

const EVERY_MS = 10_000

/** Brings in what was paid and had not arrived when the city was opened, as soon as the network has seen it. */
export function useLateFunds(
  city: CityInPlay | null,
  isPaying: RefObject<boolean>,
  onArrived: (dollars: number) => void,
): void {
  const look = useEffectEvent(async () => {
    if (!city || city.isNew || isPaying.current || waitingFunds(city).length === 0) return
    const dollars = await takeBoughtFunds(city)
    if (dollars > 0) onArrived(dollars)
  })
  useEffect(() => every(EVERY_MS, () => void look()), [])
}
