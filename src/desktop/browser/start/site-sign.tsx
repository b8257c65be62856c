import { siteShortLabel } from '#common/addresses/site-labels.ts'
import { hueOf } from '#common/texts/hue.ts'
import styles from './start.module.css'

/** Stands in for a page's missing picture: the first letter of its title, on a background colour of its own. */
export const SiteSign = ({ url, title }: { url: string; title: string }) => (
  <span aria-hidden="true" className={styles.sign} style={{ background: `hsl(${hueOf(siteShortLabel(url))} 34% 36%)` }}>
    {[...title.replace(/^[^\p{L}\p{N}]+/u, '')][0]?.toUpperCase() ?? '·'}
  </span>
)
