// Tokens: sent to somebody, bought from a pool, and put into one.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { poolBuyCost, poolCoinsForSats } from '#chain/pools/quotes.ts'
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { makeToken } from '../../../network/assets.ts'
import { poolStates } from '../../../network/services/reader/coins/pool-book.ts'
import { type Kind, lockOf, paidTo, type Town, typedInDollars } from './town.testing.ts'

/** Satoshis and coins in a pool. */
const POOL = [1_000_000n, 50_000_000n] as const
/**
 * What the coin's index charges for listing the outputs of a trade: those in the pool, and those that come back to the
 * wallet.
 */
const INDEXING = 2_000

/** Makes a new coin with a pool. `moved` returns how many times the pool has changed since then. */
async function openPool({ network, me }: Town) {
  const token = makeToken(network.main, me.address, { sym: 'LANT', amt: 2n * POOL[1] })
  await window.quenrix.wallet.openPool({ token, bsvSats: Number(POOL[0]), coins: String(POOL[1]) })
  return { token, moved: () => poolStates(network.main, token).length - 1 }
}

export const TOKENS = {
  'sends tokens': ({ network, me }, id) => {
    const token = makeToken(network.main, me.address, { sym: 'GOLD', amt: 100 })
    const to = addressOf(publicKeyOf(sha256(utf8(`holder ${id}`))))
    return {
      press: () => window.quenrix.wallet.sendToken({ id: token, amt: '30', dec: 0, to }),
      cost: () => 1,
      came: () => paidTo(network, lockOf(network, to)).length,
    }
  },

  'sends MNEE': ({ network, me }, id) => {
    const to = addressOf(publicKeyOf(sha256(utf8(`dollars ${id}`))))
    network.mnee.issue(me.address, 100_000)
    const came = () => network.mnee.heldBy(to).length
    return {
      press: () => window.quenrix.mnee.send(to, 0.5),
      cost: () => 50_000,
      paid: () => came() * 50_000,
      handOver: '/transfer',
      came,
    }
  },

  'buys from a pool': async (town) => {
    const { token, moved } = await openPool(town)
    let spend = 0
    return {
      press: () => {
        spend = typedInDollars(town.network, 40_000)
        return window.quenrix.wallet.poolSwap({ token, side: 'buy', spendSats: spend, maxSats: spend })
      },
      cost: () => Number(poolBuyCost(...POOL, poolCoinsForSats(...POOL, BigInt(spend)))) + INDEXING,
      came: moved,
    }
  },

  'adds to a pool': async (town) => {
    const { token, moved } = await openPool(town)
    let bsvSats = 0
    return {
      press: () => {
        bsvSats = typedInDollars(town.network, 40_000)
        return window.quenrix.wallet.addToPool({ token, bsvSats })
      },
      cost: () => bsvSats + INDEXING,
      came: moved,
    }
  },
} satisfies Record<string, Kind>
