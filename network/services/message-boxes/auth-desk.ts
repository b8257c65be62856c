// The server's side of requests that both parties sign (BRC-103 and BRC-104). The library works with messages; this
// file turns requests into messages, and messages into answers.
import {
  type AuthMessage,
  CompletedProtoWallet,
  Peer,
  PrivateKey,
  SessionManager,
  type Transport,
  Utils,
} from '@bsv/sdk'
import { fromBase64, fromHex, toHex, utf8 } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'

/** Hands the peer one message, and keeps its reply. */
class Exchange implements Transport {
  /**
   * The last message that the peer sent. A later one replaces it, so an exchange serves a single
   * request.
   */
  reply: AuthMessage | null = null
  /**
   * Does nothing until the peer has called onData; a message taken before that would be lost.
   */
  #hear: (message: AuthMessage) => Promise<void> = async () => {}

  async onData(hear: (message: AuthMessage) => Promise<void>): Promise<void> {
    this.#hear = hear
  }

  async send(message: AuthMessage): Promise<void> {
    this.reply = message
  }

  take(message: AuthMessage): Promise<void> {
    return this.#hear(message)
  }
}

interface Done {
  status: number
  json: object
  /** With names that begin with "x-bsv-": these are signed, too. */
  headers?: Record<string, string>
}
type Work = (caller: string, body: unknown) => Done

const refuse = (why: string) =>
  Response.json(
    { status: 'error', code: 'UNAUTHORIZED', message: `Mutual-authentication failed! ${why}` },
    { status: 401 },
  )

/**
 * Signs and checks for one server identity, whose key is made at random with the desk. Each
 * request gets a peer and an exchange of its own, so replies to requests that overlap cannot mix,
 * while the session manager is shared: answer() depends on the sessions that greet() began.
 */
export class AuthDesk {
  readonly #wallet = new CompletedProtoWallet(new PrivateKey([...randomBytes(32)]))
  readonly #sessions = new SessionManager()

  async #open(): Promise<{ peer: Peer; exchange: Exchange }> {
    const exchange = new Exchange()
    const peer = new Peer(this.#wallet, exchange, undefined, this.#sessions, false)
    // The peer has to be listening on the exchange before a message is handed in.
    await peer.ready
    return { peer, exchange }
  }

  /** Answers the handshake. */
  async greet(request: Request): Promise<Response> {
    const { exchange } = await this.#open()
    try {
      await exchange.take(await request.json())
    } catch (error) {
      return refuse(messageOf(error))
    }
    return Response.json(exchange.reply, { headers: authHeaders(exchange.reply) })
  }

  /** Does the work for whoever signed the request, and signs the answer. */
  async answer(request: Request, work: Work): Promise<Response> {
    // A request's body can be read just once, and it is needed twice: as bytes for the signature
    // and as JSON for the work.
    const body = new Uint8Array(await request.arrayBuffer())
    const requestId = request.headers.get('x-bsv-auth-request-id') ?? ''
    const session = request.headers.get('x-bsv-auth-your-nonce') ?? ''
    if (!requestId || !session) return refuse('The request is not signed.')
    const { peer, exchange } = await this.#open()
    let answer: Response | null = null
    // The listener has to be in place before the message is taken below. It runs for a message
    // that the peer has verified, and it fills `answer`; if that is still null afterwards, the
    // request is refused.
    peer.listenForGeneralMessages(async (caller) => {
      const { status, json, headers: own = {} } = work(caller, parseJson(new TextDecoder().decode(body)))
      // The same text is signed and sent. Writing the JSON out twice would risk bytes that the
      // signature does not cover.
      const text = JSON.stringify(json)
      // Nothing goes over a wire here: the peer signs the bytes and passes the message to the
      // exchange, which keeps it. The headers below are read from that reply, so this must finish
      // first.
      await peer.toPeer(answerBytes(requestId, status, text, own), session)
      const headers = { ...own, 'content-type': 'application/json', ...authHeaders(exchange.reply) }
      answer = new Response(text, { status, headers: { ...headers, 'x-bsv-auth-request-id': requestId } })
    })
    try {
      await exchange.take(messageIn(request, requestId, body))
    } catch (error) {
      return refuse(messageOf(error))
    }
    return answer ?? refuse('The message was not understood.')
  }
}

