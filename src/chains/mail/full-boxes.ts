// Reads what is in a message box, however full it is. Anybody can put gigabytes into it, and the published client makes
// several lists of numbers out of each answer: 40 MB stop the page for ten seconds, and 150 MB for good. So if a list is
// too long for the client, this file reads the messages at its beginning, and hands them on past the client. Without the
// rest, nobody can check the host's signature, but each payment and each letter proves by itself that it is genuine.
import { type AuthFetch, Peer, SimplifiedFetchTransport, type WalletInterface } from '@bsv/sdk'
import { type Bytes, fromUtf8, joinBytes } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'

/** How many bytes the client gets. Hardly any honest list is longer. */
const USUAL_MAX = 2_000_000
/** How many bytes to read of a longer list. The messages behind them are read once those before them are deleted. */
const READ_MAX = 20_000_000
/** How long to read a longer list. The client gives up after 30 seconds. */
const READ_MS = 20_000

/** Takes the beginning of a list past the client. */
class TooLong extends Error {
  readonly beginning: string

  constructor(beginning: string) {
    super('The list is too long for the client.')
    this.beginning = beginning
  }
}

const send: typeof fetch = async (url, init) => {
  const answer = await fetch(url, init)
  if (!answer.body) return answer
  const isList = String(url).endsWith('/listMessages')
  const reader = answer.body.getReader()
  const began = now()
  const parts: Bytes[] = []
  let size = 0
  while (size <= USUAL_MAX || (isList && size < READ_MAX && timeSince(began) < READ_MS)) {
    const { value, done } = await reader.read()
    if (done) break
    parts.push(value)
    size += value.length
  }
  const read = joinBytes(...parts)
  if (size <= USUAL_MAX) return new Response(read, answer)
  reader.cancel().catch(() => {})
  // Payees choose their own hosts, and one could answer with gigabytes whenever it is told of a payment.
  if (!isList) throw new Error('The answer is too long.')
  throw new TooLong(wholeMessages(fromUtf8(read), size >= READ_MAX))
}

/** The JSON of a list without what follows its last whole message. */
function wholeMessages(list: string, isEndless: boolean): string {
  let end = 0
  let depth = 0
  let isText = false
  for (let at = 0; at < list.length; at++) {
    const sign = list[at]
    if (sign === '\\') at++
    else if (sign === '"') isText = !isText
    else if (isText) continue
    else if (sign === '{' || sign === '[') depth++
    // The messages are in a list, and the list is in an object.
    else if ((sign === '}' || sign === ']') && --depth === 2) end = at + 1
  }
  if (end > 0) return `${list.slice(0, end)}]}`
  // No payment and no letter is as long as this. It is listed without its text, and then deleted.
  const [, id] = (isEndless && /^[^[]*\[\{"messageId":("(?:[^"\\]|\\.){0,9999}")/.exec(list)) || []
  return id ? `{"messages":[{"messageId":${id}}]}` : list
}

/** Makes the client's requests go through this file. */
export function readFullBoxes(authFetch: AuthFetch, wallet: WalletInterface): void {
  const ask = authFetch.fetch.bind(authFetch)
  authFetch.fetch = async (url, config) => {
    const { origin } = new URL(url)
    // The client forgets a peer whose session has ended.
    authFetch.peers[origin] ??= {
      peer: new Peer(wallet, new SimplifiedFetchTransport(origin, send)),
      pendingCertificateRequests: [],
    }
    return ask(url, config).catch((error: { cause?: unknown }) => {
      if (!(error.cause instanceof TooLong)) throw error
      // The client has not seen who answered, so it would not notice that the session has ended.
      delete authFetch.peers[origin]
      return new Response(error.cause.beginning)
    })
  }
}
