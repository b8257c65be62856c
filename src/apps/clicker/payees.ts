// Who gets a satoshi for each click: the two addresses that the network names.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { maybe, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

export interface Payee {
  readonly address: string
  readonly sats: number
}

/** Returns an empty list if the network does not say. The clicks then pay only the miners. */
export async function askPayees(): Promise<Payee[]> {
  const answer = await askReader('/api/network/payees', record({ one: maybe(text), two: maybe(text) })).catch(
    () => null,
  )
  const addresses = new Set([answer?.one ?? '', answer?.two ?? ''].filter((address) => looksLikeAddress(address)))
  return [...addresses].map((address) => ({ address, sats: 1 }))
}
