// Sets up the published client for message boxes.
import { MessageBoxClient, PeerPayClient } from '@bsv/message-box-client'
import { AuthFetch, type WalletInterface } from '@bsv/sdk'
import { resolver } from '#chain/mailbox/overlay.ts'
import { isPublicAddress } from '#common/addresses/public-host.ts'
import { pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import type { KeyWallet } from '../wallet-signer.ts'
import { readFullBoxes } from './full-boxes.ts'

const RETRY_WAITS_MS = [800, 1_600, 2_400]

/**
 * The wallet without its money. A host may ask for any sum, and the client would pay it at once. Payees choose their own
 * hosts.
 */
const keysOf = (wallet: KeyWallet): WalletInterface =>
  Object.create(wallet, {
    createAction: { value: () => Promise.reject(new Failure('refused', 'The message box asks for money.')) },
  })

/** Keeps one client for each host. */
function boxes<Client extends MessageBoxClient>(
  wallet: KeyWallet,
  make: (wallet: WalletInterface, host: string) => Client,
): (host: string) => Client {
  const keys = keysOf(wallet)
  const open = new Map<string, Client>()
  return (host) => {
    const client = open.get(host) ?? setUp(make(keys, host), keys)
    open.set(host, client)
    return client
  }
}

export const mailBoxes = (wallet: KeyWallet): ((host: string) => MessageBoxClient) =>
  boxes(wallet, (walletClient, host) => new MessageBoxClient({ walletClient, host }))

export const paymentBoxes = (wallet: KeyWallet): ((host: string) => PeerPayClient) =>
  boxes(wallet, (walletClient, messageBoxHost) => new PeerPayClient({ walletClient, messageBoxHost }))

function setUp<Client extends MessageBoxClient>(client: Client, wallet: WalletInterface): Client {
  // The client has no option for our resolver, and its own would ask public hosts even on a local test network.
  Object.assign(client, { lookupResolver: resolver() })
  const everywhere = client.queryAdvertisements.bind(client)
  client.queryAdvertisements = async (...args) =>
    (await everywhere(...args)).filter(({ host }) => isPublicAddress(host))
  readFullBoxes(client.authFetch, wallet)
  const ask = client.authFetch.fetch.bind(client.authFetch)
  client.authFetch.fetch = async (url, config) => acceptRepeated(url, await ask(url, config))
  return client
}

/** If the box already has the message, an earlier try delivered it: that is a success. */
async function acceptRepeated(url: string, answer: Response): Promise<Response> {
  if (answer.status !== 400 || !url.endsWith('/sendMessage')) return answer
  const refusal: unknown = await answer
    .clone()
    .json()
    .catch(() => null)
  return pick(refusal, 'code') === 'ERR_DUPLICATE_MESSAGE' ? Response.json({ status: 'success' }) : answer
}

/**
 * Asks the usual host three times, then all hosts that this wallet names. If all of that fails, calls `probe` to find
 * out why, and adds what it returns to the error.
 */
export async function withMailHostRetry<T>(
  call: (host?: string) => Promise<T>,
  probe?: () => Promise<string>,
): Promise<T> {
  for (const wait of RETRY_WAITS_MS) {
    try {
      return await call(hosts.mail)
    } catch {
      await pause(wait)
    }
  }
  try {
    return await call()
  } catch (cause) {
    const direct = await probe?.().catch(messageOf)
    const heard = direct ? ` (asked directly: ${direct.slice(0, 200)})` : ''
    throw new Failure('busy', messageOf(cause) + heard, { cause })
  }
}

/** What the usual host answers when it is asked for a box, in a few words. */
export async function probeListMessages(wallet: KeyWallet, messageBox: string): Promise<string> {
  const keys = keysOf(wallet)
  const asking = new AuthFetch(keys)
  readFullBoxes(asking, keys)
  const answer = await asking.fetch(`${hosts.mail}/listMessages`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ messageBox }),
  })
  return answer.ok
    ? `the host answered ${answer.status}, so the library failed after it`
    : `${answer.status} ${(await answer.text()).slice(0, 160)}`
}

interface Message {
  messageId: string
  sender: string
  body: unknown
}

/** The messages in a box. A body that is text is parsed as JSON; it becomes undefined if it is not JSON. */
export async function messagesIn(client: MessageBoxClient, messageBox: string, host?: string): Promise<Message[]> {
  // Otherwise, the client would take whatever a message brings as a fee, and check its merkle paths.
  const messages = await client.listMessages({ messageBox, acceptPayments: false, ...(host && { host }) })
  return messages.map(({ messageId, sender, body }) => ({
    messageId,
    sender,
    body: typeof body === 'string' ? parseJson(body) : body,
  }))
}

/**
 * Messages that this version cannot use may stay in a box, up to this many characters in all: a later version may use
 * them.
 */
const UNUSED_MAX = 200_000

/** How many characters a body has; infinitely many if it is not JSON, or nested too deeply to be written as JSON. */
function sizeOf(body: unknown): number {
  try {
    return body ? JSON.stringify(body).length : Number.POSITIVE_INFINITY
  } catch {
    return Number.POSITIVE_INFINITY
  }
}

/**
 * Returns the ids of the unusable messages that have to go: those that are not JSON, and the largest ones if the others
 * exceed the limit. Anybody can send such messages, and each one slows down every look into the box.
 */
export function burdenOf(unused: readonly Message[]): string[] {
  let room = UNUSED_MAX
  return unused
    .map(({ messageId, body }) => ({ messageId, size: sizeOf(body) }))
    .sort((a, b) => a.size - b.size)
    .flatMap(({ messageId, size }) => {
      if (size > room) return [messageId]
      room -= size
      return []
    })
}
