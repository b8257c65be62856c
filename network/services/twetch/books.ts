// What Twetch keeps: its accounts, and the collections and offers of its market.

export interface TwetchAccount {
  id: number
  name: string
  icon: string | null
  /** Compressed, hex. */
  publicKey: string
  address: string
  /** Where its collectibles are kept. */
  nftAddress: string
  /** The payments from the account that Twetch knows of. */
  told: Set<string>
}

export interface TwetchCollection {
  /** 64 hex digits. The hash of these bytes stands in the lock of each of its Sigils. */
  id: string
  name: string
  description?: string
  /** `b://<txid>`. */
  picture?: string
  hidden?: boolean
}

export interface TwetchBooks {
  /** By user number. */
  readonly accounts: Map<number, TwetchAccount>
  readonly collections: TwetchCollection[]
  /** Pieces for sale: outpoint → satoshis. */
  readonly prices: Map<string, number>
}

export const newTwetch = (): TwetchBooks => ({ accounts: new Map(), collections: [], prices: new Map() })
