// Notifications on the phone. A tap on a notification opens the place in the app that it is about.
import { announce } from '#common/events.ts'
import { pick } from '#common/json.ts'
import type { NativeNote } from '#common/types/facade-services.ts'
import { phone } from '#phone/phone.ts'
import type { NoteChannel } from '#phone/plugins/notifications.ts'

const CHANNEL: NoteChannel = {
  id: 'quenrix-messages',
  name: 'Messages, mail and money',
  description: 'Varnok messages to you and in your servers, mail, money sent to you',
  importance: 4,
  visibility: 0,
  vibration: true,
}
const TITLE_MAX = 120
const BODY_MAX = 300

/** Returns a notification's id on the phone. A notification with the same key replaces the earlier one. */
function noteIdOf(key: string): number {
  let id = 7
  for (let i = 0; i < key.length; i++) id = (Math.imul(id, 31) + key.charCodeAt(i)) | 0
  return Math.abs(id) || 1
}

let ready: Promise<boolean> | null = null

/** Makes the channel and listens for taps, once. Returns false if that fails; then the next call tries again. */
function getReady(): Promise<boolean> {
  ready ??= phone.notifications.createChannel(CHANNEL).then(
    () => {
      phone.notifications.onTap(openNote)
      return true
    },
    () => {
      ready = null
      return false
    },
  )
  return ready
}

function openNote(extra: Record<string, unknown>): void {
  const app = pick(extra, 'app')
  const go = pick(extra, 'go')
  announce('quenrix:note-open', {
    app: typeof app === 'string' && app ? app : 'varnok',
    go: typeof go === 'object' && go !== null ? (go as Record<string, unknown>) : {},
  })
}

/** Whether the phone may show notifications. `ask` asks users who have not decided yet. */
export async function notifyNativeAllowed(ask = false): Promise<boolean> {
  const { notifications } = phone
  try {
    const said = await notifications.permission()
    const permission = said === 'ask' && ask === true ? await notifications.askPermission() : said
    if (permission !== 'granted') return false
  } catch {
    return false
  }
  // Start listening: if a tap on a notification has started the app, nobody has handled that tap yet.
  void getReady()
  return true
}

/**
 * Shows a notification now. Returns false if the user has not allowed that, or if the phone could not be made ready for
 * it.
 */
export async function notifyNative({ key, title, body, app, go }: NativeNote): Promise<boolean> {
  if (!(await notifyNativeAllowed()) || !(await getReady())) return false
  await phone.notifications.show({
    id: noteIdOf(key),
    title: (title || 'Quenrix').slice(0, TITLE_MAX),
    body: (body ?? '').slice(0, BODY_MAX),
    channelId: CHANNEL.id,
    smallIcon: 'ic_stat_quenrix',
    iconColor: '#F26522',
    group: app || 'quenrix',
    extra: { app: app || 'varnok', go: go ?? {} },
  })
  return true
}
