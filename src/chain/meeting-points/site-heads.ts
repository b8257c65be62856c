// Announces new versions of sites on chain, at an address that is made from the site's secret. Only people who know the
// secret can find that address. The key that signs for a site is made from its owner's identity.
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 as hash } from '@noble/hashes/sha2.js'
import { type Bytes, fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { SiteVersion } from '#common/types/facade-assets.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { signHash, verifyHash } from '../keys/curve.ts'
import { taggedScript } from '../scripts/records/write.ts'
import { markAt, meetingPoint } from './key-of-text.ts'

// Never change these labels: the keys, addresses and signatures of published sites are made with them.
const OWNER_LABEL = 'quenrix site owner v1:'
const ADDRESS_LABEL = 'quenrix site head:'
const LINE_LABEL = 'quenrix site version'

const SITE_MAX_VERSION = 1_000_000_000
const LINE_LENGTH = 4_000

/** The private key that owns a site of this identity. */
export const siteOwnerKey = (identityKey: Uint8Array, siteId: string): Bytes =>
  hmac(hash, identityKey, utf8(OWNER_LABEL + siteId)) as Bytes

/** Where a site's versions are announced. */
export const siteHeadAddress = (secret: string): string => meetingPoint(ADDRESS_LABEL, secret)

/** The text that a site's owner signs for a version. */
const siteHeadMessage = ({ siteId, entry, n, manifest }: SiteVersion): string =>
  [LINE_LABEL, siteId, entry, n, manifest].join('|')

/**
 * Whether `n` can be the number of an announced version. The first version is never announced, so the numbers start at
 * 2.
 */
export const isSiteVersion = (n: unknown): n is number =>
  Number.isSafeInteger(n) && Number(n) >= 2 && Number(n) <= SITE_MAX_VERSION

const isOutpoint = (text: unknown) => typeof text === 'string' && /^[0-9a-f]{64}_\d+$/.test(text)

const isWhole = ({ entry, n, manifest }: SiteVersion) => isSiteVersion(n) && isOutpoint(entry) && isOutpoint(manifest)

const hashOf = (version: SiteVersion): Bytes => sha256(utf8(siteHeadMessage(version)))

/** The owner's signature of a version, DER, hex. */
export function signSiteHead(ownerKey: Uint8Array, version: SiteVersion): string {
  if (!/^[0-9a-f]{32}$/.test(version.siteId) || !isWhole(version))
    throw new Failure('invalid', 'a version record names a site, its address, a number from 2 and a manifest')
  return toHex(signHash(ownerKey, hashOf(version)))
}

/** Whether the owner (public key, hex) signed the version; false for anything that cannot be read. */
export function verifySiteHead(owner: string, version: SiteVersion, signature: string): boolean {
  try {
    return isWhole(version) && verifyHash(fromHex(owner), hashOf(version), fromHex(signature))
  } catch {
    return false
  }
}

/** The outputs that announce a version to those who know the site's secret. */
export function siteHeadOutputs(secret: string, line: string): ScriptOutput[] {
  if (!line || line.length > LINE_LENGTH) throw new Failure('invalid', 'A version record is a short line.')
  return [markAt(siteHeadAddress(secret)), { lockingScript: taggedScript('site-head', line), satoshis: 0 }]
}
