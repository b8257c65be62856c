// What the player's tool would do at the pointer's place. This changes many times a second, so only the tag beside the
// pointer listens and is drawn again.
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
