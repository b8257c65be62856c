// Sorts an address's outputs into inscriptions, tokens, and outputs that the indexer lists but cannot name.
import { breather } from '#common/clock.ts'
import type { Piece, TokenHolding, UnknownOutput } from '#common/types/wallet.ts'
import { contentUrl, contentUrls } from '../content/gateways.ts'
import { keptLabels, metadataOf } from './metadata.ts'
import { indexerGet } from './requests.ts'
import { type TokenData, type TxoData, type TxoRow, txoRow } from './rows.ts'
import { bsv21BalancesOf } from './tokens.ts'
import { inscriptionsAt, txosForAddress, type UnspentOptions } from './unspent.ts'

export interface AddressAssets {
  address: string
  ordinals: Piece[]
  tokens: TokenHolding[]
  unknown: UnknownOutput[]
  /** Outputs that hold a token or an inscription. */
  protectedOutpoints: Set<string>
  tokenOutpoints: Set<string>
  /** Whether the list may be longer than what was read. */
  hasMore: boolean
  /**
   * How many outputs without tokens the indexer lists there, as far as is known. From `classifyTxos`: how many rows it
   * was given.
   */
  total: number
  /** The address or the totals of its tokens could not be read, so nothing is listed. */
  failed?: true
}

const dataOf = (row: TxoRow): TxoData | null => row.origin?.data ?? row.data

/** "token" or "ordinal" if the indexer says that the output holds one, else null. */
export function oneSatKind({ data, origin }: TxoRow): 'token' | 'ordinal' | null {
  if (origin?.data?.bsv20 || data?.bsv20) return 'token'
  return origin?.data?.insc || data?.insc || origin?.outpoint ? 'ordinal' : null
}

/**
 * What the indexer says about the outputs in which pieces were inscribed, by outpoint. It is asked for this when a
 * piece's own row names that output, but not what is in it.
 */
const origins = new Map<string, Promise<TxoData | null>>()

function dataOfOrigin(outpoint: string): Promise<TxoData | null> {
  const known = origins.get(outpoint)
  if (known) return known
  const asked = indexerGet(`/txos/${outpoint}`).then(
    (answer) => {
      const row = txoRow(answer)
      return row && dataOf(row)
    },
    () => {
      // Don't remember a failure: the next call asks again.
      origins.delete(outpoint)
      return null
    },
  )
  origins.set(outpoint, asked)
  return asked
}

async function withOrigin(row: TxoRow): Promise<TxoRow> {
  const { origin, data } = row
  if (!origin?.outpoint || origin.data || data) return row
  return { ...row, origin: { ...origin, data: await dataOfOrigin(origin.outpoint) } }
}

function pieceOf(row: TxoRow, { insc, map }: TxoData, address: string, sourceId: string): Piece {
  const { outpoint, txid, vout, satoshis, origin } = row
  const first = origin?.outpoint ?? null
  const labels = map ?? row.data?.map
  return {
    outpoint,
    txid,
    vout,
    satoshis,
    address,
    sourceId,
    origin: first,
    contentType: insc?.type ?? null,
    size: insc?.size ?? null,
    ...metadataOf(labels, insc?.json),
    map: keptLabels(labels),
    contentUrl: contentUrl(first ?? outpoint),
    contentUrls: contentUrls(first ?? outpoint),
  }
}

/** One total for each token, in order of first appearance. */
class TokenTotals {
  readonly holdings = new Map<string, TokenHolding>()

  add({ id, tick, sym, amt, dec }: TokenData, address: string, sourceId: string): void {
    // Without an amount, the output adds nothing to the total. It is kept from being spent all the same.
    if (amt === null) return
    const key = id ?? tick ?? 'unknown'
    const known = this.holdings.get(key)
    if (known) {
      known.amount = String(BigInt(known.amount) + amt)
      return
    }
    this.holdings.set(key, {
      id: key,
      protocol: tick ? 'bsv-20' : 'bsv-21',
      symbol: sym ?? tick ?? key.slice(0, 8),
      amount: String(amt),
      decimals: dec,
      sourceId,
      address,
    })
  }
}

const noAssets = (address: string): AddressAssets => ({
  address,
  ordinals: [],
  tokens: [],
  unknown: [],
  protectedOutpoints: new Set(),
  tokenOutpoints: new Set(),
  hasMore: false,
  total: 0,
})

/** Sorts the rows of one address into pieces, tokens and unknown outputs. */
export async function classifyTxos(address: string, sourceId: string, rows: readonly TxoRow[]): Promise<AddressAssets> {
  const assets = noAssets(address)
  const tokens = new TokenTotals()
  const breathe = breather()
  for (const row of await Promise.all(rows.map(withOrigin))) {
    await breathe()
    const { outpoint, txid, vout, satoshis, height } = row
    const data = dataOf(row)
    // Tokens are inscriptions, too, so look for them first.
    if (data?.bsv20) {
      tokens.add(data.bsv20, address, sourceId)
      assets.protectedOutpoints.add(outpoint)
      assets.tokenOutpoints.add(outpoint)
    } else if (data?.insc) {
      assets.ordinals.push(pieceOf(row, data, address, sourceId))
      assets.protectedOutpoints.add(outpoint)
    } else {
      const unread = { script: null, decoded: null, markers: [], guess: null }
      assets.unknown.push({ outpoint, txid, vout, satoshis, address, sourceId, height, ...unread })
    }
  }
  return { ...assets, tokens: [...tokens.holdings.values()], total: rows.length }
}

/**
 * Uses the indexer's own totals for BSV-21 tokens. Single rows may lack the symbol and decimals, or may not be valid.
 */
async function summedTokens({ address, tokens }: AddressAssets, sourceId: string): Promise<TokenHolding[]> {
  const others = tokens.filter(({ protocol }) => protocol !== 'bsv-21')
  return others.length === tokens.length ? tokens : [...others, ...(await bsv21BalancesOf(address, sourceId))]
}

/** What the indexer lists at an address. Never throws: an address that cannot be read is marked as failed. */
export async function classifyAddress(
  address: string,
  sourceId: string,
  options?: UnspentOptions,
): Promise<AddressAssets> {
  const read = await txosForAddress(address, options).catch(() => null)
  if (!read) return { ...noAssets(address), failed: true }
  const { txos, hasMore, others } = read
  const rows = new Map(txos.map((row) => [row.outpoint, row]))
  // If the list was cut off, ask for the inscriptions alone, too. Otherwise, some of them would be missing.
  const behind = hasMore ? await inscriptionsAt(address).catch(() => []) : []
  for (const row of behind) if (!rows.has(row.outpoint)) rows.set(row.outpoint, row)
  const assets = await classifyTxos(address, sourceId, [...rows.values()])
  const tokens = await summedTokens(assets, sourceId).catch(() => null)
  return tokens ? { ...assets, tokens, hasMore, total: others } : { ...noAssets(address), failed: true }
}
