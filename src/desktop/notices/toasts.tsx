import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { type AppNotification, appOfNote, dismissToast, openNotice, useNotifications } from '#ui/notices/notices.ts'
import { useChat } from '../chat/chat.ts'
import { useWindows } from '../windows/open-windows.ts'
import { topWindow } from '../windows/window-list.ts'
import { NotePicture } from './note-picture.tsx'
import styles from './toasts.module.css'

interface NotificationToastsProps {
  phone: boolean
  /** On a phone: at the top of the screen, not at its foot. */
  high?: boolean
  /** The desktop is in sight. */
  apps?: boolean
}

/** The latest news, for a moment: three at most, the newest above the others. */
export function NotificationToasts({ phone, high = false, apps = false }: NotificationToastsProps) {
  const { pops } = useNotifications()
  // At the foot they would cover the chat's field, or an app's main button.
  const isWriting = useChat(({ open }) => open)
  const isInApp = topWindow(useWindows()) !== undefined && apps
  return (
    <div
      role="status"
      className={phone ? `${styles.phone} ${high || isWriting || isInApp ? styles.high : ''}` : styles.wide}
    >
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
