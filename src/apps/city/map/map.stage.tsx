// A grown city to look at, drag and build on: ?era=0..3, ?land=plain|forest|cold|sunk|dry|wet|desert,
// ?tool=road|wire|doze|R1|coal…, ?overlay=land…, ?zoom=, ?at=x,y. ?years=60 instead shows a city that an automatic
// mayor has led for 60 years.
import { useEffect, useRef, useState } from 'react'
import { applyAction } from '../sim/actions/apply.ts'
import { playUntil } from '../sim/mayor.testing.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { ZONE_CODES } from '../sim/rules/zones.ts'
import { newSampleCity, samplePlot, stand } from '../sim/samples.testing.ts'
import type { CityState } from '../sim/state.ts'
import { type CityView, createCityView } from './city-view.ts'
import type { CityTool } from './input/drag-actions.ts'
import { grownTown, type TownLand } from './town.testing.ts'

const wanted = new URLSearchParams(location.search)
/**
 * The fallback counts only when the parameter is missing: an empty `?zoom=` gives 0, and a word
 * gives NaN.
 */
const number = (name: string, otherwise: number) => Number(wanted.get(name) ?? otherwise)

/**
 * Any word that is neither a line tool, `doze` nor a zone code after the first is taken as a kind
 * of building, so `coal` gives a build tool. The code at index 0 is not accepted as a zone.
 */
function toolOf(word: string | null): CityTool {
  if (!word) return { k: 'query' }
  if (word === 'road' || word === 'wire' || word === 'doze') return { k: word }
  const z = (ZONE_CODES as readonly string[]).indexOf(word)
  return z > 0 ? { k: 'zone', z } : { k: 'build', kind: word }
}

/**
 * With `years` set, `era` and `land` are ignored. 60 years lets the mayor play until 2880.
 */
function wantedCity() {
  const years = number('years', 0)
  if (!years) return grownTown(number('era', 3) as Era, (wanted.get('land') ?? 'plain') as TownLand)
  const city = newSampleCity()
  playUntil(city, years * 48)
  return { city, plot: samplePlot }
}

/** What scripts find as `window.cityMap`. */
export interface CityMapStage {
  view: CityView
  /**
   * The same object that the view was given, not a copy. The code here calls `view.setSim` after
   * each change to it.
   */
  city: CityState
  /** Builds a clinic at (x, y). */
  build(x: number, y: number): void
}

export function CityMap() {
  const canvas = useRef<HTMLCanvasElement>(null)
  // The last action as JSON, followed by its price or the reason for the refusal. It goes into a
  // hidden element, where scripts can read it without covering the map.
  const [told, tell] = useState('')
  // Runs once per mount, because the city lives outside React's state: actions change it in place,
  // and a second run would start again with a new city.
  useEffect(() => {
    if (!canvas.current) return
    const { city, plot } = wantedCity()
    const view = createCityView(canvas.current, { plot })
    view.setSim(city)
    view.setTool(toolOf(wanted.get('tool')))
    view.setOverlay(wanted.get('overlay'))
    // A missing part falls back to 32, so `?at=5` centres on 5, 32.
    const [x = 32, y = 32] = (wanted.get('at') ?? '32,32').split(',').map(Number)
    view.center(x, y)
    if (wanted.has('zoom')) view.zoomTo(number('zoom', 1))
    view.on('action', (action) => {
      const done = applyAction(city, action)
      tell(`${JSON.stringify(action)} ${done.ok ? `$${done.cost}` : done.why}`)
      view.setSim(city)
    })
    // A query on a tile without a building clears the selection.
    view.on('query', ({ building }) => view.setSelected(building?.id ?? null))
    const build = (x0: number, y0: number) => {
      stand(city, 'clinic', x0, y0)
      view.setSim(city)
    }
    Object.assign(window, { cityMap: { view, city, build } satisfies CityMapStage })
    // React calls this on unmount without an object in front, so `destroy` must not depend on
    // `this`.
    return view.destroy
  }, [])
  return (
    <main style={{ position: 'fixed', inset: 0 }}>
      <canvas ref={canvas} aria-label="The city" style={{ width: '100%', height: '100%' }} />
      <output hidden>{told}</output>
    </main>
  )
}
