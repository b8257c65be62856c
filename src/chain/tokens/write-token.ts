// The outputs of BSV-21 tokens. Each holds 1 satoshi. Scripts are hex.
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { invalid } from '#common/errors.ts'
import { inscriptionBefore, inscriptionScriptHex } from '../scripts/inscriptions/write.ts'
import { ordLockScript } from '../scripts/listings/ordlock-v1.ts'
import { lockV2Hex } from '../scripts/listings/ordlock-v2.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { amountOf, BSV20_TYPE, isTokenId } from './read-token.ts'

const SYMBOL_MAX = 32
const DECIMALS_MAX = 18

export interface NewToken {
  readonly sym: string
  /** The whole supply, in the smallest unit. */
  readonly amt: string
  readonly dec?: number
  /** The outpoint of the token's picture. */
  readonly icon?: string
}

/** The amount as tokens write it: "007" → "7". */
export function checkTokenAmount(value: unknown, what = 'An amount'): string {
  const amount = amountOf(value)
  if (amount === null) throw invalid(`${what} must be a whole number from 1 up to 2^64 - 1.`)
  return amount
}

/** The trimmed symbol; null if it is not valid. */
export function symbolOf(text: unknown): string | null {
  const symbol = String(text ?? '').trim()
  const isPlain = [...symbol].every((letter) => letter >= ' ')
  return symbol.length >= 1 && symbol.length <= SYMBOL_MAX && isPlain ? symbol : null
}

/** The JSON in the first output of a new token. */
export function deployMintJson({ sym, amt, dec = 0, icon }: NewToken): string {
  const symbol = symbolOf(sym)
  if (symbol === null) throw invalid('A token needs a symbol of 1 to 32 characters.')
  if (!Number.isInteger(dec) || dec < 0 || dec > DECIMALS_MAX)
    throw invalid('Decimals are a whole number from 0 to 18.')
  const supply = checkTokenAmount(amt, 'A supply')
  if (icon && !isTokenId(icon)) throw invalid('An icon is the outpoint of an image inscription, <txid>_<vout>.')
  return JSON.stringify({
    p: 'bsv-20',
    op: 'deploy+mint',
    sym: symbol,
    amt: supply,
    dec: String(dec),
    ...(icon && { icon }),
  })
}

/** The JSON in an output that passes tokens on. */
export function transferJson(id: string, amt: string): string {
  if (!isTokenId(id)) throw invalid('A token id is its launch output, <txid>_<vout>.')
  return JSON.stringify({ p: 'bsv-20', op: 'transfer', id, amt: checkTokenAmount(amt) })
}

export const deployMintScript = (address: string, token: NewToken): string =>
  inscriptionScriptHex(address, BSV20_TYPE, utf8(deployMintJson(token)))

/** The script of tokens under any lock, for example that of a pool. */
export const transferBefore = (lockHex: string, id: string, amt: string): string =>
  toHex(inscriptionBefore(fromHex(lockHex), BSV20_TYPE, utf8(transferJson(id, amt))))

/** The script of tokens that belong to an address. */
export const transferScript = (address: string, id: string, amt: string): string =>
  transferBefore(toHex(p2pkhScript(address)), id, amt)

/** The script of tokens for sale at a price in satoshis: `cancel` can take them back, `seller` is paid. */
export const tokenListingScript = (id: string, amt: string, cancel: string, seller: string, price: number): string =>
  transferBefore(lockV2Hex(cancel, toHex(p2pkhScript(seller)), price), id, amt)

/** The script of tokens for sale under the older published lock. */
export const tokenListingScriptV1 = (id: string, amt: string, cancel: string, seller: string, price: number): string =>
  transferBefore(toHex(ordLockScript(cancel, seller, price)), id, amt)
