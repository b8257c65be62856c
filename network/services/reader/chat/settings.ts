// What people set for themselves, and the sealed texts that they keep here.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { Refused, type Routes, recordIn, textsIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { signedInCaller } from '../sessions.ts'
import { settingsOf } from './desk.ts'
import { keepBox } from './messages.ts'
import { placeOf } from './rooms.ts'

const BOXES_A_MINUTE = 20
const BOX_MAX = 60_000

/**
 * Each route works on the settings of the signed-in caller, got through own, and changes them in
 * place. The times in keptAt live only as long as these routes.
 */
export function settingsRoutes(world: World): Routes {
  const { chat } = world.reader
  const own = (call: Parameters<typeof signedInCaller>[1]) => settingsOf(chat, signedInCaller(world, call))
  /** When each person last kept boxes here, to limit how many a minute they can keep. */
  const keptAt = new Map<string, number[]>()

  return {
    'GET /api/varnok/joined': (call) => ({ joined: own(call).joined }),
    'POST /api/varnok/joined': async (call) => {
      const settings = own(call)
      const { slug, join } = await recordIn(call)
      // The slug is taken out first in both cases, so joining again moves it to the end instead of
      // doubling it: A, B, C with A joined again gives B, C, A.
      const others = settings.joined.filter((tag) => tag !== slug)
      settings.joined = join ? [...others, String(slug)] : others
      return { joined: settings.joined }
    },
    'POST /api/varnok/order': async (call) => {
      const settings = own(call)
      const order = textsIn(await recordIn(call), 'order', 200)
      // The order cannot add or remove servers. With A, B, C joined, the order C, X, A gives C, A,
      // B: X is dropped, and B, which was not named, follows at the end.
      const known = order.filter((tag) => settings.joined.includes(tag))
      settings.joined = [...known, ...settings.joined.filter((tag) => !known.includes(tag))]
      return { joined: settings.joined }
    },
    'GET /api/varnok/prefs': (call) => {
      const { servers, rooms } = own(call)
      return { servers: Object.fromEntries(servers), rooms: Object.fromEntries(rooms) }
    },
    'POST /api/varnok/prefs': async (call) => {
      const settings = own(call)
      const { slug, room, ...fields } = await recordIn(call)
      // A room takes precedence when the request names both.
      const [book, name] = room ? [settings.rooms, String(room)] : [settings.servers, String(slug)]
      // Merges, so fields that were not sent keep their values. roomsOf reads mutedUntil from the
      // rooms kept here.
      book.set(name, { ...book.get(name), ...fields })
      return { ok: true }
    },
    'POST /api/varnok/read': async (call) => {
      const { read } = own(call)
      const { slug } = await recordIn(call)
      // Later messages overwrite earlier ones, so each room of the server ends with the id of its
      // last message in the list, the mark from which roomsOf counts what is new.
      for (const { room, id } of chat.messages) if (placeOf(chat, room)?.server.slug === slug) read.set(room, id)
      return {}
    },
    'GET /api/chat/blocks': (call) => ({ blocked: [...own(call).blocked].map((blocked) => ({ blocked })) }),
    'POST /api/chat/block': async (call) => {
      const { blocked } = own(call)
      const { other, unblock } = await recordIn(call)
      if (unblock) blocked.delete(String(other))
      else blocked.add(String(other))
      return {}
    },
    'POST /api/varnok/self': async (call) => {
      const caller = signedInCaller(world, call)
      const { id, box } = await recordIn(call)
      // Checked before the limit, so a malformed box does not count towards it.
      if (!/^[0-9a-f]{40}$/.test(String(id)) || typeof box !== 'string' || box.length > BOX_MAX)
        throw new Refused(400, { error: 'That is no sealed box.' })
      // A sliding minute: 20 boxes within the last 60 seconds refuse the next one, until the
      // oldest of them is a minute old. Refused requests are not noted and do not lengthen the
      // wait.
      const lately = (keptAt.get(caller) ?? []).filter((at) => now() - at < 60_000)
      if (lately.length >= BOXES_A_MINUTE) throw new Refused(429, { error: 'That is kept about once a minute.' })
      keptAt.set(caller, [...lately, now()])
      keepBox(world, { id, box })
      return { ok: true }
    },
    'POST /api/varnok/moved': async (call) => {
      const caller = signedInCaller(world, call)
      const { room, boxes } = await recordIn(call)
      if (!Array.isArray(boxes) || boxes.length > 50) throw new Refused(400, { error: 'Fifty at a time.' })
      let moved = 0
      for (const entry of boxes) {
        const message = chat.messages.find(({ mid }) => mid === pick(entry, 'mid'))
        // Entries that do not fit are skipped, not refused. The test of the sender also catches an
        // unknown mid, and the moved mark lets a request be repeated without counting anything
        // twice.
        if (message?.room !== room || message?.from !== caller || message.moved) continue
        // Kept before the mark is set, so that a box that fails with an exception is not marked as
        // moved.
        keepBox(world, entry)
        message.moved = true
        moved++
      }
      return { moved }
    },
  }
}
