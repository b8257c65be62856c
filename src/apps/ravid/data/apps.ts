import { DISTRICT_APPS } from '#ui/icons/districts.ts'
import type { OasisApp } from '../layout/places.ts'

/** An app, a folder or a site on the desktop. */
type AppEntry = Omit<OasisApp, 'district'>

/** The app that opens this city, and the launcher. Neither has a house in the city. */
const NO_HOUSE = ['oasis', 'launcher']

const isOfNetwork = (id: string): boolean => /^(app|tod|chain):/.test(id) || id === 'allapps'

/** The apps that have a house, each with its district. Apps that no district lists go to "network" or "explore". */
export function oasisApps(apps: readonly AppEntry[]): OasisApp[] {
  const byId = new Map(apps.map((app) => [app.id, app]))
  const placed = new Set(NO_HOUSE)
  const houses: OasisApp[] = []
  const place = ({ id, name, glyph, note }: AppEntry, district: string) => {
    if (placed.has(id)) return
    placed.add(id)
    houses.push({ id, name, glyph, note, district })
  }
  for (const district of DISTRICT_APPS)
    for (const id of district.apps) {
      const app = byId.get(id)
      if (app) place(app, district.id)
    }
  for (const app of apps) place(app, isOfNetwork(app.id) ? 'network' : 'explore')
  return houses
}
