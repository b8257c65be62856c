// News that reaches the user wherever they are in the app: messages, mail, money. The page has one list of them, and
// `postNotification` adds to it.
import { useSyncExternalStore } from 'react'
import { later, now } from '#common/clock.ts'
import { announce, listen } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'
import { listOf, maybe, number, oneOf, or, orNull, readAs, record, text, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { loadLook } from '../look/look.ts'
import { playNoticeChime } from '../sounds/notice-chime.ts'

export const NOTIFY_APPS = [
  { id: 'varnok', name: 'Varnok', glyph: 'img:./brand/varnok-icon.png', about: 'messages to you and in your servers' },
  { id: 'mail', name: 'Mail', glyph: '✉️', about: 'new mail' },
  { id: 'wallet', name: 'Payments', glyph: '▲', about: 'money sent to you' },
] as const

type NotifyAppId = (typeof NOTIFY_APPS)[number]['id']

export interface AppNotification {
  /** "<app>:<key>". */
  id: string
  app: NotifyAppId
  title: string
  body: string
  pic: string | null
  /** Milliseconds. */
  at: number
  read: boolean
  /** What a press on the notice opens inside the app: {room} for the chat. */
  go?: Record<string, unknown>
}

export interface NotificationPost {
  app: NotifyAppId
  /** Identifies this piece of news within its app: a second post with the same key is dropped. */
  key: string
  title: string
  body?: string
  pic?: string | null
  go?: Record<string, unknown>
  /** Only adds the notice to the list: nothing pops up or sounds. */
  quiet?: boolean
}

interface Notices {
  /** Newest first. */
  notes: readonly AppNotification[]
  /** The notices that are popping up on the screen now. */
  pops: readonly AppNotification[]
  prefs: { off: readonly NotifyAppId[] }
}

const NOTES_KEY = 'quenrix.notify.v1'
const PREFS_KEY = 'quenrix.notify.prefs.v1'
/** Counted for each app: strangers can write thousands of messages, which must not push out the news of money. */
const KEEP_OF_EACH = 100
const MOST_TOASTS = 3
const TOAST_MS = 8_000
const TITLE_LENGTH = 160
const BODY_LENGTH = 400

const AppId = oneOf(...NOTIFY_APPS.map(({ id }) => id))
const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null
const Note = record({
  id: text,
  app: AppId,
  title: or(text, ''),
  body: or(text, ''),
  pic: orNull(words),
  at: or(number, 0),
  read: (value: unknown) => value === true,
  go: maybe((value: unknown) => (isObject(value) ? value : undefined)),
})
const Prefs = record({ off: listOf(AppId) })

let state: Notices = {
  notes: readAs(listOf(Note), readStoredJson(NOTES_KEY)) ?? [],
  pops: [],
  prefs: readAs(Prefs, readStoredJson(PREFS_KEY)) ?? { off: [] },
}
const listeners = newListeners()
let frontApp: NotifyAppId | null = null
let isInFront = true

/**
 * Returns the notices without the texts of messages and mail. Those may have been encrypted, so they are never stored,
 * and are forgotten when the wallet locks. The notices themselves stay, so that nobody is told the same news twice.
 */
const withoutWords = (notes: readonly AppNotification[]): AppNotification[] =>
  notes.map((note) => (note.app !== 'wallet' && note.body ? { ...note, body: '' } : note))

function change(next: Partial<Notices>): void {
  state = { ...state, ...next }
  if (next.notes) writeStoredJson(NOTES_KEY, withoutWords(next.notes))
  if (next.prefs) writeStoredJson(PREFS_KEY, next.prefs)
  listeners.tell()
}

export const useNotifications = (): Notices => useSyncExternalStore(listeners.subscribe, () => state)

const hasFocus = (): boolean => typeof document === 'undefined' || document.hasFocus()
const isAway = (): boolean => !isInFront || !hasFocus() || document.hidden

export const appOfNote = ({ app }: Pick<AppNotification, 'app'>) => NOTIFY_APPS.find(({ id }) => id === app)
export const noteAppName = (note: Pick<AppNotification, 'app'>): string => appOfNote(note)?.name ?? ''

/**
 * Adds a piece of news to the list. Does nothing if the user was told before, or has turned off the notices of that
 * app. The notice also pops up on the screen, except if it is `quiet`, or if the user is looking at that app. A notice
 * that pops up while Quenrix isn't in front is shown by the phone, too.
 */
export function postNotification({
  app,
  key,
  title,
  body = '',
  pic = null,
  go,
  quiet = false,
}: NotificationPost): void {
  const id = `${app}:${key}`
  if (state.prefs.off.includes(app) || cleared.has(id) || state.notes.some((note) => note.id === id)) return
  const away = isAway()
  const read = frontApp === app && !away
  const note: AppNotification = {
    id,
    app,
    title: title.slice(0, TITLE_LENGTH),
    body: body.slice(0, BODY_LENGTH),
    pic,
    at: now(),
    read,
    ...(go && { go }),
  }
  const disturbs = !read && !quiet
  if (disturbs && away) tellPhone(note)
  const tooOld = new Set(state.notes.filter((one) => one.app === app).slice(KEEP_OF_EACH - 1))
  change({
    notes: [note, ...state.notes.filter((one) => !tooOld.has(one))],
    pops: disturbs ? [note, ...state.pops].slice(0, MOST_TOASTS) : state.pops,
  })
  if (!disturbs) return
  later(TOAST_MS, () => dismissToast(id))
  if (loadLook().chatSound) playNoticeChime()
}

function tellPhone(note: AppNotification): void {
  const { id, app, title, body, go = {} } = note
  const tell = async () =>
    window.quenrix.app.notifyNative({ key: id, title, body: body || `${noteAppName(note)} in Quenrix`, app, go })
  // If the phone can't show the notice, it is still in the list.
  tell().catch(() => {})
}

/** Notes which app the user is looking at: its news counts as read. */
export function setFrontApp(app: NotifyAppId | null): void {
  frontApp = app
  if (app && hasFocus()) markNoticesRead(app)
}

/** Marks the notices of one app as read, or those of all apps, and takes them off the screen. */
export function markNoticesRead(app?: NotifyAppId): void {
  const isMeant = (note: AppNotification) => app === undefined || note.app === app
  const { notes, pops } = state
  if (!notes.some((note) => isMeant(note) && !note.read) && !pops.some(isMeant)) return
  change({
    notes: notes.map((note) => (isMeant(note) && !note.read ? { ...note, read: true } : note)),
    pops: pops.filter((note) => !isMeant(note)),
  })
}

export function dismissToast(id: string): void {
  if (state.pops.some((note) => note.id === id)) change({ pops: state.pops.filter((note) => note.id !== id) })
}

/** Ids of the notices that the user has cleared since the page was loaded. The same news is not told again. */
const cleared = new Set<string>()

export function clearNotices(): void {
  for (const { id } of state.notes) cleared.add(id)
  change({ notes: [], pops: [] })
}

/** Call this when the wallet locks: it forgets what messages and mail said. */
export const forgetNoticeWords = (): void => change({ notes: withoutWords(state.notes), pops: [] })

export function setNoticeAppOn(app: NotifyAppId, on: boolean): void {
  const others = state.prefs.off.filter((id) => id !== app)
  change({ prefs: { off: on ? others : [...others, app] } })
}

/** Marks a notice as read, and opens what it is about. */
export function openNotice({ id, app, go = {} }: AppNotification): void {
  change({
    notes: state.notes.map((note) => (note.id === id ? { ...note, read: true } : note)),
    pops: state.pops.filter((note) => note.id !== id),
  })
  announce('quenrix:note-open', { app, go })
}

// These listeners stay for as long as the page is open, like the list.
listen('quenrix:front', (front) => {
  isInFront = front
})
globalThis.window?.addEventListener?.('focus', () => {
  if (frontApp) markNoticesRead(frontApp)
})

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** How long ago: "now", "59m", "23h", then the date. */
export function agoShort(at: number): string {
  const seconds = Math.max(0, Math.round((now() - at) / 1000))
  if (seconds < MINUTE) return 'now'
  if (seconds < HOUR) return `${Math.floor(seconds / MINUTE)}m`
  if (seconds < DAY) return `${Math.floor(seconds / HOUR)}h`
  return new Date(at).toLocaleDateString()
}
