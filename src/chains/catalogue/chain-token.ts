// A row in the lists of tokens that the wallet's addresses hold on other chains.

import type { ChainId } from '#common/types/facade-services.ts'
import { fromUnits } from '../amounts.ts'

export interface ChainToken {
  chain: 'sol' | 'eth' | 'hype'
  /**
   * The address of the token's mint or contract. For a balance on Hyperliquid's exchange: "core:" and the token's name.
   */
  id: string
  sym: string
  name: string
  icon: string | null
  /** Decimal text. */
  amount: string
  /** What the amount is worth in dollars; null without a price. */
  usd: number | null
  /**
   * Whether a trusted list has the token, with a price. Always true for USDC. Anybody can send tokens, so the app only
   * shows unknown ones if the user asks for them.
   */
  known: boolean
  /** The coin to open for sending this token, if the wallet can send it. */
  open?: ChainId
  /** Held on Hyperliquid's exchange. */
  exchange?: true
}

/** Known tokens first, then by worth, then by symbol. */
export const tokenOrder = (a: ChainToken, b: ChainToken): number =>
  Number(b.known) - Number(a.known) || (b.usd ?? -1) - (a.usd ?? -1) || a.sym.localeCompare(b.sym)

/** An amount in a token's smallest unit as a decimal text. */
export const tokenUnitsText = (units: bigint, decimals: number): string =>
  decimals > 0 ? fromUnits(units, decimals) : String(units)

/** What an amount is worth in dollars; null without a price. Services write prices as numbers or as texts. */
export function usdOf(amount: string, price: unknown): number | null {
  const usd = typeof price === 'string' ? Number(price) : price
  return typeof usd === 'number' && usd > 0 && Number.isFinite(usd) ? Number(amount) * usd : null
}

export const shortTokenId = (id: string): string => `${id.slice(0, 4)}…${id.slice(-4)}`

/** A token's decimal places, as a service names them. Contracts can name 255 at most, so anything above counts as 0. */
export function placesOf(value: unknown): number {
  const places = Number(value)
  return Number.isInteger(places) && places > 0 && places <= 255 ? places : 0
}

export const unitsOf = (value: unknown): bigint =>
  typeof value === 'string' && /^\d{1,100}$/.test(value) ? BigInt(value) : 0n

export const textOr = <Other>(value: unknown, other: Other): string | Other =>
  typeof value === 'string' && value !== '' ? value : other
