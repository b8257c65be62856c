// Makes explorers and indexers leave things out of their answers, or add rows that can't be read. While a fault lasts,
// the same things are missing each time.
import { listIn, pick } from '#common/json.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { hashUnit } from '#common/seeded.ts'

type Row = Record<string, unknown>
type IsLeftOut = (label: string) => boolean

interface Hole {
  /** The requests whose answers are changed. */
  path: RegExp
  change: (answer: unknown, isLeftOut: IsLeftOut) => unknown
}

const isRow = (value: unknown): value is Row => typeof value === 'object' && value !== null && !Array.isArray(value)

/** Changes the record of each address in an answer. The answer is a single record or a list of them. */
const eachAddress =
  (change: (row: Row, isLeftOut: IsLeftOut) => Row): Hole['change'] =>
  (answer, isLeftOut) => {
    const changed = (row: unknown) => (isRow(row) ? change(row, isLeftOut) : row)
    return Array.isArray(answer) ? answer.map(changed) : changed(answer)
  }

/** Shortens the list of transactions in an address's history, or its two lists of confirmed and unconfirmed ones. */
const eachHistory = (cut: (txs: unknown[], isLeftOut: IsLeftOut) => unknown[]): Hole['change'] =>
  eachAddress((row, isLeftOut) => {
    const shorter = (part: unknown) => (isRow(part) ? { ...part, result: cut(listIn(part.result), isLeftOut) } : part)
    const { nextPageToken: _, ...rest } = row
    return row.result
      ? { ...rest, result: cut(listIn(row.result), isLeftOut) }
      : { ...row, confirmed: shorter(row.confirmed), unconfirmed: shorter(row.unconfirmed) }
  })

const COINS = /explorer.*\/unspent/
const HISTORY = /\/history(\/all)?(\?|$)/
const PIECES = /\/txos\/address\/\w+\/unspent/
const SHARE_LEFT_OUT = 0.4
const SHORT_HISTORY = 2

const BAD_ROWS = [null, { outpoint: 'nowhere' }, { outpoint: `${'7'.repeat(64)}_0`, satoshis: 1, data: { bsv20: 1 } }]

const HOLES: Record<string, Hole> = {
  'no list has the coins of some addresses': {
    path: COINS,
    change: eachAddress((row, isLeftOut) => (isLeftOut(String(row.script)) ? { ...row, result: [] } : row)),
  },
  'no list has some of the coins': {
    path: COINS,
    change: eachAddress((row, isLeftOut) => {
      const isListed = (coin: unknown) => !isLeftOut(`${pick(coin, 'tx_hash')}_${pick(coin, 'tx_pos')}`)
      return { ...row, result: listIn(row.result).filter(isListed) }
    }),
  },
  'histories leave out transactions': {
    path: HISTORY,
    change: eachHistory((txs, isLeftOut) => txs.filter((tx) => !isLeftOut(String(pick(tx, 'tx_hash') ?? tx)))),
  },
  'histories are cut short': { path: HISTORY, change: eachHistory((txs) => txs.slice(0, SHORT_HISTORY)) },
  'some addresses are answered with an error': {
    path: /explorer.*\/(balance|unspent)/,
    change: eachAddress((row, isLeftOut) => {
      const { address } = row
      return typeof address === 'string' && isLeftOut(address) ? { address, error: 'timed out' } : row
    }),
  },
  'the indexer leaves out pieces': {
    path: PIECES,
    change: (answer, isLeftOut) => listIn(answer).filter((row) => !isLeftOut(String(pick(row, 'outpoint')))),
  },
  'the indexer gives rows that nobody can read': {
    path: PIECES,
    change: (answer) => [...BAD_ROWS, ...listIn(answer)],
  },
}

export const HOLE_NAMES = Object.keys(HOLES)

/** Switches on one of these faults until the returned function is called. `place` decides which things are left out. */
export function makeHoles(name: string, place: number): () => void {
  const hole = HOLES[name]
  if (!hole) return () => {}
  const isLeftOut = (label: string) => hashUnit(String(place), label) < SHARE_LEFT_OUT
  return answerRequests(async (url, init) => {
    const answer = await fetch(url, init)
    return hole.path.test(url) && answer.ok ? Response.json(hole.change(await answer.json(), isLeftOut)) : answer
  })
}
