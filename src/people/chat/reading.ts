// Reads data for the chat from the network. If the network can't be reached, uses the copies on this device.
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { type ReaderAnswer, readAnswer } from '#reader/answer.ts'
import { sessionReply } from '../reader/session.ts'
import { type Json, networkJson } from './ask.ts'
import { keepChatAnswer, keptAnswerFor } from './kept/pages.ts'

export const UNREACHABLE = 'The network cannot be reached.'
/** How long the copies are used after a failure, so that screens don't wait for the network with every request. */
const OFFLINE_MS = 30_000

let offlineUntil = 0

/** Lets the next request try the network again. Call this when the network may be back. */
export const chatNetworkAgain = (): void => {
  offlineUntil = 0
}

export const chatNetworkLost = (): void => {
  offlineUntil = now() + OFFLINE_MS
}

async function ask(path: string): Promise<{ answer: ReaderAnswer; asker: string } | null> {
  try {
    const { response, asker } = await sessionReply(`/api${path}`)
    return { answer: await readAnswer(response, true), asker }
  } catch (error) {
    // A locked wallet does not mean that the network is down.
    if (codeOf(error) === 'locked') throw error
    return null
  }
}

/**
 * Returns the network's answer; null if there was none, or only a server error. Throws if the network refused, or if
 * the wallet is locked.
 */
async function fromNetwork(path: string): Promise<Json | null> {
  const reply = await ask(path)
  if (!reply || reply.answer.status >= 500) return null
  chatNetworkAgain()
  const json = networkJson(reply.answer)
  void keepChatAnswer(path, json, reply.asker)
  return json
}

/**
 * Returns the answer for a path such as "/chat/rooms". If `kept` is set, the answer is a copy on this device, and
 * `kept` is the Unix time when it was stored.
 */
export async function readChat(path: string): Promise<Json> {
  if (now() >= offlineUntil) {
    const answer = await fromNetwork(path)
    if (answer) return answer
    chatNetworkLost()
  }
  const kept = await keptAnswerFor(path)
  if (kept) return kept
  throw new Failure('busy', UNREACHABLE)
}

/**
 * Like `readChat`, but throws if there is only an old copy. For data that must be up to date, such as a room's members.
 */
export async function readFresh(path: string): Promise<Json> {
  const answer = await readChat(path)
  if (answer.kept !== undefined) throw new Failure('busy', UNREACHABLE)
  return answer
}
