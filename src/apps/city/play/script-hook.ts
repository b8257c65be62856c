// Lets a script play the city, but only on pages that were marked as tests beforehand.
import type { CityView } from '../map/city-view.ts'
import type { CityInPlay, SaveResult } from '../saves/city-in-play.ts'
import type { CitySpeed } from '../saves/device/copy.ts'
import type { CityAction } from '../sim/actions/action.ts'
import { applyAction, checkAction } from '../sim/actions/apply.ts'
import { cityStateHash } from '../sim/saved/state-hash.ts'
import { tickCity } from '../sim/tick.ts'

interface Hands {
  view: CityView
  act(action: CityAction): boolean
  save(): Promise<SaveResult | null>
  keep(now: boolean): Promise<void>
  setSpeed(speed: CitySpeed): void
}

/** Puts `__city` on a page that has `__vivevizuTest`; the returned function removes it. */
export function handToScripts(city: CityInPlay, { view, act, save, keep, setSpeed }: Hands): () => void {
  const page = window as { __vivevizuTest?: unknown; __city?: object }
  if (!page.__vivevizuTest) return () => {}
  const { sim } = city
  page.__city = {
    view,
    act,
    keep,
    saveChain: save,
    speed: setSpeed,
    sim: () => sim,
    cost: (action: CityAction) => checkAction(sim, action),
    rawAct: (action: CityAction) => applyAction(sim, action).ok,
    chain: () => ({ base: city.base, seen: [...city.seen], saved: city.saved }),
    hashOf: () => cityStateHash(sim),
    tick: () => {
      tickCity(sim)
      view.setSim(sim)
    },
  }
  return () => {
    delete page.__city
  }
}
