import { useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { AppIcon, hasAppIcon } from '#ui/icons/app-icon.tsx'
import { useDesk } from '../desk.ts'
import { inside } from './catalogue.ts'
import styles from './glyph.module.css'

const PICTURE = 'img:'

/** The picture of an app, as large as its place says by `--glyph`: its own one, a drawing, or a sign. */
export function Glyph({ entry }: { entry: Pick<AppEntry, 'id' | 'name' | 'glyph'> }) {
  const { id, name, glyph } = entry
  if (glyph.startsWith(PICTURE)) return <IconPicture key={glyph} src={glyph.slice(PICTURE.length)} name={name} />
  if (hasAppIcon(id)) return <AppIcon id={id} />
  return (
    <span aria-hidden="true" className={styles.sign}>
      {glyph}
    </span>
  )
}

function IconPicture({ src, name }: { src: string; name: string }) {
  const [failed, setFailed] = useState(false)
  if (failed)
    return (
      <span aria-hidden="true" className={styles.sign}>
        {(name[0] ?? '?').toUpperCase()}
      </span>
    )
  return <img src={src} alt="" draggable={false} className={styles.picture} onError={() => setFailed(true)} />
}

const IN_FOLDER = 4

/** The key under which an app or a folder stands on the home; a folder shows its first four apps. */
export function Key({ entry }: { entry: AppEntry }) {
  const { catalogue } = useDesk()
  if (!entry.folder)
    return (
      <span data-retro="glyph" className={styles.key}>
        <Glyph entry={entry} />
        {entry.group === 'site' && <SiteMark />}
      </span>
    )
  return (
    <span data-retro="glyph" className={`${styles.key} ${styles.folder}`}>
      {inside(catalogue, entry.folder)
        .slice(0, IN_FOLDER)
        .map((item) => (
          <i key={item.id}>
            <Glyph entry={item} />
          </i>
        ))}
    </span>
  )
}

/** Says that it opens as a web page. */
export const SiteMark = () => (
  <svg viewBox="0 0 12 12" aria-hidden="true" className={styles.site}>
    <path d="M3.5 8.5l5-5M4.5 3.5h4v4" />
  </svg>
)

/** How much is unread in an app, or in a folder that holds it. */
export function Unread({ entry }: { entry: AppEntry }) {
  const { unreadMail } = useDesk()
  if (unreadMail === 0 || !(entry.id === 'mail' || entry.folder?.includes('mail'))) return null
  return (
    <span role="img" aria-label={`${unreadMail} unread`} className={styles.unread}>
      {unreadMail}
    </span>
  )
}
