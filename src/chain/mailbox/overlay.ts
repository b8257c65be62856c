// The overlay network, where wallets say at which message box they can be reached.
import {
  HTTPSOverlayBroadcastFacilitator,
  HTTPSOverlayLookupFacilitator,
  LookupResolver,
  PushDrop,
  TopicBroadcaster,
  Transaction,
} from '@bsv/sdk'
import { fromUtf8, toHex } from '#common/bytes.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'

const SERVICE = 'ls_messagebox'
const TOPIC = 'tm_messagebox'
const LOOKUP_MS = 20_000

const send: typeof fetch = (url, init) => request(String(url), init)

/**
 * Whether overlay hosts are configured. If not, the library finds hosts by itself, and only trusts those with https.
 */
const areNamed = () => hosts.overlay.length > 0

/** A client that asks the overlay's hosts. */
export const resolver = () =>
  new LookupResolver({
    facilitator: new HTTPSOverlayLookupFacilitator(send, areNamed()),
    ...(areNamed() && { hostOverrides: { [SERVICE]: [...hosts.overlay] } }),
  })

/** The message boxes that an identity advertises at `host`. Throws if the overlay does not answer. */
export async function mailboxLookup(identityKey: string, host: string): Promise<string[]> {
  const question = { service: SERVICE, query: { identityKey, host } }
  const { answer, progress } = await resolver().queryDetailed(question, LOOKUP_MS)
  if (progress.successfulHosts === 0) throw new Failure('busy', 'no overlay host answered the lookup')
  return answer.outputs.flatMap(({ beef, outputIndex }) => {
    try {
      const script = Transaction.fromBEEF(beef).outputs[outputIndex]?.lockingScript
      const [key = [], box] = script ? PushDrop.decode(script).fields : []
      return box && toHex(Uint8Array.from(key)) === identityKey ? [fromUtf8(Uint8Array.from(box))] : []
    } catch {
      return []
    }
  })
}

interface Admission {
  /** "success" when the overlay lists the advertisement now. */
  status: string
  code?: string
  description?: string
}

/** Hands an advertisement to the overlay. */
export async function handInAdvert(tx: Transaction): Promise<Admission> {
  const facilitator = new HTTPSOverlayBroadcastFacilitator(send, areNamed())
  if (!areNamed()) return new TopicBroadcaster([TOPIC], { facilitator }).broadcast(tx)

  const beef = tx.toBEEF()
  let description = 'the topic did not admit it'
  for (const host of hosts.overlay) {
    try {
      const answer = await facilitator.send(host, { beef, topics: [TOPIC] })
      if (answer[TOPIC]?.outputsToAdmit.length) return { status: 'success' }
    } catch (error) {
      description = messageOf(error)
    }
  }
  return { status: 'error', description }
}
