// The user's own sites on chain: who owns them, and how a new version is announced.
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signSiteHead, siteHeadOutputs, siteOwnerKey } from '#chain/meeting-points/site-heads.ts'
import { type Bytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { SiteVersion } from '#common/types/facade-assets.ts'
import type { MasterWallet } from '../master-wallet.ts'

function ownerKeyOf(wallet: MasterWallet, siteId: string): Bytes {
  if (!/^[0-9a-f]{32}$/.test(siteId)) throw new Failure('invalid', 'a site id is 32 hex characters')
  return siteOwnerKey(wallet.identityRootKey(), siteId)
}

/** The public key that owns a site, hex. */
export const siteOwner = (wallet: MasterWallet, siteId: string): string =>
  toHex(publicKeyOf(ownerKeyOf(wallet, siteId)))

/** The owner's signature of a version, hex. */
export const siteSign = (
  wallet: MasterWallet,
  siteId: string,
  entry: SiteVersion['entry'],
  n: SiteVersion['n'],
  manifest: SiteVersion['manifest'],
): string => signSiteHead(ownerKeyOf(wallet, siteId), { siteId, entry, n, manifest })

/** Announces a version to those who know the site's secret. */
export async function postSiteHead(
  wallet: MasterWallet,
  secret: string,
  line: string,
): Promise<{ txid: string; fee: number; hex: string }> {
  const { txid, fee, rawTx } = await wallet.sendToScripts(siteHeadOutputs(secret, line))
  return { txid, fee, hex: rawTx }
}
