// The way out of a city that is played: it is kept on this device and saved on chain, however its screen ends.
import { useEffect, useEffectEvent, useRef } from 'react'
import { later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import type { CityInPlay, SaveResult } from '../saves/city-in-play.ts'
import { leaveCity } from '../saves/save-city.ts'

export interface Leaving {
  name: string
  /** Money that is on its way to it: what came of that. */
  paying: CityInPlay['paying']
  /** Its last save; null when there was nothing to save. */
  saved: Promise<SaveResult> | null
}

export const notKeptText = (name: string, why: string): string => `${name} could not be kept on this device: ${why}.`

/** Gives the way out. A screen that is closed without it takes it by itself. `city`: null for somebody else's. */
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
    // No screen follows it: they would pay again.
    if (news?.text) announce('quenrix:told', news)
  })
  useEffect(() => {
    const mount = ++mounts.current
    // A screen that is put up again at once was not closed.
    return () => void later(0, () => mount === mounts.current && void onClosed())
  }, [])
  return leave
}
