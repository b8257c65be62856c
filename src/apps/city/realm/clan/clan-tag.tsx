/*
 * Draws a clan's tag in square brackets, using PLAIN when color is null.
 */
import styles from './clan.module.css'

const PLAIN = '#ffd166'

export const ClanTag = ({ tag, color }: { tag: string; color: string | null }) => (
  <span className={styles.tag} style={{ color: color ?? PLAIN }}>
    [{tag}]
  </span>
)
