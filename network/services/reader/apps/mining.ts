// The network's pool: who mines there, and what they are paid.
import { unixNow } from '#common/clock.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import type { AppService } from './apps.ts'

interface MiningDesk {
  listening: boolean
  /** Whether miners can reach it from outside. */
  reachable: boolean
  /** Whether the service that pays the pool answers; `error` says why not. */
  upstream: { ok: boolean; error?: string }
}

const DAY = 86_400

export const mining: AppService<MiningDesk> = {
  desk: () => ({ listening: true, reachable: true, upstream: { ok: true } }),
  routes: ({ main }, desk) => {
    // A real payment, so that people can look it up.
    let payout = ''
    const paid = () => {
      payout ||= main.pay(HOUSE_ADDRESS, 1_260_000).txid
      return payout
    }
    return {
      'GET /api/pool': () => ({
        url: 'stratum+tcp://pool.example:3333',
        listening: desk.listening,
        reachable: desk.reachable,
        upstream: { ...desk.upstream, mode: 'PPS+', fee: 0.03 },
        youGet: 0.96,
        cut: 0.01,
        minPayout: 5000,
        miners: 41,
        machines: 118,
        hashrate: 9.4e15,
        paid: { sats: 412_000_000 },
        lastRound: unixNow() - DAY / 2,
        nextRound: unixNow() + DAY / 2,
        poolAddress: HOUSE_ADDRESS,
      }),
      'GET /api/pool/miner/:address': () => ({
        machines: [
          ...[{ worker: 'shed', online: true, hashrate: 98.4e12, lastShare: unixNow() - 130, accepted: 41_208 }],
          ...[
            {
              worker: 'old-one',
              online: false,
              hashrate: 0,
              lastShare: unixNow() - 6 * DAY,
              accepted: 902,
              rejected: 3,
            },
          ],
        ],
        hashrate: 98.4e12,
        sinceLastRound: { estimate: 1_840_000 },
        owed: 210_000,
        paid: 1_260_000,
        payouts: [{ round: 7, at: unixNow() - DAY / 2, amount: 1_260_000, txid: paid() }],
      }),
    }
  },
}
