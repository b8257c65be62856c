// Buttons on a touchscreen for what the keyboard does in a shared world. Each button acts as soon as the finger comes
// down.
import { type ReactNode, useEffect, useReducer } from 'react'
import { setSoundsOff, soundsOff } from '../sound/effects.ts'
import { onWorldMusicChange, toggleWorldMusic, worldMusicOn } from '../sound/world-music.ts'
import styles from './world-pad.module.css'

/** SVG paths, each on a square of 24 by 24 units. */
const SIGNS = {
  jump: 'M12 15.5V4M6.5 9.5L12 4l5.5 5.5M5 20h14',
  use: 'M12 20.5a8.5 8.5 0 1 0 0-17a8.5 8.5 0 0 0 0 17ZM12 14.5a2.5 2.5 0 1 0 0-5a2.5 2.5 0 0 0 0 5Z',
  crouch: 'M12 4v11.5M6.5 10l5.5 5.5l5.5-5.5M5 20h14',
  emote: 'M12 20.5a8.5 8.5 0 1 0 0-17a8.5 8.5 0 0 0 0 17ZM8.3 14.2a4.5 4.5 0 0 0 7.4 0M9 9.5v.6M15 9.5v.6',
  board: 'M4 20v-7h5.3v7M9.3 20V5h5.4v15M14.7 20v-9.5H20V20M3 20h18',
  sound: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5ZM15.5 9a4.3 4.3 0 0 1 0 6M18 6.5a8 8 0 0 1 0 11',
  muted: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5ZM15.5 9.5l5 5M20.5 9.5l-5 5',
  music: 'M9 17.5V5.5l10-2v12M9 17.5a2.5 2.5 0 1 1-5 0a2.5 2.5 0 0 1 5 0ZM19 15.5a2.5 2.5 0 1 1-5 0a2.5 2.5 0 0 1 5 0Z',
}

interface WorldPadProps {
  onJump: () => void
  onUse?: () => void
  /**
   * Whether there is something to use here. Set this only in a world that has another button for using things, because
   * on a phone the pad's button then moves to "More".
   */
  canUse?: boolean
  crouched: boolean
  onCrouch: () => void
  /** Without `onEmote`, there is no button for emotes. */
  onEmote?: () => void
  /** Whether the leaderboards are open. Without `onBoard`, there is no button for them. */
  board?: boolean
  onBoard?: () => void
  /**
   * A class that places the pad elsewhere. Without it, the pad is in the lower right corner of the view, `--pad-lift`
   * above the edge.
   */
  className?: string
}

export function WorldPad({
  onJump,
  onUse,
  canUse,
  crouched,
  onCrouch,
  onEmote,
  board = false,
  onBoard,
  className = '',
}: WorldPadProps) {
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)
  useEffect(() => onWorldMusicChange(drawAgain), [])
  const muted = soundsOff()
  const music = worldMusicOn()
  const switchSounds = () => {
    setSoundsOff(!muted)
    drawAgain()
  }
  return (
    <Pad label="Jump, use, crouch, emote, the board, sound and music" className={className}>
      <PadButton sign="jump" text="Jump" onPress={onJump} />
      <PadButton sign="crouch" text="Crouch" pressed={crouched} onPress={onCrouch} />
      <PadButton
        rare={canUse !== undefined || !onUse}
        sign="use"
        text="Use"
        onPress={canUse === false ? undefined : onUse}
      />
      {onEmote && <PadButton rare sign="emote" text="Emote" onPress={onEmote} />}
      {onBoard && <PadButton rare sign="board" text="Board" pressed={board} onPress={onBoard} />}
      <PadButton
        rare
        sign={muted ? 'muted' : 'sound'}
        text={muted ? 'Muted' : 'Sound'}
        title={muted ? 'Sound off: press for sound' : 'Sound on: press to mute'}
        pressed={muted}
        onPress={switchSounds}
      />
      <PadButton
        rare
        sign="music"
        text="Music"
        title={music ? 'Music on (N)' : 'Music off (N)'}
        pressed={music}
        onPress={toggleWorldMusic}
      />
    </Pad>
  )
}

interface PadProps {
  label: string
  className?: string
  children: ReactNode
}

/** A pad without buttons, for worlds that need different ones than `WorldPad` has. */
export const Pad = ({ label, className = '', children }: PadProps) => (
  // biome-ignore lint/a11y/useSemanticElements: these are no fields of a form.
  <div role="group" aria-label={label} className={`${styles.pad} ${className}`}>
    {children}
  </div>
)

interface PadButtonProps {
  sign: keyof typeof SIGNS
  text: string
  title?: string
  pressed?: boolean
  /** Whether a phone shows this button only after "More" is pressed. */
  rare?: boolean
  /** Called when the button is pressed. If it is undefined, the button is disabled. */
  onPress: (() => void) | undefined
}

export function PadButton({ sign, text, title, pressed, rare, onPress }: PadButtonProps) {
  return (
    <button
      type="button"
      title={title}
      aria-pressed={pressed}
      data-rare={rare || undefined}
      disabled={!onPress}
      onPointerDown={(event) => {
        event.preventDefault()
        onPress?.()
      }}
      // A finger or a mouse has already acted when it came down. Only clicks from a keyboard or a screen reader have a
      // `detail` of 0. The kind of event can't be used for this, because iPhones before iOS 18.2 send the same one for
      // all.
      onClick={({ detail }) => {
        if (detail === 0) onPress?.()
      }}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d={SIGNS[sign]} />
      </svg>
      {text}
    </button>
  )
}
