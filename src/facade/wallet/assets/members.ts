// The second half of the wallet group: pieces, tokens, pools, names, land, sites, boards, Twetch, the test network.
import type { AssetsOfWallet } from '#common/types/facade-assets.ts'
import { lazily } from '../../lazily.ts'

/**
 * Builds one object by spreading a group of members for each module. Each group pairs the names of
 * a module's exports with a function that imports it, so the import starts only when that function
 * is called, not when the object is put together. The names are plain strings that must match the
 * exports: `ownSales`, for example, is listed beside `./listings.ts`, which exports it. A new
 * export therefore needs its name added to the right group here as well. Keep names unique across
 * groups, because in a spread the later of two equal keys replaces the earlier one.
 */
export const assetMembers = (): AssetsOfWallet => ({
  ...lazily(
    [
      'gather',
      'gatherable',
      'inscribe',
      'boughtPieces',
      'burn',
      'sendAsset',
      'sendAssets',
      'partyLock',
      'buyListings',
      'proveOrigin',
    ],
    () => import('./pieces.ts'),
  ),
  ...lazily(
    [
      'lockAddress',
      'listOrdinal',
      'relistOrdinal',
      'unlistOrdinal',
      'listOrdinals',
      'unlistOrdinals',
      'ordinalListings',
      'salesOver',
      'ownSales',
    ],
    () => import('./listings.ts'),
  ),
  ...lazily(
    [
      'launchToken',
      'sendToken',
      'fundToken',
      'listToken',
      'relistToken',
      'unlistToken',
      'buyToken',
      'tokenListings',
      'buyLaunch',
      'launchCoin',
    ],
    () => import('./tokens.ts'),
  ),
  ...lazily(['poolSwap', 'openPool', 'addToPool', 'takeFromPool', 'poolFromLadder'], () => import('./pools.ts')),
  ...lazily(['registerName', 'renewName'], () => import('./names.ts')),
  ...lazily(['foundParcel', 'foundParcels', 'drawDeedCards', 'claimDeedCard'], () => import('./land.ts')),
  ...lazily(
    [
      'siteOwner',
      'siteSign',
      'siteVerify',
      'siteHeadAddress',
      'postSiteHead',
      'sitesList',
      'saveSites',
      'ombrickList',
      'saveOmbricks',
    ],
    () => import('./own-sites.ts'),
  ),
  ...lazily(
    ['voidBoard', 'voidPocket', 'pocketPeek', 'pocketLook', 'pocketMove', 'voidPost'],
    () => import('./pocket.ts'),
  ),
  ...lazily(
    ['twetchWallets', 'twetchStanding', 'syncTwetch', 'twetchLookup', 'twetchTokens', 'twetchLink', 'twetchConfirm'],
    () => import('./twetch-accounts.ts'),
  ),
  ...lazily(['noteTwetchLink', 'twetchMarket'], () => import('./twetch.ts')),
  ...lazily(['testCoins', 'findTestCoins', 'sendTestCoins'], () => import('./test-coins.ts')),
})
