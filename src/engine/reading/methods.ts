import { method } from '../methods.ts'
import { blockHeader, broadcastRaw, chainHeight, mainNetworkHas } from './chain.ts'
import { lockOf } from './coins/lock-of.ts'
import { readCoins } from './coins/read-coins.ts'
import { busyDeltaOk, headDueBefore, hugeDue, hugeList, movesDue, movesNudge } from './due.ts'
import { indexSaid } from './index-said.ts'
import { pendingOf, pendingSignature, recentBalances, rememberBalances } from './looks/balance-looks.ts'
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
  blockHeader = method(blockHeader)
  broadcastRaw = method(broadcastRaw)
  busyDeltaOk = method(busyDeltaOk)
  chainHeight = method(chainHeight)
  discover = method(discover)
  explainAddress = method(explainAddress)
  headDueBefore = method(headDueBefore)
  hotAddresses = method(hotAddresses)
  hugeDue = method(hugeDue)
  hugeList = method(hugeList)
  indexSaid = method(indexSaid)
  keepTold = method(keepTold)
  leaveBehind = method(leaveBehind)
  lockOf = method(lockOf)
  mainNetworkHas = method(mainNetworkHas)
  movesDue = method(movesDue)
  movesNudge = method(movesNudge)
  peek = method(peek)
  pendingOf = method(pendingOf)
  pendingSignature = method(pendingSignature)
  pendingWanted = method(pendingWanted)
  readCoins = method(readCoins)
  readProbed = method(readProbed)
  recentBalances = method(recentBalances)
  refresh = method(refresh)
  rememberBalances = method(rememberBalances)
  settled = method(settled)
}
