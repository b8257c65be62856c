// The tool under the pointer, told many times a second: only the tag beside it listens, so only the tag is drawn anew.
import { newListeners } from '#common/listeners.ts'
import type { CityHover } from '../../map/city-view.ts'

export type HoverFeed = ReturnType<typeof hoverFeed>

export function hoverFeed() {
  let last: CityHover | null = null
  const listeners = newListeners()
  return {
    tell: (hover: CityHover | null) => {
      if (hover === last) return
      last = hover
      listeners.tell()
    },
    latest: () => last,
    subscribe: listeners.subscribe,
  }
}
