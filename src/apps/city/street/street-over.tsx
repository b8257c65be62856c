import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { Spot } from '../map/projection.ts'
import type { Over } from '../play/game.ts'

const StreetWalk = lazyScreen(() => import('./street-walk.tsx'))

/** The streets, over the controls of a city: `open(streetOver(tile), { alone: true })`, so that keys only walk. */
export const streetOver =
  (near: Spot | null): Over =>
  ({ sim, plot, open }) => <StreetWalk sim={sim} plot={plot} near={near} onClose={() => open(null)} />
