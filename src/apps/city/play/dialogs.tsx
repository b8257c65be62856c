// What the controls open over a city, one line each: the buttons for it show once its line stands here.
import type { Spot } from '../map/projection.ts'
import type { Over } from './game.ts'

interface CityDialogs {
  /** Adds money to the treasury. */
  funds?: Over
  /** Gives the city another name. */
  rename?: Over
  /** The streets on foot, near a tile or wherever. */
  street?: (near: Spot | null) => Over
}

export const CITY_DIALOGS: CityDialogs = {}
