// Opens the newest version of a site on chain. New versions are announced in records at an address that belongs to the
// site. Only those with the owner's signature count.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { openVoid } from '../void/void-seal.ts'
import { chainFile, markedAt } from './chain-reads.ts'
import type { SiteAddress } from './site-address.ts'
import { type SiteManifest, type SiteVersionFiles, unpackSite } from './site-pack.ts'

/** A version of a site, with its number. */
interface SiteVersionAt {
  readonly n: number
  /** The outpoint where this version was inscribed. */
  readonly manifest: string
}

export interface OpenedSite {
  /** The version that was opened; null if this is a single file. */
  readonly version: SiteVersionFiles | null
  /** A single page, picture or text that was opened as a site; null for a real site. */
  readonly single: { readonly type: string; readonly bytes: Bytes } | null
  readonly n: number
  readonly proven: boolean
}

/**
 * The address where a site's versions are announced is derived from this secret. Everybody who can open the site knows
 * the secret.
 */
export const headSecretOf = ({ site }: Pick<SiteManifest, 'site'>, key: string | null): string => key ?? site

/** The text of the record that announces a version. */
export const headLine = (entry: string, { n, manifest }: SiteVersionAt, sig: string): string =>
  [entry, n, manifest, sig].join('|')

/** Returns the versions that the owner has announced, the newest first, and then the very first version. */
export async function siteVersions(
  { outpoint, key }: Pick<SiteAddress, 'outpoint' | 'key'>,
  manifest: SiteManifest,
): Promise<SiteVersionAt[]> {
  const { wallet } = window.quenrix
  const announced = await markedAt(await wallet.siteHeadAddress(headSecretOf(manifest, key)), 'site-head')
  const versions = new Map<number, SiteVersionAt>()
  for (const { text } of announced) {
    const [entry = '', number, at = '', sig = ''] = text.split('|')
    const n = Number(number)
    if (entry !== outpoint || versions.has(n)) continue
    const version = { siteId: manifest.site, entry, n, manifest: at }
    if (await wallet.siteVerify({ ...version, owner: manifest.owner, sig })) versions.set(n, { n, manifest: at })
  }
  return [...[...versions.values()].sort((a, b) => b.n - a.n), { n: 1, manifest: outpoint }]
}

interface Read {
  bytes: Bytes
  type: string
  proven: boolean
}

async function readAt(outpoint: string, key: string | null): Promise<Read> {
  const file = await chainFile(outpoint)
  return key === null ? file : { ...file, bytes: await openVoid(key, file.bytes) }
}

/** Reads the files of one version, even if it is not the newest. */
export async function readVersion(outpoint: string, key: string | null): Promise<SiteVersionFiles> {
  const version = await unpackSite((await readAt(outpoint, key)).bytes)
  if (!version) throw new Failure('damaged', 'That version cannot be read.')
  return version
}

export async function openSite({ outpoint, key }: Pick<SiteAddress, 'outpoint' | 'key'>): Promise<OpenedSite> {
  const first = await readAt(outpoint, key)
  const entry = await unpackSite(first.bytes)
  if (!entry) return { version: null, single: first, n: 1, proven: first.proven }
  // Let this throw if the versions can't be read. Otherwise, an old version would look like the newest.
  const [newest] = await siteVersions({ outpoint, key }, entry.manifest)
  if (!newest || newest.n === 1) return { version: entry, single: null, n: 1, proven: first.proven }
  const latest = await readAt(newest.manifest, key)
  const version = await unpackSite(latest.bytes)
  if (!version) throw new Failure('damaged', 'The newest version of this site cannot be read.')
  return { version, single: null, n: newest.n, proven: first.proven && latest.proven }
}
