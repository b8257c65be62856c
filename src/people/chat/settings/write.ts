// Changes the user's chat settings, such as joined servers and muted rooms. Checks every value, since the chat's own
// site on chain may send anything.
import { invalid } from '#common/errors.ts'
import type { RoomPrefs, ServerPrefs } from '#common/types/chat.ts'
import { jsonPost } from '#reader/answer.ts'
import { askChat, type Json } from '../ask.ts'
import { form, isChannelRoom, isInviteCode, isSlug, isTag, isTypingRoom, SLUG } from '../forms.ts'
import { ownAddress, stillOwn } from '../whose.ts'
import { backUpSoon, restoreVarnokSelf } from './backup.ts'

/** Returns a server's tag in capitals, as the reader needs it. Throws if it is not a tag. */
function tagOf(slug: unknown): string {
  if (!isTag(slug)) throw invalid("That is not a server's tag.")
  return slug.toUpperCase()
}

function inviteOf(code: unknown): string {
  if (!isInviteCode(code)) throw invalid('That is not an invite.')
  return code
}

/**
 * Sends a changed setting, and makes a backup soon. Restores lost settings first: after the change, the reader has a
 * setting again, and the loss would go unnoticed.
 */
async function change(path: string, body: object): Promise<Json> {
  const address = await ownAddress()
  await restoreVarnokSelf().catch(() => false)
  await stillOwn(address)
  const answer = await askChat(path, jsonPost(body))
  backUpSoon()
  return answer
}

const isLeavingGroup = form(`/varnok/groups/${SLUG}/leave`)

/** Leaves the group in `path`, or joins or leaves the server `slug`. */
export async function postSetting(path: unknown, body: { slug?: unknown; join?: unknown } = {}): Promise<Json> {
  if (isLeavingGroup(path)) return change(`/api${path}`, {})
  if (path !== '/varnok/joined' || !isSlug(body?.slug)) throw invalid('Varnok cannot send the network that.')
  return change('/api/varnok/joined', { slug: body.slug, join: Boolean(body.join) })
}

const TIME_MAX = 100_000_000_000

const isTime = (value: unknown) => value === null || (typeof value === 'number' && value >= 0 && value < TIME_MAX)
const isYesOrNo = (value: unknown) => typeof value === 'boolean'

const PREFS: Readonly<Record<string, { fits: (value: unknown) => boolean; wrong: string }>> = {
  mutedUntil: { fits: isTime, wrong: 'That is not a time.' },
  followed: { fits: isYesOrNo, wrong: 'That setting is yes or no.' },
  hideMuted: { fits: isYesOrNo, wrong: 'That setting is yes or no.' },
  showAll: { fits: isYesOrNo, wrong: 'That setting is yes or no.' },
  dms: { fits: isYesOrNo, wrong: 'That setting is yes or no.' },
  notify: { fits: form('all', 'mentions', 'none'), wrong: 'That is not a way to be told.' },
}
const ROOM_FIELDS = ['mutedUntil', 'followed']
const SERVER_FIELDS = ['mutedUntil', 'hideMuted', 'showAll', 'dms', 'notify']

/**
 * Changes the settings of a server, or of a channel such as "b:TEA/talk". Settings that are not given stay as they are.
 */
export async function writePrefs(
  given: ({ room: string } & RoomPrefs) | ({ slug: string } & ServerPrefs),
): Promise<Json> {
  const fields: Readonly<Record<string, unknown>> = { ...given }
  const isRoom = fields.room !== undefined && fields.room !== null
  if (isRoom && !isChannelRoom(fields.room)) throw invalid('There is no such channel.')
  const body: Record<string, unknown> = isRoom
    ? { room: String(fields.room).replace(/^b:[^/]+/, (server) => `b:${server.slice(2).toUpperCase()}`) }
    : { slug: tagOf(fields.slug) }
  for (const name of isRoom ? ROOM_FIELDS : SERVER_FIELDS) {
    const value = fields[name]
    if (value === undefined) continue
    const { fits, wrong } = PREFS[name] ?? {}
    if (!fits?.(value)) throw invalid(wrong ?? 'That setting will not do.')
    body[name] = typeof value === 'number' ? Math.floor(value) : value
  }
  return change('/api/varnok/prefs', body)
}

/** Sets the order of the joined servers. */
export async function orderServers(order: readonly string[]): Promise<Json> {
  if (!Array.isArray(order) || order.length > 200) throw invalid('That is not an order of servers.')
  return change('/api/varnok/order', { order: order.map(tagOf) })
}

/** Marks everything in the server as read. */
export const markServerRead = async (slug: string): Promise<Json> =>
  askChat('/api/varnok/read', jsonPost({ slug: tagOf(slug) }))

/** Joins a server. A private server needs the code of an invite. */
export async function joinServer({ slug, code }: { slug: string; code?: string }): Promise<Json> {
  const tag = tagOf(slug)
  return change(`/api/varnok/join/${tag}`, code === undefined || code === null ? {} : { code: inviteOf(code) })
}

const DAYS: readonly unknown[] = [0, 1, 7, 30]
const USES: readonly unknown[] = [0, 1, 5, 10, 25, 100]

/** Creates an invite link, or ends an invite (`revoke`). 0 days or 0 uses mean that there is no limit. */
export async function inviteTo(
  invite: { slug: string } & ({ days?: number; uses?: number } | { revoke: string }),
): Promise<Json> {
  const path = `/api/boards/${tagOf(invite.slug)}/invites`
  const { days = 7, uses = 0, revoke }: { days?: number; uses?: number; revoke?: string } = invite
  if (revoke !== undefined && revoke !== null) return askChat(path, jsonPost({ revoke: inviteOf(revoke) }))
  if (!DAYS.includes(days) || !USES.includes(uses))
    throw invalid('An invite lasts a day, a week, a month or for good, for so many uses or any number.')
  return askChat(path, jsonPost({ days, uses }))
}

/** Tells the others in a room that the user is writing, or has stopped. */
export async function tellTyping(room: string, stop = false): Promise<Json> {
  if (!isTypingRoom(room)) throw invalid('Varnok cannot say that.')
  return askChat(`/api/chat/${encodeURIComponent(room)}/typing`, jsonPost({ stop: Boolean(stop) }))
}
