// window.quenrix.wallet, second half: pieces, tokens, names and land, sites, the posting pocket, the test network.
import type { SignedRecord, WithState } from './facade.ts'
import type { TwetchOfWallet } from './facade-twetch.ts'
import type { PiecesMoved } from './facade-wallet.ts'
import type { BurnResult, MoveResult, OnSigned, ScriptPayment } from './payments.ts'
import type { InscriptionMap, Piece, WalletState } from './wallet.ts'

export interface AssetsOfWallet
  extends PiecesOfWallet,
    TokensOfWallet,
    PoolsOfWallet,
    LandOfWallet,
    SitesOfWallet,
    PocketOfWallet,
    TwetchOfWallet,
    TestCoinsOfWallet {}

/** Outpoints are `<txid>_<vout>`; a `lock` is the outpoint at which a thing for sale sits. */
interface PiecesOfWallet {
  /** Moves a wallet's pieces to its identity address. */
  gather(sourceId: string): Promise<WithState<PiecesMoved>>
  /** How many pieces `gather` would move. */
  gatherable(sourceId: string): Promise<number>
  inscribe(request: InscribeRequest): Promise<{ txid: string; outpoint: string; rawTx: string }>
  /** Which of these pieces the wallet has bought: they are not junk, and `burn` leaves them out. */
  boughtPieces(outpoints: string[]): Promise<string[]>
  /**
   * Burns pieces. Those that were bought stay, unless `evenBought` is set, as for pieces that turned out to be fake.
   */
  burn(outpoints: string[], options?: { evenBought?: boolean }): Promise<WithState<BurnResult>>
  sendAsset(outpoint: string, to: string): Promise<WithState<{ txid: string; fee: number; name: string | null }>>
  sendAssets(outpoints: string[], to: string): Promise<WithState<MoveResult>>
  /** Puts land deeds under a lock that the owner shares with the house and a referee. */
  partyLock(
    deeds: { parcel: string; outpoint: string }[],
    keys: { house: string; referee: string },
    onLocking?: OnLocking,
  ): Promise<WithState<MoveResult & { locks: PartyLock[] }>>
  /** The addresses that go into the listings of this wallet. */
  lockAddress(): Promise<{ cancel: string; seller: string }>
  listOrdinal(listing: {
    outpoint: string
    priceSats: number
    note: SignedRecord
    onSigned?: OnSigned
  }): Promise<Listed>
  relistOrdinal(listing: { lock: string; priceSats: number; note: SignedRecord; onSigned?: OnSigned }): Promise<Listed>
  unlistOrdinal(listing: { lock: string; note: SignedRecord }): Promise<{ txid: string; outpoint: string }>
  /** `onListing` gets the listings of each transaction before it leaves. */
  listOrdinals(
    items: { outpoint: string; priceSats: number }[],
    onListing?: (listed: ListedPiece[]) => void,
  ): Promise<WithState<ListedMany>>
  unlistOrdinals(locks: string[]): Promise<WithState<MoveResult & { back: { lock: string; outpoint: string }[] }>>
  /** What became of pieces and tokens that were put up for sale, by their locks. Those still for sale are left out. */
  salesOver(locks: string[]): Promise<SaleOver[]>
  /** Everything that the current identity has for sale, including what it listed on another device. */
  ownSales(how?: {
    /** Also searches the wallet's own history for sales that the index of pieces does not list. */
    thorough?: boolean
  }): Promise<OwnSales>
  /** Buys pieces, except those whose price is no longer `price`. */
  buyListings(items: { outpoint: string; price?: number | null }[]): Promise<WithState<BoughtListings>>
  /** Open offers of a collection, cheapest first, 100 at a time. */
  ordinalListings(collection: string, offset?: number): Promise<OrdinalListing[]>
  /** Whether the piece descends from its inscription, checked at every step and block header. */
  proveOrigin(outpoint: string): Promise<{ ok: true; origin: string; hops: number } | { ok: false; reason: string }>
}

export interface InscribeRequest {
  bytesBase64: string
  contentType: string
  map?: InscriptionMap
  /** The bytes are scrambled, and the inscription gets no labels. */
  sealed?: boolean
  /** Sends the new piece to an address whose key nobody has. */
  forget?: boolean
  /** Gets the payment before the miners do. */
  onSigned?: OnSigned
}

export interface PartyLock {
  parcel: string
  txid: string
  vout: number
  /** The owner's signature, to which the others add theirs. */
  presig: string
}

/** Gets the locks of each transaction (hex) before it leaves: keep them until the network has them. */
export type OnLocking = (locks: PartyLock[], rawTx: string) => void

export interface Listed {
  txid: string
  lock: string
}

