import { type Stop, stopWhenMade } from './subscription.ts'

/** "ask": the user has not decided yet. */
export type NotePermission = 'granted' | 'denied' | 'ask'

/** A kind of notification that the user can switch off separately, on phones that have such kinds. */
export interface NoteChannel {
  id: string
  name: string
  description: string
  /** 4 makes a sound and shows the note above other apps. */
  importance: 1 | 2 | 3 | 4 | 5
  /** 0 hides the text on a locked phone. */
  visibility: -1 | 0 | 1
  vibration: boolean
}

interface PhoneNote {
  /** A later notification with the same id replaces this one. */
  id: number
  title: string
  body: string
  channelId: string
  smallIcon: string
  iconColor: string
  group: string
  /** Handed to `onTap` when the user taps the notification. */
  extra: Record<string, unknown>
}

export interface Notifications {
  permission(): Promise<NotePermission>
  /** Asks the user for permission if they have not decided yet. */
  askPermission(): Promise<NotePermission>
  createChannel(channel: NoteChannel): Promise<void>
  show(note: PhoneNote): Promise<void>
  onTap(listener: (extra: Record<string, unknown>) => void): Stop
}

const plainly = (state: string): NotePermission => (state === 'granted' || state === 'denied' ? state : 'ask')

export const nativeNotifications: Notifications = {
  async permission() {
    const { LocalNotifications } = await import('@capacitor/local-notifications')
    return plainly((await LocalNotifications.checkPermissions()).display)
  },
  async askPermission() {
    const { LocalNotifications } = await import('@capacitor/local-notifications')
    return plainly((await LocalNotifications.requestPermissions()).display)
  },
  async createChannel(channel) {
    const { LocalNotifications } = await import('@capacitor/local-notifications')
    await LocalNotifications.createChannel(channel)
  },
  async show(note) {
    const { LocalNotifications } = await import('@capacitor/local-notifications')
    await LocalNotifications.schedule({ notifications: [note] })
  },
  onTap(listener) {
    const heard = import('@capacitor/local-notifications').then(({ LocalNotifications }) =>
      LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) =>
        listener(notification.extra ?? {}),
      ),
    )
    return stopWhenMade(heard)
  },
}

const tapListeners = new Set<(extra: Record<string, unknown>) => void>()

export const browserNotifications: Notifications = {
  permission: async () => ('Notification' in globalThis ? plainly(Notification.permission) : 'denied'),
  askPermission: async () =>
    'Notification' in globalThis ? plainly(await Notification.requestPermission()) : 'denied',
  // In a browser, a site has only one kind of notification.
  createChannel: async () => {},
  async show({ id, title, body, extra }) {
    const note = new Notification(title, { body, tag: String(id) })
    note.onclick = () => {
      window.focus()
      note.close()
      for (const listener of tapListeners) listener(extra)
    }
  },
  onTap(listener) {
    tapListeners.add(listener)
    return () => tapListeners.delete(listener)
  },
}
