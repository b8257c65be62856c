// Keeps a city on this device and saves it on chain when its screen closes, however that happens.
import { useEffect, useEffectEvent, useRef } from 'react'
import { later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import type { CityInPlay, SaveResult } from '../../saves/city-in-play.ts'
import { leaveCity } from '../../saves/save-city.ts'

export interface Leaving {
  name: string
  /** The payment that is on its way to the city, if any. Resolves to what came of it. */
  paying: CityInPlay['paying']
  /** The save on leaving; null if there was nothing to save, or if the city was played further on another device. */
  saved: Promise<SaveResult> | null
}

export const notKeptText = (name: string, why: string): string => `${name} could not be kept on this device: ${why}.`

/**
 * Returns a function that leaves the city. If the screen closes before that function is called, the city is left
 * anyway. `city` is null if it is somebody else's.
 */
export function useLeaving(city: CityInPlay | null, onNotKept: (text: string) => void): () => Leaving | null {
  const isLeft = useRef(false)
  const mounts = useRef(0)

  const leave = (): Leaving | null => {
    if (!city || isLeft.current) return null
    isLeft.current = true
    const { paying } = city
    const { name } = city.sim
    const { kept, saved } = leaveCity(city)
    void kept.then((result) => {
      if (result.ok) return
      const rest = 'What is saved on chain is safe; open it and save it on chain.'
      onNotKept(`${notKeptText(name, result.why)} ${rest}`)
    })
    return { name, paying, saved }
  }

  const onClosed = useEffectEvent(async () => {
    const news = await leave()?.paying
    // No screen is left to follow the payment. Without a message, the player might pay again.
    if (news?.text) announce('quenrix:told', news)
  })
  useEffect(() => {
    const mount = ++mounts.current
    // If the screen is mounted again at once, it was not closed.
    return () => void later(0, () => mount === mounts.current && void onClosed())
  }, [])
  return leave
}
