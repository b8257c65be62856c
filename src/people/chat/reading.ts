// Reads what the chat shows: from the network, or from the copies on this device while it cannot be reached.
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { type ReaderAnswer, readAnswer } from '#reader/answer.ts'
import { sessionReply } from '../reader/session.ts'
import { type Json, networkJson } from './ask.ts'
import { keepChatAnswer, keptAnswerFor } from './kept/pages.ts'

export const UNREACHABLE = 'The network cannot be reached.'
/** After a failure the copies serve for a while, so that no screen waits for each of its questions. */
const OFFLINE_MS = 30_000

let offlineUntil = 0

/** The next question goes to the network again: call it when there is a sign that it is back. */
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
    // A locked wallet says nothing about the network.
    if (codeOf(error) === 'locked') throw error
    return null
  }
}

/** What the network says; null when it says nothing. A refusal is thrown in the reader's own words. */
async function fromNetwork(path: string): Promise<Json | null> {
  const reply = await ask(path)
  if (!reply || reply.answer.status >= 500) return null
  chatNetworkAgain()
  const json = networkJson(reply.answer)
  void keepChatAnswer(path, json, reply.asker)
  return json
}

/**
 * The answer to a path without its "/api": "/chat/rooms". One that comes from this device carries `kept`, the unix second when it
 * was kept.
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

/** The same for what must be true now, such as a room's members: a copy from this device is no answer. */
export async function readFresh(path: string): Promise<Json> {
  const answer = await readChat(path)
  if (answer.kept !== undefined) throw new Failure('busy', UNREACHABLE)
  return answer
}
