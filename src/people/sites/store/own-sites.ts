// Publishes the user's own sites and code on chain, and new versions of them. The wallet stores the list.

import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { toBase64, toBase64Url, toHex } from '#common/bytes.ts'
import { now, within } from '#common/clock.ts'
import { Failure, isUnpaid, unsureTxidOf } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import { randomBytes } from '#common/random.ts'
import { count, listOf, maybe, oneOf, orNull, type Read, readAs, record, text } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { onePurchase } from '../../paying/one-purchase.ts'
import { sealVersion } from '../void/void-seal.ts'
import { begunSites, wishOf } from './begun-sites.ts'
import { headLine, headSecretOf, siteVersions } from './open-site.ts'
import { VOID_KEY_BYTES } from './site-address.ts'
import { copySitesNow, copySitesSoon, joinSiteCopies, joinSiteCopiesOnce, type StoredSites } from './site-copies.ts'
import { packSite, type SiteFiles, type SiteManifest } from './site-pack.ts'

const OwnSite = record({
  site: text,
  kind: oneOf('site', 'code'),
  name: text,
  /** The key of an encrypted site; null for a public one. */
  key: orNull(text),
  /** The public key of the owner, who signs the versions. Not set in older entries. */
  owner: maybe(text),
  /**
   * The outpoint of the first version; null until that version is paid for. Screens also get null while the payment may
   * not have reached the chain.
   */
  entry: orNull(text),
  n: count,
  /** A version that is not announced yet. Its payment may still be uncertain. */
  waiting: orNull(record({ n: count, manifest: text })),
  /** Milliseconds. */
  at: count,
})
export type OwnSite = Read<typeof OwnSite>

interface NewVersion {
  readonly name: string
  readonly about: string
  readonly note?: string
  readonly files: SiteFiles
}

export async function listOwnSites(kind: OwnSite['kind']): Promise<OwnSite[]> {
  const { length } = await window.quenrix.wallet.sitesList()
  const joined = length === 0 ? joinSiteCopies(changeList) : joinSiteCopiesOnce(changeList)
  // If this device knows no sites, the network may still have a copy of the list. Without an answer, don't say that
  // there are none.
  if (length === 0 && !(await within(COPY_WAIT_MS, joined, null)))
    throw new Failure('busy', 'The network did not say which sites are yours.')
  await within(SHORT_WAIT_MS, joined, null).catch(() => {})
  const sites = readAs(listOf(OwnSite), await window.quenrix.wallet.sitesList()) ?? []
  return Promise.all(
    sites
      .filter((site) => site.kind === kind)
      .reverse()
      .map((site) => takeUp(site)),
  )
}

/** How long a device without any sites waits for the network's copy of the list. */
const COPY_WAIT_MS = 12_000
const SHORT_WAIT_MS = 2_000

const SignedVersion = record({ site: text, n: count, outpoint: text })
/**
 * Versions whose payment was signed, but which may be missing from the wallet's list or from the chain, for example
 * because the app was closed in between.
 */
const signedVersions = storedList(
  'quenrix.sites.signed.v1',
  (value): value is Read<typeof SignedVersion> => readAs(SignedVersion, value) !== null,
  writeNote,
)

const hasTaken = (txid: string): Promise<boolean> => rawTransaction(txid).then(Boolean)

/**
 * Checks whether a version with an uncertain payment has reached the chain. If so, adds the version to the site. By
 * default, a failed check counts as "no". If that could make the user pay again, pass an `isOnChain` that throws.
 */
async function takeUp(
  site: OwnSite,
  isOnChain = (txid: string) => hasTaken(txid).catch(() => false),
): Promise<OwnSite> {
  const left = signedVersions.all().find((one) => one.site === site.site)
  if (!left) return site
  const isThere = await isOnChain(left.outpoint.slice(0, 64))
  // The stored outpoint may belong to a payment that never went out. Don't show it until it is on the chain.
  if (!isThere) return left.n === 1 ? { ...site, entry: null } : site
  // The version may have been added in the meantime.
  if (!signedVersions.all().some(({ outpoint }) => outpoint === left.outpoint)) return site
  const { n, outpoint } = left
  if (!site.entry) return keep({ ...site, entry: outpoint })
  const isNew = n > site.n && !site.waiting
  return keep(isNew ? { ...site, waiting: { n, manifest: outpoint } } : site)
}

let lastChange: Promise<unknown> = Promise.resolve()

