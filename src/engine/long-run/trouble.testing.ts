// The troubles of the long run, switched on one after another.
import { useRequest as answerRequests } from '#common/request.ts'
import type { Network } from '../../../network/open.ts'
import type { Faults } from '../../../network/service.ts'

const MINUTE = 60_000

type Trouble = readonly (readonly [service: string, faults: Faults])[]

/** The ways to the miners that are tried after the first, and the question whether a payment arrived. */
const OTHER_WAYS: Trouble = [
  ['reader', { drop: true }],
  ['fallback-reader', { drop: true }],
  ['explorer', { drop: true, only: '/tx/' }],
]

const TROUBLES: readonly Trouble[] = [
  // An answer is lost after the payment was taken; a second way to send it is there, or none.
  [['arc', { loseAnswer: true, times: 2 }]],
  [['explorer', { loseAnswer: true, only: '/tx/raw', times: 2 }]],
  [['arc', { loseAnswer: true }], ...OTHER_WAYS],
  [['arc', { drop: true }], ...OTHER_WAYS],
  [['arc', { refuse: { status: 500 }, times: 3 }]],
  // Services lag behind, or answer to nobody for a while.
  [['explorer', { lag: MINUTE }]],
  [['ordinals', { lag: 5 * MINUTE }]],
  [['explorer', { drop: true, times: 4 }]],
  [['ordinals', { refuse: { status: 503 }, times: 5 }]],
  // A rate limit.
  [['explorer', { refuse: { status: 429, retryAfter: 0.02 }, times: 4 }]],
  [['ordinals', { refuse: { status: 429 }, times: 1 }]],
]

const BAD_ROWS = [null, { outpoint: 'nowhere' }, { outpoint: `${'7'.repeat(64)}_0`, satoshis: 1, data: { bsv20: 1 } }]

/** The indexer puts rows into its lists that nobody can read, until the returned function is called. */
function badRows(): () => void {
  return answerRequests(async (url, init) => {
    const answer = await fetch(url, init)
    if (!/\/txos\/address\/\w+\/unspent/.test(url) || !answer.ok) return answer
    const rows: unknown = await answer.json()
    return Response.json(Array.isArray(rows) ? [...BAD_ROWS, ...rows] : rows)
  })
}

/** Makes some trouble, or none; the returned function ends it. */
export function makeTrouble(network: Network, next: (below: number) => number): () => void {
  const trouble = TROUBLES[next(TROUBLES.length + 3)]
  if (!trouble) return next(2) === 0 ? badRows() : () => {}
  for (const [service, faults] of trouble) network.fault(service, faults)
  return () => {
    for (const [service] of trouble) network.fault(service, null)
  }
}
