// The prices of ad slots, and who gets the money for a booking.
import { agreeToNetwork, agreeToPayees } from '#chain/payments/known-payees.ts'
import { type NetworkPayee, networkOutputs } from '#chain/payments/network-split.ts'
import { bookOf, count, listOf, maybe, number, or, orNull, type Read, record, text, words } from '#common/shape.ts'
import { tokens } from '#common/texts/typed-amount.ts'
import { askReader } from '#reader/answer.ts'

export const SHAPES = {
  banner: { name: 'Banner · 728 × 90', note: 'Above and below the timeline, and towed by the planes over the Ravid.' },
  square: {
    name: 'Square · 300 × 300',
    note: 'In the right-hand column, and on the screens round the Ravid’s square.',
  },
  billboard: {
    name: 'Billboard · 1000 × 600',
    note: 'The screens on the roofs round the Ravid’s square, filled edge to edge.',
  },
} as const
export type SlotShape = keyof typeof SHAPES
export const SHAPE_IDS = Object.keys(SHAPES) as SlotShape[]

const Rate = record({ satsPerMinute: count, w: count, h: count })
export const Rates = record({
  rates: bookOf(Rate),
  boards: listOf(record({ slug: text, name: or(text, ''), owner: words })),
  shares: or(record({ boardOwner: or(number, 0.3) }), { boardOwner: 0.3 }),
  protocolBps: or(number, 1000),
  network: orNull(record({ one: maybe(text), two: maybe(text), house: maybe(text), twoTo: maybe(text) })),
  payTo: orNull(text),
})
export type Rates = Read<typeof Rates>

export const readRates = (): Promise<Rates> => askReader('/api/ads/rates', Rates)

export const Site = record({ publisher: words, weight: or(number, 1) })
export type Site = Read<typeof Site>

/** The sites that show ads; none if the network does not say. */
export async function readSites(): Promise<Site[]> {
  const Readers = record({ readers: listOf(record({ publisher: words })) })
  const { readers } = await askReader('/api/network', Readers).catch(() => ({ readers: [] }))
  return readers.map(({ publisher }) => ({ publisher, weight: 1 }))
}

/**
 * The value of `where` for an ad that runs on every site. "" means every board of this site, and any other value is the
 * slug of one board.
 */
export const WHOLE_NETWORK = '__network__'

export const MINUTES = tokens('minutes', 0)

export const costOf = ({ rates }: Rates, shape: SlotShape, minutes: number): number =>
  (rates.get(shape)?.satsPerMinute ?? 0) * minutes

/** How much of a booking's price goes to the owner of the board. */
export const ownersPart = ({ shares }: Rates, price: number): number => Math.floor(price * shares.boardOwner)

/**
 * Returns who gets how much of a booking's price. The list is empty if the network does not say where to pay its own
 * share.
 */
export function bookingOutputs(rates: Rates, price: number, where: string, sites: readonly Site[]): NetworkPayee[] {
  const isEverywhere = where === WHOLE_NETWORK && sites.length > 0
  const board = rates.boards.find(({ slug }) => slug === where)
  const ownPart = isEverywhere
    ? Math.ceil((price * rates.protocolBps) / 10_000)
    : price - (board ? ownersPart(rates, price) : 0)
  const network = networkOutputs({ network: rates.network, payTo: rates.payTo }, ownPart)
  if (network.length === 0 && ownPart > 0) return []
  if (!isEverywhere)
    return [...(board ? [{ address: board.owner, sats: price - ownPart }] : []), ...network].filter(isPaid)

  const total = sites.reduce((sum, { weight }) => sum + weight, 0)
  const shares = sites.map(({ publisher, weight }) => ({
    address: publisher,
    sats: Math.floor(((price - ownPart) * weight) / total),
  }))
  return [...network, ...shares].filter(isPaid)
}

const isPaid = ({ sats }: NetworkPayee): boolean => sats > 0

/**
 * Asks the user to agree if the network has changed whom a booking pays: the network itself, the board's owner or the
 * sites.
 */
export async function agreeToBooking(
  rates: Rates,
  price: number,
  where: string,
  sites: readonly Site[],
): Promise<void> {
  await agreeToNetwork('ads', rates, price)
  const board = rates.boards.find(({ slug }) => slug === where)
  if (board)
    await agreeToPayees({
      name: `board ${where}`,
      keys: [board.owner],
      satoshis: price,
      title: 'Does this board have a new owner?',
      message: `The network names a different owner of /${where}/ than when you last booked there. They get part of the price.`,
    })
  if (where === WHOLE_NETWORK)
    await agreeToPayees({
      name: 'sites with ads',
      keys: sites.map(({ publisher }) => publisher),
      satoshis: price,
      title: 'Pay different sites this time?',
      message: 'The network names sites that did not show your ads before. Most of the price goes to them.',
    })
}
