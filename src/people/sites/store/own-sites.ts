// The user's own sites and folders of code: putting one on chain, and giving it new versions. The wallet keeps the list.

import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { toBase64, toBase64Url, toHex } from '#common/bytes.ts'
import { now, within } from '#common/clock.ts'
import { Failure, isUnpaid, unsureTxidOf } from '#common/errors.ts'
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
import {
  copySitesNow,
  copySitesSoon,
  joinSiteCopies,
  joinSiteCopiesOnce,
  noteUncopied,
  type StoredSites,
} from './site-copies.ts'
import { packSite, type SiteFiles, type SiteManifest } from './site-pack.ts'

const OwnSite = record({
  site: text,
  kind: oneOf('site', 'code'),
  name: text,
  /** The key of a .void site. */
  key: orNull(text),
  /** The public key that signs the site's versions. Missing in older entries. */
  owner: maybe(text),
  /** The outpoint of the first version; null until it is on chain. */
  entry: orNull(text),
  n: count,
  /** A version that is paid for but not announced yet. */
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
  // Without the network's answer, an empty list would look as if the sites of a lost phone were lost, too.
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

/**
 * How long to wait for the network to say which sites are the user's. A new phone knows none of them, so it waits longer than a phone that
 * may only lack the latest.
 */
const COPY_WAIT_MS = 12_000
const SHORT_WAIT_MS = 2_000

const SignedVersion = record({ site: text, n: count, outpoint: text })
/** Versions whose payment was signed, until the wallet's list has them: the app may be closed in between. */
const signedVersions = storedList(
  'quenrix.sites.signed.v1',
  (value): value is Read<typeof SignedVersion> => readAs(SignedVersion, value) !== null,
  writeNote,
)

const hasTaken = (txid: string): Promise<boolean> => rawTransaction(txid).then(Boolean)

/**
 * Adds to a site the version that went on chain although the app was closed before it could note that. If the caller would pay again for a
 * version that is not there, pass an `isOnChain` that throws when nobody answers, instead of returning false.
 */
async function takeUp(
  site: OwnSite,
  isOnChain = (txid: string) => hasTaken(txid).catch(() => false),
): Promise<OwnSite> {
  const left = signedVersions.all().find((one) => one.site === site.site)
  if (!left) return site
  const isThere = await isOnChain(left.outpoint.slice(0, 64))
  // The wallet's list may have the outpoint of a first version whose payment was never answered. Don't give it out before the chain has it.
  if (!isThere) return left.n === 1 ? { ...site, entry: null } : site
  // Its publishing may have finished in the meantime.
  if (!signedVersions.all().some(({ outpoint }) => outpoint === left.outpoint)) return site
  const { n, outpoint } = left
  if (!site.entry) return keep({ ...site, entry: outpoint })
  const isNew = n > site.n && !site.waiting
  return keep(isNew ? { ...site, waiting: { n, manifest: outpoint } } : site)
}

let lastChange: Promise<unknown> = Promise.resolve()

/** Changes the wallet's list, one change after the other. Two at once could undo each other, and lose the only copy of a key. */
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

/** Saves a site in the wallet's list, in place of its earlier entry. Throws if the device could not save it. */
async function save(site: OwnSite): Promise<OwnSite> {
  await changeList((list) => {
    const at = list.findIndex((one) => one.site === site.site)
    return at < 0 ? [...list, { ...site }] : list.with(at, { ...site })
  })
  await noteUncopied({ ...site }).catch(() => {})
  copySitesSoon(changeList)
  signedVersions.drop((one) => one.site === site.site)
  return site
}

/** Saves a site that is already paid for. Never throws, or the user would pay again; the payment's note stays until the site is saved. */
const keep = (site: OwnSite): Promise<OwnSite> => save(site).catch(() => site)

/** Takes a site off the list, on the user's other devices too; it stays on the chain. */
export async function forgetOwnSite({ site }: OwnSite): Promise<void> {
  await changeList((list) => list.map((one) => (one.site === site ? { site, gone: now() } : one)))
  copySitesSoon(changeList)
}

interface Inscribed {
  outpoint: string
  /** Whether the answer was lost, so that the version may not be on chain. */
  isUnsure: boolean
}

/** The key that signs a site's next version. Throws if it is not the owner's: nobody would be led to that version. */
async function ownerInFront(site: OwnSite): Promise<string> {
  const owner = await window.quenrix.wallet.siteOwner(site.site)
  if (site.owner && site.owner !== owner)
    throw new Failure('declined', 'You put this site up with another wallet. Switch to it, then publish.')
  return owner
}

/** Puts a version on chain and returns its outpoint. */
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
    // Drop only this payment's note: one from an earlier run may still be on its way.
    signedVersions.drop((one) => one.outpoint === `${signed}_0`)
    throw error
  }
}

