/*
 * Shows the state of the shared player and turns clicks into calls to it. The deck keeps no play
 * state of its own: what it draws comes from `usePlayer`, and its buttons and volume slider call
 * functions of the player module instead of setting anything here.
 */
import { useRef } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { NextIcon, PauseIcon, PlayIcon, PrevIcon, RepeatIcon, ShuffleIcon } from '#ui/icons/control-icons.tsx'
import { useAsStage } from '#ui/player/in-sight.ts'
import { formatPlayTime } from '#ui/player/play-time.ts'
import {
  playerNext,
  playerPrevious,
  playList,
  setRepeat,
  setShuffle,
  setVolume,
  togglePlay,
} from '#ui/player/player.ts'
import { SeekBar } from '#ui/player/seek-bar.tsx'
import { ThinSlider } from '#ui/player/thin-slider.tsx'
import { usePlayer } from '#ui/player/use-player.ts'
import { Spinner } from '#ui/spinner.tsx'
import styles from './deck.module.css'
import { TRACKS } from './tracks.ts'

/**
 * Maps the present mode to the one a click sets: off, all, one, then off again. Every value is
 * also a key, so clicking never leaves the circle.
 */
const NEXT_REPEAT = { off: 'all', all: 'one', one: 'off' } as const
/**
 * The label names the mode that is on, not what a click does: at 'all' it reads “Repeat: all”, and
 * the click sets 'one'.
 */
const REPEATS = { off: 'Repeat: off', all: 'Repeat: all', one: 'Repeat: this one' } as const

/** The player's buttons, at the bottom. */
export function Deck({ showsVolume }: { showsVolume: boolean }) {
  // `volume` runs from 0 to 1, so 0.35 is read out as “35 %”. The total time is left out unless
  // `duration` is above 0.
  const { queue, at, playing, waiting, time, duration, error, repeat, shuffle, volume } = usePlayer()
  // Also true when `at` points outside a queue that has items. Back and Next are then disabled,
  // but the play button stays usable and starts `TRACKS`.
  const isEmpty = !queue[at]
  const place = useRef<HTMLElement>(null)
  useAsStage(place)
  return (
    <section ref={place} className={styles.deck} aria-label="Keys">
      {error && <p role="alert">{error}</p>}
      {showsVolume && (
        <ThinSlider
          // The button that shows this slider is elsewhere, so the slider takes the focus when it appears.
          ref={focusWithoutScrolling}
          aria-label="Volume"
          aria-valuetext={`${Math.round(volume * 100)} %`}
          max={1}
          step={0.05}
          value={volume}
          onChange={({ target }) => setVolume(Number(target.value))}
        />
      )}
      <SeekBar time={time} duration={duration} />
      <p className={styles.times}>
        <span>{formatPlayTime(time)}</span>
        <span>{duration > 0 && formatPlayTime(duration)}</span>
      </p>
      <div className={styles.keys}>
        <IconButton label="Shuffle" aria-pressed={shuffle} onClick={() => setShuffle(!shuffle)}>
          <ShuffleIcon size={20} />
        </IconButton>
        <IconButton label="Back" disabled={isEmpty} onClick={playerPrevious}>
          <PrevIcon size={26} />
        </IconButton>
        <IconButton
          label={playing ? 'Pause' : 'Play'}
          className={styles.play}
          onClick={() => (isEmpty ? playList(TRACKS) : togglePlay())}
        >
          {playing && waiting ? <Spinner size={26} /> : playing ? <PauseIcon size={28} /> : <PlayIcon size={28} />}
        </IconButton>
        <IconButton label="Next" disabled={isEmpty} onClick={playerNext}>
          <NextIcon size={26} />
        </IconButton>
        <IconButton
          label={REPEATS[repeat]}
          aria-pressed={repeat !== 'off'}
          onClick={() => setRepeat(NEXT_REPEAT[repeat])}
        >
          <RepeatIcon size={20} one={repeat === 'one'} />
        </IconButton>
      </div>
    </section>
  )
}

/**
 * Kept outside the component so that it stays the same function. React calls a ref callback again
 * whenever it gets a new one, so an inline arrow would take the focus back on every render. The
 * element is null when the slider goes away.
 */
const focusWithoutScrolling = (element: HTMLElement | null) => element?.focus({ preventScroll: true })