export interface ListedPiece {
  /** The piece's outpoint before it was listed. */
  coin: string
  lock: string
  price: number
}

export interface ListedMany extends MoveResult {
  listed: ListedPiece[]
}

export type IndexingPaid = Pick<ScriptPayment, 'txid' | 'before'> & { fundAddress: string }

export interface SaleOver {
  lock: string
  /**
   * `repriced`: the thing is for sale again, under another lock; `unsent`: the payment that listed it never went out.
   */
  end: 'sold' | 'back' | 'repriced' | 'unsent'
  /** As long as this is false, the end may still change: keep the lock, with which the user can take the thing back. */
  isMined: boolean
}

/** Prices are in satoshis. */
export interface OwnSales {
  pieces: { piece: Piece; price: number }[]
  /** `amt` is in the smallest unit. */
  tokens: { lock: string; id: string; sym: string; amt: string; dec: number; price: number }[]
}

export interface BoughtListings {
  txids: string[]
  bought: number
  got: { listing: string; outpoint: string }[]
  /** One line for each piece that was not bought. */
  skipped: string[]
  /** One payment got no answer, so the user may own more than `got` lists. */
  unsure?: true
  paid: number
  fee: number
  stopped?: string
}

export interface OrdinalListing {
  outpoint: string
  price: number
  name: string
  number: number | null
  /** Empty when unknown, like `picture`. */
  origin: string
  contentType: string
  seller: string
  picture: string
}

/**
 * Amounts are whole numbers in the token's smallest unit, as text. `dec` says how many decimals a typed amount was read
 * with, and is checked.
 */
interface TokensOfWallet {
  launchToken(token: { sym: string; amt: string; dec?: number; icon?: string }): Promise<{ id: string; txid: string }>
  sendToken(request: { id: string; amt: string; dec?: number; to: string; onSigned?: OnSigned }): Promise<ScriptPayment>
  /** Pays the indexer for reading the token. */
  fundToken(request: { id: string; sats: number }): Promise<IndexingPaid>
  listToken(request: { id: string; amt: string; dec?: number; priceSats: number; onSigned?: OnSigned }): Promise<Listed>
  relistToken(request: {
    lock: string
    id: string
    amt: string
    priceSats: number
    onSigned?: OnSigned
  }): Promise<Listed>
  unlistToken(request: { lock: string; id: string; amt: string }): Promise<ScriptPayment>
  /** Open offers, cheapest first. */
  tokenListings(tokenId: string): Promise<TokenListing[]>
  buyToken(request: { id: string; listing: TokenOffer }): Promise<ScriptPayment>
  /** Buys steps of a coin's launch, or offers of its market, in one transaction. */
  buyLaunch(request: { id: string; steps: TokenOffer[] }): Promise<ScriptPayment>
  launchCoin(launch: CoinLaunch): Promise<LaunchedCoin>
}

export interface TokenOffer {
  outpoint: string
  amt: string
  price: number
  /** Hex of the lock. */
  script: string
}

export interface TokenListing extends TokenOffer {
  dec: number
  sym: string
  pricePer: number
  owner: string
}

export interface CoinLaunch {
  sym: string
  name?: string
  about?: string
  picture: { bytes: Uint8Array; type: string }
  map: InscriptionMap
  supply?: string
  steps?: number
  firstSats: number
  lastSats: number
  /** Hex of the script that takes the money. */
  pot: string
  arbiters: string[]
  app?: string
}

export interface LaunchedCoin {
  token: string
  deploy: string
  ladder: string
  /** Whether the indexer was paid. */
  funded: boolean
  ladderRaw: string
}

interface PoolsOfWallet {
  poolSwap(request: PoolSwap): Promise<{ txid: string; side: 'buy' | 'sell'; coins: string; sats: number }>
  openPool(request: { token: string; bsvSats: number; coins: string; lockShares?: boolean }): Promise<{ txid: string }>
  addToPool(request: {
    token: string
    bsvSats: number
    maxCoins?: string
  }): Promise<{ txid: string; coins: string; shares: string }>
  /** Takes out all shares if none are given. `as` is for the shares of a house seat. */
  takeFromPool(request: {
    token: string
    shares?: string
    as?: '#1' | '#2'
    /** Nothing is taken out if that would bring less than `minSats` or `minCoins`. */
    minSats?: number
    minCoins?: string
  }): Promise<{ txid: string; sats: string; coins: string; shares: string }>
  /** Keeps coins of a launch back for a pool. */
  poolFromLadder(request: { launch: string }): Promise<{ txid: string; amt: string; steps: number }>
}

