import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { type AppNotification, appOfNote, dismissToast, openNotice, useNotifications } from '#ui/notices/notices.ts'
import { useChat } from '../chat/chat.ts'
import { NotePicture } from './note-picture.tsx'
import styles from './toasts.module.css'

/** The latest news, for a moment: three at most, the newest above the others. `high`: on a phone it stands at the top. */
export function NotificationToasts({ phone, high = false }: { phone: boolean; high?: boolean }) {
  const { pops } = useNotifications()
  // Whoever writes in the chat goes on writing.
  const isWriting = useChat(({ open }) => open)
  return (
    <div role="status" className={phone ? `${styles.phone} ${high || isWriting ? styles.high : ''}` : styles.wide}>
      {pops.map((note) => (
        <Toast key={note.id} note={note} />
      ))}
    </div>
  )
}

const Toast = ({ note }: { note: AppNotification }) => {
  const app = appOfNote(note)
  return (
    <div className={styles.toast}>
      <button type="button" className={styles.news} onClick={() => openNotice(note)}>
        <NotePicture note={note} />
        <span>
          {app && (
            <small>
              <AppGlyph entry={app} /> {app.name}
            </small>
          )}
          <b>{note.title}</b>
          {note.body}
        </span>
      </button>
      <IconButton label="Dismiss" title="Dismiss" onClick={() => dismissToast(note.id)}>
        <Icon name="close" size={18} />
      </IconButton>
    </div>
  )
}
