// What can be done while the maze stands still.
import type { RefObject } from 'react'
import { Button } from '#ui/controls/button.tsx'
import type { MazeSession, ScreenState } from '../play/session.ts'
import styles from './pause-menu.module.css'

interface PauseMenuProps {
  readonly state: ScreenState
  readonly session: RefObject<MazeSession | null>
}

export function PauseMenu({ state: { hasSound, hasMusic }, session }: PauseMenuProps) {
  const { current: maze } = session
  return (
    <div className={styles.veil}>
      <section role="dialog" aria-label="Paused" className={styles.menu}>
        <h2>Paused</h2>
        <Button kind="main" wide autoFocus onClick={() => maze?.resume()}>
          Resume
        </Button>
        <div className={styles.pair}>
          <Button onClick={() => maze?.saveAndExit()}>Save &amp; exit</Button>
          <Button onClick={() => maze?.switchSound()}>{hasSound ? 'Sound on' : 'Sound off'}</Button>
          <Button onClick={() => maze?.switchMusic()}>{hasMusic ? 'Music on' : 'Music off'}</Button>
        </div>
      </section>
    </div>
  )
}
