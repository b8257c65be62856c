/*
 * Draws the `pops` of the shared notice store as a stack of toasts. Pressing a toast opens its
 * notice, and the cross takes it down; both act on the store, which then gives this component a
 * new list.
 */
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { type AppNotification, appOfNote, dismissToast, openNotice, useNotifications } from '#ui/notices/notices.ts'
import { NotePicture } from './note-picture.tsx'
import styles from './toasts.module.css'

/** Shows the latest notices for a moment: three at most, the newest on top. A phone only shows the newest. */
export function NotificationToasts({ phone }: { phone: boolean }) {
  // The list is drawn in the order in which it comes, with no limit or timer here. `phone` only
  // picks the style.
  const { pops } = useNotifications()
  // The element stays on the page when there are no toasts: screen readers announce a change
  // inside a `status` region more reliably if the region was there before.
  return (
    <div role="status" className={phone ? styles.phone : styles.wide}>
      {pops.map((note) => (
        <Toast key={note.id} note={note} />
      ))}
    </div>
  )
}

/**
 * The two buttons are side by side, not one inside the other, so pressing the cross doesn't open
 * the notice as well.
 */
const Toast = ({ note }: { note: AppNotification }) => {
  // A notice may belong to no known app. The line with the app's name is then left out.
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
