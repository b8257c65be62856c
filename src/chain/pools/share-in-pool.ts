// Opens a coin's pool, adds to it for shares, and takes shares out again.
import { type Failure, refused } from '#common/errors.ts'
import { listIn, pick } from '#common/json.ts'
import type { ScriptPayment } from '#common/types/payments.ts'
import { textIn, wholeNumber } from '../indexer/rows.ts'
import { identityAddressOf, planPayment } from '../tokens/held-tokens.ts'
import { payOnce } from '../tokens/pay-once.ts'
import { asInputs, tokenChange, tokensHome } from '../tokens/pay-tokens.ts'
import type { TokenWallet } from '../wallet.ts'
import { openOnce } from './opened-here.ts'
import { indexingOutput, payTo, poolOutputs, poolRecord } from './pool-outputs.ts'
import { askPool, fundAddressIn, type PoolPlace, poolPlace, readOpenPool } from './read-pool.ts'
import { coinsToAdd, removeGives, sharesForAdd } from './shares.ts'

const LEAST_SATS = 1_000

const moved = (): Failure => refused("The pool's price moved since you looked. Check it and try again.")

type Sent = Pick<ScriptPayment, 'txid' | 'rawTx'>
const sent = ({ txid, rawTx }: ScriptPayment): Sent => ({ txid, rawTx })

interface NamedOrder extends PoolPlace {
  app?: string
}

interface OpenOrder extends NamedOrder {
  bsvSats: number
  coins: string
  /** Whether what goes in stays in the pool for good. The wallet then gets no shares. */
  lockShares?: boolean
}

/**
 * The parties that share the pool's lock, as the record of a new pool has to name them; null if the reader does not
 * name them all.
 */
function partiesIn(answer: unknown): object | null {
  const [house, founders, owner, cosigner] = ['house', 'founders', 'owner', 'cosigner'].map((name) =>
    pick(answer, name),
  )
  if (pick(answer, 'kind') === 'v2' && house && founders) return { lock: 'v2', house, founders }
  return owner && cosigner ? { owner, cosigner } : null
}

/** Starts a pool with satoshis and coins of the wallet. */
export async function openPoolFor(wallet: TokenWallet, order: OpenOrder): Promise<Sent> {
  const { token, bsvSats, coins, lockShares } = order
  const wish = { open: token, bsvSats, coins, lockShares }
  const { payment } = await openOnce(poolPlace(order).token, (onSigned) =>
    payOnce(wallet, wish, () => planOpening(wallet, order), onSigned),
  )
  return sent(payment)
}

async function planOpening(wallet: TokenWallet, order: OpenOrder) {
  const place = poolPlace(order)
  const { token } = place
  const answer = await askPool(place)
  if (pick(answer, 'open') === true) throw refused("This coin's pool is open already: add to it by swapping.")
  const lock = textIn(pick(answer, 'lock'))
  const parties = partiesIn(answer)
  if (!lock || !parties) {
    const why = textIn(pick(answer, 'why'))
    throw refused(why ? `The pool cannot open: ${why}.` : 'The reader did not say where the pool locks.')
  }
  const fundAddress = fundAddressIn(answer)
  const coins = wholeNumber(order.coins) ?? 0n
  if (coins < 1n) throw refused('Put some of the coin in the pool.')
  const sats = Math.floor(order.bsvSats)
  if (!(sats >= LEAST_SATS)) throw refused('Put at least 1,000 sats in the pool.')

  const { use, change } = await planPayment(wallet, { id: token, amt: String(coins) })
  const back = tokenChange(wallet, token, change)
  const payload = { token, ...parties, bsv: 0, coins: 1, ...(order.lockShares && { lockShares: true }) }
  const outputs = [
    ...poolOutputs(token, lock, { bsv: BigInt(sats), coins }),
    ...back,
    indexingOutput(fundAddress, 1 + back.length),
    await poolRecord(wallet, 'pool', payload, order.app),
  ]
  return { outputs, inputs: asInputs(use), coins, sats: BigInt(sats) }
}

interface AddOrder extends NamedOrder {
  bsvSats: number
  /** The most coins to put in. If more are needed, the price has moved, and nothing is added. */
  maxCoins?: string
}

/** Puts satoshis and coins into a pool at its price, in return for shares of the pool. */
export async function addToPoolFor(
  wallet: TokenWallet,
  order: AddOrder,
): Promise<Sent & { coins: string; shares: string }> {
  const wish = { add: order.token, bsvSats: order.bsvSats }
  const { payment, coins, shares } = await payOnce(wallet, wish, () => planAddition(wallet, order))
  return { ...sent(payment), coins: String(coins), shares: String(shares) }
}

