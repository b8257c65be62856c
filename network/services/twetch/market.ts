// Twetch's market: the version-1 Sigils on the chain, by the collection that their locks name.

import { fromHex, toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import type { Output } from '../../ledger/records.ts'
import { type Call, Refused, type Routes } from '../../service.ts'
import type { World } from '../../world.ts'
import { carried } from '../ordinals/carried.ts'
import { outpointOf } from '../ordinals/rows.ts'
import type { TwetchCollection } from './books.ts'

/**
 * The 32 bytes behind the id are hashed, not its 64 hex characters. The result has 40 hex digits,
 * the form in which piecesOf compares it with a Sigil's issuer.
 */
const lockOf = ({ id }: TwetchCollection) => toHex(hash160(fromHex(id)))

/** The items after the cursor, and the cursor of the next page. */
function pageOf({ query }: Call, items: readonly object[]) {
  // The cursor is a plain offset: without parameters, 120 items come in pages that start at 0, 50
  // and 100.
  const from = Number(query.get('cursor') ?? 0)
  const next = from + Number(query.get('limit') ?? 50)
  // A page that reaches the end gets null: from 100, next is 150, which is not below 120. Exactly
  // 100 items end with the second page, so no empty page follows.
  return { data: items.slice(from, next), nextCursor: next < items.length ? String(next) : null }
}

export function marketRoutes({ main, twetch }: World): Routes {
  /**
   * A collection's pieces, the oldest first. Those without a number in their description are numbered by their place.
   */
  const piecesOf = (collection: TwetchCollection) => {
    const lock = lockOf(collection)
    const found: Output[] = []
    // Only unspent outputs count, so a piece that has moved is found where it lies now, not once
    // for each place it has been.
    for (const { outputs } of main.transactions())
      for (const output of outputs) if (!output.spentBy && carried(output).sigil?.issuer === lock) found.push(output)
    return found.map((output, i) => {
      const { metadata = {} } = carried(output).sigil ?? {}
      // The place counts all found pieces, numbered or not: if the first says 7 and the second
      // says nothing, the second becomes 2. A number written as text is passed over as well.
      const number = typeof metadata.number === 'number' ? metadata.number : i + 1
      // Prices hang on the outpoint, so a piece that moves leaves its price behind. Null means not
      // for sale, which keeps it apart from a price of 0.
      return { output, number, metadata, price: twetch.prices.get(outpointOf(output)) ?? null }
    })
  }
  const collectionIn = ({ part }: Call): TwetchCollection => {
    const collection = twetch.collections.find(({ id }) => id === part('id'))
    // Thrown rather than returned, so the routes that call this can use the collection without a
    // check of their own.
    if (!collection) throw new Refused(404, { error: 'no such collection' })
    return collection
  }
  // An account owns what lies at either of its two addresses. Null equals neither, so a piece
  // without an owner finds no user.
  const userAt = (address: string | null) =>
    [...twetch.accounts.values()].find((account) => account.nftAddress === address || account.address === address)

  return {
    'GET /v1/market/collections': (call) =>
      pageOf(
        call,
        twetch.collections.map((collection) => {
          const pieces = piecesOf(collection)
          // Drops the nulls but keeps a 0: prices of 500, null and 300 leave two listings and a
          // floor of 300. With none left, the floor must be null, because Math.min() of nothing is
          // Infinity.
          const prices = pieces.flatMap(({ price }) => price ?? [])
          return {
            contractAddress: collection.id,
            name: collection.name,
            description: collection.description,
            profileImage: collection.picture,
            circulating: pieces.length,
            total: pieces.length,
            owners: new Set(pieces.map(({ output }) => carried(output).owner)).size,
            floorSats: prices.length > 0 ? Math.min(...prices) : null,
            numListings: prices.length,
            salesCount: 0,
            volumeSats: 0,
            hidden: collection.hidden === true,
          }
        }),
      ),
    'GET /v1/market/collections/:id/tokens': (call) =>
      pageOf(
        call,
        piecesOf(collectionIn(call)).map(({ output, number, metadata }) => ({
          number,
          name: metadata.name,
          image: metadata.image,
          model: metadata.gltfModel ?? metadata.glbModel,
          outpoint: outpointOf(output),
          attributes: metadata.attributes ?? [],
        })),
      ),
    'GET /v1/tokens/:id/:number': (call) => {
      // The path gives text, while pieces carry real numbers. If two pieces share a number, the
      // first in the list is taken.
      const piece = piecesOf(collectionIn(call)).find(({ number }) => number === Number(call.part('number')))
      if (!piece) return undefined
      const ownerAddress = carried(piece.output).owner
      const user = userAt(ownerAddress)
      return {
        ownerUser: user && { id: user.id, name: user.name },
        state: { ownerAddress, currentOutpoint: outpointOf(piece.output) },
        listing: piece.price === null ? null : { priceSats: piece.price, forSale: true },
      }
    },
    /** What Twetch lists for a user. */
    'GET /v1/wallet/:user/tokens': ({ part }) => {
      const user = twetch.accounts.get(Number(part('user')))
      if (!user) return undefined
      // Filtering comes after piecesOf has numbered the whole collection, so a piece has the same
      // number here as in the collection's own list. Users are compared as objects, which works
      // because both come from the same map.
      const data = twetch.collections.flatMap((collection) =>
        piecesOf(collection)
          .filter(({ output }) => userAt(carried(output).owner) === user)
          .map(({ output, number, metadata }) => ({
            state: { currentOutpoint: outpointOf(output), ownerAddress: carried(output).owner },
            token: { name: pick(metadata, 'name'), number },
            collection: collection.id,
          })),
      )
      return { data }
    },
  }
}
