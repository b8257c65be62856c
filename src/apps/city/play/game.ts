// What every part of the city's screen gets: the city's state, and what the player can do with it.
import type { ReactNode, RefObject } from 'react'
import type { Nation } from '#games/nations/nation.ts'
import type { LeaderInfo } from '../leader/leader.tsx'
import type { CityView } from '../map/city-view.ts'
import type { RaidTarget } from '../raids/set-out.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import type { CityAction } from '../sim/actions/action.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import type { CityState } from '../sim/state.ts'
import type { Controls } from './controls.ts'
import type { MoneyCheck } from './funds/money-check.ts'
import type { BannerText } from './told/event-banner.ts'
import type { ShowToast } from './told/toast-list.ts'
import type { CityReports } from './top/reports.ts'

export interface CityGame {
  sim: CityState
  plot: CityPlot
  /** Null in somebody else's city: it can only be looked at. */
  city: CityInPlay | null
  /** The address of whoever holds the deed; null if it isn't known. */
  holder: string | null
  me: string | null
  /** Whether the screen is narrow, like a phone's. */
  phone: boolean
  view: RefObject<CityView | null>
  /** The headlines, the advisors' notes and the like, worked out from the city's figures. */
  reports: CityReports
  /** The holder's nation; null until it is known, or if there is none. */
  nation: Nation | null
  leader: LeaderInfo | null
  /**
   * Whether the money that somebody else's city bought or won is real; null if it never bought or won any. Undefined
   * until that is known, and in the player's own city.
   */
  checked: MoneyCheck | null | undefined

  /** Does something to the city. Returns false if it was refused; the player has then been told why. */
  act(action: CityAction): boolean
  /** Buys money for the treasury. Fails if no money arrived there. */
  addFunds(dollars: number): Promise<void>
  /** Sends the army to raid a city. For practice, that can also be the player's own city. */
  raid(target: RaidTarget): Promise<void>
  show: ShowToast
  /** Shows news as banners over the city, one after the other. */
  tell(banners: readonly BannerText[]): void
  /** Saves on chain, and says what came of it. */
  save(): void
  /** Leaves for the game's home screen, or for another plot. */
  leave(next?: string): void

  controls: Controls
  /** Changes the tool in hand, or what is open over the map. controls.ts has functions for most changes. */
  change(next: (controls: Controls) => Controls): void
  /**
   * Shows something over the city, such as a dialog, until this is called with null. In that time, the clock stands
   * still unless `runs` is set. With `alone`, the map, the controls and the way home are hidden.
   */
  open(over: Over | null, options?: OverOptions): void
}

export interface OverOptions {
  runs?: boolean
  alone?: boolean
}

export type Over = (game: CityGame) => ReactNode
