// Decides which messages the user gets a notice of.
import { unixNow } from '#common/clock.ts'
import type { ChatPrefs, ChatServer } from '#common/types/chat.ts'
import { channelOf } from '#people/chat/forms.ts'

/**
 * What decides whether a message gets a notice. It is read every ten minutes, and when a message comes from an unknown
 * server.
 */
export interface Around {
  /** By tag. */
  servers: Map<string, ChatServer>
  joined: ReadonlySet<string>
  prefs: ChatPrefs
  /** What others may call the user after an "@", in lower case. */
  names: readonly string[]
}

export const isMuted = (entry: { mutedUntil?: number | null } | undefined): boolean => {
  const until = entry?.mutedUntil
  return until === 0 || (typeof until === 'number' && until > unixNow())
}

const isMention = (text: string | null, names: readonly string[]): boolean => {
  const said = text?.toLowerCase() ?? ''
  return names.some((name) => said.includes(`@${name}`))
}

/** Whether the user wants a notice of this message. `text` is null if it could not be decrypted. */
export function isWorthANotice(room: string, text: string | null, { servers, joined, prefs, names }: Around): boolean {
  const isQuiet = isMuted(prefs.rooms.get(room))
  if (room.startsWith('dm:')) return !isQuiet
  if (!room.startsWith('b:')) return false
  const { slug } = channelOf(room)
  const server = servers.get(slug)
  if (server?.apps && !server.apps.includes('varnok')) return false
  if (!joined.has(slug) && !(server?.mine || server?.own || server?.member)) return false
  const wish = prefs.servers.get(slug)
  if (isQuiet || isMuted(wish)) return false
  const { notify = 'all' } = wish ?? {}
  return notify === 'all' || (notify === 'mentions' && isMention(text, names))
}

/** Returns where a message was written, for its notice: "to you", "Cook club #recipes". */
export function placeOfRoom(room: string, servers: Around['servers']): string {
  if (room.startsWith('dm:')) return 'to you'
  const { slug } = channelOf(room)
  const name = servers.get(slug)?.name || slug
  const [, channel] = room.split('/')
  return channel ? `${name} #${channel}` : name
}
