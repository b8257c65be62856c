// The elevator's brass buttons. The one for the player's floor is lit.
import { Button } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { FLOORS } from '../floor/records.ts'
import styles from './casino.module.css'

/** What the buttons say for floors whose name alone does not tell what is there. */
const LABELS: Readonly<Record<number, readonly [name: string, line?: string]>> = {
  1: ['Lobby, the cage and the ATM'],
  3: ['Blackjack', 'alone, or with others at the table on the left'],
  5: ['The lounge', 'couches, the bar, the piano'],
  6: ['Roulette, craps, baccarat, the wheel, lotto'],
  7: ['The arcade', 'ticket games and the prize counter'],
  8: ['The back room', 'six plain games'],
}

/**
 * The screen hands in the casino's own `isOpen`, and an `onChoose` that calls `casino.ride` and
 * then updates the overlay.
 */
interface ElevatorProps {
  floor: number
  isOpen: (floor: number) => boolean
  onChoose: (floor: number) => void
}

/**
 * Closing the sheet, "Stay here" and the row of the current floor all call `onChoose` with the
 * floor the player is on, so the caller must accept that number as well as a new one. Floors that
 * are not open are left out, not disabled. The list is reversed to put the last entry of `FLOORS`
 * at the top, as in a real elevator.
 */
export const ElevatorPanel = ({ floor, isOpen, onChoose }: ElevatorProps) => (
  <Sheet
    title="Elevator"
    onClose={() => onChoose(floor)}
    actions={
      <Button wide onClick={() => onChoose(floor)}>
        Stay here
      </Button>
    }
  >
    <Rows label="Floors">
      {FLOORS.filter(({ n }) => isOpen(n))
        .toReversed()
        .map(({ n, name }) => {
          // A floor without an entry in `LABELS` shows its own name and no second line.
          const [title, line] = LABELS[n] ?? [name]
          return (
            <Row
              key={n}
              picture={<i className={styles.brass}>{n}</i>}
              title={title}
              line={line}
              current={n === floor}
              onPress={() => onChoose(n)}
            />
          )
        })}
    </Rows>
  </Sheet>
)
