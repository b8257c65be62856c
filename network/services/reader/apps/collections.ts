// Collections whose pieces are put together from layers. The house keeps, draws, sells and inscribes them.
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { fromBase64, toHex, utf8 } from '#common/bytes.ts'
import { now, unixNow } from '#common/clock.ts'
import { hash160, sha256 } from '#common/hashes.ts'
import { allOf, count, number, oneOf, type Read, readAs, record, text } from '#common/shape.ts'
import { rollTraits, type Trait } from '#pieces/trait-roll.ts'
import { inscribe } from '../../../assets.ts'
import { type Call, Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import { knownSigner, type Signer } from '../signed.ts'
import type { AppService } from './apps.ts'

/**
 * In satoshis. The house takes at least this, however low the price is.
 */
const HOUSE_LEAST = 3_000
/**
 * 400 × 1,024 bytes, measured on the decoded picture and not on its Base64 text.
 */
const PICTURE_MAX = 409_600
/**
 * The signature that opens every PNG file, as hex, to compare with the first eight bytes of an
 * upload.
 */
const PNG = '89504e470d0a1a0a'

/**
 * For layers and variants. Without a slash in either name, a key "layer/variant" can be read in
 * one way only.
 */
const NAME = /^[A-Za-z0-9_-]{1,40}$/
const Outline = record({
  name: text,
  supply: count,
  description: text,
  priceSats: count,
  royaltyBps: number,
  width: count,
  height: count,
  mode: oneOf('both', 'random', 'preview'),
  layers: allOf(record({ name: text, variants: allOf(record({ name: text, weight: count })) })),
})

interface Made {
  txid: string
  number: number
  traits: [string, string][]
}

/**
 * The outline that its maker sent, together with what the house keeps about it. It lives in the
 * desk's map, and routes change it in place.
 */
export interface Collection extends Read<typeof Outline> {
  id: string
  creator: string
  /**
   * A collection starts as a draft and `publish` makes it live. Deleting one that has pieces only
   * hides it.
   */
  status: 'draft' | 'live' | 'hidden'
  featured: boolean
  /** "layer/variant" → its PNG, Base64. */
  pictures: Map<string, string>
  /**
   * In the order of minting. The length is both the number sold and the base for the next piece's
   * number.
   */
  pieces: Made[]
}

interface CollectionsDesk {
  readonly all: Map<string, Collection>
  /** Payments that became pieces. */
  readonly used: Set<string>
  /** How many milliseconds it takes until a payment is seen. */
  lag: number
}

/**
 * At 100,000 the cuts are 10,000 and 90,000. The minimum is not taken out of the creator's share:
 * at 20,000 they are 3,000 and 18,000, and at 0 the house still gets 3,000.
 */
export const cutsOf = ({ priceSats }: Collection) => {
  const tenth = Math.ceil(priceSats / 10)
  return { houseCutSats: Math.max(HOUSE_LEAST, tenth), creatorCutSats: Math.max(0, priceSats - tenth) }
}

const shown = (collection: Collection) => {
  // Leaves out the pictures, which are bulky, and replaces the price by its two cuts and the
  // pieces by their count.
  const { pictures: _, pieces, priceSats: __, ...fields } = collection
  return { ...fields, ...cutsOf(collection), minted: pieces.length, houseAddress: HOUSE_ADDRESS }
}

/** Draws the pictures of these traits on top of each other, the first at the bottom. */
function drawing({ width, height, pictures }: Collection, traits: readonly Trait[]): string {
  // SVG paints later elements over earlier ones, so the order of the traits is the order of the
  // layers.
  const images = traits.flatMap(({ layer, value }) => {
    const picture = pictures.get(`${layer}/${value}`)
    // A draft may still lack some pictures.
    if (!picture) return []
    // The pictures are embedded as data, so the finished SVG needs no other file once it is
    // inscribed.
    const source = `data:image/png;base64,${picture}`
    return `<image href="${source}" width="${width}" height="${height}" style="image-rendering:pixelated"/>`
  })
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${images.join('')}</svg>`
}

function checked(fields: object): Read<typeof Outline> {
  const outline = readAs(Outline, fields)
  if (!outline) throw new Refused(400, { error: 'Something is missing in that collection.' })
  const { name, supply, layers } = outline
  // The minimum ignores outer spaces, while the maximum counts them.
  if (name.trim().length < 2 || name.length > 60) throw new Refused(400, { error: 'Give the collection a name.' })
  if (supply < 1 || supply > 10_000) throw new Refused(400, { error: 'Supply is 1 to 10,000.' })
  const names = layers.flatMap((layer) => [layer.name, ...layer.variants.map((variant) => variant.name)])
  // One to twelve layers, each with at most forty variants.
  const fits = layers.length > 0 && layers.length <= 12 && layers.every(({ variants }) => variants.length <= 40)
  if (!fits || !names.every((one) => NAME.test(one))) throw new Refused(400, { error: 'Those layers cannot be used.' })
  return outline
}

export const collections: AppService<CollectionsDesk> = {
  desk: () => ({ all: new Map(), used: new Set(), lag: 0 }),
  routes: (world, desk) => {
    const find = ({ part }: Call): Collection => {
      const collection = desk.all.get(part('id'))
      if (!collection) throw new Refused(404, { error: 'There is no such collection.' })
      return collection
    }
    /** Reads a signed order for a collection, which only its maker may give. */
    const ordered = async (call: Call, kind: string) => {
      const collection = find(call)
      // The Base64 is taken out before the signature is checked, as it is not part of what was
      // signed. For a variant, the signed `sha` vouches for it instead.
      const { base64, ...fields } = await recordIn(call)
      const { address, record: order } = knownSigner(world, fields)
      // Kind and id are both in the signed order, so an order to publish cannot serve to delete,
      // nor one for this collection for another.
      if (order.p !== `morvik-collection-${kind}` || order.id !== collection.id)
        throw new Refused(400, { error: 'That was signed for something else.' })
      if (address !== collection.creator) throw new Refused(403, { error: 'Only its maker may do that.' })
      return { collection, order, base64: String(base64) }
    }

    return {
      'GET /api/collections': ({ query }) => {
        const creator = query.get('creator')
        // A creator's list holds their drafts and hidden collections too; the general list holds
        // only live ones.
        const all = [...desk.all.values()].filter(({ status, creator: own }) =>
          creator ? own === creator : status === 'live',
        )
        return { collections: all.map(shown).reverse() }
      },
      'POST /api/collections': async (call) => {
        const body = await recordIn(call)
        const { p, name, supply, t, pub, sig } = body
        const { address } = knownSigner(world, { p, name, supply, t, pub, sig })
        if (p !== 'morvik-collection-create') throw new Refused(400, { error: 'That was signed for something else.' })
        const outline = checked(body)
        // Derived from the signature, so sending the same signed order again leads to the same id.
        // It is twelve hex digits long, which is six bytes of the hash.
        const id = toHex(hash160(utf8(String(sig)))).slice(0, 12)
        // The outline is spread first, so that the fields the house sets itself win over it.
        const fresh: Collection = {
          ...outline,
          id,
          creator: address,
          status: 'draft',
          featured: false,
          pictures: new Map(),
          pieces: [],
        }
        // A repeated request must not replace the collection, or its pictures and pieces would be
        // lost. It gets the same id as an answer.
        if (!desk.all.has(id)) desk.all.set(id, fresh)
        return { id }
      },
      'GET /api/collections/:id': (call) => {
        const collection = find(call)
        return { collection: shown(collection), pieces: collection.pieces.slice(-24).reverse() }
      },
      'POST /api/collections/:id/variant': async (call) => {
        const { collection, order, base64 } = await ordered(call, 'variant')
        const picture = fromBase64(base64)
        // `publish` compares the number of pictures with the number of variants, so a picture for
        // an unknown variant would distort that count.
        const isKnown = collection.layers.some(
          ({ name, variants }) => name === order.layer && variants.some((variant) => variant.name === order.variant),
        )
        if (!isKnown) throw new Refused(400, { error: 'The collection has no such picture.' })
        if (picture.length > PICTURE_MAX) throw new Refused(413, { error: 'That picture is over 400 KB.' })
        if (toHex(picture.subarray(0, 8)) !== PNG) throw new Refused(400, { error: 'That is not a PNG.' })
        // Ties the bytes that arrived to the hash that the maker signed.
        if (toHex(sha256(picture)) !== order.sha) throw new Refused(400, { error: 'That picture came damaged.' })
        // Another upload for the same variant replaces the first and leaves the count as it is.
        collection.pictures.set(`${order.layer}/${order.variant}`, base64)
        return { ok: true }
      },
      'POST /api/collections/:id/publish': async (call) => {
        const { collection } = await ordered(call, 'publish')
        const missing =
          collection.layers.reduce((sum, { variants }) => sum + variants.length, 0) - collection.pictures.size
        // With variants 2 + 1 and two pictures uploaded, one is missing and the collection stays
        // as it was.
        if (missing > 0) throw new Refused(409, { error: `${missing} of its pictures are missing.` })
        collection.status = 'live'
        return { ok: true }
      },
      'POST /api/collections/:id/delete': async (call) => {
        const { collection } = await ordered(call, 'delete')
        // A collection with pieces stays in the map, so that its page and pieces can still be read
        // by id. Without pieces it is removed altogether.
        if (collection.pieces.length > 0) collection.status = 'hidden'
        else desk.all.delete(collection.id)
        return { ok: true }
      },
      'GET /api/collections/:id/preview': (call) => {
        const collection = find(call)
        const traits = rollTraits(collection.layers, call.query.get('seed') ?? '')
        return new Response(drawing(collection, traits), { headers: { 'Content-Type': 'image/svg+xml' } })
      },
      'GET /api/collections/:id/can-mint': (call) => {
        const { status, supply, pieces } = find(call)
        if (status === 'live' && pieces.length < supply) return { ok: true }
        return { ok: false, error: 'Sold out.', hint: 'Its pieces may be on the market.' }
      },
      'POST /api/collections/:id/mint': async (call) => {
        const collection = find(call)
        const signer = knownSigner(world, await recordIn(call))
        return mint(world, desk, collection, signer)
      },
    }
  },
}

/** Makes the piece that an order asks for, if its payment is right. */
export function mint(world: World, desk: CollectionsDesk, collection: Collection, { address, record: order }: Signer) {
  const { id, name, supply, pieces, layers } = collection
  const { p, pay, seed, a } = order
  // The order has to name this collection and the signer's own address, since the piece goes to
  // that address.
  if (p !== 'morvik-collection-mint' || order.id !== id || a !== address)
    throw new Refused(400, { error: 'That was signed for something else.' })
  const paid = world.main.tx(String(pay))
  // `lag` is the age in milliseconds that a payment must have reached. At 0, it counts as soon as
  // the ledger has it.
  if (!paid || now() - paid.takenAt < desk.lag) throw new Refused(409, { error: 'The payment is not seen yet.' })
  if (desk.used.has(String(pay))) throw new Refused(400, { error: 'That payment was already used.' })
  const { houseCutSats, creatorCutSats } = cutsOf(collection)
  // Adds up every output that pays the address, so a cut may come in several parts. Paying more
  // than the cut is accepted.
  const got = (to: string) => {
    const lock = toHex(p2pkhScript(to))
    return paid.outputs.reduce((sum, { script, satoshis }) => (toHex(script) === lock ? sum + satoshis : sum), 0)
  }
  if (got(HOUSE_ADDRESS) < houseCutSats || got(collection.creator) < creatorCutSats)
    throw new Refused(402, { error: 'That payment is not the price.' })
  // Checked before the payment is marked, so a buyer who comes too late does not use it up.
  if (pieces.length >= supply) throw new Refused(410, { error: 'Sold out.' })
  // There is no await between the check of `used` and this line, so two orders with the same
  // payment cannot both pass.
  desk.used.add(String(pay))
  // Without a seed in the order, the payment and the present second take its place.
  const traits = rollTraits(layers, String(seed || `${pay}:${unixNow()}`))
  const told = traits.map(({ layer, value }): [string, string] => [layer, value])
  // Pieces are only ever appended, so the numbers run from 1 without gaps.
  const next = pieces.length + 1
  const outpoint = inscribe(world.main, address, {
    contentType: 'image/svg+xml',
    body: utf8(drawing(collection, traits)),
    map: { app: 'morvik', type: 'ord', name: `${name} #${next}`, collectionId: id, traits: JSON.stringify(told) },
  })
  // The outpoint has the transaction id in front of the underscore, and only that part is kept.
  const made = { txid: outpoint.split('_')[0] ?? '', number: next, traits: told }
  pieces.push(made)
  return made
}
