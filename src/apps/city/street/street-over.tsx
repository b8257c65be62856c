import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { Spot } from '../map/projection.ts'
import type { Over } from '../play/game.ts'

const StreetWalk = lazyScreen(() => import('./street-walk.tsx'))

/**
 * Shows the streets over a city. Open this with `{ alone: true }`, to hide the map and turn off the keys for the game's
 * speed.
 */
export const streetOver =
  (near: Spot | null): Over =>
  ({ sim, plot, open }) => <StreetWalk sim={sim} plot={plot} near={near} onClose={() => open(null)} />
