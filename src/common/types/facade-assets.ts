// The second half of the types for `window.quenrix.wallet`: pieces, tokens, names and land, sites, the pocket for
// anonymous posts, and coins of the test network.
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

/** An outpoint is written `<txid>_<vout>`. `lock` is the outpoint of something that is up for sale. */
interface PiecesOfWallet {
  /** Moves a wallet's pieces to its identity address. */
  gather(sourceId: string): Promise<WithState<PiecesMoved>>
  /** How many pieces `gather` would try to move. */
  gatherable(sourceId: string): Promise<number>
  inscribe(request: InscribeRequest): Promise<{ txid: string; outpoint: string; rawTx: string }>
  /** Returns which of these pieces the user has bought. `burn` keeps those by default. */
  boughtPieces(outpoints: string[]): Promise<string[]>
  /**
   * Destroys pieces and returns their satoshis to the wallet. Pieces that the user has bought are only destroyed if
   * `evenBought` is set.
   */
  burn(outpoints: string[], options?: { evenBought?: boolean }): Promise<WithState<BurnResult>>
  sendAsset(outpoint: string, to: string): Promise<WithState<{ txid: string; fee: number; name: string | null }>>
  sendAssets(outpoints: string[], to: string): Promise<WithState<MoveResult>>
  /**
   * Puts land deeds under locks that any two of three keys open: the owner's, the network's (`house`) and a referee's.
   */
  partyLock(
    deeds: { parcel: string; outpoint: string }[],
    keys: { house: string; referee: string },
    onLocking?: OnLocking,
  ): Promise<WithState<MoveResult & { locks: PartyLock[] }>>
  /**
   * Returns the two addresses in every listing of this wallet. The key of `cancel` takes the listing back, and `seller`
   * is paid.
   */
  lockAddress(): Promise<{ cancel: string; seller: string }>
  listOrdinal(listing: {
    outpoint: string
    priceSats: number
    note: SignedRecord
    onSigned?: OnSigned
  }): Promise<Listed>
  relistOrdinal(listing: { lock: string; priceSats: number; note: SignedRecord; onSigned?: OnSigned }): Promise<Listed>
  unlistOrdinal(listing: { lock: string; note: SignedRecord }): Promise<{ txid: string; outpoint: string }>
  /**
   * Puts pieces up for sale, in several transactions if there are many. `onListing` is called with the listings of each
   * transaction before it is sent.
   */
  listOrdinals(
    items: { outpoint: string; priceSats: number }[],
    onListing?: (listed: ListedPiece[]) => void,
  ): Promise<WithState<ListedMany>>
  unlistOrdinals(locks: string[]): Promise<WithState<MoveResult & { back: { lock: string; outpoint: string }[] }>>
  /**
   * Returns how sales of pieces and tokens ended, given their locks. Leaves out those that are still open, and those
   * that could not be checked.
   */
  salesOver(locks: string[]): Promise<SaleOver[]>
  /** What the current identity has for sale, including what it listed on another device. */
  ownSales(how?: {
    /** Also searches the wallet's own history for sales that the index of pieces does not list. */
    thorough?: boolean
  }): Promise<OwnSales>
  /** Buys pieces at the price that their listings ask. If `price` is given, a piece with another price is skipped. */
  buyListings(items: { outpoint: string; price?: number | null }[]): Promise<WithState<BoughtListings>>
  /** Open offers of a collection, cheapest first, 100 at a time. */
  ordinalListings(collection: string, offset?: number): Promise<OrdinalListing[]>
  /**
   * Follows a piece back to the inscription that it comes from (`origin`), and checks each step on the chain. `hops` is
   * the number of transfers.
   */
  proveOrigin(outpoint: string): Promise<{ ok: true; origin: string; hops: number } | { ok: false; reason: string }>
}

