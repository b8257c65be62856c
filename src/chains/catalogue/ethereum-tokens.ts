/*
 * Lists the ERC-20 tokens of an Ethereum address from the explorer's balances. Each balance
 * becomes one row or none, and the rows are sorted once all are built.
 */
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { USDC_ETH } from '../usdc-addresses.ts'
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

export async function ethereumTokens(address: string): Promise<ChainToken[]> {
  const balances = await fetchJson(`${hosts.ethereumTokens}/api/v2/addresses/${address}/token-balances`)
  if (!Array.isArray(balances)) throw new Failure('busy', "Ethereum's explorer did not say which tokens it holds.")
  return balances.flatMap(rowOf).sort(tokenOrder)
}

function rowOf(balance: unknown): ChainToken[] {
  const token = pick(balance, 'token')
  const contract = pick(token, 'address_hash')
  const reputation = pick(token, 'reputation')
  // Anything but a text of 1 to 100 digits counts as 0n, so a malformed balance is dropped below
  // like an empty one.
  const units = unitsOf(pick(balance, 'value'))
  if (pick(token, 'type') !== 'ERC-20' || typeof contract !== 'string' || reputation === 'scam' || units === 0n)
    return []
  const id = contract.toLowerCase()
  const amount = tokenUnitsText(units, placesOf(pick(token, 'decimals')))
  const usd = usdOf(amount, pick(token, 'exchange_rate'))
  const row: ChainToken = {
    chain: 'eth',
    id,
    sym: textOr(pick(token, 'symbol'), shortTokenId(id)),
    name: textOr(pick(token, 'name'), 'A token'),
    icon: textOr(pick(token, 'icon_url'), null),
    amount,
    usd,
    known: usd !== null && reputation === 'ok',
  }
  // USDC is recognised by its contract, since any token can copy the symbol. It counts as known
  // even without a price, and is the only row here that gets `open`.
  return [id === USDC_ETH.toLowerCase() ? { ...row, known: true, open: 'usdcEth' } : row]
}
