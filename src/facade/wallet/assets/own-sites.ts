// The user's sites on chain, and two lists in the wallet file: these sites, and old caches of notes with their keys.
// Each export is a member of the wallet group.
import { siteHeadAddress as headAddress, verifySiteHead } from '#chain/meeting-points/site-heads.ts'
import type { SiteVersion } from '#common/types/facade-assets.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { saveNow } from '../../saving.ts'
import { requireWallet } from '../../session.ts'
import { runAndSave } from '../with-state.ts'

type Kept = Record<string, unknown>[]

export const siteOwner = async (siteId: string): Promise<string> => requireWallet().siteOwner(siteId)

export const siteSign = async ({ siteId, entry, n, manifest }: SiteVersion): Promise<string> =>
  requireWallet().siteSign(siteId, entry, n, manifest)

export const siteVerify = async ({ owner, sig, ...version }: SiteVersion & { owner: string; sig: string }) =>
  verifySiteHead(owner, version, sig)

export const siteHeadAddress = async (secret: string): Promise<string> => headAddress(secret)

export const postSiteHead = ({ secret, payload }: { secret: string; payload: string }) =>
  runAndSave('site version', (engine) => engine.postSiteHead(secret, payload))

export const sitesList = async (): Promise<Kept> => requireWallet().sitesList()
export const ombrickList = async (): Promise<Kept> => requireWallet().ombrickList()

export const saveSites = (list: Kept) => keep((engine) => engine.saveSites(list))
export const saveOmbricks = (list: Kept) => keep((engine) => engine.saveOmbricks(list))

/**
 * Makes a change and saves it. Throws if the save fails: the key of a sealed site, for example, must be in the wallet
 * file before the user pays for that site. The change stays even then, because it may be about a site that is paid for.
 */
async function keep(change: (engine: MasterWallet) => void): Promise<true> {
  change(requireWallet())
  await saveNow()
  return true
}
