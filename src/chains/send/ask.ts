// Questions to the services of other chains.
import { parseJson } from '#common/json.ts'
import { request } from '#common/request.ts'

const PATIENCE_MS = 20_000

interface Answer {
  ok: boolean
  status: number
  text: string
  /** The text, parsed as JSON; undefined if it is something else. */
  json: unknown
}

/**
 * Returns the whole answer, whatever its status; null if none came. Even then, the service may have done what it was
 * asked for.
 */
export async function ask(url: string, init?: RequestInit): Promise<Answer | null> {
  try {
    const response = await request(url, { ...init, signal: AbortSignal.timeout(PATIENCE_MS) })
    const text = await response.text()
    return { ok: response.ok, status: response.status, text, json: parseJson(text) }
  } catch {
    return null
  }
}

export const askJson = (url: string, body: unknown): Promise<Answer | null> =>
  ask(url, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) })
