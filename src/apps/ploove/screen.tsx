/*
 * Shows one video through the player that the whole page shares, so what is drawn depends on
 * whether the player's current item is this video. Opening the screen starts the video; leaving it
 * pauses or clears the player.
 */
import { useEffect, useEffectEvent } from 'react'
import { Still } from '#pieces/media/still.tsx'
import { PlayIcon } from '#ui/icons/control-icons.tsx'
import { formatPlayTime } from '#ui/player/play-time.ts'
import { pausePlayer, playerCurrentItem, playItem, stopAndClear } from '#ui/player/player.ts'
import { SeekBar } from '#ui/player/seek-bar.tsx'
import { usePlayer } from '#ui/player/use-player.ts'
import { VideoScreen } from '#ui/player/video-screen.tsx'
import { Spinner } from '#ui/spinner.tsx'
import styles from './ploove.module.css'
import { toPlayerItem, type Video } from './videos.ts'

/** Plays the video in the page's only player, until the user leaves this screen. */
export function Screen({ video }: { video: Video }) {
  const { queue, at, playing, waiting, time, duration, error } = usePlayer()
  // As effect events, this and `leave` see the current video and queue, although the effect below
  // has no dependencies.
  const play = useEffectEvent(() => playItem(toPlayerItem(video)))
  const leave = useEffectEvent(() => {
    // If the player has moved on to something else, leaving this screen must not stop that.
    if (playerCurrentItem()?.key !== video.origin) return
    // If anything else is in the queue, only pause, so that the queue stays.
    if (queue.length > 1) pausePlayer()
    else stopAndClear()
  })
  // Runs once per mount, so another video needs a newly mounted screen to start by itself.
  useEffect(() => {
    play()
    return () => leave()
  }, [])

  // Something else is current, or nothing is: a still picture stands in, so that the wrong video
  // is not shown under this title.
  if (queue[at]?.key !== video.origin)
    return (
      <div className={styles.screen}>
        <button type="button" aria-label={`Play “${video.title}”`} onClick={play}>
          <Still urls={video.urls} className={styles.still} />
          <span className={styles.sign}>
            <PlayIcon size={28} />
          </span>
        </button>
      </div>
    )
  // An error hides the other signs. Otherwise the spinner goes before the play sign, and a video
  // that runs smoothly has neither.
  return (
    <div className={styles.screen}>
      <VideoScreen>
        {error ? (
          <p role="alert">{error}</p>
        ) : (
          (!playing || waiting) && (
            <span className={styles.sign}>{waiting ? <Spinner size={28} /> : <PlayIcon size={28} />}</span>
          )
        )}
        <span className={styles.times}>
          {formatPlayTime(time)}
          {duration > 0 && ` / ${formatPlayTime(duration)}`}
        </span>
        <SeekBar of="video" tone="var(--copper)" time={time} duration={duration} />
      </VideoScreen>
    </div>
  )
}