export interface PoolSwap {
  token: string
  side: 'buy' | 'sell'
  coins?: string
  spendSats?: number
  /** The swap fails if it would cost more than `maxSats`, or bring less than `minSats` or `minCoins`. */
  maxSats?: number
  minSats?: number
  minCoins?: string
}

/** Names like example.vyk, and parcels "<district>.<index>". */
interface LandOfWallet {
  /** `most` is the price in satoshis that the user agreed to; a higher one is not paid. */
  registerName(
    name: string,
    target?: string,
    most?: number,
  ): Promise<{ inscription: string; record: string; name: string; paid: number }>
  renewName(name: string, most?: number): Promise<{ record: string; name: string }>
  foundParcel(parcel: string, most?: number): Promise<{ record: string; parcel: string; paid: number }>
  /** Founds parcels, and draws their deed cards unless `cards` is false. `most` is for all parcels together. */
  foundParcels(parcels: string[], options?: { cards?: boolean; most?: number }): Promise<FoundingResult>
  drawDeedCards(parcels: string[]): Promise<DeedCardsResult>
  claimDeedCard(parcel: string): Promise<{ card: string; parcel: string }>
}

export interface DeedCardsResult {
  drawn: string[]
  /** Parcels whose cards were drawn before, or perhaps just now: the network has not listed them yet. */
  waiting: string[]
  /** Parcels without a usable picture. */
  missing: string[]
  failed: { parcels: string[]; why: string }[]
  txids: string[]
  fee: number
}

export interface FoundingResult {
  founded: string[]
  /** Somebody else was first. */
  skipped: string[]
  /** Parcels that are paid for, but that the network has not listed yet. They are not paid for again. */
  waiting: string[]
  failed: { parcels: string[]; why: string }[]
  txids: string[]
  /** How many satoshis the land cost. */
  paid: number
  fee: number
  cards: DeedCardsResult | null
}

/** Sites on chain; `entry` and `manifest` are outpoints, `n` is the number of the version. */
interface SitesOfWallet {
  /** Public key that owns the site. */
  siteOwner(siteId: string): Promise<string>
  siteSign(version: SiteVersion): Promise<string>
  siteVerify(version: SiteVersion & { owner: string; sig: string }): Promise<boolean>
  siteHeadAddress(secret: string): Promise<string>
  postSiteHead(head: { secret: string; payload: string }): Promise<{ txid: string; fee: number; hex: string }>
  sitesList(): Promise<Record<string, unknown>[]>
  saveSites(list: Record<string, unknown>[]): Promise<true>
  ombrickList(): Promise<Record<string, unknown>[]>
  saveOmbricks(list: Record<string, unknown>[]): Promise<true>
}

export interface SiteVersion {
  siteId: string
  entry: string
  n: number
  manifest: string
}

/** The pocket pays for unsigned posts and is never mixed with other wallets. */
interface PocketOfWallet {
  voidBoard(name: string): Promise<{ address: string }>
  /** Makes the pocket if there is none. */
  voidPocket(): Promise<{ sourceId: string; address: string; sats: number }>
  /** What is known of the pocket without asking the network. */
  pocketPeek(): Promise<{ sourceId: string; sats: number } | null>
  pocketLook(): Promise<PocketLook | null>
  pocketMove(request: { to: string; coins?: boolean; pieces?: boolean; bsv?: boolean }): Promise<PocketMoved>
  voidPost(post: { siteKey: string; box: string }): Promise<{ txid: string; fee: number; hex: string }>
}

export interface PocketLook {
  sourceId: string
  address: string
  sats: number
  coins: { id: string; symbol: string; decimals: number; amount: string }[]
  pieces: { outpoint: string; name: string | null }[]
  /** Holdings that are neither coins nor pieces. */
  others: number
  notes: string[]
}

export interface PocketMoved {
  to: string
  toLabel: string
  moved: {
    what: 'coins' | 'pieces' | 'bsv'
    id?: string
    name: string
    amount: string
    decimals?: number
    waiting?: string
    txid: string
  }[]
  /** What did not move, and why. */
  left: string[]
}

interface TestCoinsOfWallet {
  testCoins(sourceId: string): Promise<{ satoshis: number; coins: TestCoin[] }>
  findTestCoins(): Promise<WalletState>
  /** Sends all test coins if no amount is given. */
  sendTestCoins(
    sourceId: string,
    to: string,
    satoshis?: number | null,
  ): Promise<WithState<{ txid: string; fee: number; sent: number }>>
}

export interface TestCoin {
  txid: string
  vout: number
  satoshis: number
  /** 0 while unconfirmed. */
  height: number
  address: string
  /** The main network's address of the same key. */
  mainAddress: string
  path: string
}
