// What the keyboard does in the maze, for a thumb.
import { type RefObject, useState } from 'react'
import { Pad, PadButton } from '#games/pad/world-pad.tsx'
import type { MazeSession } from '../play/session.ts'
import styles from './pad.module.css'

interface MazePadProps {
  readonly session: RefObject<MazeSession | null>
  readonly hasBoard: boolean
  /** Seen from above, it lies under both thumbs, in the strip that the maze leaves free. */
  readonly isRow: boolean
}

export function MazePad({ session, hasBoard, isRow }: MazePadProps) {
  const [ducks, setDucks] = useState(false)
  const { current: maze } = session
  return (
    <Pad label="Jump, use, duck, emote, the board, sound and music" className={isRow ? styles.row : ''}>
      <PadButton sign="jump" text="Jump" onPress={() => void maze?.controls.press('jump')} />
      <PadButton sign="use" text="Use" onPress={() => maze?.use()} />
      {/* It fills the lowest row, so Duck stays in its place when the rare ones come. */}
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
