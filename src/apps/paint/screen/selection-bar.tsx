/*
 * Shows the size of the selected box and the buttons that act on it; the box includes both its
 * corners, hence the + 1: columns 3 to 5 are 3 wide.
 */
import { Button } from '#ui/controls/button.tsx'
import type { Box } from '../canvas/cells.ts'
import styles from './over.module.css'
import type { Studio } from './studio.ts'

export const SelectionBar = ({ studio, selection: { x0, y0, x1, y1 } }: { studio: Studio; selection: Box }) => (
  <div className={styles.over}>
    <small>
      {x1 - x0 + 1}×{y1 - y0 + 1} selected
    </small>
    <Button onClick={studio.copy}>Copy</Button>
    <Button title="Takes back what in the box is not painted yet" onClick={studio.takeBackSelected}>
      Take back
    </Button>
    <Button kind="quiet" onClick={studio.deselect}>
      Deselect
    </Button>
  </div>
)
