import styles from './now-bars.module.css'

/** How many bars the ring around the player's cover has. */
export const STAGE_BARS = 64

interface NowBarsProps {
  on: boolean
  count?: number
}

/** A few bars that move while something plays. */
export const NowBars = ({ on, count = 3 }: NowBarsProps) => (
  <span aria-hidden="true" className={on ? `${styles.bars} ${styles.dancing}` : styles.bars}>
    {Array.from({ length: count }, (_, at) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a bar is nothing but its place
      <i key={at} />
    ))}
  </span>
)
