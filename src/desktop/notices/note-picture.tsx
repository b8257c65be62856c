import { useState } from 'react'
import { type AppNotification, noteAppGlyph } from '#ui/notices/notices.ts'
import styles from './toasts.module.css'

/** Who it is from, or the app's own sign. A picture that does not load keeps its place. */
export function NotePicture({ note }: { note: AppNotification }) {
  const [broken, setBroken] = useState(false)
  if (!note.pic)
    return (
      <span aria-hidden="true" className={styles.picture}>
        {noteAppGlyph(note)}
      </span>
    )
  return (
    <img
      src={note.pic}
      alt=""
      referrerPolicy="no-referrer"
      className={styles.picture}
      style={broken ? { visibility: 'hidden' } : undefined}
      onError={() => setBroken(true)}
    />
  )
}
