// Message-box hosts: a box for each person and purpose, opened by requests that both sides sign.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import type { Call, Routes, Service } from '../service.ts'
import { AuthDesk } from './message-boxes/auth-desk.ts'
import { HOME_DOMAIN } from './reader/people/mail.ts'

/**
 * One message as it lies in a host's map, keyed by messageId. Nothing here changes it after it is
 * stored, so both times stay equal.
 */
interface Message {
  messageId: string
  /** Whose box it lies in, and which one. */
  recipient: string
  messageBox: string
  sender: string
  body: string
  created_at: string
  updated_at: string
}

/**
 * What one path does for a caller. The caller is the identity key that the desk passes on, not
 * something read from the body.
 */
type Answer = (caller: string, body: unknown) => { status: number; json: object }

const said = (json: object) => ({ status: 200, json: { status: 'success', ...json } })
const refused = (code: string, description: string) => ({ status: 400, json: { status: 'error', code, description } })

/** The paths of one host, whose messages are kept apart from those of the others. */
function answersOf(messages: Map<string, Message>): Readonly<Record<string, Answer>> {
  return {
    // The sender comes from the desk, so a sender named in the body has no effect.
    sendMessage: (sender, asked) => {
      const message = pick(asked, 'message')
      const fields = ['messageId', 'recipient', 'messageBox', 'body'].map((name) => pick(message, name))
      const [messageId, recipient, messageBox, body] = fields
      // All four fields must be texts that are not empty, and the recipient a compressed public
      // key in lower-case hex: 02 or 03 and 64 more digits, 66 characters together.
      if (!isTexts(fields) || !/^0[23][0-9a-f]{64}$/.test(String(recipient)))
        return refused('ERR_MESSAGE_REQUIRED', 'Please provide a valid message to send!')
      const id = String(messageId)
      // Ids are unique within the whole host, not within a box, so an id in use is refused for
      // another recipient too. Once its message is acknowledged, the id is free again.
      if (messages.has(id)) return refused('ERR_DUPLICATE_MESSAGE', 'Duplicate message.')
      const time = new Date(now()).toISOString()
      messages.set(id, {
        messageId: id,
        recipient: String(recipient),
        messageBox: String(messageBox),
        sender,
        // The fee that came with the message.
        body: JSON.stringify({ message: body, payment: pick(asked, 'payment') }),
        created_at: time,
        updated_at: time,
      })
      return said({ messageId: id, message: `Your message has been sent to ${recipient}` })
    },
    listMessages: (recipient, asked) => {
      const messageBox = pick(asked, 'messageBox')
      if (typeof messageBox !== 'string' || !messageBox)
        return refused('ERR_MESSAGEBOX_REQUIRED', 'Please provide the name of a valid MessageBox!')
      // Reading removes nothing: messages stay, in the order in which they came, until they are
      // acknowledged. A box that nobody wrote to gives an empty list, not an error.
      const found = [...messages.values()].filter(
        (message) => message.recipient === recipient && message.messageBox === messageBox,
      )
      // The recipient and the box are left out, as the caller has just named the one and is the
      // other.
      return said({ messages: found.map(({ recipient: _, messageBox: __, ...message }) => message) })
    },
    acknowledgeMessage: (recipient, asked) => {
      const ids = pick(asked, 'messageIds')
      // Ids of other people's messages are passed over without a word. Of three ids with one of
      // the caller's own, that one is deleted and the answer is a success; only when none is left
      // is it refused, as when an acknowledgement is repeated.
      const own = (Array.isArray(ids) ? ids : []).filter((id) => messages.get(id)?.recipient === recipient)
      if (own.length === 0) return refused('ERR_INVALID_ACKNOWLEDGMENT', 'Message not found!')
      for (const id of own) messages.delete(id)
      return said({})
    },
  }
}

const isTexts = (values: readonly unknown[]): boolean =>
  values.every((value) => typeof value === 'string' && value !== '')

/** All hosts at one address share the path of the handshake, so it needs a name of its own here. */
const HANDSHAKE = '.well-known'
const NAMES = ['mail', 'mail-2', 'mail-3']

export const messageBoxes: Service = {
  names: [...NAMES, HANDSHAKE],
  hosts: (at) => ({ mail: at('mail'), peerPay: [at('mail-2'), at('mail-3')], mailDomains: [HOME_DOMAIN] }),
  routes: () => {
    // One desk serves all the hosts, because they share the handshake's path: a session begun
    // there has to be known whichever host is called next.
    const desk = new AuthDesk()
    // Made once and kept by the routes, so messages outlast a request. The hosts get a map each.
    const hosts = new Map(NAMES.map((name) => [name, answersOf(new Map())]))
    const answer = ({ request, part }: Call) => {
      // The path begins with a slash, so its first piece is empty and the host is the second:
      // "/mail-2/sendMessage" gives "mail-2".
      const [, host = ''] = new URL(request.url).pathname.split('/')
      const path = part('path')
      // An unknown host or path is answered inside the desk's work, so that its 404 is signed like
      // other answers.
      return desk.answer(request, (caller, body) => hosts.get(host)?.[path]?.(caller, body) ?? notFound)
    }
    const routes: Routes = { 'POST /auth': ({ request }) => desk.greet(request), 'POST /:path': answer }
    return routes
  },
}

const notFound = { status: 404, json: { status: 'error', code: 'ERR_NOT_FOUND', description: 'Not found.' } }
