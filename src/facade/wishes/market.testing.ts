// What people sell to each other: things in escrow, files, pieces and numbers.

import { toHex } from '#common/bytes.ts'
import { inscribe } from '../../../network/assets.ts'
import { sellPiece } from '../../../network/neighbours.ts'
import { originOf } from '../../../network/services/ordinals/origins.ts'
import { outpointOf } from '../../../network/services/ordinals/rows.ts'
import { ordersOf } from '../../../network/services/reader/apps/market/orders.ts'
import { ann, type Kind, keyOf, lockOf, screenOf, type Town, type Wish, write } from './town.testing.ts'

const SHIP_TO = '4 Quay Street'

interface Sold {
  kind: 'good' | 'digital'
  /** The price in cents; if this is missing, it is in satoshis. */
  cents?: number
  /** The price that the buyer offered, and the seller accepted. */
  offered?: number
}

async function purchase({ network, me }: Town, id: number, { kind, cents, offered }: Sold): Promise<Wish> {
  const price = cents ? { price: cents, currency: 'USD' } : { price: 50_000 + id, currency: 'BSV' }
  const title = `Thing ${id}`
  const listing = await write(network, ann, { p: 'morvik-listing', title, qty: 1_000, kind, ...price } as { p: string })
  let offer: string | undefined
  if (offered) {
    const made = { p: 'morvik-offer', listing, amount: offered, message: '' }
    offer = await write(network, window.quenrix.wallet, made)
    await write(network, ann, { p: 'morvik-accept', offer } as { p: string })
  }
  const told = () => network.reader.chat.messages.length
  const before = told()
  let total = 0
  const totals = new Set<number>()
  const { look, shown } = screenOf(async () => {
    const { listing: found } = await (await import('#people/market/reading.ts')).readListing(listing)
    // The screen names the seller, so the user would notice somebody else.
    if (found?.seller_addr !== ann.address) throw new Error('Ann does not sell it.')
    return found
  })
  return {
    look,
    press: async () => {
      const [{ buyListing, dealFor }, { hearing }] = await Promise.all([
        import('#people/market/buying/buy.ts'),
        import('#common/paying/hearing.ts'),
      ])
      const isHeard = hearing()
      const deal = await dealFor(await shown(), { shipTo: SHIP_TO, ...(offer && { offer, price: offered }) })
      // If the wallet was locked in the meantime, the screen is closed and can't ask whether to pay.
      if (!isHeard()) throw new Error('The screen was closed.')
      total = deal.total
      totals.add(total)
      await buyListing(deal)
    },
    cost: () => total,
    costs: totals,
    came: () => {
      // Only a payment that was made as asked is an order.
      const orders = ordersOf(network, network.apps.market).filter((order) => order.title === title).length
      // For goods, count the letters with the shipping address: without one, nothing is shipped, and there must not be
      // two.
      return kind === 'good' && orders > 0 ? told() - before : orders
    },
    later: async () => {
      const { readOwnOrders } = await import('#people/market/orders.ts')
      await readOwnOrders(me.address)
    },
  }
}

/** A piece under a sale lock, which changes hands with the payment. */
async function piece({ network, me }: Town, price: number, map: Record<string, unknown>): Promise<Wish> {
  const origin = inscribe(network.main, ann.address, { map: { app: 'quenrix', type: 'ord', ...map } })
  await sellPiece(network, keyOf('ann'), origin, price)
  const own = lockOf(network, me.address)
  const isHere = ({ outputs }: { outputs: readonly Parameters<typeof originOf>[0][] }) =>
    outputs.some((output) => {
      const first = toHex(output.script) === own && output.satoshis === 1 ? originOf(output) : null
      return first && outpointOf(first) === origin
    })
  const { look, shown } = screenOf(async () => {
    const { ordinalLabel, readOrdinalsForSale } = await import('#people/market/ordinals.ts')
    const found = (await readOrdinalsForSale()).find((one) => ordinalLabel(one) === map.name)
    if (!found) throw new Error('It is not for sale.')
    if (found.price !== price) throw new Error('That is another price.')
    return found
  })
  return {
    look,
    press: async () => (await import('#people/market/ordinals.ts')).buyNamed(await shown()),
    // The buyer also gets the satoshi that the piece lies on.
    cost: () => price - 1,
    came: () => [...network.main.transactions()].filter(isHere).length,
  }
}

export const MARKET = {
  'buys in escrow': (town, id) => purchase(town, id, { kind: 'good', cents: 5 }),
  'buys a file': (town, id) => purchase(town, id, { kind: 'digital' }),
  'buys at the price that was offered': (town, id) => purchase(town, id, { kind: 'good', offered: 30_000 + id }),
  'buys a piece': (town, id) => piece(town, 40_000 + id, { name: `Tide Owl ${id}` }),
  'buys a number': (town, id) => piece(town, 40_000 + id, { name: `User Number ${5_000 + id}` }),
} satisfies Record<string, Kind>
