// People who sell things, so that nobody finds an empty market.
import { readFile } from 'node:fs/promises'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { inscriptionBefore, mapScript } from '#chain/scripts/inscriptions/write.ts'
import { lockV2Hex } from '#chain/scripts/listings/ordlock-v2.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { labelsOf, storeFile } from '../assets.ts'
import { writeRecord } from '../neighbours.ts'
import { SAMPLE_PIECES } from '../sample-pieces.ts'
import type { World } from '../world.ts'

/**
 * Resolved from this module's own address, so the working directory does not matter. The slash at
 * the end has to stay: without it, a picture's name would replace `goods` in the path instead of
 * being looked up inside it.
 */
const GOODS = new URL('./goods/', import.meta.url)

/**
 * Whatever is not taken out by name in `setUpStalls` is spread into the listing record as it
 * stands, so these field names are also the record's field names.
 */
interface Thing {
  title: string
  /** Cents, or satoshis for BSV. */
  price: number
  category: string
  /** Files in `goods`; ".webp" is left out. */
  pictures?: readonly string[]
  body?: string
  /** Further fields of the listing. Without them, it is a single good, priced in dollars. */
  more?: object
}

/**
 * One person may have several entries. Both entries for Ines lead to the same key and address, and
 * the later one lists its mug in the shop that the earlier one opened.
 */
interface Seller {
  name: string
  shop?: { name: string; about: string; policies: string; ships_from: string }
  /** False for somebody who never signed in: nobody can seal anything for them. */
  hasKey?: false
  things: readonly Thing[]
  /** Sample pieces that they sell, by name, with their price in satoshis. */
  pieces?: Readonly<Record<string, number>>
}

const DAY = 86_400
/**
 * The end is counted from the moment of the call: `auction(16_400, 3)` ends 259,200 seconds later.
 * `SELLERS` is a function, so this happens when the stalls are set up and not when the module
 * loads.
 */
const auction = (reserve: number, days: number) => ({
  auction: { reserve, end: unixNow() + days * DAY, min_inc: 100 },
})

const CARD = { name: 'Mara', set: 'Spring', year: 1999, number: '4' }

/** The newest come last; the app shows them first. */
const SELLERS = (): Seller[] => [
  {
    name: 'Ines',
    shop: {
      name: 'Kiln & Tide',
      about:
        'Two kilns and a view of the harbour. Everything is thrown, glazed and tested by one person who drinks a lot of tea.',
      policies: 'Ships within three days. Broken on the way: a new one, no questions.',
      ships_from: 'Portugal',
    },
    things: [
      { title: 'Low mug, sea glaze', price: 1200, category: 'home', pictures: ['mug-2'] },
      { title: 'Tall mug, seen from above', price: 1500, category: 'home', pictures: ['mug-3'] },
      { title: 'Crooked mug, for crooked mornings', price: 900, category: 'home', pictures: ['mug'] },
    ],
  },
  {
    name: 'Oda',
    hasKey: false,
    things: [
      { title: 'Four sea novels, one owner', price: 1800, category: 'books', pictures: ['books'] },
      { title: 'Piano lessons by the lake', price: 4000, category: 'services', more: { kind: 'service', qty: 0 } },
    ],
  },
  {
    name: 'Emil',
    pieces: { 'Tide Owl #88': 18_500_000, 'Harbour light, north': 9_000_000 },
    things: [
      { title: 'Lime blossom honey, 400 g', price: 1100, category: 'food', pictures: ['honey'], more: { qty: 24 } },
      { title: 'Mushroom lamp, 1971', price: 21_000, category: 'home', pictures: ['lamp'] },
      {
        title: 'Mara, the evening ferry',
        price: 14_500,
        category: 'trading cards',
        pictures: ['card-front.svg', 'card-back.svg'],
        more: { card: { ...CARD, graded: true, grader: 'PSA', grade: '10', cert: '81230041', condition: null } },
      },
      {
        title: 'Mara again, played with for years',
        price: 900,
        category: 'trading cards',
        pictures: ['card-front.svg', 'card-back.svg'],
        more: { card: { ...CARD, graded: false, grader: null, grade: null, cert: null, condition: 'Played' } },
      },
      { title: 'Beech pickup, rolls forever', price: 2400, category: 'toys', pictures: ['car'] },
      {
        title: 'Late Sun: the only pressing',
        price: 82_000_000,
        category: 'music',
        pictures: ['record'],
        more: { kind: 'digital', currency: 'BSV' },
      },
      { title: 'Moth hat, knitted in one evening', price: 2950, category: 'fashion', pictures: ['hat'] },
      {
        title: 'Rangefinder, fresh light seals',
        price: 0,
        category: 'electronics',
        pictures: ['camera'],
        more: auction(16_400, 3),
      },
    ],
  },
  {
    name: 'Ines',
    things: [
      {
        title: 'Speckled stoneware mug',
        price: 3800,
        category: 'home',
        pictures: ['mug', 'mug-2', 'mug-3'],
        body: 'Thrown in March, glazed twice, holds 350 ml. The thumb rest is where your thumb is.',
        more: { qty: 12 },
      },
    ],
  },
]

