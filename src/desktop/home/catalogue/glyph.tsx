import type { AppEntry } from '#apps/app.ts'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { useDesk } from '../desk.ts'
import { inside } from './catalogue.ts'
import styles from './glyph.module.css'

const IN_FOLDER = 4

/** The picture of an app or a folder on the home screen. A folder shows its first four apps. */
export function Key({ entry }: { entry: AppEntry }) {
  const { catalogue } = useDesk()
  if (!entry.folder)
    return (
      <span data-retro="glyph" className={styles.key}>
        <AppGlyph entry={entry} />
        {entry.group === 'site' && <SiteMark />}
      </span>
    )
  return (
    <span data-retro="glyph" className={`${styles.key} ${styles.folder}`}>
      {inside(catalogue, entry.folder)
        .slice(0, IN_FOLDER)
        .map((item) => (
          <i key={item.id}>
            <AppGlyph entry={item} />
          </i>
        ))}
    </span>
  )
}

/** A sign that the entry opens as a web page. */
export const SiteMark = () => (
  <svg viewBox="0 0 12 12" aria-hidden="true" className={styles.site}>
    <path d="M3.5 8.5l5-5M4.5 3.5h4v4" />
  </svg>
)

/** Shows how many things are unread in an app, or in all apps of a folder. */
export function Unread({ entry }: { entry: AppEntry }) {
  const { unread } = useDesk()
  const count = [entry.id, ...(entry.folder ?? [])].reduce((sum, id) => sum + (unread[id] ?? 0), 0)
  if (count === 0) return null
  return (
    <span role="img" aria-label={`${count} unread`} className={styles.unread}>
      {count}
    </span>
  )
}
