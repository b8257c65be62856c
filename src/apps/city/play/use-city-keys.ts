import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { CitySpeed } from '../saves/device/copy.ts'
import { isInSight } from './run-city.ts'

const SPEED_KEYS: Readonly<Record<string, CitySpeed>> = { '1': 'slow', '2': 'normal', '3': 'fast' }

const isTyping = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'))

/**
 * Space pauses and resumes time, 1 to 3 set its speed, and Escape goes a step back. `setSpeed` is null while the speed
 * can't be set.
 */
export function useCityKeys(
  container: RefObject<HTMLElement | null>,
  speed: CitySpeed,
  setSpeed: ((speed: CitySpeed) => void) | null,
  stepBack: () => void,
): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (!container.current || isTyping(event.target) || !isInSight(container.current)) return
    if (event.ctrlKey || event.metaKey || event.altKey) return
    if (event.key === 'Escape') stepBack()
    if (!setSpeed) return
    const wanted = event.key === ' ' ? (speed === 'pause' ? 'normal' : 'pause') : SPEED_KEYS[event.key]
    // If a button has the focus, the space bar presses that button instead.
    if (!wanted || (event.key === ' ' && event.target instanceof HTMLButtonElement)) return
    event.preventDefault()
    setSpeed(wanted)
  })
  useEffect(() => {
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [])
}
