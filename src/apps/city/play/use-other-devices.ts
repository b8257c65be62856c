import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { lookForOthers } from '../saves/save-city.ts'

const EVERY_MS = 300_000

/**
 * Notices when a city that is open here has been played further on another device. Returns a function that checks right
 * away.
 */
export function useOtherDevices(city: CityInPlay | null, redraw: () => void): () => Promise<void> {
  const look = async () => {
    if (!city || city.isNew || city.isOvertaken || document.hidden) return
    // If the network can't be asked now, the next save finds out.
    await lookForOthers(city).catch(() => null)
    if (city.isOvertaken) redraw()
  }
  const lookAgain = useEffectEvent(look)
  useEffect(() => every(EVERY_MS, () => void lookAgain()), [])
  return look
}
