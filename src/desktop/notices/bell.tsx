/*
 * Shows the count of unread notices on a button and, while that is pressed open, a panel with the
 * notices and a switch for each app. The notices come from the shared store of `notices.ts`, and
 * the buttons in the panel change that store, which then draws both parts again. The panel exists
 * only while it is open, so its timer and its handling of pop-ups start and stop with it.
 */
import { useEffect, useId, useReducer } from 'react'
import { every } from '#common/clock.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import {
  type AppNotification,
  agoShort,
  clearNotices,
  dismissToast,
  markNoticesRead,
  NOTIFY_APPS,
  noteAppName,
  openNotice,
  setNoticeAppOn,
  useNotifications,
} from '#ui/notices/notices.ts'
import panel from '../tray/panel.module.css'
import { useTray } from '../tray/use-tray.ts'
import styles from './bell.module.css'
import { NotePicture } from './note-picture.tsx'

/**
 * Ages such as those from `agoShort` change without any change in the store, so the panel draws
 * itself again every 30 seconds.
 */
const AGES_EVERY_MS = 30_000

/**
 * The bell with the number of unread notices, and the list that it opens. `phone` is true in the phone's bar, and false
 * in the taskbar.
 */
export function NotificationBell({ phone }: { phone: boolean }) {
  const { notes } = useNotifications()
  // `whole` goes on the element around both the button and the panel, so the two count as one for
  // the tray.
  const { open, setOpen, whole } = useTray()
  // Counted anew on each draw instead of being stored, so it can't drift from the list. The badge
  // stops at 99: 100 unread notices show as "99+", while the tooltip and the label give the exact
  // number.
  const unread = notes.filter(({ read }) => !read).length

  return (
    <div ref={whole} className={phone ? styles.onPhone : styles.onDesk}>
      <button
        type="button"
        className={styles.bell}
        title={unread ? `${unread} unread` : 'Notifications'}
        aria-label={unread ? `Notifications, ${unread} unread` : 'Notifications'}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <Icon name="bell" size={phone ? 22 : 16} />
        {unread > 0 && <span className={styles.count}>{unread > 99 ? '99+' : unread}</span>}
      </button>
      {open && <Panel notes={notes} unread={unread} onClose={() => setOpen(false)} />}
    </div>
  )
}

/**
 * The bell passes down the notes and the count that it has itself, so the badge and the panel
 * agree within one draw.
 */
interface PanelProps {
  notes: readonly AppNotification[]
  unread: number
  onClose: () => void
}

/**
 * The switches at the end are the reverse of what is stored: `prefs.off` lists the apps that are
 * turned off, so an app that is missing from it shows as checked.
 */
function Panel({ notes, unread, onClose }: PanelProps) {
  const title = useId()
  const { prefs, pops } = useNotifications()
  // The number itself is not used. Raising it gives React a new state, which makes it draw the
  // ages again.
  const [, drawAges] = useReducer((round: number) => round + 1, 0)
  // What `every` returns is handed to React as the cleanup, so the timer ends when the panel
  // closes.
  useEffect(() => every(AGES_EVERY_MS, drawAges), [])
  // Takes down the notices that pop up. They would cover the list, which shows them already.
  useEffect(() => {
    // The effect depends on `pops`, so a notice that arrives while the panel is open is taken down
    // too.
    for (const { id } of pops) dismissToast(id)
  }, [pops])
  return (
    <section role="dialog" aria-labelledby={title} className={`${panel.panel} ${styles.news}`}>
      <header>
        <h2 id={title}>Notifications</h2>
        {unread > 0 && (
          <Button kind="quiet" onClick={() => markNoticesRead()}>
            Mark all read
          </Button>
        )}
        {notes.length > 0 && (
          <Button kind="quiet" onClick={clearNotices}>
            Clear
          </Button>
        )}
        <IconButton label="Close" onClick={onClose}>
          <Icon name="close" size={18} />
        </IconButton>
      </header>
      {notes.length === 0 && (
        <p className={styles.nothing}>
          Nothing yet. Messages in your servers and to you, new mail and money sent to you show here, and pop up
          wherever you are.
        </p>
      )}
      <ul>
        {notes.map((note) => (
          <li key={note.id} data-new={!note.read || undefined}>
            <button
              type="button"
              onClick={() => {
                openNotice(note)
                // Closing removes the panel, so that it doesn't stay over what the notice has just
                // opened.
                onClose()
              }}
            >
              <NotePicture note={note} />
              <span>
                <b>{note.title}</b>
                {note.body}
                <small>
                  {noteAppName(note)} · {agoShort(note.at)}
                </small>
              </span>
            </button>
          </li>
        ))}
      </ul>
      <fieldset>
        <legend>Tell me about</legend>
        {NOTIFY_APPS.map((app) => (
          <Check
            key={app.id}
            label={
              <span className={styles.app}>
                <AppGlyph entry={app} /> {app.name}
              </span>
            }
            hint={app.about}
            checked={!prefs.off.includes(app.id)}
            onChange={(on) => setNoticeAppOn(app.id, on)}
          />
        ))}
      </fieldset>
    </section>
  )
}