async function planAddition(wallet: TokenWallet, order: AddOrder) {
  const place = poolPlace(order)
  const { token } = place
  const sats = Math.floor(order.bsvSats)
  if (!(sats >= LEAST_SATS)) throw refused('Add at least 1,000 sats.')
  const pool = await readOpenPool(wallet, place)
  const coins = coinsToAdd(pool, BigInt(sats))
  if (order.maxCoins !== undefined && coins > (wholeNumber(order.maxCoins) ?? 0n)) throw moved()
  const after = { bsv: pool.bsv + BigInt(sats), coins: pool.coins + coins }
  const shares = sharesForAdd(pool.shares, pool, after)
  if (shares < 1n) throw refused('That is too little to make a share of this pool.')

  const { use, change } = await planPayment(wallet, { id: token, amt: String(coins) })
  const back = tokenChange(wallet, token, change)
  const outputs = [
    ...poolOutputs(token, pool.lock, after),
    ...back,
    indexingOutput(pool.fundAddress, 1 + back.length),
    await poolRecord(wallet, 'pool-add', { token }, order.app),
  ]
  return { outputs, inputs: [...pool.inputs, ...asInputs(use)], coins, sats: BigInt(sats), shares }
}

interface TakeOrder extends NamedOrder {
  /** How many shares to take out; all of them if missing. */
  shares?: string
  /** Takes the shares of user #1 or #2 instead of the wallet's own. The wallet has to hold that user number. */
  as?: '#1' | '#2'
  /** The least that the shares must bring. If they would bring less, nothing is taken out. */
  minSats?: number
  minCoins?: string
}

/** Takes shares out of a pool: satoshis and coins come to the wallet. */
export async function takeFromPoolFor(
  wallet: TokenWallet,
  order: TakeOrder,
): Promise<Sent & { sats: string; coins: string; shares: string }> {
  const wish = { take: order.token, shares: order.shares, as: order.as }
  const { payment, sats, coins, shares } = await payOnce(wallet, wish, () => planTaking(wallet, order))
  return { ...sent(payment), sats: String(sats), coins: String(coins), shares: String(shares) }
}

async function planTaking(wallet: TokenWallet, order: TakeOrder) {
  const { as } = order
  if (as && as !== '#1' && as !== '#2') throw refused("A seat's shares are #1's or #2's.")
  const place = poolPlace(order)
  const { token } = place
  const home = identityAddressOf(wallet)
  const pool = await readOpenPool(wallet, place, home)
  const holding = holdingIn(pool.answer, as)
  const shares = order.shares === undefined ? holding : (wholeNumber(order.shares) ?? 0n)
  if (shares < 1n || shares > holding)
    throw refused(`Take out between one share and the ${holding} ${as ? `${as} holds` : 'you hold'}.`)

  const { bsv, coins } = removeGives(pool.shares, pool, shares)
  if (bsv < BigInt(Math.floor(order.minSats ?? 0)) || coins < (wholeNumber(order.minCoins ?? '0') ?? 0n)) throw moved()
  const outputs = [
    ...poolOutputs(token, pool.lock, { bsv: pool.bsv - bsv, coins: pool.coins - coins }),
    ...(bsv > 0n ? [payTo(home, Number(bsv))] : []),
    ...(coins > 0n ? [tokensHome(wallet, token, String(coins))] : []),
    indexingOutput(pool.fundAddress, coins > 0n ? 2 : 1),
    await poolRecord(wallet, 'pool-remove', { token, shares: String(shares), ...(as && { as }) }, order.app),
  ]
  return { outputs, inputs: pool.inputs, coins, sats: bsv, shares }
}

/**
 * How many shares of the pool the wallet has or, with `as`, how many that user number has. Throws if there are none, or
 * if the wallet does not hold the number.
 */
function holdingIn(answer: unknown, as?: string): bigint {
  const position = pick(answer, 'position')
  const held = as ? listIn(pick(position, 'seats')).find((seat) => pick(seat, 'as') === as) : position
  if (as && !held) throw refused(`This wallet does not hold ${as}.`)
  const shares = wholeNumber(pick(held, 'shares')) ?? 0n
  if (shares < 1n) throw refused(`${as ?? 'This wallet'} holds no share of this pool.`)
  return shares
}
