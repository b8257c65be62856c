// Checks the names of rooms, servers, keys and files in the chat. Texts from outside must pass these checks before they
// are used in a path, a signature or a payment.

export const SLUG = '[A-Za-z0-9_-]{1,32}'
export const SEGMENT = '[^/?#]{1,200}'
export const ADDRESS = '1[1-9A-HJ-NP-Za-km-z]{24,34}'
const TAG = '[A-Za-z0-9]{1,8}'
const CHANNEL = '[A-Za-z0-9_-]{1,40}'

/** Returns a function that checks whether a whole text matches one of the patterns. */
export function form(...parts: readonly string[]): (value: unknown) => value is string {
  const pattern = new RegExp(`^(?:${parts.join('|')})$`)
  return (value): value is string => typeof value === 'string' && pattern.test(value)
}

/** Whether a path could lead somewhere else: it contains parts such as "..", or does not begin with "/". */
export const isUnsafePath = (path: string): boolean => !path.startsWith('/') || /\.\.|%2e|\\/i.test(path)

/** A server's tag, such as "TEA". */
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
/** The name of one key of a sealed room: "b:TEA/talk#3". The number goes up with each new key. */
export const isSealedRoomKey = form(`b:${SLUG}(?:\\/${CHANNEL})?#\\d{1,6}`)
/** A channel of a server: "b:TEA/talk". */
export const isChannelRoom = form(`b:${TAG}(?:\\/${CHANNEL})?`)
/** The general room, or a channel of a server. */
export const isPublicRoom = form('global', `b:${SLUG}(?:\\/[^\\s/?#\\\\]{1,40})?`)
/** Rooms that show when somebody is writing. */
export const isTypingRoom = form('global', 'vyks', `b:${SLUG}(?:\\/${CHANNEL})?`, `dm:${ADDRESS}:${ADDRESS}`)

/** Splits the name of a channel: "b:TEA/talk" → "TEA" and "talk". "b:TEA" is the channel "general". */
export function channelOf(room: string): { slug: string; channel: string } {
  const [slug = '', channel = 'general'] = room.replace(/^b:/, '').split('/')
  return { slug, channel }
}

/** The path to a room's messages, without "/api". */
export const messagesPath = (room: string, query = ''): string => `/chat/${encodeURIComponent(room)}/messages${query}`
