// What a connected site may see of the wallet.
import { satoshisIn } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import type { Piece } from '#common/types/wallet.ts'
import { type PageArgs, textIn } from '../page-args.ts'
import { shown, type YoursState } from './state.ts'

/**
 * Turns the wallet's state into the shapes that Yours pages expect. Coins, ordinals and tokens all
 * go through `yours.among` before they are counted or listed. Prices come from `rateOf`, which
 * turns a failed lookup into 0, so its callers test for that before they divide.
 */
const PAGE = 100
const PAGE_MAX = 500

export function getPubKeys({ wallet }: YoursState) {
  const { pubKey } = shown(wallet.identityRootKey())
  return { bsvPubKey: pubKey, ordPubKey: pubKey, identityPubKey: pubKey }
}

export function getAddresses({ wallet }: YoursState) {
  const { address } = shown(wallet.identityRootKey())
  return { bsvAddress: address, ordAddress: address, identityAddress: address }
}

/**
 * An empty name falls back to "Quenrix" as a missing one does, and a failed lookup counts as no
 * profile.
 */
export async function getSocialProfile({ parts }: YoursState) {
  const profile = await parts.profile().catch(() => null)
  return { displayName: profile?.displayName || 'Quenrix', avatar: profile?.avatar ?? '' }
}

const rateOf = ({ parts }: YoursState): Promise<number> => parts.satsPerUsd().catch(() => 0)

/** How many dollars one BSV costs; undefined if the price is not known. */
export async function getExchangeRate(yours: YoursState): Promise<number | undefined> {
  const rate = await rateOf(yours)
  // Rounded to cents: at 3,000 satoshis per dollar, 100,000,000 / 3,000 gives 33333.33.
  return rate > 0 ? Math.round((SATS_PER_BSV / rate) * 100) / 100 : undefined
}

export async function getBalance(yours: YoursState) {
  const satoshis = satoshisIn(yours.among(yours.wallet.state().utxos))
  const rate = await rateOf(yours)
  // 5,000 satoshis at 2,000 per dollar are 250 cents. An unknown price gives 0 here, not
  // undefined.
  return { bsv: satoshis / SATS_PER_BSV, satoshis, usdInCents: rate > 0 ? Math.round((satoshis / rate) * 100) : 0 }
}

/**
 * Only coins marked `compressed: false` are left out; one without the mark stays in.
 */
export const getPaymentUtxos = (yours: YoursState) =>
  yours
    .among(yours.wallet.state().utxos)
    .filter(({ compressed }) => compressed !== false)
    .map(({ txid, vout, satoshis, address }) => ({ txid, vout, satoshis, script: toHex(p2pkhScript(address)) }))

export function getOrdinals(yours: YoursState, args: PageArgs) {
  const { limit, from } = args
  const mimeType = textIn(args, 'mimeType')
  // Filtered before paging, so `limit` and `from` count matching pieces only. A missing `satoshis`
  // counts as 1, and `image` matches `image/png`.
  const pieces = yours
    .among(yours.wallet.state().ordinals)
    .filter(({ satoshis, contentType }) => (satoshis ?? 1) === 1 && (!mimeType || contentType?.startsWith(mimeType)))
  // Zero or no number gives 100, -5 gives 1, 2.7 gives 2 and 900 gives 500.
  const size = Math.min(PAGE_MAX, Math.max(1, Math.floor(Number(limit) || PAGE)))
  // `from` names the last piece of the page before, as `txid_vout` or `txid.vout`. An unknown or
  // missing one gives -1 + 1 = 0, the first page.
  const start = pieces.findIndex((piece) => nameOf(piece) === String(from ?? '').replace('.', '_')) + 1
  const page = pieces.slice(start, start + size)
  const ordinals = page.map(asYours)
  // Without paging arguments, the answer is a bare array of up to `PAGE` pieces.
  if (from === undefined && limit === undefined) return ordinals
  // With 250 pieces and a limit of 100, start 100 returns a `from`, but start 200 does not:
  // nothing follows.
  const last = start + size < pieces.length ? page.at(-1) : undefined
  return { ordinals, ...(last && { from: nameOf(last) }) }
}

const nameOf = ({ txid, vout }: Piece): string => `${txid}_${vout}`

/**
 * A piece without a known origin is given as its own origin.
 */
function asYours(piece: Piece) {
  const { txid, vout, address, origin, contentType, size, map } = piece
  const data = {
    ...(contentType && { insc: { file: { type: contentType, size: size ?? 0, hash: '' } } }),
    ...(map && { map }),
  }
  const outpoint = nameOf(piece)
  return {
    txid,
    vout,
    outpoint,
    satoshis: 1,
    owner: address,
    height: 0,
    idx: 0,
    origin: { outpoint: origin ?? outpoint, data },
    data,
  }
}

export const getBsv20s = (yours: YoursState) =>
  yours.among(yours.wallet.state().tokens).map(({ protocol, decimals, amount, id, symbol }) => ({
    p: protocol,
    op: 'transfer',
    dec: decimals,
    amt: amount,
    all: { confirmed: amount, pending: '0' },
    listed: { confirmed: '0', pending: '0' },
    ...(protocol === 'bsv-21' ? { id, sym: symbol } : { tick: symbol }),
  }))
