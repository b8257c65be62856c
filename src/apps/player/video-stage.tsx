import { usePlayer } from '#ui/player/use-player.ts'
import { VideoScreen } from '#ui/player/video-screen.tsx'
import styles from './player.module.css'

/** The picture of the video that is playing. Its sound continues when the window closes. */
export function VideoStage() {
  const { queue, at } = usePlayer()
  const item = queue[at]
  return (
    <section className={styles.video} aria-label="Now playing">
      <VideoScreen />
      <p>
        <b>{item?.name}</b>
        <small>{item?.by}</small>
      </p>
    </section>
  )
}
