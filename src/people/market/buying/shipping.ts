// Tells the seller where to ship an order, in an encrypted chat message. The address is not part of the order on chain.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { isKey } from '../../chat/forms.ts'
import { dmRoom, lockText, readRoom, sendToRoom, unlockText } from '../../chat/rooms.ts'

const SHIP_MARK = 'Ship order '
export const SHIP_TO_MAX = 600
/** The largest size of the whole message, before it is encrypted. */
const SEALED_MAX_BYTES = 1200
const HEAD_BYTES = SHIP_MARK.length + 64 + 1
/** How many pages of the chat to search for the address. */
const PAGES_MAX = 30

/**
 * Returns a shipping address as it will be sent, cut to 600 characters. Throws if it is still too long for the message.
 * Call this before anything is paid.
 */
export function shippingText(shipTo: string): string {
  const text = shipTo.trim().slice(0, SHIP_TO_MAX)
  if (utf8(text).length + HEAD_BYTES > SEALED_MAX_BYTES)
    throw new Failure('invalid', 'That address is too long to be sealed. Shorten it.')
  return text
}

const isKeyOf = (pub: string | null | undefined, address: string): pub is string =>
  isKey(pub) && addressOf(fromHex(pub)) === address

/**
 * Sends the shipping address to the seller. Does nothing if it is already in the chat: the app may have been closed
 * right after sending it.
 */
export async function sendShipping(order: string, seller: string, shipTo: string): Promise<void> {
  const { room, otherPub } = await dmRoom(seller)
  if (!otherPub)
    throw new Failure('not-found', 'the seller has no key to lock a message to yet; send your address in Chat')
  if (!isKeyOf(otherPub, seller))
    throw new Failure('refused', 'the network names a key that is not the seller’s, so nobody was told')
  const { address: me } = await window.quenrix.wallet.identityAddress()
  const text = shippingText(shipTo)
  if ((await toldIn(room, order, me, () => otherPub)) === text) return
  const box = await lockText(`${SHIP_MARK}${order}\n${text}`, otherPub, room)
  await sendToRoom(room, box, true)
}

/** The shipping address that the buyer sent for an order; null if none is found. */
export async function shippingFor({ txid, buyer }: { txid: string; buyer: string | null }): Promise<string | null> {
  if (!buyer) return null
  const { room, otherPub } = await dmRoom(buyer)
  return toldIn(room, txid, buyer, ({ pub }) => {
    const key = pub || otherPub
    // Skip messages with any other key than the buyer's: somebody else could have written them.
    return isKeyOf(key, buyer) ? key : null
  })
}

/**
 * Returns the latest shipping address that `writer` sent for an order; null if none is found. `keyFor` returns the key
 * for a message, or null to skip the message.
 */
async function toldIn(
  room: string,
  order: string,
  writer: string,
  keyFor: (message: ChatMessage) => string | null,
): Promise<string | null> {
  for await (const message of newestFirst(room)) {
    const { enc, body, from } = message
    const key = enc && body && from === writer ? keyFor(message) : null
    if (!key) continue
    const text = await unlockText(body, key, room).catch(() => '')
    if (text.startsWith(SHIP_MARK + order)) return text.split('\n').slice(1).join('\n').trim() || null
  }
  return null
}

async function* newestFirst(room: string): AsyncGenerator<ChatMessage> {
  let before = Number.POSITIVE_INFINITY
  for (let page = 0; page < PAGES_MAX; page++) {
    const messages = await readRoom(room, page > 0 ? { before } : undefined)
    yield* messages.toSorted((a, b) => b.id - a.id)
    const oldest = Math.min(...messages.map(({ id }) => id))
    if (oldest >= before) return
    before = oldest
  }
}
