/*
 * Draws the small player controls from one snapshot of the player's state. `NowPlaying` takes the
 * snapshot, decides whether there is anything to draw, and hands it down to `Strip` or `Bar`,
 * which keep no state of their own. A press calls a function of `player.ts`, which changes the
 * state and tells its listeners, and the controls are then drawn from the new snapshot.
 */
import { useEffect } from 'react'
import { CloseIcon, NextIcon, PauseIcon, PlayIcon, PrevIcon } from '../icons/control-icons.tsx'
import { NowBars } from '../icons/now-bars.tsx'
import { useStageInSight } from './in-sight.ts'
import styles from './now-playing.module.css'
import { openPlayerApp } from './open-player.ts'
import { formatPlayTime } from './play-time.ts'
import { type PlayerState, playerNext, playerPrevious, stopAndClear, togglePlay } from './player.ts'
import { SeekBar } from './seek-bar.tsx'
import { usePlayer } from './use-player.ts'

/**
 * Shows what plays: "bar" is for the taskbar of a wide screen, "strip" for the bottom of a phone. The strip is hidden
 * while another part of the screen shows what plays.
 */
export function NowPlaying({ variant }: { variant: 'strip' | 'bar' }) {
  const player = usePlayer()
  const isShown = useStageInSight()
  // An empty queue has no item at place 0, so nothing is drawn. The two hooks must stay above this
  // return, because React needs the same hooks in the same order at every render.
  if (!player.queue[player.at] || (variant === 'strip' && isShown)) return null
  return variant === 'strip' ? <Strip player={player} /> : <Bar player={player} />
}

/**
 * `playing` is already true while a file loads, so the button then offers "Pause" and is marked as
 * busy.
 */
const PlayKey = ({ player: { playing, waiting }, size }: { player: PlayerState; size: number }) => (
  <button type="button" title={playing ? 'Pause' : 'Play'} aria-busy={playing && waiting} onClick={togglePlay}>
    {playing ? <PauseIcon size={size} /> : <PlayIcon size={size} />}
  </button>
)

/**
 * An error takes the place of the maker and the time. `openPlayerApp` is called through an arrow
 * function, because the click event would otherwise be taken for an item to play.
 */
function Strip({ player }: { player: PlayerState }) {
  const { queue, at, playing, waiting, time, duration, error } = player
  const item = queue[at]
  // This class makes the app leave room for the strip.
  useEffect(() => {
    document.body.classList.add('np-on')
    // Gives the room back when the strip goes, be it because the queue was emptied or because a
    // stage came into sight.
    return () => document.body.classList.remove('np-on')
  }, [])
  // A duration of 0 means that the length is unknown, and it is left out: 82 of 200 seconds reads
  // "1:22 / 3:20", without a length just "1:22".
  const length = duration > 0 ? ` / ${formatPlayTime(duration)}` : ''
  return (
    <section aria-label="Now playing" className={styles.strip}>
      <SeekBar time={time} duration={duration} tone="var(--copper)" />
      <button type="button" title="Open the Player" className={styles.title} onClick={() => openPlayerApp()}>
        <NowBars on={playing && !waiting} />
        <span>
          <b>{item?.name}</b>
          <small>{error ?? `${item?.by ? `${item.by} · ` : ''}${formatPlayTime(time)}${length}`}</small>
        </span>
      </button>
      <PlayKey player={player} size={20} />
      <button type="button" title="Next" onClick={playerNext}>
        <NextIcon size={18} />
      </button>
      <button type="button" title="Stop, and clear what was queued" aria-label="Stop" onClick={stopAndClear}>
        <CloseIcon size={15} />
      </button>
    </section>
  )
}

function Bar({ player }: { player: PlayerState }) {
  const { queue, at, playing, waiting, time } = player
  const item = queue[at]
  // "on this device" says where the file is and not who made it, so the title leaves it out. An
  // item "Tea" by "Band" gives "Tea — Band: open the Player".
  const by = item?.by && item.by !== 'on this device' ? ` — ${item.by}` : ''
  return (
    <section aria-label="Now playing" className={styles.bar}>
      <button type="button" title="Back" onClick={playerPrevious}>
        <PrevIcon size={14} />
      </button>
      <PlayKey player={player} size={14} />
      <button type="button" title="Next" onClick={playerNext}>
        <NextIcon size={14} />
      </button>
      <button
        type="button"
        title={`${item?.name}${by}: open the Player`}
        className={styles.title}
        onClick={() => openPlayerApp()}
      >
        <NowBars on={playing && !waiting} />
        <span>{item?.name}</span>
        <small>{formatPlayTime(time)}</small>
      </button>
    </section>
  )
}
