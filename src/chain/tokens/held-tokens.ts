// Which outputs of a token the wallet may spend, according to the ordinals indexer.
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { jsonOf, listIn, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { wholeNumber } from '../indexer/rows.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { isTxid } from '../tx/read.ts'
import type { IdentityWallet, TokenWallet } from '../wallet.ts'
import { everyOutput } from './every-output.ts'
import { type HeldTokens, largestOf, planHeld, type TokenOutput, type TokenSendPlan } from './plan-send.ts'

const PATIENCE_MS = 20_000
const PAGE = 1000
const CONFIRMED = 1
const PENDING = 0

/** Sends one request about tokens to the indexer. Doesn't wait in the wallet's queue, and doesn't try again. */
export async function askTokenIndex(path: string): Promise<Response> {
  return request(`${hosts.ordinals}${path}`, { signal: deadline(PATIENCE_MS) })
}

export const identityAddressOf = (wallet: IdentityWallet): string => addressOf(publicKeyOf(wallet.identityRootKey()))

interface TokenRows {
  readonly held: readonly TokenOutput[]
  /** Seen by the indexer, but not confirmed yet. */
  readonly waiting: readonly TokenOutput[]
}

/** What one address holds of a token, without what is for sale. */
export async function tokenRowsOf(address: string, tokenId: string): Promise<TokenRows> {
  const listed = await everyOutput(PAGE, async (page) => {
    const query = `limit=${PAGE}&offset=${page * PAGE}&includePending=true`
    const answer = await askTokenIndex(`/bsv20/${address}/id/${tokenId}?${query}`)
    if (!answer.ok) throw new Failure('busy', `The token indexer said ${answer.status}.`)
    return listIn(await jsonOf(answer))
  })
  const rows = listed.flatMap((row) => {
    const txid = pick(row, 'txid')
    const vout = Number(pick(row, 'vout'))
    const amt = wholeNumber(pick(row, 'amt'))
    const isOpen = pick(row, 'listing') !== true && !pick(row, 'spend')
    if (!isOpen || !isTxid(txid) || !Number.isSafeInteger(vout) || amt === null || amt < 1n) return []
    return [{ outpoint: `${txid.toLowerCase()}_${vout}`, amt: String(amt), status: pick(row, 'status') ?? CONFIRMED }]
  })
  const having = (wanted: number) =>
    rows.filter(({ status }) => status === wanted).map(({ outpoint, amt }) => ({ outpoint, amt }))
  return { held: having(CONFIRMED), waiting: having(PENDING) }
}

export const sumOf = (outputs: readonly TokenOutput[]): bigint =>
  outputs.reduce((sum, { amt }) => sum + BigInt(amt), 0n)

/**
 * The outputs of a token that the wallet may spend in one payment now, the largest first, including new ones that the
 * indexer has not seen yet. If an address other than the identity's can't be read, its tokens are left out.
 */
export async function heldTokenOutputs(wallet: TokenWallet, tokenId: string): Promise<HeldTokens> {
  const home = identityAddressOf(wallet)
  const others = new Set(wallet.tokenAddresses(tokenId))
  others.delete(home)
  const nothing: TokenRows = { held: [], waiting: [] }
  const rows = await Promise.all([
    tokenRowsOf(home, tokenId),
    ...[...others].map((address) => tokenRowsOf(address, tokenId).catch(() => nothing)),
  ])
  const waiting = rows.flatMap((one) => one.waiting)
  return spendableNow(
    wallet,
    tokenId,
    rows.flatMap(({ held }) => held),
    waiting,
  )
}

/** Adds outputs that the wallet has just made, and leaves out those that it has just spent. */
function spendableNow(
  wallet: TokenWallet,
  tokenId: string,
  listed: readonly TokenOutput[],
  waiting: readonly TokenOutput[],
): HeldTokens {
  const known = new Set(listed.map(({ outpoint }) => outpoint))
  const fresh = wallet.freshCoinOutputs(tokenId).filter(({ outpoint }) => !known.has(outpoint))
  const isFresh = new Set(fresh.map(({ outpoint }) => outpoint))
  const spent = wallet.spentLatelyOutpoints()
  const all = [...listed, ...fresh]
  const left = all.filter(({ outpoint }) => !spent.has(outpoint))
  const justSpent = all.length - left.length
  const pending = sumOf(waiting.filter(({ outpoint }) => !isFresh.has(outpoint) && !spent.has(outpoint)))
  return { held: largestOf(left), pending, ...(justSpent > 0 && { justSpent }) }
}

/**
 * Chooses the outputs to spend for an amount, from `held` or else from all that the indexer lists. Outputs that the
 * wallet has just made are used, too.
 */
export async function planPayment(
  wallet: TokenWallet,
  { id, amt, held }: { id: string; amt: string; held?: readonly TokenOutput[] },
): Promise<TokenSendPlan> {
  if (held) return planHeld(spendableNow(wallet, id, held, []), amt)
  const now = await heldTokenOutputs(wallet, id)
  const isLeftOut =
    now.held.length === 0 && now.pending === 0n && !now.justSpent && wallet.tokenAddresses(id).length > 0
  if (isLeftOut)
    throw new Failure(
      'busy',
      'The token index is missing tokens that your wallet counted before, so nothing was sent. Try again in a few minutes.',
    )
  return planHeld(now, amt)
}
