// The panels of a city. To add a panel, add a line here. Its button and its frame come by themselves.
import type { ComponentType } from 'react'
import { ArmyPanel } from '../army/army-panel.tsx'
import type { CityGame } from '../game.ts'
import { LandPanel } from '../land/land-panel.tsx'
import { BudgetPanel } from './budget/budget-panel.tsx'
import { AdvisorsPanel } from './reports/advisors-panel.tsx'
import { MapsPicker } from './reports/maps-picker.tsx'
import { NewsPanel } from './reports/news-panel.tsx'

interface PanelEntry {
  id: string
  name: string
  icon: string
  Panel: ComponentType<{ game: CityGame }>
}

/** In the order of their buttons. */
export const CITY_PANELS: readonly PanelEntry[] = [
  { id: 'budget', name: 'Budget', icon: 'budget', Panel: BudgetPanel },
  { id: 'maps', name: 'Maps', icon: 'maps', Panel: MapsPicker },
  { id: 'advisors', name: 'Advisors', icon: 'advisors', Panel: AdvisorsPanel },
  { id: 'news', name: 'News', icon: 'news', Panel: NewsPanel },
  { id: 'land', name: 'Land', icon: 'land', Panel: LandPanel },
  { id: 'army', name: 'Army', icon: 'army', Panel: ArmyPanel },
]
