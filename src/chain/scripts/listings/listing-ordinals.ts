// Puts the wallet's ordinals up for sale, changes their price, and takes them back.
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ListedMany, ListedPiece } from '#common/types/facade-assets.ts'
import type { MoveOptions, MoveResult, OnSigned, PieceMove, ScriptOutput } from '#common/types/payments.ts'
import { holdsTokens, parseBsv21 } from '../../tokens/read-token.ts'
import { transferScript } from '../../tokens/write-token.ts'
import { splitOutpoint } from '../../tx/outpoint.ts'
import { outputScriptAt } from '../../tx/read.ts'
import type { IdentityWallet, MovingWallet, OwnedInput, TokenWallet } from '../../wallet.ts'
import { p2pkhScript } from '../p2pkh.ts'
import { recordScript } from '../records/write.ts'
import { lockAddressFor, lockKeyOf } from './lock-key.ts'
import { lockV2Hex } from './ordlock-v2.ts'

/** What the wallet signs and publishes when it lists a single piece, changes its price or takes it back. */
export type OrdinalSaleNote = SignedRecord<{
  /** "morvik-list" or "morvik-unlist". */
  p: string
  /** The outpoint that the payment spends: the piece, or the listing that gets a new price or is taken back. */
  coin?: string
  number?: number | string
  parcel?: string
  price?: number
  seller?: string
  cancel?: string
  /** Unix seconds. */
  t?: number
}>

const underscored = (outpoint: string) => outpoint.replace('.', '_')

const payTo = (address: string) => toHex(p2pkhScript(address))

/** The new lock and the note that announces it. Throws if the note does not match the listing. */
function listingOutputs(wallet: IdentityWallet, priceSats: number, note: OrdinalSaleNote): ScriptOutput[] {
  const price = Math.floor(priceSats)
  if (!(price > 0)) throw new Failure('invalid', 'Set a price above zero.')
  const { cancel, seller } = lockAddressFor(wallet)
  const matches =
    note?.p === 'morvik-list' &&
    note.cancel === cancel &&
    note.seller === seller &&
    Number(note.price) === price &&
    Boolean(note.sig)
  if (!matches) throw new Failure('invalid', 'The listing note does not match this listing.')
  return [
    { lockingScript: lockV2Hex(cancel, payTo(seller), price), satoshis: 1 },
    { lockingScript: recordScript('morvik-list', note), satoshis: 0 },
  ]
}

/** The parts of a wallet that are needed to list a single piece. */
type SellingWallet = Pick<TokenWallet, 'identityRootKey' | 'sendToScripts'> & {
  readonly woc: Pick<TokenWallet['woc'], 'rawTx'>
}

/**
 * The script of an output. Only the script tells whether the output holds tokens: the index may list them as a piece.
 */
async function scriptAt({ woc }: SellingWallet, outpoint: string): Promise<string> {
  const { txid, vout } = splitOutpoint(outpoint)
  return outputScriptAt(await woc.rawTx(txid), vout) ?? ''
}

/** Throws if the output holds tokens, because they would be lost if it were sold as a piece. */
async function checkNoTokens(wallet: SellingWallet, outpoint: string, advice: string): Promise<void> {
  if (holdsTokens(await scriptAt(wallet, outpoint))) throw new Failure('refused', `That carries a token. ${advice}`)
}

async function pay(wallet: SellingWallet, outputs: ScriptOutput[], input: OwnedInput, onSigned?: OnSigned) {
  const { txid } = await wallet.sendToScripts(outputs, { inputs: [input], onSigned })
  return { txid, outpoint: `${txid}_0` }
}

interface SaleOrder {
  priceSats: number
  note: OrdinalSaleNote
  onSigned?: OnSigned
}

/** Lists one piece. */
export async function listOrdinalFor(
  wallet: SellingWallet,
  { outpoint, priceSats, note, onSigned }: SaleOrder & { outpoint: string },
): Promise<{ txid: string; lock: string }> {
  const outputs = listingOutputs(wallet, priceSats, note)
  await checkNoTokens(wallet, outpoint, 'List it where its coin is sold.')
  const listed = await pay(wallet, outputs, { outpoint }, onSigned)
  return { txid: listed.txid, lock: listed.outpoint }
}

/** Changes the price of a listing. */
export async function relistOrdinalFor(
  wallet: SellingWallet,
  { lock, priceSats, note, onSigned }: SaleOrder & { lock: string },
): Promise<{ txid: string; lock: string }> {
  const outputs = listingOutputs(wallet, priceSats, note)
  await checkNoTokens(wallet, lock, 'Take it back, and list it where its coin is sold.')
  const listed = await pay(wallet, outputs, { outpoint: lock, cancelKey: lockKeyOf(wallet) }, onSigned)
  return { txid: listed.txid, lock: listed.outpoint }
}

/** Takes a listed piece, or listed tokens, back to the identity address. */
export async function unlistOrdinalFor(
  wallet: SellingWallet,
  { lock, note }: { lock: string; note: OrdinalSaleNote },
): Promise<{ txid: string; outpoint: string }> {
  if (note?.p !== 'morvik-unlist' || !note.sig) throw new Failure('invalid', 'The note does not withdraw a listing.')
  const { seller } = lockAddressFor(wallet)
  const held = await scriptAt(wallet, lock)
  const token = parseBsv21(held, underscored(lock))
  if (!token?.id && holdsTokens(held))
    throw new Failure('refused', 'That carries a token of another kind, which would be lost.')
  const outputs = [
    { lockingScript: token?.id ? transferScript(seller, token.id, token.amt) : payTo(seller), satoshis: 1 },
    { lockingScript: recordScript('morvik-unlist', note), satoshis: 0 },
  ]
  return pay(wallet, outputs, { outpoint: lock, cancelKey: lockKeyOf(wallet) })
}

/** Lists many pieces, but publishes no notes about them. */
export async function listOrdinalsFor(
  wallet: MovingWallet,
  pieces: readonly { outpoint: string; priceSats: number }[],
  { onListing, ...options }: MoveOptions & { onListing?: (listed: ListedPiece[]) => void } = {},
): Promise<ListedMany> {
  const { cancel, seller } = lockAddressFor(wallet)
  const prices = new Map(pieces.map(({ outpoint, priceSats }) => [underscored(outpoint), Math.floor(priceSats)]))
  if (![...prices.values()].every((price) => price > 0))
    throw new Failure('invalid', 'Set a price above zero for every piece.')
  const requests = [...prices].map(([outpoint, price]) => ({
    outpoint,
    lockingScript: lockV2Hex(cancel, payTo(seller), price),
    oneSatOnly: true,
  }))
  const listedBy = (moves: readonly PieceMove[]): ListedPiece[] =>
    moves.map(({ from, to }) => ({ coin: from, lock: to, price: prices.get(underscored(from)) ?? 0 }))
  const onSigned = onListing && ((moves: PieceMove[]) => onListing(listedBy(moves)))
  const result = await wallet.moveMany(requests, { ...options, onSigned })
  return { ...result, listed: listedBy(result.moves) }
}

/** Takes many listings back to the identity address. */
export async function unlistOrdinalsFor(
  wallet: MovingWallet,
  locks: readonly string[],
  options?: MoveOptions,
): Promise<MoveResult & { back: { lock: string; outpoint: string }[] }> {
  const lockingScript = payTo(lockAddressFor(wallet).seller)
  const result = await wallet.moveMany(
    locks.map((outpoint) => ({ outpoint, lockingScript, cancel: true })),
    options,
  )
  return { ...result, back: result.moves.map(({ from, to }) => ({ lock: from, outpoint: to })) }
}
