// The overlay network, where wallets say at which message box they can be reached.
import {
  HTTPSOverlayBroadcastFacilitator,
  HTTPSOverlayLookupFacilitator,
  LookupResolver,
  PushDrop,
  TopicBroadcaster,
  Transaction,
} from '@bsv/sdk'
import { fromUtf8 } from '#common/bytes.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { bytesUpTo } from '../content/body.ts'
import { ANYONE, type ProtocolID, verifyAs } from '../keys/brc42.ts'

const SERVICE = 'ls_messagebox'
const TOPIC = 'tm_messagebox'
const LOOKUP_MS = 20_000
const SIGNED_AS: ProtocolID = [1, 'messagebox advertisement']
/** The longest answer to read, in bytes. Anybody can run an overlay host. */
const ANSWER_MAX = 5_000_000

const send: typeof fetch = async (url, init) => {
  const answer = await request(String(url), init)
  const bytes = await bytesUpTo(answer, ANSWER_MAX)
  if (!bytes) throw new Failure('refused', 'The overlay host answered without end.')
  return new Response(bytes, answer)
}

/**
 * Whether overlay hosts are configured. If not, the library finds hosts by itself, and only trusts those with https.
 */
const areNamed = () => hosts.overlay.length > 0

type Output = Awaited<ReturnType<LookupResolver['query']>>['outputs'][number]

/** The message box that an output advertises; null if the identity has not signed the advertisement. */
function boxIn({ beef, outputIndex }: Output, identityKey: string): string | null {
  try {
    const script = Transaction.fromBEEF(beef).outputs[outputIndex]?.lockingScript
    const [key = [], box = [], signature = []] = script ? PushDrop.decode(script).fields : []
    const signed = Uint8Array.from([...key, ...box])
    const isOwn = verifyAs(ANYONE, SIGNED_AS, '1', identityKey, signed, Uint8Array.from(signature))
    return isOwn ? fromUtf8(Uint8Array.from(box)) : null
  } catch {
    return null
  }
}

/**
 * Finds only message boxes that their owners have signed for. Otherwise, an overlay host could name a box of its own for
 * every payee: payers would tell that box of their payments, and the payees would never find the money.
 */
class BoxResolver extends LookupResolver {
  override async queryDetailed(...asked: Parameters<LookupResolver['queryDetailed']>) {
    const found = await super.queryDetailed(...asked)
    const identityKey = String(pick(asked[0].query, 'identityKey'))
    const outputs = found.answer.outputs.filter((output) => boxIn(output, identityKey) !== null)
    return { ...found, answer: { ...found.answer, outputs } }
  }
}

/** A client that asks the overlay's hosts. */
export const resolver = () =>
  new BoxResolver({
    facilitator: new HTTPSOverlayLookupFacilitator(send, areNamed()),
    ...(areNamed() && { hostOverrides: { [SERVICE]: [...hosts.overlay] } }),
  })

/** The message boxes that an identity advertises at `host`. Throws if the overlay does not answer. */
export async function mailboxLookup(identityKey: string, host: string): Promise<string[]> {
  const question = { service: SERVICE, query: { identityKey, host } }
  const { answer, progress } = await resolver().queryDetailed(question, LOOKUP_MS)
  if (progress.successfulHosts === 0) throw new Failure('busy', 'no overlay host answered the lookup')
  return answer.outputs.flatMap((output) => boxIn(output, identityKey) ?? [])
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