/** Changes the wallet's list of sites. Makes one change after the other, so that none is lost. */
async function changeList(change: (list: StoredSites) => StoredSites): Promise<void> {
  const { wallet } = window.quenrix
  const changed = lastChange.then(async () => {
    const list = await wallet.sitesList()
    const next = change(list)
    if (next !== list) await wallet.saveSites(next)
  })
  lastChange = changed.catch(() => {})
  await changed
}

/** Stores a site in the wallet's list. Throws if that fails. */
async function save(site: OwnSite): Promise<OwnSite> {
  await changeList((list) => {
    const at = list.findIndex((one) => one.site === site.site)
    return at < 0 ? [...list, { ...site }] : list.with(at, { ...site })
  })
  copySitesSoon(changeList)
  signedVersions.drop((one) => one.site === site.site)
  return site
}

/**
 * Stores a site that was already paid for. Never throws, or the user might try again and pay twice. Until the site is
 * stored, `signedVersions` still has the payment.
 */
const keep = (site: OwnSite): Promise<OwnSite> => save(site).catch(() => site)

/** Removes a site from the list on all of the user's devices. The site stays on the chain. */
export async function forgetOwnSite({ site }: OwnSite): Promise<void> {
  await changeList((list) => list.map((one) => (one.site === site ? { site, gone: now() } : one)))
  forgetBegun(site)
  copySitesSoon(changeList)
}

interface Inscribed {
  outpoint: string
  /** Whether the answer was lost, so that the version may not be on chain. */
  isUnsure: boolean
}

/** Returns the public key that would sign the next version. Throws if the site belongs to another identity. */
async function ownerInFront(site: OwnSite): Promise<string> {
  const owner = await window.quenrix.wallet.siteOwner(site.site)
  if (site.owner && site.owner !== owner)
    throw new Failure('declined', 'You put this site up with another wallet. Switch to it, then publish.')
  return owner
}

/** Writes a version on chain, and returns its outpoint. */
async function inscribeVersion(site: OwnSite, n: number, version: NewVersion): Promise<Inscribed> {
  const { name, about, note, files } = version
  const { wallet } = window.quenrix
  const manifest: SiteManifest = {
    kind: site.kind,
    site: site.site,
    owner: await ownerInFront(site),
    name,
    about,
    ...(note && { note }),
  }
  const packed = await packSite({ manifest, files })
  const request = site.key
    ? {
        bytesBase64: toBase64(await sealVersion(site.key, packed)),
        contentType: 'application/octet-stream',
        sealed: true,
      }
    : {
        bytesBase64: toBase64(packed),
        contentType: 'application/json',
        map: makeCollectionItemMeta({
          collectionId: NETWORK_COLLECTIONS.files.id,
          app: 'quenrix',
          type: site.kind,
          name,
        }),
      }
  let signed: string | null = null
  const onSigned: OnSigned = ({ txid }) => {
    signed = txid
    signedVersions.mustAdd({ site: site.site, n, outpoint: `${txid}_0` }, 'your payment')
  }
  try {
    return { outpoint: (await wallet.inscribe({ ...request, onSigned })).outpoint, isUnsure: false }
  } catch (error) {
    const txid = unsureTxidOf(error) ?? (isUnpaid(error) ? null : signed)
    if (txid) return { outpoint: `${txid}_0`, isUnsure: true }
    // Only remove the entry for this payment. An earlier one may still go on chain.
    signedVersions.drop((one) => one.outpoint === `${signed}_0`)
    throw error
  }
}

function checkFiles(kind: OwnSite['kind'], files: SiteFiles): void {
  if (files.size === 0) throw new Failure('invalid', 'Choose the files first.')
  if (kind === 'site' && !pageOf(files)) throw new Failure('invalid', 'A site needs a page: index.html.')
}

/** The first page of a site: index.html, or its only HTML file. Undefined if there is neither. */
export function pageOf(files: SiteFiles): string | undefined {
  const pages = [...files.keys()].filter((path) => /\.html?$/i.test(path))
  return pages.find((path) => /^index\.html?$/i.test(path)) ?? (pages.length === 1 ? pages[0] : undefined)
}

export const publishSite = onePurchase(putUp)

