// Reads what the chat shows: from the network, or from the copies on this device while it cannot be reached.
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

/** Makes the next request go to the network again, not to the copies. Call this when there is a sign that the network is back. */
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
    // If this only failed because the wallet is locked, that says nothing about the network.
    if (codeOf(error) === 'locked') throw error
    return null
  }
}

/** What the network says; null if it gives no answer. A refusal is thrown in the reader's own words. */
async function fromNetwork(path: string): Promise<Json | null> {
  const reply = await ask(path)
  if (!reply || reply.answer.status >= 500) return null
  chatNetworkAgain()
  const json = networkJson(reply.answer)
  void keepChatAnswer(path, json, reply.asker)
  return json
}

/**
 * The answer to a path such as "/chat/rooms", without "/api". If it comes from this device, its `kept` says when it was stored, in Unix
 * seconds.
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

/** Reads what must be up to date, such as a room's members. Throws if there is only a copy on this device. */
export async function readFresh(path: string): Promise<Json> {
  const answer = await readChat(path)
  if (answer.kept !== undefined) throw new Failure('busy', UNREACHABLE)
  return answer
}
