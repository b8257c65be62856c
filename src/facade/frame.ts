// window.quenrix: the only way in which screens and apps reach the wallet. At first, only the names are there. The
// module behind a name loads at the first call, if `loadAhead` has not loaded it by then.
import { askCover } from '#chains/cover/ask.ts'
import { wrapWithCover } from '#chains/cover/cover.ts'
import { listen } from '#common/events.ts'
import { joinPayments, joinPaymentsBehindLock, sentWish, tellPayments } from './joined-payments.ts'
import { lazily } from './lazily.ts'
import { onProgress } from './progress.ts'
import { reported } from './reporting.ts'
import { serviceGroups } from './services/members.ts'
import { walletMembers } from './wallet/members.ts'

const vault = {
  ...lazily(['status'], () => import('./vault/status.ts')),
  ...lazily(
    [
      'create',
      'unlock',
      'phraseWritten',
      'lock',
      'restoreBackup',
      'reset',
      'exportFile',
      'importFile',
      'keptFiles',
      'readKeptFile',
    ],
    () => import('./vault/operations.ts'),
  ),
}

// The calls, besides `send`, that spend money or move what the user owns.
const MONEY = ['payScripts', 'boost', 'clicks', 'migrate', 'pocketMove', 'radioCommit', 'sendTestCoins'] as const
const PIECES = ['inscribe', 'burn', 'sendAsset', 'sendAssets', 'migrateAssets', 'partyLock', 'gather'] as const
const SALES = [
  'buyListings',
  'listOrdinal',
  'relistOrdinal',
  'unlistOrdinal',
  'listOrdinals',
  'unlistOrdinals',
] as const
const TOKENS = ['launchToken', 'sendToken', 'fundToken', 'listToken', 'relistToken', 'unlistToken', 'buyToken'] as const
const LAUNCHES = [
  'buyLaunch',
  'launchCoin',
  'poolSwap',
  'openPool',
  'addToPool',
  'takeFromPool',
  'poolFromLadder',
] as const
const LAND = ['foundParcel', 'foundParcels', 'drawDeedCards', 'claimDeedCard'] as const
const WORDS = ['postSiteHead', 'voidPost'] as const
const PAYING = [...MONEY, ...PIECES, ...SALES, ...TOKENS, ...LAUNCHES, ...LAND, ...WORDS] as const
/** Payments of which the network has to be told afterwards, even if the wallet is locked by then. */
const PAYING_AND_TELLING = ['registerName', 'renewName'] as const

/** Puts the facade on the page, once, before the first screen. */
export function installMobileFacade(): void {
  const wallet = walletMembers()
  // Do this before `wrapWithCover`: while the app asks whether to pay with another coin, no payment is under way.
  tellPayments(wallet, ['send', ...PAYING, ...PAYING_AND_TELLING])
  // Do this before `reported`: a shortfall that is covered with another coin is not a failure.
  wrapWithCover(wallet, askCover(window))
  joinPayments(wallet, ['send'], sentWish)
  joinPayments(wallet, PAYING)
  // The price that the user agreed to does not count: it may have moved since the first press.
  joinPaymentsBehindLock(wallet, PAYING_AND_TELLING, ([name]) => name)
  window.quenrix = {
    platform: 'mobile',
    vault: reported('vault', vault),
    wallet: reported('wallet', wallet),
    ...serviceGroups(),
    ...lazily(['diagnostics'], () => import('./log/diagnostics.ts')),
    onProgress,
    onChanged: (listener) => listen('quenrix:wallet-changed', listener),
    onReading: (listener) => listen('quenrix:reading', listener),
    onSending: (listener) => listen('quenrix:sending', listener),
  }
}
