// What the names of rooms, servers, keys and files look like in the chat. Texts from outside are checked against this before they reach a
// path, a signature or a payment.

export const SLUG = '[A-Za-z0-9_-]{1,32}'
export const SEGMENT = '[^/?#]{1,200}'
export const ADDRESS = '1[1-9A-HJ-NP-Za-km-z]{24,34}'
const TAG = '[A-Za-z0-9]{1,8}'
const CHANNEL = '[A-Za-z0-9_-]{1,40}'

/** Makes a check that is true only for texts that match one of these patterns from beginning to end. */
export function form(...parts: readonly string[]): (value: unknown) => value is string {
  const pattern = new RegExp(`^(?:${parts.join('|')})$`)
  return (value): value is string => typeof value === 'string' && pattern.test(value)
}

/** Whether a path could lead somewhere else than it seems to. Such paths are never requested. */
export const isUnsafePath = (path: string): boolean => !path.startsWith('/') || /\.\.|%2e|\\/i.test(path)

/** A server's tag. */
export const isTag = form(TAG)
export const isSlug = form(SLUG)
/** A compressed public key, hex. */
export const isKey = form('0[23][0-9a-fA-F]{64}')
export const isSealedId = form('[0-9a-f]{40}')
/** 32 bytes in Base64. */
export const isBoxKey = form('[A-Za-z0-9+/]{43}=')
/** The name of an uploaded file. */
export const isFileRef = form('chat\\/[0-9a-f]{32}\\.[a-z0-9]{1,5}')
export const isInviteCode = form('[A-Za-z0-9]{8,16}')
export const isMime = form('[\\w.+-]+\\/[\\w.+-]+')

/** A room between two people. */
export const isDirectRoom = form(`dm:${ADDRESS}:${ADDRESS}`)
/** One epoch of a sealed room: "b:TEA/talk#3". */
export const isSealedRoomKey = form(`b:${SLUG}(?:\\/${CHANNEL})?#\\d{1,6}`)
/** A server's channel, as the settings name it. */
export const isChannelRoom = form(`b:${TAG}(?:\\/${CHANNEL})?`)
/** Rooms that anybody may search. */
export const isPublicRoom = form('global', `b:${SLUG}(?:\\/[^\\s/?#\\\\]{1,40})?`)
/** Rooms that show when somebody is writing. */
export const isTypingRoom = form('global', 'vyks', `b:${SLUG}(?:\\/${CHANNEL})?`, `dm:${ADDRESS}:${ADDRESS}`)

/** "b:TEA/talk" → "TEA" and "talk"; the channel without a name is "general". */
export function channelOf(room: string): { slug: string; channel: string } {
  const [slug = '', channel = 'general'] = room.replace(/^b:/, '').split('/')
  return { slug, channel }
}

/** The path to a room's messages, for `readChat`. */
export const messagesPath = (room: string, query = ''): string => `/chat/${encodeURIComponent(room)}/messages${query}`
