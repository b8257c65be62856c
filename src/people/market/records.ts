// Writes signed records of the market. The network puts them on chain and pays for that.
import { communityClient } from '../reader/community.ts'

const refused = (status: number) => `the house said ${status}`

export type Network = ReturnType<typeof communityClient>

export const market: Network = communityClient({ tag: 'quenrix-wallet', refused })
/** Used for records that a site has asked for, except orders. */
export const marketSite: Network = communityClient({ tag: 'market', refused })

/** Signs a record and has the network write it; returns its txid. */
export const writeRecord = (
  fields: { p: string } & Readonly<Record<string, unknown>>,
  network: Network = market,
): Promise<string> => network.postSponsored('post', fields)
