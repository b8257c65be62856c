/*
 * Gathers the functions that follow the chain into one class, each wrapped by `method`. The
 * functions take the wallet as their first parameter, which callers leave out, as in
 * `wallet.dueAddresses(isDue)`. They often reach each other through the wallet and share its
 * state: `peek` leaves balances in `peeked`, and `recentBalances` takes them out for a read.
 */
import { method } from '../methods.ts'
import { busyDelta } from './assets/busy-delta.ts'
import { needsAssetScan } from './assets/due-scans.ts'
import { identifyUnknown } from './assets/identify-unknown.ts'
import { identifyCoins } from './assets/kinds.ts'
import { landingAddresses } from './assets/landing.ts'
import { scanAssets } from './assets/scan.ts'
import { settleAssets } from './assets/settle.ts'
import { assetStage } from './assets/stage.ts'
import { blockHeader, broadcastRaw, chainHeight, mainNetworkHas } from './chain.ts'
import { lockOf } from './coins/lock-of.ts'
import { readCoins } from './coins/read-coins.ts'
import { busyDeltaOk, headDueBefore, hugeDue, hugeList, movesDue, movesNudge } from './due.ts'
import { indexSaid } from './index-said.ts'
import { pendingOf, pendingSignature, recentBalances, rememberBalances } from './looks/balance-looks.ts'
import { dueAddresses } from './looks/derived-turns.ts'
import { discover } from './looks/discover.ts'
import { hotAddresses, pendingWanted } from './looks/hot-addresses.ts'
import { askPending, explainAddress, peek } from './looks/peek.ts'
import { leaveBehind } from './refresh/behind.ts'
import { readProbed } from './refresh/probed.ts'
import { refresh } from './refresh/refresh.ts'
import { settled } from './settled.ts'
import { keepTold } from './told-sigils.ts'

/** Following the chain. */
export class ReadingMethods {
  askPending = method(askPending)
  assetStage = method(assetStage)
  blockHeader = method(blockHeader)
  broadcastRaw = method(broadcastRaw)
  busyDelta = method(busyDelta)
  busyDeltaOk = method(busyDeltaOk)
  chainHeight = method(chainHeight)
  discover = method(discover)
  dueAddresses = method(dueAddresses)
  explainAddress = method(explainAddress)
  headDueBefore = method(headDueBefore)
  hotAddresses = method(hotAddresses)
  hugeDue = method(hugeDue)
  hugeList = method(hugeList)
  identifyCoins = method(identifyCoins)
  identifyUnknown = method(identifyUnknown)
  indexSaid = method(indexSaid)
  keepTold = method(keepTold)
  landingAddresses = method(landingAddresses)
  leaveBehind = method(leaveBehind)
  lockOf = method(lockOf)
  mainNetworkHas = method(mainNetworkHas)
  movesDue = method(movesDue)
  movesNudge = method(movesNudge)
  needsAssetScan = method(needsAssetScan)
  peek = method(peek)
  pendingOf = method(pendingOf)
  /**
   * An entry older than `PENDING_STALE_MS` counts as 0 and drops out, so this text can change
   * through the passing of time alone.
   */
  pendingSignature = method(pendingSignature)
  pendingWanted = method(pendingWanted)
  readCoins = method(readCoins)
  readProbed = method(readProbed)
  /**
   * Clears `wallet.peeked` once it gets past the first checks, even if an address then turns out
   * to be missing and it returns null.
   */
  recentBalances = method(recentBalances)
  refresh = method(refresh)
  /**
   * Must build `lastPeek` in the same form as `peek`, balances, then "#", then pending amounts.
   * Otherwise the next `peek` would take the difference for a change on the chain.
   */
  rememberBalances = method(rememberBalances)
  scanAssets = method(scanAssets)
  settleAssets = method(settleAssets)
  settled = method(settled)
}
