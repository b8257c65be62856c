// The whole map at once, as one list for each field. Parents come before their children.
import type { World } from '../../../../world.ts'
import { atlas, countOf, type Region } from './atlas.ts'
import { galaxy } from './galaxy.ts'

interface Row {
  readonly id: string
  readonly label: string
  readonly parent: number
  readonly n: number
  readonly hue: number
  readonly at: string | null
  readonly tx: string | null
}

export function wholeMap(world: World) {
  const { top, all } = atlas(world)
  const rows: Row[] = [{ id: '', label: 'Everything', parent: 0, n: countOf(top), hue: 255, at: '', tx: null }]
  const add = (one: Region, parent: number, hue: number) => {
    const own = rows.push({ id: one.at, label: one.title, parent, n: countOf(one), hue, at: one.at, tx: null }) - 1
    for (const { id, label, txid } of one.things)
      rows.push({ id, label, parent: own, n: 0, hue, at: one.at, tx: txid ?? null })
    for (const below of one.regions) add(below, own, hue)
  }
  // The top shows its first two regions, and next to them what is inside those. Here, everything is listed only once.
  const regions = all.filter(({ at }) => at === 'quenrix' || at === 'dravo').flatMap(({ regions }) => regions)
  const spots = galaxy(regions.map(() => 0))
  for (const [i, one] of regions.entries()) add(one, 0, spots[i]?.group.hue ?? 255)
  const column = <Key extends keyof Row>(key: Key) => rows.map((row) => row[key])
  return {
    count: rows.length,
    id: column('id'),
    label: column('label'),
    parent: column('parent'),
    n: column('n'),
    hue: column('hue'),
    at: column('at'),
    tx: column('tx'),
  }
}
