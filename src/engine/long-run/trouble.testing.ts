// The troubles of the long run, switched on one after another.
import type { Network } from '../../../network/open.ts'
import type { Faults } from '../../../network/service.ts'
import { HOLE_NAMES, makeHoles } from './holes.testing.ts'

const MINUTE = 60_000

type Trouble = readonly (readonly [service: string, faults: Faults])[]

/** Leaves ARC as the only way to the miners. The explorer can't even say whether a payment has arrived. */
const OTHER_WAYS: Trouble = [
  ['reader', { drop: true }],
  ['fallback-reader', { drop: true }],
  ['explorer', { drop: true, only: '/tx/' }],
]

const TROUBLES: readonly Trouble[] = [
  // A service that should take a payment fails or can't be reached, or its answer is lost. In some cases, there is no
  // other way to the miners.
  [['arc', { loseAnswer: true, times: 2 }]],
  [['explorer', { loseAnswer: true, only: '/tx/raw', times: 2 }]],
  [['arc', { loseAnswer: true }], ...OTHER_WAYS],
  [['arc', { drop: true }], ...OTHER_WAYS],
  [['arc', { refuse: { status: 500 }, times: 3 }]],
  // Services lag a little behind.
  [['explorer', { lag: MINUTE }]],
  [['ordinals', { lag: 5 * MINUTE }]],
  // The explorer is a block or two behind, in all its answers or only in some.
  [['explorer', { lag: 15 * MINUTE }]],
  [['explorer', { lag: 15 * MINUTE, only: 'unspent' }]],
  [['explorer', { lag: 15 * MINUTE, only: 'balance' }]],
  // A service answers nobody for a while.
  [['explorer', { drop: true, times: 4 }]],
  [['ordinals', { refuse: { status: 503 }, times: 5 }]],
  // A rate limit.
  [['explorer', { refuse: { status: 429, retryAfter: 0.02 }, times: 4 }]],
  [['explorer', { refuse: { status: 429, retryAfter: 0.02 }, only: 'address', times: 40 }]],
  [['ordinals', { refuse: { status: 429 }, times: 1 }]],
]

/** Switches on a random fault, or none. The returned function ends it. */
export function makeTrouble(network: Network, next: (below: number) => number): () => void {
  const kind = next(TROUBLES.length + HOLE_NAMES.length + 2)
  const trouble = TROUBLES[kind]
  if (!trouble) return makeHoles(HOLE_NAMES[kind - TROUBLES.length] ?? '', next(1_000))
  for (const [service, faults] of trouble) network.fault(service, faults)
  return () => {
    for (const [service] of trouble) network.fault(service, null)
  }
}
