import { useEffect, useEffectEvent, useState } from 'react'
import { every } from '#common/clock.ts'
import type { CityInPlay } from '../../saves/city-in-play.ts'
import { type Bought, isTurnedDown, takeBoughtFunds, waitingFunds } from '../../saves/funds.ts'
import { type Settled, settleIn } from './found-city.ts'

const EVERY_MS = 10_000

/**
 * Puts money that was paid earlier into the treasury: when a city opens, and then every ten seconds. `mayBegin` is
 * false until the player agrees that a new city may replace a lost one. `isSettled` says whether the first try is over,
 * and `founding` is the payment that a new city is waiting for.
 */
export function useLateFunds(
  city: CityInPlay | null,
  mayBegin: boolean,
  onArrived: (news: Settled) => void,
): { isSettled: boolean; founding: Bought | null } {
  const [isSettled, setSettled] = useState(!city)
  const [founding, setFounding] = useState<Bought | null>(null)
  const look = useEffectEvent(async () => {
    if (!city || city.paying) return
    // A city that is already being played needs no founding, only its money.
    const isPlayed = isSettled && !city.isNew
    const news = isPlayed
      ? { dollars: await takeBoughtFunds(city), chartered: false, founded: false }
      : await settleIn(city)
    const [paid] = city.isNew ? waitingFunds(city) : []
    setFounding(paid && !(await isTurnedDown(paid)) ? paid : null)
    setSettled(true)
    if (news.dollars > 0 || news.chartered) onArrived(news)
  })
  useEffect(() => {
    if (!mayBegin) return
    void look()
    return every(EVERY_MS, () => void look())
  }, [mayBegin])
  return { isSettled, founding }
}
