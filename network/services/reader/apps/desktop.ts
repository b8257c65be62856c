// What the desktop asks for: the apps that people list on the network, what every home features, the small apps that
// were withdrawn, and the network in numbers.

import { readFile } from 'node:fs/promises'
import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf as recordSignerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { DEFAULT_FEATURED_APPS } from '#ui/icons/districts.ts'
import { storeFile } from '../../../assets.ts'
import { Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_KEY } from '../house.ts'
import { deedsOf } from '../land.ts'
import { nameAt } from '../names/names.ts'
import { allRecords, type GenuineRecord, genuineRecords } from '../records/index.ts'
import { isFounder, signerOf } from '../signed.ts'
import type { AppService } from './apps.ts'
import { idCard } from './id-card.ts'
import { districtOf } from './land/survey.ts'
import { firstSite, firstTods } from './samples.ts'

interface Desk {
  /** The apps that the founders picked, in their order; empty while the default ones are featured. */
  featured: Record<string, unknown>[]
  /** The sites on the browser's start page; null while nobody has picked any. */
  sites: Record<string, unknown>[] | null
  /** Names of small apps that every desktop removes. */
  retired: string[]
  /** By host: the address that the app's own page names as the one that listed it. */
  confirmed: Map<string, string>
}

const PIER = new URL('../../../../public/land/frozen-marsh.jpg', import.meta.url)

/** What the browser's start page shows until somebody picks other sites. */
const firstFeatured = async (world: Pick<World, 'main'>) => ({
  url: await firstSite(world),
  title: 'The north pier',
  about: 'boats, and when they leave',
  picture: `b://${storeFile(world.main, 'image/jpeg', await readFile(PIER))}`,
})

/** One of each kind, and one that says nothing but its name. */
const FIRST_LISTINGS = [
  { name: 'Lanterns', kind: 'app', icon: '🏮', about: 'light one for somebody' },
  { name: 'Harbour chess', kind: 'game', icon: '♟', about: 'chess for a sat a move' },
  { name: 'Sat ruler', kind: 'tool', about: 'how much a number of sats is' },
  { name: 'Pocket', kind: 'wallet' },
  { name: 'The north pier', kind: 'site', icon: '⚓', about: 'pictures of boats' },
  { name: 'Quiet' },
]

/** Lists apps in the name of the house; returns the txids. */
export async function listApps({ main }: Pick<World, 'main'>, apps: readonly { name: string }[]): Promise<string[]> {
  const signed = await Promise.all(
    apps.map((app, at) => {
      const url = `https://listed-${at + 1}.example/`
      return signRecord(recordSignerOf(HOUSE_KEY), { p: 'morvik-app', url, ...app, t: unixNow() })
    }),
  )
  return signed.map((record) => main.pay([{ script: fromHex(recordScript(record.p, record)), satoshis: 0 }]).txid)
}

interface Listing {
  txid: string
  host: string
  author: string
  verified: boolean
}

/** Every listing that is not gone, in its newest version. Only its author can replace it. */
function listings({ main }: World, { confirmed }: Desk): Listing[] {
  const records = genuineRecords(main, 'morvik-app')
  const replaced = (entry: GenuineRecord) =>
    records.some(({ record, author }) => record.replaces === entry.txid && author === entry.author)
  return records
    .filter((entry) => !entry.record.gone && !replaced(entry))
    .map((entry) => {
      const { p: _, pub: _pub, sig: _sig, t: _t, ...listing } = entry.record
      const host = URL.canParse(String(listing.url)) ? new URL(String(listing.url)).host : ''
      const verified = confirmed.get(host) === entry.author
      return { ...listing, txid: entry.txid, host, author: entry.author, verified }
    })
}

/** The small apps on chain, the newest first. Of each maker and name, there is only the latest version. */
function publishedTods({ main }: World): object[] {
  const tods = allRecords(main)
    .filter(({ record }) => record?.collectionId === NETWORK_COLLECTIONS.tods.id && record.type === 'tod')
    .map(({ txid, vout, record, author }) => {
      const { name, title, glyph, about } = record ?? {}
      return { outpoint: `${txid}_${vout}`, name, title: title ?? name, glyph, about, author }
    })
  const latest = new Map<string, object>()
  for (const tod of tods) {
    const key = `${tod.author} ${tod.name}`
    // A new version moves to the end.
    latest.delete(key)
    latest.set(key, tod)
  }
  return [...latest.values()].reverse()
}

/** How many records of each kind there are. */
function countedRecords({ main }: World): (kind: string) => number {
  const counts = new Map<string, number>()
  for (const { record } of allRecords(main)) {
    const kind = String(record?.p)
    counts.set(kind, (counts.get(kind) ?? 0) + 1)
  }
  return (kind) => counts.get(kind) ?? 0
}

