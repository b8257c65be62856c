// Runs a city that is being played: its weeks go by while somebody looks, and it is kept on this device.
import { every } from '#common/clock.ts'
import { followSight } from '#ui/page/follow-sight.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { LOG_TICK_LIMIT } from '../sim/saved/action-log.ts'
import type { CityEvent } from '../sim/state.ts'
import { tickCity } from '../sim/tick.ts'
import { newsSince, Pace, weeksASecond } from './pace.ts'

interface RunHost {
  /** Weeks only go by while this element is in sight. */
  container: HTMLElement
  /** Whether time stands still, for example while a dialog is open or a payment is under way. */
  isHeld(): boolean
  /** Called after each week. */
  onWeek(news: readonly CityEvent[]): void
  /** Called after weeks have gone by, at most a few times a second, to draw the figures again. */
  onFigures(): void
  /** Keeps the city on this device. `now` means that the page may be closing. */
  keep(now: boolean): void
  /** Called when somebody looks at the city again. It may have been played elsewhere in the meantime. */
  onBack(): void
  /** Called when the city has reached the last week that can be saved. */
  onEnd(): void
}

const KEEP_EVERY_MS = 15_000
const FIGURES_EVERY_MS = 220

/** Whether anybody can see the element. Apps stay open behind others, so it may be hidden. */
export const isInSight = (element: HTMLElement): boolean =>
  !document.hidden && element.clientWidth > 0 && element.checkVisibility({ visibilityProperty: true })

/** Runs the city until the returned function is called. */
export function runCity(city: CityInPlay, host: RunHost): () => void {
  const { sim } = city
  const pace = new Pace(performance.now())
  let told = 0
  let wasAway = false
  let hasEnded = false
  let pending = 0

  const goOn = (weeks: number) => {
    for (let week = 0; week < weeks && sim.tick < LOG_TICK_LIMIT; week++) {
      const last = sim.events.at(-1)
      const tick = sim.tick
      tickCity(sim)
      host.onWeek(newsSince(sim.events, last, tick))
    }
    if (sim.tick < LOG_TICK_LIMIT || hasEnded) return
    hasEnded = true
    host.onEnd()
  }

  const frame = (now: number) => {
    pending = requestAnimationFrame(frame)
    const weeks = pace.weeks(now, host.isHeld() ? 0 : weeksASecond(city.speed))
    if (weeks === 0) return
    goOn(weeks)
    if (now - told <= FIGURES_EVERY_MS) return
    told = now
    host.onFigures()
  }
  const stopLooking = followSight(host.container, (isSeen) => {
    cancelAnimationFrame(pending)
    if (isSeen) pending = requestAnimationFrame(frame)
    else host.keep(false)
    if (isSeen && wasAway) host.onBack()
    wasAway = !isSeen
  })

  const stopKeeping = every(KEEP_EVERY_MS, () => host.keep(false))
  const keepHidden = () => {
    if (document.hidden) host.keep(true)
  }
  const keepNow = () => host.keep(true)
  document.addEventListener('visibilitychange', keepHidden)
  window.addEventListener('pagehide', keepNow)
  return () => {
    cancelAnimationFrame(pending)
    stopLooking()
    stopKeeping()
    document.removeEventListener('visibilitychange', keepHidden)
    window.removeEventListener('pagehide', keepNow)
  }
}
