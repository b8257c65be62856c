import { pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { USDC_SOL } from '../usdc-addresses.ts'
import {
  type ChainToken,
  placesOf,
  shortTokenId,
  textOr,
  tokenOrder,
  tokenUnitsText,
  unitsOf,
  usdOf,
} from './chain-token.ts'
import { fetchJson } from './fetch-json.ts'

const MINTS_A_SEARCH = 100

interface Held {
  units: bigint
  decimals: number
}

let turn = Promise.resolve()

/** Asks Jupiter. Each request waits for its turn, because Jupiter demands a gap between two requests. */
async function ask(path: string): Promise<unknown> {
  const mine = turn
  turn = mine.then(() => pause(hosts.tokenSearchGap))
  await mine
  return fetchJson(hosts.tokenSearch + path)
}

/**
 * How much an owner holds of each token, by the token's id on Solana (its mint). Leaves out what looks like a
 * collectible: a single unit that can't be divided. Asks Jupiter, because Solana's own public servers don't list an
 * owner's tokens for web pages.
 */
async function heldByMint(owner: string): Promise<Map<string, Held>> {
  const tokens = pick(await ask(`/ultra/v1/holdings/${owner}`), 'tokens')
  if (typeof tokens !== 'object' || tokens === null)
    throw new Failure('busy', 'The Solana tokens there could not be read just now.')
  const held = new Map<string, Held>()
  for (const [mint, accounts] of Object.entries(tokens))
    for (const account of Array.isArray(accounts) ? accounts : []) {
      const units = unitsOf(pick(account, 'amount'))
      const decimals = placesOf(pick(account, 'decimals'))
      if (units === 0n || (units === 1n && decimals === 0)) continue
      held.set(mint, { units: units + (held.get(mint)?.units ?? 0n), decimals })
    }
  return held
}

/** What the token search knows about the mints. Mints that it gave no answer for are missing. */
async function search(mints: readonly string[]): Promise<Map<unknown, unknown>> {
  const entries = new Map<unknown, unknown>()
  for (let at = 0; at < mints.length; at += MINTS_A_SEARCH) {
    const query = encodeURIComponent(mints.slice(at, at + MINTS_A_SEARCH).join(','))
    const found = await ask(`/tokens/v2/search?query=${query}`).catch(() => null)
    if (Array.isArray(found)) for (const entry of found) entries.set(pick(entry, 'id'), entry)
  }
  return entries
}

function isVerified(entry: unknown): boolean {
  const tags = pick(entry, 'tags')
  return (
    pick(entry, 'isVerified') === true ||
    (Array.isArray(tags) && (tags.includes('verified') || tags.includes('strict')))
  )
}

export async function solanaTokens(owner: string): Promise<ChainToken[]> {
  const held = await heldByMint(owner)
  const entries = await search([...held.keys()])
  const rows = Array.from(held, ([mint, { units, decimals }]): ChainToken => {
    const entry = entries.get(mint)
    const amount = tokenUnitsText(units, decimals)
    const usd = usdOf(amount, pick(entry, 'usdPrice'))
    const row: ChainToken = {
      chain: 'sol',
      id: mint,
      sym: textOr(pick(entry, 'symbol'), shortTokenId(mint)),
      name: textOr(pick(entry, 'name'), 'A token'),
      icon: textOr(pick(entry, 'icon'), null),
      amount,
      usd,
      known: isVerified(entry) && usd !== null,
    }
    return mint === USDC_SOL ? { ...row, known: true, open: 'usdcSol' } : row
  })
  return rows.sort(tokenOrder)
}
