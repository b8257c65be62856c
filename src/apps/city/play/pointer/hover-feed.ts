// The tool under the pointer, told many times a second: only the tag beside it listens, so only the tag is drawn anew.
import type { CityHover } from '../../map/city-view.ts'

export type HoverFeed = ReturnType<typeof hoverFeed>

export function hoverFeed() {
  let last: CityHover | null = null
  const listeners = new Set<() => void>()
  return {
    tell: (hover: CityHover | null) => {
      if (hover === last) return
      last = hover
      for (const listener of listeners) listener()
    },
    latest: () => last,
    subscribe: (listener: () => void) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
