// Works out from the reader's answer who gets how much of a price.

export interface NetworkPayee {
  address: string
  sats: number
}

/**
 * The addresses that the network is paid at: those of its two founders, and the one of the network itself (`house`).
 */
interface NetworkAddresses {
  one?: string | null
  two?: string | null
  house?: string | null
  /** If this is the same as `one`, the first founder also gets the second founder's share of names and land. */
  twoTo?: string | null
}

/**
 * How the reader says where a price goes. `pays` comes first if its amounts add up to the price, then `network`, then
 * `payTo`.
 */
export interface PriceAnswer {
  pays?: readonly Partial<NetworkPayee>[] | null
  network?: NetworkAddresses | null
  payTo?: string | null
}

type Split = (price: number, network: NetworkAddresses) => NetworkPayee[]

const HOUSE_PAID_FROM_SATS = 100
const FOUNDERS_PERCENT = 45

const wholeSats = (price: unknown): number => Math.max(0, Math.floor(Number(price)) || 0)

/**
 * Splits a price: of 1000 satoshis, each founder gets 450 and `house` gets 100. What is left from rounding goes to
 * `house` or, if it gets nothing, to the first founder.
 */
export const networkPays: Split = (price, { one, two, house }) => {
  const total = wholeSats(price)
  if (!total || !one) return []
  if (!two || two === one || total < 2) return [{ address: one, sats: total }]
  if (total < HOUSE_PAID_FROM_SATS || !house || house === one || house === two) {
    const half = Math.floor(total / 2)
    return [
      { address: one, sats: total - half },
      { address: two, sats: half },
    ]
  }
  const share = Math.floor((total * FOUNDERS_PERCENT) / 100)
  return [
    { address: one, sats: share },
    { address: two, sats: share },
    { address: house, sats: total - 2 * share },
  ]
}

/** Splits the price of names or land, where the second founder may have their share paid to the first. */
export const networkShares: Split = (price, network) => {
  const [first, second, ...house] = networkPays(price, network)
  if (!first) return []
  if (!second) return [first]
  if (network.twoTo !== network.one) return [first, second, ...house]
  return [{ address: first.address, sats: first.sats + second.sats }, ...house]
}

const isPayee = (entry: Partial<NetworkPayee>): entry is NetworkPayee =>
  typeof entry?.address === 'string' && entry.address !== '' && Number(entry.sats) > 0

const exactPays = ({ pays }: PriceAnswer): NetworkPayee[] => (Array.isArray(pays) ? pays : []).filter(isPayee)

/**
 * Who gets how much, according to the reader's answer; nobody if it does not say. For names and land, pass
 * `networkShares` as the split.
 */
export function networkOutputs(
  answer: PriceAnswer | null | undefined,
  price: number,
  split: Split = networkPays,
): NetworkPayee[] {
  const total = wholeSats(price)
  if (!answer || !total) return []
  const exact = exactPays(answer)
  if (exact.length > 0 && exact.reduce((sum, { sats }) => sum + Number(sats), 0) === total)
    return exact.map(({ address, sats }) => ({ address, sats: Math.floor(Number(sats)) }))
  const shares = answer.network ? split(total, answer.network) : []
  if (shares.length > 0) return shares
  return answer.payTo ? [{ address: answer.payTo, sats: total }] : []
}

/**
 * Everyone who may be paid according to the reader's answer. A price may be paid in parts, and those may go to other
 * payees than the whole price would.
 */
export function payeesNamed(answer: PriceAnswer | null | undefined, price: number): string[] {
  if (!answer || !wholeSats(price)) return []
  const { one, two, house } = answer.network ?? {}
  const shared = one ? [one, two, house] : [answer.payTo]
  const exact = exactPays(answer).map(({ address }) => address)
  return [...new Set([...exact, ...shared.flatMap((address) => address || [])])]
}
