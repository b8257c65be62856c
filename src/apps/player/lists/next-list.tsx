/*
 * Shows the part of the queue after the current item, or the app's own tracks while the queue is
 * empty.
 */
import { Button } from '#ui/controls/button.tsx'
import { playAt, playList, stopAndClear } from '#ui/player/player.ts'
import { usePlayer } from '#ui/player/use-player.ts'
import { TRACKS } from '../tracks.ts'
import styles from './lists.module.css'
import { TrackRow } from './track-row.tsx'

/** What plays next; if nothing is queued, some tracks to start with. */
export function NextList() {
  const { queue, at } = usePlayer()
  if (queue.length === 0) {
    return (
      <>
        <h2>To begin with</h2>
        <ul className={styles.tracks}>
          {TRACKS.map((item, index) => (
            <TrackRow key={item.key} item={item} onPlay={() => playList(TRACKS, index)} />
          ))}
        </ul>
      </>
    )
  }
  // Row numbers start after the current item, so `playAt` needs them shifted back: with `at` 2,
  // the first row plays 2 + 1 + 0 = 3.
  const next = queue.slice(at + 1)
  // The empty span keeps `TrackRow` from showing its own add button, which null would bring back.
  return (
    <>
      {next.length === 0 && <p>Nothing is up next. Add songs from the other lists.</p>}
      <ul className={styles.tracks}>
        {next.map((item, index) => (
          <TrackRow key={item.key} item={item} action={<span />} onPlay={() => playAt(at + 1 + index)} />
        ))}
      </ul>
      <Button kind="quiet" title="Stop, and clear what was queued" onClick={stopAndClear}>
        Clear
      </Button>
    </>
  )
}
