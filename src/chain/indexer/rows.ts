// The parts of the ordinals indexer's answers that the wallet reads. They are checked here, so that nobody else has to.
import { listIn, pick } from '#common/json.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import { isTxid } from '../tx/read.ts'

export interface TxoRow {
  /** `<txid>_<vout>`. */
  readonly outpoint: string
  readonly txid: string
  readonly vout: number
  readonly satoshis: number
  readonly height: number | null
  readonly owner: string | null
  readonly spent: boolean
  /** The price in satoshis; null if the output is not for sale. */
  readonly price: number | null
  /** The inscription or token in the output itself. */
  readonly data: TxoData | null
  /** The first output that held the inscription. */
  readonly origin: { readonly outpoint: string | null; readonly data: TxoData | null } | null
}

export interface TxoData {
  readonly insc: { readonly type: string | null; readonly size: number | null; readonly json: unknown } | null
  /** An app's labels, as the indexer returns them: a record or its JSON text. */
  readonly map: unknown
  readonly bsv20: TokenData | null
}

export interface TokenData {
  readonly id: string | null
  readonly tick: string | null
  readonly sym: string | null
  /** null if the indexer gave no readable amount, or calls the output invalid. */
  readonly amt: bigint | null
  readonly dec: number
}

/** Ids, symbols and types with more characters than this are ignored. */
const NAME_MAX = 200

export const textIn = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)

export const nameIn = (value: unknown): string | null => {
  const name = textIn(value)
  return name && name.length <= NAME_MAX ? name : null
}

/**
 * A whole number of up to 100 digits, given as text or as a number small enough to be exact; null for anything else.
 */
export function wholeNumber(value: unknown): bigint | null {
  if (typeof value === 'number' && !Number.isSafeInteger(value)) return null
  const text = typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
  return /^-?\d{1,100}$/.test(text) ? BigInt(text) : null
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

function tokenIn(value: unknown): TokenData | null {
  if (!isRecord(value)) return null
  const amt = pick(value, 'status') === -1 ? null : wholeNumber(pick(value, 'amt'))
  return {
    id: nameIn(pick(value, 'id')),
    tick: nameIn(pick(value, 'tick')),
    sym: nameIn(pick(value, 'sym')),
    amt: amt !== null && amt >= 0n ? amt : null,
    dec: decimalsIn(pick(value, 'dec')),
  }
}

function dataIn(value: unknown): TxoData | null {
  const insc = pick(value, 'insc')
  const size = Number(pick(insc, 'file', 'size'))
  const map = pick(value, 'map') ?? null
  const bsv20 = tokenIn(pick(value, 'bsv20'))
  if (!isRecord(insc) && map === null && !bsv20) return null
  const file = { type: nameIn(pick(insc, 'file', 'type')), size: size > 0 ? size : null, json: pick(insc, 'json') }
  return { insc: isRecord(insc) ? file : null, map, bsv20 }
}

/** Reads a row of the indexer; null if the row does not say which output it is about. */
export function txoRow(value: unknown): TxoRow | null {
  const [named, index] = String(pick(value, 'outpoint') ?? '').split(/[_.]/)
  const txid = pick(value, 'txid') ?? named
  const vout = Number(pick(value, 'vout') ?? index)
  if (!isTxid(txid) || !Number.isSafeInteger(vout) || vout < 0) return null
  const satoshis = Number(pick(value, 'satoshis'))
  const height = pick(value, 'height')
  const origin = pick(value, 'origin')
  const price = Number(pick(value, 'data', 'list', 'price'))
  return {
    outpoint: `${txid.toLowerCase()}_${vout}`,
    txid: txid.toLowerCase(),
    vout,
    satoshis: Number.isSafeInteger(satoshis) ? satoshis : 0,
    height: typeof height === 'number' ? height : null,
    owner: nameIn(pick(value, 'owner')),
    spent: textIn(pick(value, 'spend')) !== null,
    price: price > 0 ? price : null,
    data: dataIn(pick(value, 'data')),
    origin: isRecord(origin)
      ? { outpoint: nameIn(pick(origin, 'outpoint')), data: dataIn(pick(origin, 'data')) }
      : null,
  }
}

export const txoRows = (answer: unknown): TxoRow[] => listIn(answer).flatMap((row) => txoRow(row) ?? [])
