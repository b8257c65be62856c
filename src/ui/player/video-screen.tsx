import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { IconButton } from '../controls/button.tsx'
import { FullScreenIcon } from '../icons/control-icons.tsx'
import { useAsStage } from './in-sight.ts'
import { showPicture } from './media.ts'
import { togglePlay } from './player.ts'
import { usePlayer } from './use-player.ts'
import styles from './video-screen.module.css'

interface FullScreen {
  requestFullscreen?: () => Promise<void>
  /** iPhones only have this one. */
  webkitEnterFullscreen?: () => void
}

async function fillScreen(video: FullScreen | null | undefined): Promise<void> {
  if (video?.requestFullscreen) await video.requestFullscreen()
  else video?.webkitEnterFullscreen?.()
}

/** Shows the video that plays, with the children on top. A press plays or pauses the video. */
export function VideoScreen({ children }: { children?: ReactNode }) {
  const { playing } = usePlayer()
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => (place.current ? showPicture(place.current) : undefined), [])
  useAsStage(place)
  return (
    <div className={styles.screen}>
      <div ref={place} />
      <button type="button" className={styles.press} aria-label={playing ? 'Pause' : 'Play'} onClick={togglePlay} />
      {children}
      <IconButton
        label="Full screen"
        className={styles.full}
        // If the browser refuses to fill the screen, nothing changes.
        onClick={() => fillScreen(place.current?.querySelector('video')).catch(() => {})}
      >
        <FullScreenIcon size={20} />
      </IconButton>
    </div>
  )
}