export interface InscribeRequest {
  bytesBase64: string
  contentType: string
  map?: InscriptionMap
  /**
   * Set this if the bytes are encrypted. The inscription then can't have labels, and goes to an address whose key
   * nobody has.
   */
  sealed?: boolean
  /** Sends the new piece to an address whose key nobody has. */
  forget?: boolean
  /** Called with the signed payment before it is sent. */
  onSigned?: OnSigned
}

export interface PartyLock {
  parcel: string
  txid: string
  vout: number
  /** The owner's signature, given in advance. With it, the network or the referee can open the lock alone. */
  presig: string
}

/**
 * Called with the locks of each transaction, and the transaction in hex, before it is sent. Keep both until the network
 * has the transaction.
 */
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
   * `back`: the seller took the thing back. `repriced`: it is for sale again, under another lock. `unsent`: the payment
   * that put it up for sale never went out.
   */
  end: 'sold' | 'back' | 'repriced' | 'unsent'
  /** Whether the end of the sale is final. If not, keep `lock`: the user may still need it to take the thing back. */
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
  /**
   * For each piece that was skipped, its outpoint and the reason. Pieces that came after an early end (`stopped`) are
   * not listed.
   */
  skipped: string[]
  /**
   * The user may own more pieces than those in `got`: a payment got no answer, or an earlier payment has bought some of
   * them.
   */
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
  /** "" if the origin is unknown. The same goes for `picture`. */
  origin: string
  contentType: string
  seller: string
  picture: string
}

/**
 * Amounts are texts with a whole number of the token's smallest unit. A new token gets `dec` decimals. Elsewhere, `dec`
 * is the number of decimals that the app assumed when it converted a typed amount: if the token has another number, the
 * request fails.
 */
interface TokensOfWallet {
  launchToken(token: { sym: string; amt: string; dec?: number; icon?: string }): Promise<{ id: string; txid: string }>
  sendToken(request: { id: string; amt: string; dec?: number; to: string; onSigned?: OnSigned }): Promise<ScriptPayment>
  /** Pays the indexer to follow a token. */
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
  /** Up to 20 open offers, the lowest price per coin first. */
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
  /** The offer's locking script, in hex. */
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
  /** The locking script of the launch's pot, into which buyers pay, in hex. */
  pot: string
  arbiters: string[]
  app?: string
}

export interface LaunchedCoin {
  token: string
  deploy: string
  ladder: string
  /** Whether the indexer was paid to list the new coin. */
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
  /**
   * Takes shares out of a pool: all of them if `shares` is missing. `as` takes those of user #1 or #2 instead of this
   * wallet's own. The wallet must hold that user number.
   */
  takeFromPool(request: {
    token: string
    shares?: string
    as?: '#1' | '#2'
    /** Nothing is taken out if that would bring less than `minSats` or `minCoins`. */
    minSats?: number
    minCoins?: string
  }): Promise<{ txid: string; sats: string; coins: string; shares: string }>
  /** Takes a part of the unsold coins out of a coin's launch, so that the network can open a pool with them. */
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
  /**
   * Buys parcels of land. Unless `cards` is false, then inscribes the missing deed cards of those that the network
   * already lists. `most` is the highest price for all parcels together.
   */
  foundParcels(parcels: string[], options?: { cards?: boolean; most?: number }): Promise<FoundingResult>
  drawDeedCards(parcels: string[]): Promise<DeedCardsResult>
  claimDeedCard(parcel: string): Promise<{ card: string; parcel: string }>
}

export interface DeedCardsResult {
  drawn: string[]
  /** Parcels whose card may have been made, although the network does not list it yet. */
  waiting: string[]
  /** Parcels without a usable picture. */
  missing: string[]
  failed: { parcels: string[]; why: string }[]
  txids: string[]
  fee: number
}

export interface FoundingResult {
  founded: string[]
  /** Parcels that somebody else bought first. */
  skipped: string[]
  /** Parcels that are paid for, or may be, but that the network has not listed yet. They are not paid for again. */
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
  /** The user's public key for this site. It verifies what `siteSign` signs. */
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

/**
 * The pocket is a wallet that pays for anonymous posts. No payment uses its coins together with those of other wallets.
 */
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
