// The Maze: every block of the chain a room, walked from Genesis on.
import { useRef, useState } from 'react'
import { hudBarHeight } from '#games/first-person/bar/layout.ts'
import { StatusBar } from '#games/first-person/bar/status-bar.tsx'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import { Spinner } from '#ui/spinner.tsx'
import styles from './maze.module.css'
import { FIRST_STATE, MazeSession } from './play/session.ts'
import { MazeBoard } from './screen/board.tsx'
import { LastWords } from './screen/last-words.tsx'
import { MazePad } from './screen/pad.tsx'
import { PauseMenu } from './screen/pause-menu.tsx'
import { useSize } from './screen/use-size.ts'

interface MazeProps {
  /** The player leaves: whoever shows the maze takes it away. */
  readonly onLeave: () => void
  /** Another world lies over this one. */
  readonly rests?: boolean
  /** The player walks here as their avatar; foes are figures then, too. */
  readonly avatars?: boolean
}

const HINT = {
  keys: 'W S walk, A D step aside · double-tap W to run · Space jumps · Shift crouches · click to take the mouse, then look around and click to use · wheel or 1 to 9 to switch · E to press a switch · F to emote · hold Tab for the leaderboard · M for sound · N for music · Esc for the menu',
  touch: 'Push at the left to walk, drag at the right to look, tap to use',
}

export default function Maze({ onLeave, rests = false, avatars = false }: MazeProps) {
  const session = useRef<MazeSession>(null)
  const box = useRef<HTMLDivElement>(null)
  const [state, setState] = useState(FIRST_STATE)
  const { width, height } = useSize(box)
  const { hud, note, isPaused, leaving, asksWords, board } = state
  const bar = hudBarHeight(width, height)
  const isPlaying = hud !== null && !isPaused && !leaving && !asksWords

  return (
    <div ref={box} className={styles.maze} style={{ '--pad-lift': `${bar}px` } as React.CSSProperties}>
      <WorldScreen
        {...{ fov: 72, near: 0.1, far: 400, longestStep: 0.05, rests }}
        build={(kit) => {
          session.current = new MazeSession(kit, {
            tell: (change) => setState((before) => ({ ...before, ...change })),
            onLeave,
            hasFigures: avatars,
          })
          return session.current
        }}
        title={hud?.place ?? 'Velmora Maze'}
        line={hud?.tally}
        tools={isPlaying && <WorldKey onClick={() => session.current?.pause()}>Menu</WorldKey>}
        hint={hud ? HINT : undefined}
      >
        <div className={styles.says}>
          {!hud && (
            <p className={styles.note}>
              <Spinner label="Reading the land…" size={18} />
            </p>
          )}
          <p role="status" className={styles.note} hidden={note === null}>
            {leaving === 'writing' && <Spinner />} {note}
          </p>
          {asksWords && <LastWords onLeave={(words) => session.current?.leaveWords(words)} />}
        </div>
        {isPlaying && <MazePad session={session} hasBoard={board !== null} />}
        {board && <MazeBoard {...board} onClose={() => session.current?.showBoard(false)} />}
        {hud && (
          <StatusBar
            {...{ state: hud.bar, size: bar, width, up: true }}
            onWeapon={() => session.current?.nextWeapon()}
          />
        )}
        {leaving && <div className={styles.veil} />}
        {isPaused && !leaving && <PauseMenu state={state} session={session} />}
      </WorldScreen>
    </div>
  )
}
