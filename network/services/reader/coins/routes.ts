// The paths of the coins' market: launches, pools, and the house's signature for a pool's outputs.
import { Transaction } from '@bsv/sdk'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { coinsToAdd, sharesForAdd } from '#chain/pools/shares.ts'
import { isTxid } from '#chain/tx/read.ts'
import { pick } from '#common/json.ts'
import type { Output } from '../../../ledger/records.ts'
import { type Call, Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { deployOf, fundAddressOf } from '../../ordinals/tokens.ts'
import { arbiterKeys, questionOf, questionsOf } from '../apps/predictions.ts'
import { heldAt } from './held.ts'
import { holdersOf } from './holders.ts'
import { FOUNDERS, housePub, POT, poolKey, poolLock, SEAT_KEYS } from './house-locks.ts'
import { assertions, launchOf } from './launches.ts'
import { marketOf, marketsOf } from './market.ts'
import { poolOpener } from './open-pools.ts'
import { type Pool, PoolRefusal, poolAfter, poolOf } from './pool-book.ts'
import { PotDesk } from './pot-desk.ts'

/**
 * Answers the market's requests from the main ledger and signs for the house where a pool's
 * outputs are spent. The routes share one desk and one pool opener, made when coinRoutes is
 * called, so a sale to the desk shows in later market pages. Requests for markets or a pool's
 * state first open the pools that are due and then read the ledger. For a signature, cosign
 * rebuilds the spent outputs from the ledger, lets the pool book judge the move, and only then
 * signs.
 */
const ADDRESSES_MAX = 40
const SEATS = ['#1', '#2']

export function coinRoutes(world: World): Routes {
  const { main, numbers } = world
  // The desk remembers paid transfers and bought steps in memory, so it must be this one object
  // for quotes, sales and markets. A second one would pay for the same transfer again.
  const potDesk = new PotDesk(main)
  /** Called whenever somebody looks at the market, so that pools open when they are due. */
  const openDuePools = poolOpener(main)

  const launchIn = ({ part }: Call) => {
    // A path may write the outpoint with a dot, while the ledger's ids join transaction and output
    // by an underscore.
    const launch = launchOf(main, part('id').replace('.', '_'))
    if (!launch) throw new Refused(404, { error: 'No such launch.' })
    return launch
  }

  // An address can hold several numbers; holding number 1 makes it the seat "#1".
  const isSeat = (address: string, seat: string): boolean =>
    (numbers.get(address) ?? []).some((number) => `#${number}` === seat)

  const holding = (pool: Pool, holder: string) => {
    const shares = pool.holders.get(holder) ?? 0n
    const worth = (side: bigint) => String((side * shares) / pool.total)
    // Shares are whole bigints, so the part is scaled up before dividing and cut to six decimals:
    // 1 share of 3 gives 333,333 / 1,000,000 = 0.333333. The worth of each side is rounded down as
    // well.
    const part = Number((shares * 1_000_000n) / pool.total) / 1_000_000
    return { shares: String(shares), part, bsv: worth(pool.bsv), coins: worth(pool.coins) }
  }

  // The seats' shares are kept under "#1" and "#2" and not under an address, so they are listed
  // apart from what the address holds itself.
  const positionOf = (pool: Pool, address: string) => ({
    ...holding(pool, address),
    seats: SEATS.filter((seat) => isSeat(address, seat)).map((seat) => ({ as: seat, ...holding(pool, seat) })),
  })

  const addQuote = (pool: Pool, sats: bigint) => {
    const coins = coinsToAdd(pool, sats)
    // Uses the same two functions by which the pool book judges an addition, so the quote and the
    // later signature rest on the same arithmetic.
    const shares = sharesForAdd(pool.total, pool, { bsv: pool.bsv + sats, coins: pool.coins + coins })
    return shares > 0n
      ? { coins: String(coins), shares: String(shares) }
      : { error: 'That is too little to make a share of this pool.' }
  }

  const poolState = async ({ part, query }: Call) => {
    await openDuePools()
    const token = part('token').replace('.', '_')
    if (!deployOf(main, token)) return { open: false, why: 'nobody knows this coin' }
    const pool = poolOf(main, token)
    // The lock and the fund address follow from the token alone, so they can be told before a pool
    // exists.
    const place = { lock: poolLock(token), fundAddress: fundAddressOf(token) }
    if (!pool) return { open: false, ...place, kind: 'v2', house: housePub(), founders: FOUNDERS }
    const holder = query.get('for')
    const sats = query.get('add')
    return {
      open: true,
      ...place,
      bsv: String(pool.bsv),
      coins: String(pool.coins),
      outputs: pool.outputs.map(({ tx, vout }) => ({ outpoint: `${tx.txid}_${vout}` })),
      shares: { total: String(pool.total), locked: String(pool.locked) },
      ...(holder && { position: positionOf(pool, holder) }),
      ...(sats && /^\d+$/.test(sats) && { addQuote: addQuote(pool, BigInt(sats)) }),
    }
  }

  /** Signs for the pool's outputs if the transaction keeps the pool's rules. */
  const cosign = async (call: Call) => {
    const token = call.part('token').replace('.', '_')
    const { tx: hex } = await recordIn(call)
    const transaction = parsed(hex)
    const spends = transaction.inputs.map(({ sourceTXID = '', sourceOutputIndex }): Output => {
      const output = main.tx(sourceTXID)?.outputs[sourceOutputIndex]
      // An unknown output and a spent one get the same answer, as the transaction can no longer go
      // through in either case.
      if (!output || output.spentBy) throw new Refused(409, { error: 'something it spends is gone' })
      return output
    })
    const pool = poolOf(main, token)
    // Both outputs of the current pool must be among the inputs, or reserves could be left behind.
    // The comparison is by object, so both sides have to come from the same ledger. Without a pool
    // this refuses as well.
    if (!pool?.outputs.every((output) => spends.includes(output)))
      throw new Refused(409, { error: 'the pool has moved on' })
    const outputs = transaction.outputs.map(({ satoshis = 0, lockingScript }) => ({
      satoshis,
      script: lockingScript.toUint8Array(),
    }))
    try {
      // Only the refusal matters here and the new state is dropped; the pool moves on once the
      // transaction is on the ledger. Unlike the replay of past moves, this check asks who really
      // holds the seat.
      poolAfter(pool, token, { spends, outputs }, isSeat)
    } catch (error) {
      if (error instanceof PoolRefusal) throw new Refused(400, { error: error.message })
      throw error
    }
    const house = unlockerFor(poolKey(token))
    const unlocks: Record<string, string> = {}
    for (const [index, output] of spends.entries()) {
      const input = transaction.inputs[index]
      if (!input || !pool.outputs.includes(output)) continue
      // A parsed transaction names its sources only by id, but a signature also covers the amount
      // and script of the output being spent, so the source is attached first.
      input.sourceTransaction = Transaction.fromBinary([...output.tx.raw])
      // Keyed by input index, so the caller can put each one in its place. The other inputs are
      // skipped and remain for their owners to sign.
      unlocks[index] = (await house.sign(transaction, index)).toHex()
    }
    return { unlocks }
  }

  return {
    // The people in the seats settle questions; the seats' own keys open pots.
    'GET /api/arbiters': () => ({
      ready: world.reader.arbitersReady,
      pot: POT,
      keys: arbiterKeys(world).length > 1 ? arbiterKeys(world) : SEAT_KEYS,
      desk: { pot: POT, keys: SEAT_KEYS },
      seats: SEAT_KEYS.map((key, seat) => ({
        seat,
        key,
        holder: [...numbers].find(([, held]) => held.includes(seat))?.[0] ?? null,
      })),
    }),
    'GET /api/launches': () => ({
      launches: assertions(main, 'launch').flatMap(({ txid }) => {
        const launch = launchOf(main, txid)
        // A record that does not lead to a readable launch is left out instead of failing the
        // whole list.
        return launch ? [{ txid, token: launch.token, sym: launch.sym, name: launch.name, ok: launch.ok }] : []
      }),
    }),
    'GET /api/launch/:id/holders': ({ part }) => {
      const id = part('id').replace('.', '_')
      // A coin may have a pool without ever having been launched.
      const token = launchOf(main, id)?.token ?? id
      if (!deployOf(main, token)) throw new Refused(404, { error: 'No such coin.' })
      const holders = holdersOf(main, token)
      return { holders, total: holders.reduce((sum, { amount }) => sum + amount, 0) }
    },
    'GET /api/v1/coins': ({ query }) => ({
      coins: assertions(main, 'launch')
        .map(({ record, author }) => ({ token: pick(record.payload, 'token'), creator: author }))
        .reverse()
        .slice(0, Number(query.get('limit')) || 50),
    }),
    'GET /api/launch/:id': (call) => {
      const launch = launchIn(call)
      // The scripts are dropped unless the query names "scripts", whatever its value.
      const steps = call.query.has('scripts') ? launch.steps : launch.steps.map(({ script: _, ...step }) => step)
      return { ...launch, steps }
    },
    'GET /api/launch/:id/sellquote': (call) => potDesk.quote(launchIn(call), slicesIn(call.query.get('slices'))),
    'POST /api/launch/:id/sell': async (call) => {
      const { transfer, payTo, slices, raw } = await recordIn(call)
      // The desk turns the first request for a transfer away with a 409, so a seller has to send
      // the same order again. Once paid, a repeat returns the earlier amount without a second
      // payment.
      return potDesk.sell(launchIn(call), {
        transfer: String(transfer),
        payTo: String(payTo),
        slices: slicesIn(slices),
        ...(typeof raw === 'string' && { raw }),
      })
    },
    // Coins and questions share two paths.
    'GET /api/markets': async () => {
      await openDuePools()
      return { coins: marketsOf(main, potDesk), markets: questionsOf(world) }
    },
    'GET /api/market/:token': async ({ part, query }) => {
      // A bare transaction id means a question; a coin's id also has an output number, so it falls
      // through to the market.
      if (isTxid(part('token'))) return questionOf(world, part('token'))
      await openDuePools()
      const market = marketOf(main, part('token').replace('.', '_'), { frame: query.get('tf'), desk: potDesk })
      if (!market) throw new Refused(404, { error: "That is not one of the network's coins." })
      return market
    },
    // The order book is read off the ledger, so the listing is in it already.
    'POST /api/market/ask': async (call) => {
      if (!main.tx(String((await recordIn(call)).txid))) throw new Refused(404, { error: 'No such listing.' })
      return { ok: true }
    },
    'GET /api/tokens/held': ({ query }) => {
      // Dropping empty pieces makes a missing or empty list mean no addresses, not one address
      // without a name.
      const addresses = (query.get('addrs') ?? '').split(',').filter(Boolean)
      if (addresses.length > ADDRESSES_MAX) throw new Refused(400, { error: 'That is more than 40 addresses.' })
      return { tokens: heldAt(main, addresses, potDesk), failed: [] }
    },
    'GET /api/pool/:token': poolState,
    'POST /api/pool/:token/cosign': cosign,
  }
}

/**
 * Yields at least one whole slice: "2.7" becomes 2, while a missing value, "abc" and -3 all become
 * 1. The desk's quote then cuts the number to the steps it can take back.
 */
const slicesIn = (value: unknown): number => Math.max(1, Math.floor(Number(value) || 0))

/**
 * Turns a parsing failure into a 400, so bad input is reported as the caller's mistake and not as
 * a failure of the service.
 */
function parsed(hex: unknown): Transaction {
  try {
    return Transaction.fromHex(String(hex))
  } catch {
    throw new Refused(400, { error: 'that is no transaction' })
  }
}
