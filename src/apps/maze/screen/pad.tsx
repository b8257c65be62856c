// Buttons for touch screens. They do the same as the keys.
import { type RefObject, useState } from 'react'
import { Pad, PadButton } from '#games/pad/world-pad.tsx'
import type { MazeSession } from '../play/session.ts'
import styles from './pad.module.css'

interface MazePadProps {
  readonly session: RefObject<MazeSession | null>
  readonly hasBoard: boolean
  /** Whether the buttons form a single row, as they do when the maze is seen from above. */
  readonly isRow: boolean
}

export function MazePad({ session, hasBoard, isRow }: MazePadProps) {
  const [ducks, setDucks] = useState(false)
  const { current: maze } = session
  return (
    <Pad label="Jump, use, duck, emote, the board, sound and music" className={isRow ? styles.row : ''}>
      <PadButton sign="jump" text="Jump" onPress={() => void maze?.controls.press('jump')} />
      <PadButton sign="use" text="Use" onPress={() => maze?.use()} />
      {/* Emote comes third to fill the bottom row when "More" makes the rows longer. Duck then stays in its place. */}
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
