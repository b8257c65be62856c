// For founders: reads and changes the assistant's mind, puts old versions back, and decides on what people taught it.
import { Failure } from '#common/errors.ts'
import {
  anything,
  as,
  either,
  flag,
  listOf,
  maybe,
  number,
  or,
  orNull,
  type Read,
  readAs,
  record,
  type Shape,
  text,
  words,
} from '#common/shape.ts'
import { postAssistantRecord } from './asking/signing.ts'

const figure = or(number, 0)
const said = or(text, '')

const Texts = record({ core: said, voice: said, rules: said })
const Mind = record({
  core: said,
  voice: said,
  rules: said,
  /** 0 to 1.5. The higher, the more freely the assistant chooses its words. */
  temperature: figure,
  /** 64 to 4096. */
  maxTokens: figure,
  /** How many pages the assistant reads before it answers, 0 to 8. */
  k: figure,
})
export type Mind = Read<typeof Mind>

const Brain = record({ name: maybe(words), file: maybe(words), size: maybe(number) })
const Running = record({
  ok: or(flag, false),
  brain: or(Brain, {} as Read<typeof Brain>),
  /** The names of a trained adapter and of the graphics card. */
  lora: maybe(words),
  gpu: maybe(words),
  busy: figure,
  waiting: figure,
  parallel: or(number, 1),
  served: figure,
})

const Version = record({ v: number, t: figure, why: said, txid: maybe(words) })

const Dash = record({
  mind: Mind,
  /** The most characters that each text may have. */
  limits: record({ core: number, voice: number, rules: number }),
  /** The texts that the mind had at first. */
  defaults: Texts,
  live: or(Running, null),
  /** Whether a node for the brain is set up. */
  configured: or(flag, false),
  answers: or(record({ today: figure, people: figure, ever: figure }), { today: 0, people: 0, ever: 0 }),
  paid: or(record({ week: figure }), { week: 0 }),
  price: or(record({ answer: figure, free: figure }), { answer: 0, free: 0 }),
  v: orNull(number),
  txid: maybe(words),
  versions: listOf(Version),
})
export type Dash = Read<typeof Dash>

const Taught = record({
  id: as(either(number, words), Number),
  q: said,
  a: said,
  /** Unix seconds; 0 when it is not known. */
  made: figure,
})
export type TaughtAnswer = Read<typeof Taught>

const TaughtLists = record({
  /** Whether the user may accept or refuse what people taught the assistant. */
  keeper: as(anything, Boolean),
  waiting: listOf(Taught),
  open: listOf(Taught),
})
export type TaughtLists = Read<typeof TaughtLists>

async function ask<Value, Fields extends { p: string }>(
  path: string,
  fields: Fields,
  shape: Shape<Value>,
): Promise<Value> {
  const { status, body } = await postAssistantRecord(path, fields)
  const read = status === 200 ? readAs(shape, body) : null
  if (read !== null) return read
  throw new Failure('refused', String((status !== 200 && body.error) || `The network said ${status}.`))
}

export const readDash = (): Promise<Dash> => ask('/api/oramel/dash', { p: 'oramel-dash' }, Dash)

const Changed = record({ v: number })

/** Writes the changed fields on chain; returns the new version's number. */
export const setDashMind = async (changes: Partial<Mind>): Promise<number> =>
  (await ask('/api/oramel/dash/mind', { p: 'oramel-dash-mind', ...changes }, Changed)).v

/** Brings an old version of the mind back as a new version; returns the new version's number. */
export const putDashBack = async (v: number): Promise<number> =>
  (await ask('/api/oramel/dash/back', { p: 'oramel-dash-back', v }, Changed)).v

export async function readTaught(): Promise<TaughtLists> {
  const { body } = await postAssistantRecord('/api/oramel/taught/waiting', { p: 'oramel-waiting', persona: 'oramel' })
  return readAs(TaughtLists, body) ?? { keeper: false, waiting: [], open: [] }
}

export const decideTaught = async (id: number, ok: boolean): Promise<void> =>
  void (await ask('/api/oramel/taught/decide', { p: 'oramel-decide', id, ok }, record({})))
