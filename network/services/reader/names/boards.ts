// Boards: a short slug, bought once.

import { networkOutputs } from '#chain/payments/network-split.ts'
import { toHex } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { newServer } from '../chat/desk.ts'
import { isFree } from '../records/writing.ts'
import { signerOf } from '../signed.ts'
import { housePayees } from './names.ts'

/**
 * Capitals only. The availability route raises the slug first, but an order must already carry it
 * in capitals.
 */
const SLUG = /^[A-Z0-9]{1,8}$/
/** Dollars by the length of the slug; longer ones cost 5. */
const SHORT_PRICES: Readonly<Record<number, number>> = { 1: 100, 2: 25, 3: 10 }

export function boardRoutes(world: World): Routes {
  const boards = world.reader.chat.servers
  // Whole sats at the present rate. At 50 dollars a coin, a slug of two letters costs 25 / 50 of a
  // coin, which is 50,000,000 sats.
  const priceOf = (slug: string) => Math.round(((SHORT_PRICES[slug.length] ?? 5) / world.price.usd) * 100_000_000)

  /**
   * The prices that people were told for a board. They stay good, because the price of BSV may move before the payment
   * is here.
   */
  const named = new Map<string, Set<number>>()

  /** Whether the transaction pays the price to everybody who gets a part of it. */
  function isPaidBy(txid: string, price: number): boolean {
    // Throws for a payment the ledger does not know yet, so the buyer hears "try again" and not
    // that the payment is wrong.
    const tx = world.main.tx(txid)
    if (!tx) throw new Refused(409, { error: 'That payment is not here yet. Try again in a moment.' })
    return networkOutputs(housePayees(world), price).every(({ address, sats }) =>
      tx.outputs.some(
        ({ script, satoshis }) => satoshis === sats && toHex(script) === toHex(world.main.lockOf(address)),
      ),
    )
  }

  return {
    'GET /api/boards/:slug/available': (call) => {
      const slug = call.part('slug').toUpperCase()
      if (!SLUG.test(slug)) return { available: false, reason: 'A tag is 1 to 8 letters or digits.' }
      // A board without an owner can still be bought.
      return boards.get(slug)?.owner ? { available: false, reason: `/${slug} is taken` } : { available: true }
    },
    'POST /api/boards/buy': async (call) => {
      const body = await recordIn(call)
      const { pub, sig, t, a, slug, pay } = body
      const { address } = signerOf({ p: 'morvik-board-buy', slug, a, pay, t, pub, sig })
      if (address !== a || typeof slug !== 'string' || !SLUG.test(slug) || typeof pay !== 'string')
        throw new Refused(400, { error: 'That is no order for a board.' })
      // Nothing is awaited from here to the end, so two orders for one slug cannot both find it
      // without an owner.
      const known = boards.get(slug)
      if (known?.owner) {
        // The same buyer sending the same payment again gets the first answer, so an order can be
        // repeated after a lost reply.
        if (known.owner === address && known.paid === pay) return { ok: true, slug }
        throw new Refused(403, { error: `/${slug.toLowerCase()}/ is taken.` })
      }
      const price = priceOf(slug)
      // Addresses that are free skip both the price and the check of the payment.
      if (!isFree(world, address)) {
        const prices = named.get(slug) ?? new Set()
        // An order with "balance" asks for the price. The price has to be stored before the throw,
        // or a payment made at it would be refused once the rate moves.
        if (pay === 'balance') {
          named.set(slug, prices.add(price))
          throw new Refused(402, { error: 'A board has its price.', priceSats: price, ...housePayees(world) })
        }
        // A payment counts for one board only. It may match the present price or one told earlier
        // for this slug, whoever asked then.
        if (
          [...boards.values()].some(({ paid }) => paid === pay) ||
          ![price, ...prices].some((asked) => isPaidBy(pay, asked))
        )
          throw new Refused(402, { error: 'That payment does not pay for this board.' })
      }
      // A field that is missing becomes an empty text.
      const typed = (field: string) => String(pick(body, field) ?? '')
      const bought = { slug, name: typed('name'), description: typed('description'), owner: address, paid: pay }
      boards.set(slug, newServer(bought))
      return { ok: true, slug }
    },
  }
}
