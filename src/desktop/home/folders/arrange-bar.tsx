/*
 * Draws the toolbar from its props and keeps no state: the owner decides what is picked and what
 * is possible, and each press just calls back. Moves that are not possible stay visible but
 * disabled, while the folder and take-off buttons are left out.
 */
import type { AppEntry } from '#apps/app.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import styles from './folders.module.css'

interface ArrangeBarProps {
  /**
   * While this is null, only the hint and Done are shown, and the flags below have no effect.
   */
  picked: AppEntry | null
  isFolder: boolean
  canBack: boolean
  canOn: boolean
  canFolder: boolean
  canTakeOff: boolean
  /**
   * The step is -1 for one place back and 1 for one place on.
   */
  onMove: (step: number) => void
  onFolder: () => void
  onEditFolder: () => void
  onTakeOff: () => void
  onDone: () => void
}

/** The bar for arranging the phone's home screen, with buttons for the app or folder that the user has picked. */
export function ArrangeBar(props: ArrangeBarProps) {
  const { picked, isFolder, canBack, canOn, canFolder, canTakeOff, onMove } = props
  return (
    <div role="toolbar" aria-label="Arrange your apps" className={styles.bar}>
      <p>
        <span role="status">{picked ? <b>{picked.name}</b> : 'Tap an app to move it or put it in a folder'}</span>
        <Button kind="main" onClick={props.onDone}>
          Done
        </Button>
      </p>
      {picked && (
        <div>
          <IconButton label={`Move ${picked.name} back one`} disabled={!canBack} onClick={() => onMove(-1)}>
            ◀
          </IconButton>
          <IconButton label={`Move ${picked.name} on one`} disabled={!canOn} onClick={() => onMove(1)}>
            ▶
          </IconButton>
          {isFolder && <Button onClick={props.onEditFolder}>Rename or arrange</Button>}
          {canFolder && <Button onClick={props.onFolder}>Into a folder…</Button>}
          {canTakeOff && <Button onClick={props.onTakeOff}>Take off home</Button>}
        </div>
      )}
    </div>
  )
}
