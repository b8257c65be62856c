// ?show=CityStreets: a walk through a grown town. &era=0..3, &land=plain|cold|desert|…, &near=x,y for the tile to begin
// near.

import type { TownLand } from '../map/town.testing.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { streetTown } from './street-town.testing.ts'
import StreetWalk from './street-walk.tsx'

const wanted = new URLSearchParams(location.search)
const { city, plot } = streetTown(Number(wanted.get('era') ?? 3) as Era, (wanted.get('land') ?? 'plain') as TownLand)
const [x, y] = wanted.get('near')?.split(',').map(Number) ?? []
const near = x === undefined || y === undefined ? null : { x, y }

export const CityStreets = () => (
  <main style={{ position: 'fixed', inset: 0 }}>
    <StreetWalk sim={city} plot={plot} near={near} onClose={() => {}} />
  </main>
)