function checkFiles(kind: OwnSite['kind'], files: SiteFiles): void {
  if (files.size === 0) throw new Failure('invalid', 'Choose the files first.')
  if (kind === 'site' && !pageOf(files)) throw new Failure('invalid', 'A site needs a page: index.html.')
}

/** The page that a site begins with: index.html, or the only page there is. */
export function pageOf(files: SiteFiles): string | undefined {
  const pages = [...files.keys()].filter((path) => /\.html?$/i.test(path))
  return pages.find((path) => /^index\.html?$/i.test(path)) ?? (pages.length === 1 ? pages[0] : undefined)
}

export const publishSite = onePurchase(putUp)

async function putUp(kind: OwnSite['kind'], version: NewVersion, sealed: boolean): Promise<OwnSite> {
  const { files, ...said } = version
  checkFiles(kind, files)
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
    // Save it before anything is paid: the key of a sealed site exists nowhere else.
    await save(site)
    begunSites.add({ wish, site: id })
    const { outpoint, isUnsure } = await inscribeVersion(site, site.n, version)
    const paid = await keep({ ...site, entry: outpoint })
    await within(SHORT_WAIT_MS, copySitesNow(), null)
    if (!isUnsure) return paid
    signedVersions.add({ site: site.site, n: site.n, outpoint })
    return { ...paid, entry: null }
  } catch (error) {
    await forgetOwnSite(site).catch(() => {})
    throw error
  } finally {
    forgetBegun(wish)
  }
}

const forgetBegun = (wish: string): void => begunSites.drop((one) => one.wish === wish)

/**
 * Finds the site that the user was putting up when the app was closed. If it is on chain by now, throws once, and the next press puts up a
 * second one.
 */
async function leftSite(wish: string): Promise<OwnSite | undefined> {
  const left = begunSites.all().find((one) => one.wish === wish)
  if (!left) return undefined
  const sites = readAs(listOf(OwnSite), await window.quenrix.wallet.sitesList()) ?? []
  const owner = await window.quenrix.wallet.siteOwner(left.site)
  const known = sites.find((site) => site.site === left.site && site.owner === owner)
  const site = known && (await takeUp(known, hasTaken))
  if (!site?.entry) return site
  forgetBegun(wish)
  throw new Failure(
    'refused',
    `${site.name} went on chain before Quenrix closed, and is in your list. Nothing was paid now. Press again for a second one.`,
  )
}

/**
 * Announces the waiting version, so that people who open the site get it. Asks the chain first whether the version is there, unless
 * `isSure` is set. Forgets a version whose payment was lost.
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
  // Another device of the same wallet may have published a version since.
  const [newest] = await siteVersions({ outpoint: site.entry, key: site.key }, { ...site, owner, about: '' })
  const n = Math.max(newest?.n ?? 1, site.n) + 1
  const { outpoint: manifest, isUnsure } = await inscribeVersion(site, n, version)
  const paid = await keep({ ...site, name: version.name, waiting: { n, manifest } })
  // Don't announce it yet: people who open the site might be led to a version that is not there.
  if (isUnsure) return paid
  // Don't report a failure here: the user would publish it again, and pay again. It can be announced later.
  return announceVersion(paid, true).catch(() => paid)
}