/** The network in numbers. */
function networkStats(world: World) {
  const of = countedRecords(world)
  const minted = [...world.numbers.values()].flat()
  const deeds = [...deedsOf(world)]
  const districts = new Set(deeds.map(([parcel]) => parcel.split('.')[0]))
  const surveyed = world.main.tip.height + 1
  return {
    numbers: { minted: minted.length, current: Math.max(0, ...minted) },
    members: of('morvik-profile'),
    vykHolders: 0,
    land: {
      surveyed,
      founded: deeds.length,
      parcels: Array.from({ length: surveyed }, (_, height) => districtOf(world.main, height, true).parcels).reduce(
        (sum, parcels) => sum + parcels,
        0,
      ),
      owners: new Set(deeds.map(([, { founder }]) => founder)).size,
      districtsWithDeeds: districts.size,
    },
    inscribed: {
      memes: of('morvik-picture'),
      memeClaims: 0,
      pieces: of('morvik-collection-mint'),
      tods: publishedTods(world).length,
      caches: 0,
      cacheVersions: 0,
      names: of('morvik-domain'),
    },
    said: {
      posts: of('morvik-post'),
      boards: of('morvik-board'),
      pages: of('morvik-article'),
      chat: of('morvik-chat'),
      listings: of('morvik-listing'),
      classifieds: of('morvik-classified'),
      votes: of('morvik-vote'),
    },
    asOf: unixNow(),
  }
}

export const desktop: AppService<Desk> = {
  desk: () => ({ featured: [], sites: null, retired: [], confirmed: new Map() }),
  routes: (world, desk) => {
    let first: Promise<unknown> | undefined
    let pier: ReturnType<typeof firstFeatured> | undefined
    const featured = () =>
      desk.featured.length > 0
        ? { apps: desk.featured, default: false }
        : { apps: DEFAULT_FEATURED_APPS.map((id) => ({ id, note: '' })), default: true }
    return {
      'GET /api/apps': async ({ query }) => {
        // The first visitor finds some apps, unless a test has listed its own.
        if (listings(world, desk).length === 0) first ??= listApps(world, FIRST_LISTINGS)
        await first
        const author = query.get('author')
        return { apps: listings(world, desk).filter((listing) => !author || listing.author === author) }
      },
      'GET /api/app/:txid': ({ part }) => listings(world, desk).find(({ txid }) => txid === part('txid')),
      'POST /api/apps/check': async (call) => {
        const { txid } = await recordIn(call)
        const listing = listings(world, desk).find((one) => one.txid === txid)
        if (!listing) throw new Refused(404, { error: 'There is no such app.' })
        return { verified: listing.verified }
      },
      // This service opens no outside page. All that it knows of one is who has listed it, by the page's own word.
      'GET /api/apps/peek': ({ query }) => {
        const url = query.get('url') ?? ''
        if (!URL.canParse(url)) throw new Refused(400, { error: 'That is not an address.' })
        const { host } = new URL(url)
        const lister = desk.confirmed.get(host)
        return { name: host, identities: lister ? [lister] : [] }
      },
      'GET /api/featured-apps': featured,
      'POST /api/admin/featured-apps': async (call) => {
        const { address, record } = signerOf(await recordIn(call))
        if (record.p !== 'morvik-admin' || record.path !== '/admin/featured-apps' || !isFounder(world, address))
          throw new Refused(403, { error: 'Only the founders may do that.' })
        const { apps } = record
        if (!Array.isArray(apps) || !apps.every((app) => typeof app?.id === 'string'))
          throw new Refused(400, { error: 'That is no list of apps.' })
        desk.featured = apps
        return featured()
      },
      'GET /api/featured-sites': async () => {
        pier ??= firstFeatured(world)
        return { sites: desk.sites ?? [await pier] }
      },
      'POST /api/admin/featured-sites': async (call) => {
        const { address, record } = signerOf(await recordIn(call))
        if (record.p !== 'morvik-admin' || record.path !== '/admin/featured-sites' || !isFounder(world, address))
          throw new Refused(403, { error: 'Only the founders may do that.' })
        if (!Array.isArray(record.sites)) throw new Refused(400, { error: 'That is no list of sites.' })
        desk.sites = record.sites
        return { sites: desk.sites }
      },
      'GET /api/tods': () => {
        if (publishedTods(world).length === 0) firstTods(world)
        return { tods: publishedTods(world), retired: desk.retired }
      },
      'GET /api/names': () => {
        const names = new Set(genuineRecords(world.main, 'morvik-domain').map(({ record }) => String(record.name)))
        return { names: [...names].map((name) => ({ name, target: nameAt(world, name).target })) }
      },
      'GET /api/network/stats': () => networkStats(world),
      'GET /api/id/:file': ({ part }) => idCard(world, part('file').replace(/\.svg$/, '')),
      'GET /houses': () => page('The houses'),
      'GET /': () => page('Seat keys'),
    }
  },
}

const page = (title: string) =>
  new Response(`<!doctype html><meta charset="utf-8"><title>${title}</title><h1>${title}</h1>`, {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  })
