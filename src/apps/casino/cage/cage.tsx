// The cage's window over the floor: the cashier, and what one gets there.
import { Button } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Details } from '#ui/lists/details.tsx'
import { atmHandout } from '../chips/chips.ts'
import type { OpenHouse } from '../house/open-house.ts'
import { CHIP_UNITS_PER_DOLLAR, formatDollars } from '../rules/money.ts'
import { CHIPS_NOTE } from './atm.ts'
import styles from './cage.module.css'

interface CageProps {
  house: OpenHouse
  /** What the player holds, in words. */
  chips: string
  onDone: () => void
}

export function Cage({ house, chips, onDone }: CageProps) {
  const take = () => {
    const { given, why = '' } = atmHandout(house.identity)
    house.tell(given ? `${formatDollars(given / CHIP_UNITS_PER_DOLLAR)} in play chips.` : why)
    if (given) house.sound('win')
  }
  return (
    <Sheet
      title="The cage"
      onClose={onDone}
      actions={
        <Button wide onClick={onDone}>
          Done
        </Button>
      }
    >
      <div className={styles.cage}>
        <i className={styles.clerk} aria-hidden="true" />
        <p>
          <b>{chips}</b>
          in chips
        </p>
      </div>
      <Button kind="main" wide onClick={take}>
        Take $1,000 in play chips
      </Button>
      <Details name="Chips are for play only">{CHIPS_NOTE}</Details>
    </Sheet>
  )
}
