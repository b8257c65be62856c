// Coins for dollars. The reader makes the sessions; the buy page on the maker's site moves them on.
import { fromUnits } from '#chains/amounts.ts'
import { DECIMALS } from '#chains/chain-ids.ts'
import { toHex } from '#common/bytes.ts'
import { newId, randomBytes } from '#common/random.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'

const SOLD = ['sol', 'eth', 'usdcSol', 'usdcEth'] as const
const DEFAULT_USD = 50

export interface CardSale {
  coin: (typeof SOLD)[number]
  address: string
  usd: number
  status: 'requires_payment' | 'fulfillment_processing' | 'fulfillment_complete' | 'rejected'
  amount?: string
  transaction?: string
}

export function onrampRoutes({ reader, chains, price }: World): Routes {
  // Holds the same objects as `reader.cardSales`, here by id and there by client secret, so a
  // status changed through one is seen through the other.
  const byId = new Map<string, CardSale>()

  /** Delivers what was paid for. That happens the next time the session is asked about. */
  const deliver = (sale: CardSale) => {
    // Rounds down to six decimals as a plain number and scales up as a BigInt, which keeps large
    // amounts exact. 50 dollars at 100 a coin give 500,000 millionths, times 1000 for a coin with
    // nine decimals. A coin with fewer than six would throw.
    const units =
      BigInt(Math.floor((sale.usd / price.coins[sale.coin]) * 10 ** 6)) * 10n ** BigInt(DECIMALS[sale.coin] - 6)
    chains.coins[sale.coin].pay(sale.address, units)
    sale.amount = fromUnits(units, DECIMALS[sale.coin])
    sale.transaction = toHex(randomBytes(32))
    // Set last: if paying throws, the sale stays in processing and the next question tries again.
    // Once set, it prevents a second delivery.
    sale.status = 'fulfillment_complete'
  }

  return {
    'GET /api/onramp': () => ({ publishable: 'pk_local', ready: true }),
    'POST /api/onramp/session': async (call) => {
      const { coin: asked, address, usd } = await recordIn(call)
      const coin = SOLD.find((one) => one === asked)
      if (!coin || typeof address !== 'string') throw new Refused(400, { error: 'That is not sold for dollars.' })
      // A missing, zero or unreadable amount becomes the default.
      const sale: CardSale = { coin, address, usd: Number(usd) || DEFAULT_USD, status: 'requires_payment' }
      const id = newId()
      const clientSecret = `secret_${toHex(randomBytes(16))}`
      byId.set(id, sale)
      reader.cardSales.set(clientSecret, sale)
      return { id, clientSecret }
    },
    'GET /api/onramp/session/:id': ({ part }) => {
      const sale = byId.get(part('id'))
      if (!sale) throw new Refused(404, { error: 'No such session.' })
      // Read before the delivery, so the call that sets it off still reports processing; the next
      // one brings the amount and the transaction.
      const { status, amount, transaction } = sale
      if (status === 'fulfillment_processing') deliver(sale)
      return { status, amount, transaction }
    },
  }
}
