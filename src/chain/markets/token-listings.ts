// Tokens for sale: lists them, changes their price, takes them back, and reads what the market offers.
import { fromBase64, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { jsonOf, listIn, pick } from '#common/json.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import type { Listed, TokenListing } from '#common/types/facade-assets.ts'
import type { OnSigned, ScriptPayment } from '#common/types/payments.ts'
import { textIn, wholeNumber } from '../indexer/rows.ts'
import { lockAddressFor, lockKeyOf } from '../scripts/listings/lock-key.ts'
import { askTokenIndex, planPayment } from '../tokens/held-tokens.ts'
import { payOnce } from '../tokens/pay-once.ts'
import {
  asInputs,
  checkDecimals,
  payWithTokens,
  tokenAt,
  tokenChange,
  tokenOutput,
  tokensHome,
} from '../tokens/pay-tokens.ts'
import type { TokenOutput } from '../tokens/plan-send.ts'
import { tokenListingScript } from '../tokens/write-token.ts'
import { isOutpoint, normaliseOutpoint } from '../tx/outpoint.ts'
import type { OwnedInput, TokenWallet } from '../wallet.ts'

function checkedPrice(priceSats: number): number {
  const price = Math.floor(priceSats)
  if (!(price > 0)) throw new Failure('invalid', 'Set a price above zero.')
  return price
}

function listing(wallet: TokenWallet, id: string, amt: string, price: number) {
  const { cancel, seller } = lockAddressFor(wallet)
  return tokenOutput(tokenListingScript(id, amt, cancel, seller, price))
}

const listedAt = ({ txid }: ScriptPayment): Listed => ({ txid, lock: `${txid}_0` })

interface TokenSale {
  id: string
  amt: string
  /** How many decimals the wallet assumed when it read the amount that the user typed. */
  dec?: number
  priceSats: number
  held?: readonly TokenOutput[]
  onSigned?: OnSigned
}

/**
 * Puts an amount of a token up for sale. Buyers can only take all of it. If the user presses again after a lost answer,
 * it is still listed only once.
 */
export async function listTokenFor(
  wallet: TokenWallet,
  { id, amt, dec, priceSats, held, onSigned }: TokenSale,
): Promise<Listed> {
  const price = checkedPrice(priceSats)
  const plan = async () => {
    const { use, change } = await planPayment(wallet, { id, amt, held })
    await checkDecimals(wallet, id, dec)
    const outputs = [listing(wallet, id, amt, price), ...tokenChange(wallet, id, change)]
    return { outputs, inputs: asInputs(use), coins: BigInt(amt), sats: 0n }
  }
  return listedAt((await payOnce(wallet, { lists: id, amt, priceSats: price }, plan, onSigned)).payment)
}

/**
 * Reads from the chain which tokens a listing of the wallet holds. Don't take the amount from the caller: if it were
 * too small, the rest would be lost.
 */
async function ownListing(wallet: TokenWallet, lock: string): Promise<{ id: string; amt: string; input: OwnedInput }> {
  const { input, token } = await tokenAt(wallet, { outpoint: lock, cancelKey: lockKeyOf(wallet) })
  if (!token?.id) throw new Failure('invalid', 'There are no tokens for sale at that output.')
  return { id: token.id, amt: token.amt, input }
}

/** Takes back tokens that are for sale. */
export async function unlistTokenFor(wallet: TokenWallet, { lock }: { lock: string }): Promise<ScriptPayment> {
  const { id, amt, input } = await ownListing(wallet, lock)
  return payWithTokens(wallet, [tokensHome(wallet, id, amt)], [input])
}

/** Changes the price of tokens that are for sale. */
export async function relistTokenFor(
  wallet: TokenWallet,
  { lock, priceSats, onSigned }: { lock: string; priceSats: number; onSigned?: OnSigned },
): Promise<Listed> {
  const price = checkedPrice(priceSats)
  const { id, amt, input } = await ownListing(wallet, lock)
  return listedAt(await payWithTokens(wallet, [listing(wallet, id, amt, price)], [input], onSigned))
}

function scriptIn(value: unknown): string | null {
  try {
    return typeof value === 'string' && value ? toHex(fromBase64(value)) : null
  } catch {
    return null
  }
}

function readRow(row: unknown, tokenId: string): TokenListing | null {
  const outpoint = pick(row, 'outpoint')
  const id = pick(row, 'id') ?? tokenId
  const script = scriptIn(pick(row, 'script'))
  const amt = wholeNumber(pick(row, 'amt'))
  const isOpen = pick(row, 'listing') === true && !pick(row, 'spend') && id === tokenId
  if (!isOpen || script === null || amt === null || !isOutpoint(outpoint)) return null
  return {
    outpoint: normaliseOutpoint(outpoint),
    amt: String(amt),
    dec: decimalsIn(pick(row, 'dec')),
    sym: textIn(pick(row, 'sym')) ?? '',
    price: Number(pick(row, 'price')) || 0,
    pricePer: Number(pick(row, 'pricePer')) || 0,
    owner: textIn(pick(row, 'owner')) ?? '',
    script,
  }
}

/** The open offers of a token, with the lowest price per coin first. */
export async function tokenListingsOf(tokenId: string, limit = 20): Promise<TokenListing[]> {
  const query = new URLSearchParams({ id: tokenId, sort: 'price_per_token', dir: 'asc', limit: String(limit) })
  const answer = await askTokenIndex(`/bsv20/market?${query}`)
  if (!answer.ok) throw new Failure('busy', `The token market said ${answer.status}.`)
  return listIn(await jsonOf(answer)).flatMap((row) => readRow(row, tokenId) ?? [])
}
