/*
 * Wraps standalone piece functions with `method` as fields of one class; shown callers use the
 * wallet form, such as `wallet.spentAlready(outpoints)`, without passing the wallet as an
 * argument.
 */
import { method } from '../methods.ts'
import { buyListings } from './buying/buy-listings.ts'
import { inscribe } from './inscribe.ts'
import { gather, gatherable, migrateAssets, migrateSource } from './migrate.ts'
import { boughtPieces, burnOutpoints } from './moving/burn.ts'
import { moveMany, sendAssets } from './moving/move-many.ts'
import { sendAsset } from './moving/send-asset.ts'
import { spentAlready } from './moving/spent-already.ts'
import { ownSales } from './own-sales.ts'
import { partyLock } from './party-lock.ts'
import { proveOrigin } from './prove-origin.ts'
import { salesOver } from './sales-over.ts'

/** Pieces: making, moving, trading and melting them. */
export class PieceMethods {
  boughtPieces = method(boughtPieces)
  burnOutpoints = method(burnOutpoints)
  buyListings = method(buyListings)
  gather = method(gather)
  gatherable = method(gatherable)
  inscribe = method(inscribe)
  /**
   * `gather` comes back through this name on the wallet, with `gather: true`. 85 movable pieces go
   * out as 40, 40 and 5.
   */
  migrateAssets = method(migrateAssets)
  migrateSource = method(migrateSource)
  moveMany = method(moveMany)
  ownSales = method(ownSales)
  partyLock = method(partyLock)
  proveOrigin = method(proveOrigin)
  salesOver = method(salesOver)
  sendAsset = method(sendAsset)
  sendAssets = method(sendAssets)
  /**
   * Burning adds the explorer's findings to the set this resolves to, so it must be mutable and
   * not shared.
   */
  spentAlready = method(spentAlready)
}
