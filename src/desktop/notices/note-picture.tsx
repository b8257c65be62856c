import { useState } from 'react'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { type AppNotification, appOfNote } from '#ui/notices/notices.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from './toasts.module.css'

/** A picture of the sender, or the app's own sign. If the picture does not load, its place stays empty. */
export function NotePicture({ note }: { note: AppNotification }) {
  const [broken, setBroken] = useState(false)
  const app = appOfNote(note)
  if (!note.pic)
    return (
      <span aria-hidden="true" className={styles.picture}>
        {app && <AppGlyph entry={app} />}
      </span>
    )
  return (
    <StrangersPicture
      src={note.pic}
      alt=""
      referrerPolicy="no-referrer"
      className={styles.picture}
      style={broken ? { visibility: 'hidden' } : undefined}
      onError={() => setBroken(true)}
    />
  )
}