/** Inscribes a sample piece directly under its sale lock, as if it had been listed long ago. */
function inscribeForSale({ main }: World, seller: string, name: string, price: number): void {
  // The name must match exactly. A name that no sample piece has puts nothing on chain and raises
  // no error.
  const piece = SAMPLE_PIECES.find(({ map }) => map.name === name)
  if (!piece) return
  const { contentType, body, map } = piece
  // The seller's address goes in twice, once as it is and once as a payment script in hex, so both
  // parts of the lock name the same person.
  const lock = fromHex(lockV2Hex(seller, toHex(p2pkhScript(seller)), price))
  const inscription = inscriptionBefore(lock, contentType, typeof body === 'string' ? utf8(body) : body)
  main.pay([{ script: joinBytes(inscription, mapScript(labelsOf(map))), satoshis: 1 }])
}

/**
 * Works through the sellers strictly one after another, because the order of writing decides which
 * listings are the newest. Both maps last for one call and are shared by all its sellers.
 */
export async function setUpStalls(world: World): Promise<void> {
  const files = new Map<string, string>()
  const shops = new Map<string, string>()
  const pictureOf = async (name: string): Promise<string> => {
    const isDrawn = name.endsWith('.svg')
    const type = isDrawn ? 'image/svg+xml' : 'image/webp'
    const file = new URL(isDrawn ? name : `${name}.webp`, GOODS)
    // The file is read and stored only when its name is new, so the mug pictures that two entries
    // of Ines share are stored once. This relies on callers waiting for each picture: two calls at
    // once for a new name would both store it.
    const known = files.get(name) ?? storeFile(world.main, type, await readFile(file))
    files.set(name, known)
    return `b://${known}`
  }
  for (const { name, shop, hasKey, things, pieces } of SELLERS()) {
    // The key depends on nothing but the name, so a seller keeps the same address at every start.
    const key = sha256(utf8(`${name} of the market`))
    const address = addressOf(publicKeyOf(key))
    if (hasKey !== false) world.reader.keys.set(address, toHex(publicKeyOf(key)))
    await writeRecord(world, key, { p: 'morvik-profile', name })
    for (const [piece, price] of Object.entries(pieces ?? {})) inscribeForSale(world, address, piece, price)
    // Comes before the listings, since they carry the id that this record gets.
    if (shop) shops.set(name, await writeRecord(world, key, { p: 'morvik-shop', ...shop }))
    // Without a shop this is `false`, and spreading `false` adds nothing, so the listing has no
    // `shop` field at all.
    const inShop = shops.has(name) && { shop: shops.get(name) }
    for (const { pictures = [], more, ...thing } of things) {
      const imgs: string[] = []
      for (const picture of pictures) imgs.push(await pictureOf(picture))
      // Later fields win, so `more` must stay last. The piano lessons start as a `good` with `qty`
      // 1 and end as a `service` with `qty` 0, still in USD.
      await writeRecord(world, key, {
        p: 'morvik-listing',
        kind: 'good',
        currency: 'USD',
        qty: 1,
        ...thing,
        imgs,
        ...inShop,
        ...more,
      })
    }
  }
  world.main.mine()
}
