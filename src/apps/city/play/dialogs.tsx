// What the controls open over a city, one line each: the buttons for it show once its line stands here.
import type { Spot } from '../map/projection.ts'
import { streetOver } from '../street/street-over.tsx'
import { RenameDialog } from './founding/rename-dialog.tsx'
import { AddFundsDialog } from './funds/add-funds-dialog.tsx'
import type { Over } from './game.ts'

interface CityDialogs {
  /** Adds money to the treasury. */
  funds?: Over
  /** Gives the city another name. */
  rename?: Over
  /** The streets on foot, near a tile or wherever. */
  street?: (near: Spot | null) => Over
}

export const CITY_DIALOGS: CityDialogs = {
  funds: (game) => <AddFundsDialog game={game} />,
  rename: (game) => <RenameDialog game={game} />,
  street: streetOver,
}