async function putUp(kind: OwnSite['kind'], version: NewVersion, sealed: boolean): Promise<OwnSite> {
  const { files, ...said } = version
  checkFiles(kind, files)
  const isHeard = hearing()
  const wish = wishOf([kind, said, sealed], files)
  const left = await leftSite(wish)
  const id = left?.site ?? toHex(randomBytes(16))
  const site: OwnSite = left ?? {
    site: id,
    owner: await window.quenrix.wallet.siteOwner(id),
    kind,
    name: version.name,
    key: sealed ? toBase64Url(randomBytes(VOID_KEY_BYTES)) : null,
    entry: null,
    n: 1,
    waiting: null,
    at: now(),
  }
  try {
    // Store the site before paying for it. Nothing else has the key of an encrypted site.
    if (!left) {
      await save(site)
      begunSites.add({ wish, site: id })
    }
    const { outpoint, isUnsure } = await inscribeVersion(site, site.n, version)
    const paid = await keep({ ...site, entry: outpoint })
    // Note at once that the payment is uncertain. Without this note, the site would count as being on chain.
    if (isUnsure) signedVersions.add({ site: site.site, n: site.n, outpoint })
    await within(SHORT_WAIT_MS, copySitesNow(), null)
    // If the wallet was locked before the user saw the result, keep the note, so that the next press doesn't publish a
    // second site.
    if (isHeard()) forgetBegun(id)
    return isUnsure ? { ...paid, entry: null } : paid
  } catch (error) {
    // A payment from before the app was closed may still go out. Keep the site and its key, so that the next press goes
    // on with it.
    const mayGoOut = signedVersions.all().some((one) => one.site === id)
    if (!mayGoOut) await forgetOwnSite(site).catch(() => {})
    throw error
  }
}

const forgetBegun = (id: string): void => begunSites.drop(({ site }) => site === id)

/**
 * Returns the site whose publishing was interrupted, if there is one. If that site is already on chain, throws an error
 * that says so; the next press then publishes a second site.
 */
async function leftSite(wish: string): Promise<OwnSite | undefined> {
  const isHeard = hearing()
  const begun = new Set(begunSites.all().flatMap((one) => (one.wish === wish ? one.site : [])))
  if (begun.size === 0) return undefined
  const { wallet } = window.quenrix
  const sites = readAs(listOf(OwnSite), await wallet.sitesList()) ?? []
  // Another of the user's wallets may have begun the same site later.
  const owners = await Promise.all(sites.map(({ site }) => (begun.has(site) ? wallet.siteOwner(site) : null)))
  const known = sites.findLast(({ site, owner }, place) => begun.has(site) && owner === owners[place])
  const site = known && (await takeUp(known, hasTaken))
  if (!site?.entry) return site
  if (isHeard()) forgetBegun(site.site)
  throw new Failure(
    'refused',
    `${site.name} is already on chain, and in your list. Nothing was paid now. Press again for a second one.`,
  )
}

/**
 * Announces a site's waiting version, so that visitors see it. If its payment was lost, removes the waiting version
 * instead. Throws if the version is not on chain yet. Set `isSure` to skip that check.
 */
export async function announceVersion(site: OwnSite, isSure = false): Promise<OwnSite> {
  const { entry, waiting, key } = site
  if (!entry || !waiting) return site
  const { wallet } = window.quenrix
  const { unsent = [] } = await wallet.state()
  if (unsent.some(({ txid }) => waiting.manifest === `${txid}_0`)) return keep({ ...site, waiting: null })
  if (!isSure && !(await rawTransaction(waiting.manifest.slice(0, 64))))
    throw new Failure(
      'not-found',
      `Version ${waiting.n} has not reached the chain yet. If that takes long, publish it again.`,
    )
  await ownerInFront(site)
  const sig = await wallet.siteSign({ siteId: site.site, entry, ...waiting })
  await wallet.postSiteHead({ secret: headSecretOf(site, key), payload: headLine(entry, waiting, sig) })
  return keep({ ...site, n: waiting.n, waiting: null })
}

export const publishVersion = onePurchase(renew, ([{ site }]) => site)

async function renew(site: OwnSite, version: NewVersion): Promise<OwnSite> {
  if (!site.entry) throw new Failure('invalid', 'That site is not on chain yet.')
  checkFiles(site.kind, version.files)
  const owner = await ownerInFront(site)
  // Another device of the same wallet may have published a newer version.
  const [newest] = await siteVersions({ outpoint: site.entry, key: site.key }, { ...site, owner, about: '' })
  const n = Math.max(newest?.n ?? 1, site.n) + 1
  const { outpoint: manifest, isUnsure } = await inscribeVersion(site, n, version)
  const paid = await keep({ ...site, name: version.name, waiting: { n, manifest } })
  // The version may not be on chain. If it were announced now, visitors might find nothing.
  if (isUnsure) return paid
  // The version is paid for. If it can't be announced now, don't report an error, or the user might publish it again
  // and pay twice.
  return announceVersion(paid, true).catch(() => paid)
}
