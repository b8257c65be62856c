/*
 * Looks up the entry whose id equals `controls.panel` and draws its component inside a shared
 * sheet, or draws nothing if no entry matches.
 */
import { closePanel } from '../controls.ts'
import type { CityGame } from '../game.ts'
import { PanelSheet } from '../parts/sheet.tsx'
import { CITY_PANELS } from './panels.tsx'
import { QueryPanel } from './query/query-panel.tsx'

/**
 * Kept apart from `CITY_PANELS`, so the query panel can be found by id without being in that list.
 */
const QUERY = { id: 'query', name: 'Query', icon: 'query', Panel: QueryPanel }

/** The panel that is open. */
export function CityPanel({ game }: { game: CityGame }) {
  const { controls, change } = game
  const entry = [QUERY, ...CITY_PANELS].find(({ id }) => id === controls.panel)
  if (!entry) return null
  const { id, name, icon, Panel } = entry
  return (
    <PanelSheet key={id} title={name} icon={icon} onClose={() => change(closePanel)}>
      <Panel game={game} />
    </PanelSheet>
  )
}
