import { siteShortLabel } from '#common/addresses/site-labels.ts'
import styles from './start.module.css'

/** A colour that a page always has, from its address. */
const hueOf = (address: string): number => [...address].reduce((hue, sign) => (hue * 31 + sign.charCodeAt(0)) % 360, 7)

/** Stands for a page that has no picture: its first letter, on a colour of its own. */
export const SiteSign = ({ url, title }: { url: string; title: string }) => (
  <span aria-hidden="true" className={styles.sign} style={{ background: `hsl(${hueOf(siteShortLabel(url))} 34% 36%)` }}>
    {[...title.replace(/^[^\p{L}\p{N}]+/u, '')][0]?.toUpperCase() ?? '·'}
  </span>
)
