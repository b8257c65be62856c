import { useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'

export interface RetroStats {
  now: Date
  /** Frames drawn in the last second. */
  fps: number
  /** Percent of the last second in which long tasks blocked the page. */
  busy: number
  /** The last key pressed. */
  key: string
  /** How many keys were pressed since the text-mode display appeared. */
  keys: number
  clicks: number
  /** Bytes of the page's memory; 0 where the browser does not tell. */
  used: number
  limit: number
}

declare global {
  interface Performance {
    /** Only Chromium has this. */
    memory?: { usedJSHeapSize: number; jsHeapSizeLimit: number }
  }
}

const SECOND = 1000

const memoryNow = () => ({
  used: performance.memory?.usedJSHeapSize ?? 0,
  limit: performance.memory?.jsHeapSizeLimit ?? 0,
})

/** The name of the pressed key; "*" for a character typed into a password field. */
function keyName({ key, target }: KeyboardEvent): string {
  if (key.length > 1) return key.toUpperCase()
  if (target instanceof HTMLInputElement && target.matches('[type=password], [data-secret]')) return '*'
  return key === ' ' ? 'SPACE' : key
}

/**
 * Counts frames, and the milliseconds in which the page was blocked. `take` returns the frames, and the blocked time as
 * a percentage of one second. Both then start again from zero.
 */
function watchPage() {
  let frames = 0
  let held = 0
  const count = () => {
    frames++
    frame = requestAnimationFrame(count)
  }
  let frame = requestAnimationFrame(count)
  const tells = globalThis.PerformanceObserver?.supportedEntryTypes?.includes('longtask')
  const longTasks = tells
    ? new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) held += duration
      })
    : null
  longTasks?.observe({ type: 'longtask' })
  return {
    take() {
      const taken = { fps: frames, busy: Math.min(99, Math.round(held / 10)) }
      frames = held = 0
      return taken
    },
    stop() {
      cancelAnimationFrame(frame)
      longTasks?.disconnect()
    },
  }
}

/** Measures the page once a second while `shown`. Keys and presses are counted all the time. */
export function useRetroStats(shown: boolean): RetroStats {
  const [stats, setStats] = useState<RetroStats>(() => ({
    now: new Date(now()),
    fps: 60,
    busy: 0,
    key: '',
    keys: 0,
    clicks: 0,
    ...memoryNow(),
  }))

  useEffect(() => {
    if (!shown) return
    const page = watchPage()
    const stopTelling = every(SECOND, () => {
      const taken = page.take()
      setStats((stats) => ({ ...stats, ...taken, ...memoryNow(), now: new Date(now()) }))
    })
    return () => {
      stopTelling()
      page.stop()
    }
  }, [shown])

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const key = keyName(event)
      setStats((stats) => ({ ...stats, key, keys: stats.keys + 1 }))
    }
    const onPress = () => setStats((stats) => ({ ...stats, clicks: stats.clicks + 1 }))
    window.addEventListener('keydown', onKey, true)
    window.addEventListener('pointerdown', onPress, true)
    return () => {
      window.removeEventListener('keydown', onKey, true)
      window.removeEventListener('pointerdown', onPress, true)
    }
  }, [])

  return stats
}
