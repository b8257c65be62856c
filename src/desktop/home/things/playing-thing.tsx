import { openApp } from '#common/open-app.ts'
import { NextIcon, PauseIcon, PlayIcon, PrevIcon } from '#ui/icons/control-icons.tsx'
import { NowBars } from '#ui/icons/now-bars.tsx'
import { playerNext, playerPrevious, togglePlay } from '#ui/player/player.ts'
import { usePlayer } from '#ui/player/use-player.ts'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

/** 75 → "1:15"; an hour is "60:00". */
function minutesSeconds(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

const openPlayer = () => openApp('player')

export function PlayingThing() {
  const { queue, at, playing, waiting, time, duration } = usePlayer()
  const item = queue[at]
  if (!item)
    return (
      <>
        <ThingTitle name="Now playing" />
        <p>Nothing is playing.</p>
        <button type="button" className={styles.corner} onClick={openPlayer}>
          Open the Player
        </button>
      </>
    )
  const part = duration > 0 ? Math.min(1, time / duration) : 0
  return (
    <>
      <ThingTitle name="Now playing" />
      <p className={styles.song} title={item.name}>
        <NowBars on={playing && !waiting} count={4} />
        <span>{item.name}</span>
      </p>
      <div className={styles.progress}>
        <i style={{ width: `${(100 * part).toFixed(1)}%` }} />
      </div>
      <div className={styles.player}>
        <small>
          {minutesSeconds(time)}
          {duration > 0 && ` / ${minutesSeconds(duration)}`}
        </small>
        <button type="button" aria-label="the one before" onClick={playerPrevious}>
          <PrevIcon size={14} />
        </button>
        <button type="button" aria-label={playing ? 'pause' : 'play'} onClick={togglePlay}>
          {playing ? <PauseIcon size={14} /> : <PlayIcon size={14} />}
        </button>
        <button type="button" aria-label="the next one" onClick={playerNext}>
          <NextIcon size={14} />
        </button>
        <button type="button" onClick={openPlayer}>
          Open
        </button>
      </div>
    </>
  )
}
