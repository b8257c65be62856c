// What is in a coin's pool and who holds its shares, followed on the ledger from one pool transaction to the next. The
// same rules decide what the house signs.
import { poolCoinsScript } from '#chain/pools/pool-outputs.ts'
import { poolBuyCost, poolSellProceeds } from '#chain/pools/quotes.ts'
import { coinsToAdd, type Reserves, removeGives, sharesForAdd } from '#chain/pools/shares.ts'
import { readOutputScript } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { parseBsv21 } from '#chain/tokens/read-token.ts'
import { toHex } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output, Tx } from '../../../ledger/records.ts'
import { tokenHeldIn } from '../../ordinals/tokens.ts'
import { poolLock } from './house-locks.ts'
import { assertions } from './launches.ts'

/** Shares that stay in every pool, so that it is never emptied. */
const KEPT_FOR_GOOD = 1_000n
/** #1 and #2 each earn one part in this many of what is swapped, as shares. */
const SEAT_PART = 100n

export interface Pool extends Reserves {
  total: bigint
  locked: bigint
  /** Address, or "#1" and "#2" for the seats → shares. */
  holders: ReadonlyMap<string, bigint>
  outputs: readonly Output[]
}

/** A transaction of a pool, on the ledger or about to be signed. */
interface Move {
  spends: readonly Output[]
  outputs: readonly Pick<Output, 'satoshis' | 'script'>[]
}

/** Why the house does not sign a transaction. */
export class PoolRefusal extends Error {}

/** What the first two outputs leave in the pool. */
function reservesIn(token: string, { spends, outputs }: Move): Reserves {
  const [first, second] = outputs
  const held = second && parseBsv21(second.script)
  const lock = poolLock(token)
  const coins = held?.id === token ? BigInt(held.amt) : 0n
  if (!first || !second || toHex(first.script) !== lock || coins < 1n || second.satoshis !== 1)
    throw new PoolRefusal('its first two outputs are not the pool')
  if (toHex(second.script) !== poolCoinsScript(token, coins, lock))
    throw new PoolRefusal('the coins of the pool are locked otherwise')
  const left = spends.reduce((sum, output) => {
    const spent = tokenHeldIn(output)
    return spent?.id === token ? sum + spent.amt : sum
  }, 0n)
  const made = outputs.reduce((sum, { script }) => {
    const one = parseBsv21(script)
    return one?.id === token ? sum + BigInt(one.amt) : sum
  }, 0n)
  if (made > left) throw new PoolRefusal('it makes more coins than it spends')
  return { bsv: BigInt(first.satoshis), coins }
}

/** The signed record of a pool transaction, with its author. */
function noteIn({ outputs }: Move) {
  for (const { satoshis, script } of outputs) {
    const found = satoshis === 0 ? readOutputScript(script).record : undefined
    const { record, author } = found ?? {}
    if (record?.p === 'morvik-assert' && author && isSigned(record as typeof record & { p: string }))
      return { type: record.type, payload: record.payload, author }
  }
  return null
}

const wholeIn = (payload: unknown, name: string): bigint => {
  const text = String(pick(payload, name) ?? '')
  return /^\d+$/.test(text) ? BigInt(text) : 0n
}

function afterSwap(pool: Pool, after: Reserves): Pick<Pool, 'total' | 'holders'> {
  const fair =
    after.bsv > pool.bsv
      ? after.bsv - pool.bsv >= poolBuyCost(pool.bsv, pool.coins, pool.coins - after.coins) && after.coins < pool.coins
      : pool.bsv - after.bsv <= poolSellProceeds(pool.bsv, pool.coins, after.coins - pool.coins)
  if (!fair) throw new PoolRefusal('that is not its price')
  const swapped = after.bsv > pool.bsv ? after.bsv - pool.bsv : pool.bsv - after.bsv
  const earned = (pool.total * swapped) / (2n * SEAT_PART * after.bsv)
  const holders = new Map(pool.holders)
  for (const seat of ['#1', '#2']) holders.set(seat, (holders.get(seat) ?? 0n) + earned)
  return { total: pool.total + 2n * earned, holders }
}

/**
 * The pool after a transaction; throws a refusal when that breaks a rule. `isSeat` says whether an address holds #1 or
 * #2.
 */
export function poolAfter(pool: Pool, token: string, move: Move, isSeat: (address: string, seat: string) => boolean) {
  const after = reservesIn(token, move)
  const note = noteIn(move)
  const holders = new Map(pool.holders)
  if (note?.type === 'pool-add') {
    const shares = sharesForAdd(pool.total, pool, after)
    if (shares < 1n || after.coins - pool.coins < coinsToAdd(pool, after.bsv - pool.bsv))
      throw new PoolRefusal('that is too little for a share')
    holders.set(note.author, (holders.get(note.author) ?? 0n) + shares)
    return { ...after, total: pool.total + shares, locked: pool.locked, holders }
  }
  if (note?.type === 'pool-remove') {
    const seat = pick(note.payload, 'as')
    const holder = typeof seat === 'string' ? seat : note.author
    const shares = wholeIn(note.payload, 'shares')
    const held = holders.get(holder) ?? 0n
    if (shares < 1n || shares > held || (holder !== note.author && !isSeat(note.author, holder)))
      throw new PoolRefusal('those shares are not theirs')
    const gives = removeGives(pool.total, pool, shares)
    if (pool.bsv - after.bsv > gives.bsv || pool.coins - after.coins > gives.coins)
      throw new PoolRefusal('it takes more than the shares are worth')
    holders.set(holder, held - shares)
    return { ...after, total: pool.total - shares, locked: pool.locked, holders }
  }
  return { ...after, locked: pool.locked, ...afterSwap(pool, after) }
}

function opened(ledger: Ledger, token: string): Pool | null {
  for (const { txid, record, author } of assertions(ledger, 'pool')) {
    const tx = pick(record.payload, 'token') === token ? ledger.tx(txid) : null
    if (!tx) continue
    try {
      const reserves = reservesIn(token, tx)
      const total = reserves.bsv
      const forGood = pick(record.payload, 'lockShares') === true
      const seats = forGood ? total / SEAT_PART : 0n
      const locked = forGood ? total - 2n * seats : KEPT_FOR_GOOD
      const holders = forGood ? { '#1': seats, '#2': seats } : { [author]: total - locked }
      return { ...reserves, total, locked, holders: new Map(Object.entries(holders)), outputs: tx.outputs.slice(0, 2) }
    } catch (error) {
      // Somebody's record without a pool behind it.
      if (!(error instanceof PoolRefusal)) throw error
    }
  }
  return null
}

/** The pool after each of its transactions, oldest first; none before somebody has opened one. */
export function poolStates(ledger: Ledger, token: string): Pool[] {
  const states: Pool[] = []
  for (let pool = opened(ledger, token); pool; ) {
    states.push(pool)
    const next: Tx | undefined = pool.outputs[0]?.spentBy?.tx
    // The house has signed this one, so whoever acted for a seat held it at the time.
    pool = next ? { ...poolAfter(pool, token, next, () => true), outputs: next.outputs.slice(0, 2) } : null
  }
  return states
}

/** The pool as it stands, or null before somebody has opened one. */
export const poolOf = (ledger: Ledger, token: string): Pool | null => poolStates(ledger, token).at(-1) ?? null

/** Whether a pool transaction was a swap. Those that add to the pool or take out of it say so in a record. */
export const isSwap = (move: Move): boolean => !['pool-add', 'pool-remove'].includes(String(noteIn(move)?.type))