/**
 * Spreads a message over the headers in which it travels, with the signature as hex. Fields that
 * are missing become empty texts.
 */
function authHeaders(message: AuthMessage | null): Record<string, string> {
  if (!message) return {}
  return {
    'x-bsv-auth-version': message.version,
    'x-bsv-auth-message-type': message.messageType,
    'x-bsv-auth-identity-key': message.identityKey,
    'x-bsv-auth-nonce': message.nonce ?? '',
    'x-bsv-auth-your-nonce': message.yourNonce ?? '',
    'x-bsv-auth-signature': toHex(Uint8Array.from(message.signature ?? [])),
  }
}

/** Puts the signed message together again from a request's headers, address and body. */
function messageIn({ method, url, headers }: Request, requestId: string, body: Uint8Array): AuthMessage {
  const { pathname, search } = new URL(url)
  const writer = new Utils.Writer()
  // The order is part of what was signed: id, method, path, query, headers, body. One byte in
  // another place and the signature no longer fits.
  writer.write([...fromBase64(requestId)])
  writeText(writer, method)
  writeText(writer, pathname)
  writeText(writer, search)
  const signed = signedHeaders(headers)
  // Counts headers, not texts: two headers are written as 2, and then four texts follow.
  writer.writeVarIntNum(signed.length)
  for (const text of signed.flat()) writeText(writer, text)
  // An empty body is written as -1 and not as 0, which would give other bytes than those that the
  // caller signed.
  writer.writeVarIntNum(body.length || -1)
  writer.write([...body])
  return {
    messageType: 'general',
    version: headers.get('x-bsv-auth-version') ?? '',
    identityKey: headers.get('x-bsv-auth-identity-key') ?? '',
    nonce: headers.get('x-bsv-auth-nonce') ?? '',
    yourNonce: headers.get('x-bsv-auth-your-nonce') ?? '',
    signature: [...fromHex(headers.get('x-bsv-auth-signature') ?? '')],
    payload: writer.toArray(),
  }
}

/**
 * Picks the headers that the signature covers. Those that begin with "x-bsv-auth" are left out, as
 * they carry the signature itself. Of a content type only the part before the semicolon counts:
 * "application/json; charset=utf-8" is signed as "application/json". Sorting makes the order
 * independent of how they arrived.
 */
function signedHeaders(headers: Headers): [name: string, value: string][] {
  return [...headers]
    .filter(([name]) => /^(x-bsv-(?!auth)|authorization$|content-type$)/.test(name))
    .map(([name, value]): [string, string] => [
      name,
      name === 'content-type' ? (value.split(';')[0] ?? '').trim() : value,
    ])
    .sort(([a], [b]) => a.localeCompare(b))
}

function writeText(writer: Utils.Writer, text: string): void {
  const bytes = utf8(text)
  // The length is in bytes, not characters: "é" counts as 2. An empty text, such as the query of
  // an address without one, is written as -1.
  writer.writeVarIntNum(bytes.length || -1)
  writer.write([...bytes])
}

/** The bytes that the signature of an answer covers. */
function answerBytes(requestId: string, status: number, text: string, headers: Record<string, string>): number[] {
  const body = utf8(text)
  const writer = new Utils.Writer()
  writer.write([...fromBase64(requestId)])
  writer.writeVarIntNum(status)
  // Takes the work's own headers only; the content type is added to the response later and is not
  // signed.
  const signed = Object.entries(headers).sort(([a], [b]) => a.localeCompare(b))
  writer.writeVarIntNum(signed.length)
  for (const part of signed.flat()) writeText(writer, part)
  // Needs no -1, because the text is the JSON of an object and so has at least the two bytes of
  // "{}".
  writer.writeVarIntNum(body.length)
  writer.write([...body])
  return writer.toArray()
}
