// Whether the assistant answers now, who may answer, and whom the network calls a founder.
import { flag, listOf, maybe, number, or, type Read, readAs, record, type Shape, words } from '#common/shape.ts'
import { readerAnswer } from '#reader/answer.ts'

const Live = record({
  up: or(flag, false),
  /** Nodes that are on, and questions that are being answered. */
  nodes: maybe(number),
  busy: maybe(number),
  freePerDay: maybe(number),
})
export type Live = Read<typeof Live> & {
  /** Set if nobody could say whether the assistant is up. */
  lost?: true
}

const Persona = record({ id: words, name: words })
export type Persona = Read<typeof Persona>

export const ORAMEL: Persona = { id: 'oramel', name: 'Oramel' }

async function ask<Value>(path: string, shape: Shape<Value>): Promise<Value | null> {
  const answer = await readerAnswer(path).catch(() => null)
  return answer?.ok ? readAs(shape, answer.body) : null
}

/** The assistant counts as down if there is no answer. */
export const readLive = async (): Promise<Live> => (await ask('/api/oramel/live', Live)) ?? { up: false, lost: true }

/** The personalities that can answer; an empty list if they can't be read. */
export const readPersonas = async (): Promise<Persona[]> =>
  (await ask('/api/oramel/personalities', record({ personalities: listOf(Persona) })))?.personalities ?? []

/** The user number of a founder; null for everybody else, and if nobody could say. */
export const readFounder = async (address: string): Promise<number | null> =>
  (await ask(`/api/oramel/price?addr=${encodeURIComponent(address)}`, record({ founder: number })))?.founder ?? null
