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
import { fetchJson, postJsonToFirst } from './fetch-json.ts'

const TOKEN_PROGRAMS = ['TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA', 'TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb']
const MINTS_A_SEARCH = 100

interface Held {
  units: bigint
  decimals: number
}

async function accountsUnder(programId: string, owner: string): Promise<unknown[]> {
  const params = [owner, { programId }, { encoding: 'jsonParsed', commitment: 'confirmed' }]
  const body = { jsonrpc: '2.0', id: 1, method: 'getTokenAccountsByOwner', params }
  const accounts = pick(await postJsonToFirst(hosts.solana, body), 'result', 'value')
  if (!Array.isArray(accounts)) throw new Failure('busy', 'Solana did not say which tokens it holds.')
  return accounts
}

/** What an owner holds of each mint, single collectibles left out. */
function heldByMint(accounts: readonly unknown[]): Map<string, Held> {
  const held = new Map<string, Held>()
  for (const account of accounts) {
    const info = pick(account, 'account', 'data', 'parsed', 'info')
    const mint = pick(info, 'mint')
    const units = unitsOf(pick(info, 'tokenAmount', 'amount'))
    const decimals = placesOf(pick(info, 'tokenAmount', 'decimals'))
    if (typeof mint !== 'string' || units === 0n || (units === 1n && decimals === 0)) continue
    held.set(mint, { units: units + (held.get(mint)?.units ?? 0n), decimals })
  }
  return held
}

/** What the token search knows of the mints; a part that it does not answer is left out. */
async function search(mints: readonly string[]): Promise<Map<unknown, unknown>> {
  const entries = new Map<unknown, unknown>()
  for (let at = 0; at < mints.length; at += MINTS_A_SEARCH) {
    const query = encodeURIComponent(mints.slice(at, at + MINTS_A_SEARCH).join(','))
    const found = await fetchJson(`${hosts.tokenSearch}/tokens/v2/search?query=${query}`).catch(() => null)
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
  const accounts = await Promise.all(TOKEN_PROGRAMS.map((program) => accountsUnder(program, owner)))
  const held = heldByMint(accounts.flat())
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
