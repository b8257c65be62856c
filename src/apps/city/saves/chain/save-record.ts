// Signs a save as a record, and has it written on chain.
import { deadline, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce, SPONSOR_PATH } from '#reader/reader.ts'
import { encodeActionLog, type LogEntry } from '../../sim/saved/action-log.ts'
import type { CitySavePart } from './cut-save.ts'

const NAME_MAX = 40
const ANSWER_MS = 30_000

type SignedSave = SignedRecord<{
  p: string
  /** The txid of the save before. */
  parent?: string
  payload: {
    parcel: string
    from: number
    to: number
    log: readonly LogEntry[]
    hash: string
    name: string
  }
}>

/** A save that has no answer yet, so nobody knows whether it is on chain. */
export interface Unanswered {
  record: SignedSave
  /** How many actions the save holds. */
  actions: number
}

export async function signSave(parcel: string, part: CitySavePart, parent: string | null): Promise<SignedSave> {
  const { rules, from, to, log, hash, pop, year, name, funds, army, approval } = part
  const payload = {
    parcel,
    rules,
    from,
    to,
    log: encodeActionLog(log),
    hash,
    pop,
    year,
    name: name.slice(0, NAME_MAX),
    funds,
    army,
    approval,
  }
  return window.quenrix.wallet.signRecord({
    p: 'morvik-assert',
    type: 'vivevizu-save',
    app: 'vivevizu',
    ...(parent !== null && { parent }),
    payload,
    t: unixNow(),
  })
}

/** Has a save written on chain, and returns its txid. After any failure except "refused", the save may be on chain. */
export async function postSave(payload: SignedSave): Promise<string> {
  // Ask only one host: a second one would write again what the first has already written.
  const post = { ...jsonPost({ kind: 'post', payload }), signal: deadline(ANSWER_MS) }
  const answer = await readAnswer(await readerFetchOnce(SPONSOR_PATH, post))
  const { txid } = answer.body
  if (answer.ok && typeof txid === 'string' && txid) return txid
  const refusal = refusalOf(answer, `the reader answered ${answer.status}`)
  throw answer.ok ? new Failure('outcome-unknown', refusal.message) : refusal
}
