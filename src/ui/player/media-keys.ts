// Tells the phone's media keys, lock screen and earphones what plays, and does what the user presses there.
import { tamePicture } from '#common/strangers-pictures/tame-picture.ts'
import type { PlayerItem } from './player-item.ts'

interface Played {
  queue: readonly PlayerItem[]
  at: number
  playing: boolean
  time: number
  duration: number
}

interface Presses {
  play: () => void
  pause: () => void
  next: () => void
  previous: () => void
  seek: (seconds: number) => void
}

/**
 * The item that the session was last told about. Calls also come for each change of the time, and
 * this keeps them from building new metadata and checking the cover again.
 */
let told: PlayerItem | undefined

export function tellMediaKeys({ queue, at, playing, time, duration }: Played, presses: Presses): void {
  const session = globalThis.navigator?.mediaSession
  if (!session) return
  const item = queue[at]
  if (item !== told) {
    told = item
    const metadata = item ? new MediaMetadata({ title: item.name, artist: item.by ?? '' }) : null
    session.metadata = metadata
    const [cover] = item?.cover ?? []
    // Check the cover first: a bad picture could freeze the app.
    if (metadata && cover)
      void tamePicture(cover).then((src) => {
        // `metadata` belongs to the item of this call. If another item has replaced it by now, the
        // late cover lands on the old object and not on the new item's.
        metadata.artwork = [{ src }]
      })
    // These are set only when the item changes, so the `presses` of later calls are not used until
    // then. Each function must therefore read the player's state at the moment of the press.
    session.setActionHandler('play', item ? presses.play : null)
    session.setActionHandler('pause', item ? presses.pause : null)
    session.setActionHandler('nexttrack', item ? presses.next : null)
    session.setActionHandler('previoustrack', item ? presses.previous : null)
    session.setActionHandler('seekto', item ? ({ seekTime }) => presses.seek(seekTime ?? 0) : null)
  }
  session.playbackState = item ? (playing ? 'playing' : 'paused') : 'none'
  // The browser throws if the position is past the duration, hence the cap.
  if (item && duration > 0) session.setPositionState({ duration, position: Math.min(time, duration) })
}
