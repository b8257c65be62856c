// Envelopes with the keys of sealed rooms. The server cannot open them.

import { parseJson } from '#common/json.ts'
import { listOf, readAs, record, words } from '#common/shape.ts'
import { type Call, Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { signedInCaller } from '../sessions.ts'
import { signedCall } from './records.ts'
import { enter, isMember, membersOf, placeOf, roomOf } from './rooms.ts'

/**
 * Counted in characters of the envelopes' JSON text, all of them together.
 */
const FIELD_MAX = 20_000
const Envelopes = listOf(record({ to: words, box: words, tag: words }))

export function keyRoutes(world: World): Routes {
  const { chat, keys } = world.reader

  /**
   * The channel that a path names: "b:TEA/talk" or, with the number of a key, "b:TEA/talk#3". Refuses callers who may
   * not enter it.
   */
  function channelIn(call: Call) {
    // "b:TEA/talk#3" becomes the room "b:TEA/talk" and the epoch "3". Envelopes are kept under the
    // room without the number, so it has to come off before any lookup.
    const [room = '', epoch] = call.part('room').split('#')
    const place = placeOf(chat, room)
    const caller = signedInCaller(world, call)
    if (!place) throw new Refused(404, { error: 'no such room' })
    enter(chat, room, caller)
    const channel = place.server.channels.get(place.channel)
    // Without a number in the path the channel's newest epoch counts, which is 0 as long as no key
    // was handed out.
    return { room, caller, server: place.server, epoch: Number(epoch ?? channel?.epoch ?? 0) }
  }

  return {
    'GET /api/varnok/keys/:room': (call) => {
      const { room, caller } = channelIn(call)
      // Keys of all epochs are given, not just the newest, since older messages were sealed with
      // older keys. A number in the path does not narrow this list.
      const own = chat.envelopes.filter((envelope) => envelope.room === room && envelope.to === caller)
      return { keys: own.map(({ epoch, box, from_pub }) => ({ epoch, box, from_pub })) }
    },
    'GET /api/varnok/keys/missing/:room': (call) => {
      const { room, server, epoch } = channelIn(call)
      const handed = chat.envelopes.filter((envelope) => envelope.room === room && envelope.epoch === epoch)
      const lacking = membersOf(server).filter((address) => !handed.some(({ to }) => to === address))
      // Members without a known public key are left out, because nobody could seal an envelope for
      // them.
      return { epoch, missing: lacking.flatMap((addr) => (keys.has(addr) ? [{ addr, pub: keys.get(addr) }] : [])) }
    },
    'POST /api/varnok/keys': async (call) => {
      const { caller, record: signed } = await signedCall(world, call, 'varnok-keys')
      const server = chat.servers.get(String(signed.slug))
      const channel = server?.channels.get(String(signed.channel))
      if (!server || !channel) throw new Refused(404, { error: 'no such room' })
      if (!isMember(server, caller)) throw new Refused(403, { error: 'Only its members hand out its key.' })
      const epoch = Number(signed.epoch)
      // A key may belong to any epoch so far or begin the next one. In a channel at epoch 3, 1 to
      // 4 are accepted and 5 is refused, so no number is ever skipped.
      if (!Number.isInteger(epoch) || epoch < 1 || epoch > channel.epoch + 1)
        throw new Refused(400, { error: 'That is no epoch of this room.' })
      const text = String(signed.envelopes)
      if (text.length > FIELD_MAX) throw new Refused(413, { error: 'That record is too long.' })
      const room = roomOf(server, String(signed.channel))
      for (const { to, box } of readAs(Envelopes, parseJson(text)) ?? []) {
        // The first envelope for a person and epoch stays, and later ones are passed over.
        // Otherwise another member could replace a key that is already in use.
        const has = chat.envelopes.some((one) => one.room === room && one.epoch === epoch && one.to === to)
        if (!has) chat.envelopes.push({ room, epoch, to, box, from_pub: String(signed.e) })
      }
      // Handing an old key to a late member must not set the channel back: at epoch 3, envelopes
      // for epoch 2 leave it at 3.
      channel.epoch = Math.max(channel.epoch, epoch)
      channel.encrypted = true
      return { ok: true, epoch: channel.epoch }
    },
  }
}
