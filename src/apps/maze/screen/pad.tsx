// Buttons for thumbs that do what the keyboard does in the maze.
import { type RefObject, useState } from 'react'
import { Pad, PadButton } from '#games/pad/world-pad.tsx'
import type { MazeSession } from '../play/session.ts'
import styles from './pad.module.css'

interface MazePadProps {
  readonly session: RefObject<MazeSession | null>
  readonly hasBoard: boolean
  /** Whether the buttons form a row under both thumbs, in the strip that the view from above leaves free. */
  readonly isRow: boolean
}

export function MazePad({ session, hasBoard, isRow }: MazePadProps) {
  const [ducks, setDucks] = useState(false)
  const { current: maze } = session
  return (
    <Pad label="Jump, use, duck, emote, the board, sound and music" className={isRow ? styles.row : ''}>
      <PadButton sign="jump" text="Jump" onPress={() => void maze?.controls.press('jump')} />
      <PadButton sign="use" text="Use" onPress={() => maze?.use()} />
      {/* Emote fills the lowest row, so that Duck stays in its place when "More" shows the rare buttons. */}
      <PadButton rare sign="emote" text="Emote" onPress={() => maze?.emote()} />
      <PadButton
        sign="crouch"
        text="Duck"
        pressed={ducks}
        onPress={() => setDucks(maze?.controls.press('crouch') ?? false)}
      />
      <PadButton rare sign="board" text="Board" pressed={hasBoard} onPress={() => maze?.switchBoard()} />
      <PadButton rare sign="sound" text="Sound" onPress={() => maze?.switchSound()} />
      <PadButton rare sign="music" text="Music" onPress={() => maze?.switchMusic()} />
    </Pad>
  )
}
