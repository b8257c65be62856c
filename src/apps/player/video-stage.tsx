import { useLayoutEffect, useRef } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { showPicture } from '#ui/player/media.ts'
import { togglePlay } from '#ui/player/player.ts'
import { usePlayer } from '#ui/player/use-player.ts'
import styles from './player.module.css'

/** The picture of the video that plays; its sound goes on when the window closes. */
export function VideoStage() {
  const { queue, at, playing } = usePlayer()
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => (place.current ? showPicture(place.current) : undefined), [])
  const item = queue[at]
  return (
    <section className={styles.video} aria-label="Now playing">
      <div className={styles.screen}>
        <div ref={place} />
        <button type="button" aria-label={playing ? 'Pause' : 'Play'} onClick={togglePlay} />
        <IconButton
          label="Full screen"
          // A browser may forbid it; the picture stays where it is then.
          onClick={() =>
            place.current
              ?.querySelector('video')
              ?.requestFullscreen()
              .catch(() => {})
          }
        >
          <Icon name="maximize" size={20} />
        </IconButton>
      </div>
      <p>
        <b>{item?.name}</b>
        <small>{item?.by}</small>
      </p>
    </section>
  )
}
