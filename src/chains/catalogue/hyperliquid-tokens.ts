// Tokens of one 0x address at Hyperliquid: contracts on HyperEVM and balances on the exchange.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { cutZeros } from '#common/texts/numbers.ts'
import { balancesCall, balancesIn, MULTICALL } from '../evm/multicall.ts'
import { hyperEvm } from '../evm/rpc.ts'
import { call } from '../send/json-rpc.ts'
import { type ChainToken, placesOf, textOr, tokenOrder, tokenUnitsText, usdOf } from './chain-token.ts'
import { postJson } from './fetch-json.ts'

const META_MS = 600_000
const TOKENS_A_CALL = 100
/** Stands for HYPE itself, not for a contract. */
const NO_CONTRACT = '0x2222222222222222222222222222222222222222'

interface SpotMeta {
  tokens: readonly unknown[]
  /** The pairs that are traded. */
  universe: readonly unknown[]
}

const info = (question: Readonly<Record<string, string>>): Promise<unknown> =>
  postJson(`${hosts.hyperliquid}/info`, question)

let kept: { at: number; meta: SpotMeta } | null = null

/** The exchange's tokens and pairs; they seldom change. */
async function hyperliquidSpotMeta(): Promise<SpotMeta> {
  if (kept && now() - kept.at < META_MS) return kept.meta
  const answer = await info({ type: 'spotMeta' })
  const tokens = pick(answer, 'tokens')
  const universe = pick(answer, 'universe')
  if (!Array.isArray(tokens) || !Array.isArray(universe))
    throw new Failure('busy', 'Hyperliquid did not list its tokens.')
  kept = { at: now(), meta: { tokens, universe } }
  return kept.meta
}

/** Returns a function that gives a token's dollar price by its index. Only pairs with USDC, which is token 0, count. */
function pricesFrom({ universe }: SpotMeta, mids: unknown): (index: unknown) => number | null {
  const prices = new Map<unknown, number>([[0, 1]])
  for (const pair of universe) {
    const token = pick(pair, 'tokens', 0)
    const price = Number(pick(mids, String(pick(pair, 'name'))))
    if (pick(pair, 'tokens', 1) === 0 && price > 0 && !prices.has(token)) prices.set(token, price)
  }
  return (index) => prices.get(index) ?? null
}

interface Contract {
  address: string
  token: unknown
}

function contractsOf({ tokens }: SpotMeta): Contract[] {
  return tokens.flatMap((token) => {
    const address = String(pick(token, 'evmContract', 'address')).toLowerCase()
    return /^0x[0-9a-f]{40}$/.test(address) && address !== NO_CONTRACT ? [{ address, token }] : []
  })
}

/** The tokens on HyperEVM as they were last read, by owner. */
const lastRead = new Map<string, ChainToken[]>()

async function contractRows(
  contracts: readonly Contract[],
  owner: string,
  priceOf: (index: unknown) => number | null,
): Promise<ChainToken[]> {
  const rows: ChainToken[] = []
  for (let at = 0; at < contracts.length; at += TOKENS_A_CALL) {
    const part = contracts.slice(at, at + TOKENS_A_CALL)
    const data = balancesCall(
      part.map(({ address }) => address),
      owner,
    )
    const balances = balancesIn(await call(hyperEvm, 'eth_call', [{ to: MULTICALL, data }, 'latest']), part.length)
    if (balances.every((units) => units === null)) throw new Failure('busy', 'HyperEVM did not answer the balances.')
    part.forEach((contract, i) => {
      const units = balances[i]
      if (units) rows.push(contractRow(contract, units, priceOf))
    })
  }
  lastRead.set(owner, rows)
  return rows
}

/**
 * Returns the tokens of an address. If those on HyperEVM can't be read, `isWhole` is false, and `rows` has what was
 * last read there.
 */
export async function hyperliquidTokens(address: string): Promise<{ rows: ChainToken[]; isWhole: boolean }> {
  const meta = await hyperliquidSpotMeta()
  const [mids, spot] = await Promise.all([
    info({ type: 'allMids' }).catch(() => null),
    info({ type: 'spotClearinghouseState', user: address }),
  ])
  const priceOf = pricesFrom(meta, mids)
  // Show what lies on the exchange even if HyperEVM does not answer.
  const onChain = await contractRows(contractsOf(meta), address, priceOf).catch(() => null)
  const rows = [...exchangeRows(spot, priceOf), ...(onChain ?? lastRead.get(address) ?? [])]
  return { rows: rows.sort(tokenOrder), isWhole: onChain !== null }
}

function contractRow(
  { address, token }: Contract,
  units: bigint,
  priceOf: (index: unknown) => number | null,
): ChainToken {
  const extra = Number(pick(token, 'evmContract', 'evm_extra_wei_decimals')) || 0
  const amount = tokenUnitsText(units, placesOf(Number(pick(token, 'weiDecimals')) + extra))
  const usd = usdOf(amount, priceOf(pick(token, 'index')))
  const sym = textOr(pick(token, 'name'), 'A token')
  const name = textOr(pick(token, 'fullName'), sym)
  return { chain: 'hype', id: address, sym, name, icon: null, amount, usd, known: usd !== null }
}

function exchangeRows(spot: unknown, priceOf: (index: unknown) => number | null): ChainToken[] {
  const balances = pick(spot, 'balances')
  if (!Array.isArray(balances)) return []
  return balances.flatMap((balance): ChainToken[] => {
    const coin = pick(balance, 'coin')
    const total = pick(balance, 'total')
    const index = pick(balance, 'token')
    if (typeof coin !== 'string' || !coin || typeof total !== 'string' || !/^\d+(\.\d+)?$/.test(total)) return []
    const amount = cutZeros(total)
    if (!Number(amount)) return []
    const usd = usdOf(amount, priceOf(index))
    const row: ChainToken = {
      chain: 'hype',
      id: `core:${coin}`,
      sym: coin,
      name: coin,
      icon: null,
      amount,
      usd,
      known: usd !== null,
      exchange: true,
    }
    return [index === 0 ? { ...row, open: 'usdcHl' } : row]
  })
}
