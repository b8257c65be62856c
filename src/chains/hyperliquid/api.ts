import { networkNow } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { askJson } from '../send/ask.ts'
import type { SignedAction } from './actions.ts'

/** USDC in the exchange's own unit of 10^-8. */
export interface UsdcAccounts {
  perps: bigint
  spot: bigint
}

async function post(path: string, body: unknown): Promise<unknown> {
  const answer = await askJson(hosts.hyperliquid + path, body)
  if (!answer) throw new Failure('busy', 'Hyperliquid could not be reached. Try again in a minute.')
  const { ok, status, text, json } = answer
  if (status === 429) throw new Failure('refused', 'Hyperliquid is busy. Try again in a minute.')
  if (status >= 500 || (ok && json === undefined))
    throw new Failure('busy', `Hyperliquid answered ${status}. Try again in a minute.`)
  if (!ok) throw new Failure('refused', text.trim().slice(0, 300) || `Hyperliquid answered ${status}.`)
  return json
}

export const info = (type: string, question: Readonly<Record<string, unknown>>): Promise<unknown> =>
  post('/info', { type, ...question })

/**
 * Sends an action to the exchange. If this fails with any code but "refused", the exchange may have done the action all
 * the same.
 */
export async function exchange(signed: SignedAction): Promise<void> {
  const answer = await post('/exchange', { ...signed, vaultAddress: null, expiresAfter: null }).catch((error) => {
    throw codeOf(error) === 'refused' ? error : new Failure('outcome-unknown', messageOf(error), { cause: error })
  })
  const status = pick(answer, 'status')
  if (status === 'ok') return
  if (status !== 'err') throw new Failure('outcome-unknown', 'Hyperliquid gave an answer that is not one of its own.')
  const response = pick(answer, 'response')
  throw new Failure('refused', typeof response === 'string' ? response : JSON.stringify(response ?? answer))
}

/**
 * Reads an amount that Hyperliquid wrote as decimal text. Returns it in units of 10^-8, and drops any smaller part.
 * null if the text is not an amount.
 */
export function hlAmountUnits(text: unknown): bigint | null {
  const [, minus, whole, fraction = ''] =
    (typeof text === 'string' && /^(-?)(\d+)(?:\.(\d+))?$/.exec(text.trim())) || []
  if (whole === undefined) return null
  const units = BigInt(whole + fraction.slice(0, 8).padEnd(8, '0'))
  return minus ? -units : units
}

/**
 * In these modes, the exchange has one account for perps and spot. The amount that it calls withdrawable is then
 * already part of the spot amount.
 */
const ONE_ACCOUNT: readonly unknown[] = ['unifiedAccount', 'portfolioMargin']

export async function usdcHlBalance(address: string): Promise<UsdcAccounts> {
  const user = address.toLowerCase()
  const [abstraction, margin, spotState] = await Promise.all([
    info('userAbstraction', { user }).catch(() => null),
    info('clearinghouseState', { user }),
    info('spotClearinghouseState', { user }),
  ])
  const withdrawable = hlAmountUnits(pick(margin, 'withdrawable'))
  if (withdrawable === null)
    throw new Failure('busy', "Hyperliquid did not say what this wallet's perps account holds.")
  const balances = pick(spotState, 'balances')
  if (!Array.isArray(balances)) throw new Failure('busy', "Hyperliquid did not list this wallet's spot account.")
  const usdc = balances.find((row) => pick(row, 'token') === 0) ?? { total: '0' }
  const total = hlAmountUnits(pick(usdc, 'total'))
  const hold = hlAmountUnits(pick(usdc, 'hold') ?? '0')
  if (total === null || hold === null)
    throw new Failure('busy', "Hyperliquid wrote this wallet's USDC in a way it does not read.")
  return {
    perps: withdrawable < 0n || ONE_ACCOUNT.includes(abstraction) ? 0n : withdrawable,
    spot: total > hold ? total - hold : 0n,
  }
}

const HOUR_MS = 3_600_000

/** The hash of the transfer that the address made with this nonce; null when the ledger does not list it. */
export async function sentHash(address: string, nonce: number): Promise<string | null> {
  const user = address.toLowerCase()
  const rows = await info('userNonFundingLedgerUpdates', { user, startTime: Math.min(nonce, networkNow()) - HOUR_MS })
  if (!Array.isArray(rows)) return null
  const row = rows.find(
    (row) =>
      pick(row, 'delta', 'type') === 'send' &&
      pick(row, 'delta', 'nonce') === nonce &&
      String(pick(row, 'delta', 'user')).toLowerCase() === user,
  )
  const hash = pick(row, 'hash')
  return typeof hash === 'string' && /^0x[0-9a-f]{64}$/i.test(hash) ? hash : null
}
