// Questions that people bet on, as the reader reports them. Who may open a pot is read from the chain.
import { agreeToPayees } from '#chain/payments/known-payees.ts'
import { canHoldPot, potScriptHex } from '#chain/scripts/prediction-pot.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import {
  allOf,
  flag,
  listOf,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  TXID,
  text,
} from '#common/shape.ts'
import { plainText, recordsOnChain } from '#people/reader/chain-records.ts'
import { askReader } from '#reader/answer.ts'

export type Side = 'yes' | 'no'
export type Outcome = Side | 'void'
const OUTCOMES = oneOf('yes', 'no', 'void')

const Bet = record({ side: oneOf('yes', 'no'), sats: number, ts: or(number, 0) })

export const Question = record({
  txid: TXID,
  q: text,
  about: maybe(text),
  yesPct: or(number, 50),
  total: or(number, 0),
  open: or(flag, false),
  closes: or(number, 0),
  outcome: maybe(OUTCOMES),
  resolution: orNull(record({ outcome: orNull(OUTCOMES) })),
  arbiters: or(allOf(text), []),
  potScript: maybe(text),
  bets: listOf(Bet),
})
export type Question = Read<typeof Question>

/** Asks only the reader's first host, because odds and pots come from that host alone. */
const ask = <Value>(path: string, shape: Shape<Value>): Promise<Value> =>
  askReader(`/api/${path}`, shape, { first: true })

export const readQuestions = async (): Promise<Question[]> =>
  (await ask('markets', record({ markets: listOf(Question) }))).markets

export const readQuestion = (txid: string): Promise<Question> => ask(`market/${txid}`, Question)

/** The keys that can open the pot of a new question. */
export async function readArbiters(): Promise<string[]> {
  const { ready, keys } = await ask('arbiters', record({ ready: or(flag, false), keys: or(allOf(text), []) }))
  if (!ready || !canHoldPot(keys)) throw new Failure('refused', 'Two arbiters need to publish their keys first.')
  return keys
}

export const outcomeOf = ({ outcome, resolution }: Question): Outcome | null => outcome ?? resolution?.outcome ?? null

/**
 * The pot of a question, made from the keys in the question's own transaction. So a reader that lies can't redirect
 * anybody's money, nor turn a bet around by rewording the question.
 */
export async function potOf({ txid, potScript, q }: Question, satoshis: number): Promise<string> {
  const records = await recordsOnChain(txid)
  const asked = records.find((said) => said.p === 'morvik-assert' && said.type === 'market')
  const keys = pick(asked, 'payload', 'arbiters')
  if (!Array.isArray(keys) || !keys.every((key) => typeof key === 'string'))
    throw new Failure('busy', 'The question could not be checked on chain just now, so nothing was bet.')
  // Bet only if the network knows at least two of the keys, because anybody can ask a question with keys of their own.
  const known = (await readArbiters()).map((key) => key.toLowerCase())
  if (keys.filter((key) => known.includes(key.toLowerCase())).length < 2)
    throw new Failure('refused', 'The arbiters of this pot are not known, so nothing was bet.')
  const pot = potScriptHex(txid, keys)
  if (pot !== potScript?.toLowerCase() || plainText(pick(asked, 'payload', 'q')) !== plainText(q))
    throw new Failure('refused', "This market's pot does not match its question, so nothing was bet.")
  await agreeToPayees({
    name: 'arbiters',
    keys: known,
    satoshis,
    title: 'Trust the new arbiters?',
    message:
      'The network names different arbiters than when you last bet, and any two of them can open the pots of all questions. Somebody may have sold their seat. If you have not heard of it, wait.',
  })
  return pot
}
