/*
 * Offers the waiting times of the screensaver. A new choice goes to restartWith, which saves it,
 * locks the wallet and reloads the page.
 */
import { restsAfter, setRestsAfter } from '#common/screensaver.ts'
import { Select } from '#ui/controls/field.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'
import { restartWith } from './restart.ts'

/**
 * Minutes as text, with 0 for never. The stored number is turned into text to match one of these,
 * and the choice goes back to a number before it is saved.
 */
const CHOICES = [
  ['0', 'never'],
  ['2', 'after 2 minutes'],
  ['5', 'after 5 minutes'],
  ['10', 'after 10 minutes'],
  ['30', 'after 30 minutes'],
] as const

export function Screensaver({ desk }: { desk: Desk }) {
  return (
    <Block
      title="Screensaver"
      hint="After this long with nothing touched, the Velmora Maze opens and drifts through the districts, Genesis in the middle and the newest at the edges. Touch anything and it closes."
    >
      <Select
        label="The screensaver comes"
        hint="Choosing another time locks the wallet and starts Quenrix again."
        options={CHOICES}
        value={`${restsAfter()}`}
        disabled={desk.busy || desk.saving}
        onChange={(minutes) => restartWith(desk, () => setRestsAfter(Number(minutes)))}
      />
    </Block>
  )
}
