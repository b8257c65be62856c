// Crask: ?at=mine opens the pool, ?desktop=1 pretends to be a computer.
import { now } from '#common/clock.ts'
import type { AnswerNodeState, NodeStats } from '#people/desktop-host.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import Node from './node.tsx'

/**
 * Gives a time in seconds, as the pool does, although the clock counts milliseconds. A negative
 * number lies ahead: ago(-40_000) is about 11 hours from now, which serves as the next payout.
 */
const ago = (seconds: number) => now() / 1000 - seconds
const STATS: NodeStats = {
  on: true,
  state: 'running',
  diskGB: 2,
  kept: 38_204,
  keptMB: 912,
  fetched: 5118,
  proofs: 2046,
  credit: 184_300,
  paid: 1_100_000,
  progress: { done: 38_204, of: 41_960 },
}
/**
 * Because the model is already there, the panel shows the switch and the figures and not the
 * download.
 */
const ANSWERING: AnswerNodeState = {
  have: true,
  on: true,
  state: 'answering',
  needGB: 18,
  memoryGB: 32,
  brain: { card: 'A card of 12 GB' },
  answered: 17,
  earned: { answers: 1204, sats: 412_000 },
}

const App = () => {
  // Whatever is set, the same state comes back, so a switch on this stage doesn't change what is
  // shown.
  const playing = <State,>(state: State) => ({ get: async () => state, set: async () => state })
  // The fakes are put in place before Node is returned, so its first render already finds them.
  // Each subscription returns an empty function because the page's effects use it as their
  // cleanup. The models need no pull here, since the download isn't offered.
  if (new URLSearchParams(location.search).has('desktop'))
    Object.assign(window.quenrix, {
      node: { ...playing(STATS), onStats: () => () => {} },
      oramelNode: { ...playing(ANSWERING), onState: () => () => {} },
      oramel: { models: { onPulled: () => () => {} } },
    })
  return <Node />
}

/**
 * The address in the miner's path and the one the wallet gives out must be the same, or the page
 * would ask for a miner that has no answer here. The old machine leaves out its online flag and
 * its hashrate, which shows how an idle one looks.
 */
export const Crask = () => (
  <AppStage
    answers={{
      '/api/pool': {
        url: 'stratum+tcp://pool.example:3333',
        listening: true,
        miners: 41,
        machines: 118,
        hashrate: 9.4e15,
        paid: { sats: 412_000_000 },
        lastRound: ago(40_000),
        nextRound: ago(-40_000),
        poolAddress: IDENTITY.address,
      },
      [`/api/pool/miner/${IDENTITY.address}`]: {
        machines: [
          { worker: 'shed', online: true, hashrate: 98.4e12, lastShare: ago(130), accepted: 41_208 },
          { worker: 'attic', online: true, hashrate: 13.5e12, lastShare: ago(3), accepted: 12_877 },
          { worker: 'old-one', lastShare: ago(530_000), accepted: 902 },
        ],
        hashrate: 111.9e12,
        sinceLastRound: { estimate: 1_840_000 },
        owed: 210_000,
        paid: 126_080_000,
        payouts: [{ at: ago(40_000), amount: 1_260_000, txid: 'ab'.repeat(32) }],
      },
    }}
    ways={{ mine: ['Mine'] }}
    facade={{
      wallet: { state: sampleState(), receiveAddress: { address: IDENTITY.address, path: '', sourceId: '' } },
    }}
    app={() => <App />}
  />
)
