// What window.quenrix.wallet does with Twetch accounts.
import type { TwetchLink } from './app-wallet.ts'
import type { WithState } from './facade.ts'
import type { MarketCollection, MarketToken, MarketTokenDetail } from './twetch-market.ts'
import type { TwetchNotes, WalletState } from './wallet.ts'

export interface TwetchOfWallet {
  twetchWallets(): Promise<TwetchWallet[]>
  /** Compares Twetch's balance of the account with the chain's. */
  twetchStanding(sourceId: string): Promise<TwetchStanding>
  /**
   * Makes Twetch read the chain again if its balance of the account is wrong or unknown. If that does not help, tells
   * Twetch about the account's latest payments.
   */
  syncTwetch(sourceId: string): Promise<TwetchSync>
  /** Asks Twetch which user has this wallet's key. */
  twetchLookup(sourceId: string): Promise<{ info: TwetchNotes; state: WalletState }>
  /** Adds collectibles that Twetch lists for the account, if the wallet lacks them. */
  twetchTokens(sourceId: string): Promise<WithState<{ added: number }>>
  noteTwetchLink(link: Partial<TwetchLink> & { identity?: string; un?: true }): Promise<true>
  /** Returns a proof that the account and the user's present identity belong together. */
  twetchLink(sourceId: string, userId: number): Promise<TwetchLinkProof>
  twetchConfirm(sourceId: string): Promise<{ info: TwetchNotes; state: WalletState }>
  twetchMarket(kind: 'collections', force?: boolean): Promise<MarketCollection[]>
  twetchMarket(
    kind: 'tokens',
    collectionId: string,
    cursor?: string | null,
  ): Promise<{ tokens: MarketToken[]; next: string | null }>
  twetchMarket(kind: 'token', collectionId: string, number: number): Promise<MarketTokenDetail | null>
  twetchMarket(kind: 'nftAddress', userId: number): Promise<{ address: string; derived: boolean } | null>
  twetchMarket(kind: 'profile', userId: number): Promise<TwetchProfile | null>
  /** Returns the Sigils (collectibles) at any address, not only the user's own. */
  twetchMarket(kind: 'viewOnly', address: string): Promise<SigilSeen[]>
}

export interface TwetchWallet {
  sourceId: string
  label: string
  accountAddress: string
  nftAddress: string
  looksLikeTwetch: boolean
  twetch: TwetchNotes | null
  iconUrls: string[]
}

export interface TwetchStanding {
  sourceId: string
  userId: number
  /** null if Twetch did not say. */
  twetchSats: number | null
  twetchCoins: number | null
  chainSats: number
  zevizOats: number
  inStep: boolean | null
  checkedAt: number
}

export interface TwetchSync {
  before: TwetchStanding
  after: TwetchStanding
  asked: boolean
  askedStatus: number
  looked: number
  told: number
  toldOk: number
}

export interface TwetchLinkProof {
  user: number
  account: string
  t: number
  sig: string
  nft?: { address: string; sig: string }
}

export interface TwetchProfile {
  id: number
  name: string | null
  icon: string | null
  publicKey: string | null
}

export interface SigilSeen {
  outpoint: string
  name: string | null
  number: number | null
  pictureUrls: string[]
}
