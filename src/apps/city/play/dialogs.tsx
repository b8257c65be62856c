// Dialogs that open from buttons over the city. If a dialog is missing here, no button offers it.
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
  /** A walk through the streets. It begins near a tile, or by the town hall if `near` is null. */
  street?: (near: Spot | null) => Over
}

export const CITY_DIALOGS: CityDialogs = {
  funds: (game) => <AddFundsDialog game={game} />,
  rename: (game) => <RenameDialog game={game} />,
  street: streetOver,
}
