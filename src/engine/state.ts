// Everything an open wallet knows, with its initial values. What it can do is in the folders beside this file, by
// subject.

import type { WhatsOnChain } from '#chain/explorer/client.ts'
import type { BalanceRow } from '#chain/explorer/rows.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import type { RunReader } from '#chain/scripts/run/run-reader.ts'
import type { ChainAccounts } from '#chains/keys/chain-keys.ts'
import { type Request, request } from '#common/request.ts'
import { DEFAULT_SETTINGS } from '#common/settings.ts'
import type { RunToken } from '#common/types/facade-wallet.ts'
import type { MarketCollection, MarketToken } from '#common/types/twetch-market.ts'
import type {
  Coin,
  CollectionRecord,
  HeldLock,
  KeyEntry,
  Piece,
  RefreshReport,
  ShortfallEntry,
  SigilAsset,
  TokenHolding,
  UnknownOutput,
  WalletSettings,
  WalletSource,
} from '#common/types/wallet.ts'
import type { FoundSale, UnsentRow, WalletContents } from '#common/types/wallet-file.ts'
import type {
  AddressHistory,
  ApartFreeList,
  ApartMap,
  Balance,
  BookRecord,
  BookStore,
  ClickCoin,
  CoinReadNote,
  CoinScan,
  FollowedPayment,
  JournalEntry,
  ListedSize,
  OwnToken,
  PreparedEntry,
  RecordHistory,
  SentNote,
  SharedLock,
  SpentNote,
  TokenMove,
  TokenName,
  ToldSigil,
  TxDescription,
  WaitingCoin,
} from './records.ts'

export type Network = 'main' | 'test'

/**
 * A list is replaced when it changes, never changed in place: code that holds the old one can rely on it, and screens
 * only draw what is new. Maps and sets may change in place. Outpoints are written `<txid>_<vout>`, times are in ms.
 * Fields marked "Saved" go into the wallet file with `snapshot` and come back with `rehydrate`.
 */
export class EngineState {
  /** The opened wallet file itself. `export` returns it, and the facade seals it. */
  contents: WalletContents
  readonly net: Network

  /** `material` holds the keys that were already made; `rehydrate` makes the others. */
  constructor(contents: WalletContents | null, net: Network, material?: Map<string, KeyMaterial>) {
    this.contents = contents ?? { sources: [], settings: structuredClone(DEFAULT_SETTINGS) }
    this.net = net
    this.material = material ?? new Map()
  }

  get sources(): WalletSource[] {
    return this.contents.sources
  }

  get settings(): WalletSettings {
    return this.contents.settings
  }

  // Keys.

  /** Source → its keys; none for wallets that only watch. */
  material: Map<string, KeyMaterial>
  /** Address → its key; dropped by `invalidateKeys`, and built again when it is needed. */
  keyIndex: Map<string, KeyEntry> | null = null
  apartKeyed: ApartMap | null = null
  apartLists = new Map<string, ApartFreeList>()

  // Notices of changes, the lock, and requests to the reader (the network's server) and to Twetch.

  onChanged: (() => void) | null = null
  /** Set while a notice of change is about to go out. Calling it cancels the notice. */
  changedSoon: (() => void) | null = null
  /** Set when the user locks the wallet: from then on, no screen can tell them how a payment ended. */
  locking = false
  /** Set when the wallet is locked: from then on, no new work begins. */
  closed = false
  /** Set some time after the lock: from then on, no payment leaves any more. */
  ended = false
  /** Called with the ids of wallets that gained keys or templates from an address book. */
  onBookLearned: ((sourceIds: string[]) => void) | null = null
  /** Called after each sync of the address books, with whether all of them are stored. */
  onBooksSynced: ((areStored: boolean) => void) | null = null
  readerFetch: Request = request
  twetchFetch: Request = request

  // What the wallet holds. Only `holdings/` writes it. Saved.

  readonly utxos: Coin[] = []
  readonly ordinals: Piece[] = []
  readonly tokens: TokenHolding[] = []
  readonly unknown: UnknownOutput[] = []
  readonly sigils: SigilAsset[] = []
  readonly collections: CollectionRecord[] = []
  /** Outputs that must never be spent as money. */
  readonly protectedSet: ReadonlySet<string> = new Set()
  /** Address → its coins under a lock shared with others. */
  readonly held: ReadonlyMap<string, HeldLock[]> = new Map()

  // The results of the last read of the chain. `lastRefresh` is saved.

  lastRefresh = 0
  refreshWarning: string | null = null
  /** Whether some coins could not be read or are in doubt, and no read of all wallets has gone well since. */
  isUnread = false
  lastRefreshReport: RefreshReport | null = null
  /** New addresses that a search found during the latest read of the chain. */
  discovered: string[] = []
  shortfall: ShortfallEntry[] = []
  shortAt: string[] = []
  /**
   * Set after an old wallet file was opened: how many of the next reads of the chain check new coins one by one, at
   * addresses where coins were missing.
   */
  verifyShortNext = 0

  // Balances and coins by address.

  /** The balances in the latest read, by address: as the chain reported them, or as they were last known. */
  reported = new Map<string, Balance>()
  /**
   * For addresses whose new money is still being read: `toCome` is the new money, and `reported` is what the address
   * holds together with it.
   */
  reading = new Map<string, { reported: number; toCome: number }>()
  /** Saved. */
  coinScans = new Map<string, CoinScan>()
  /** Address → the number of the read that its coins come from. If an older read ends later, it changes nothing. */
  coinsReadAt = new Map<string, number>()
  /**
   * For addresses with many coins: the block height at which the coins last added up to the balance, and when the whole
   * list was last read. Saved.
   */
  coinsAsOf = new Map<string, { height: number; whole: number }>()
  coinReads = new Map<string, CoinReadNote>()
  /** Addresses whose coins could not be read, or did not add up to their balance. */
  mismatched = new Set<string>()
  /** Unconfirmed satoshis, below 0 if more goes out than comes in. */
  pendingAt = new Map<string, { n: number; at: number }>()
  pendingTurn = 0
  /** Older derived keys that hold nothing are checked a few at a time. This is where the current few begin. */
  derivedTurn = 0
  /** Outpoints that a list left out although nothing shows that they are gone, and when that was last checked. */
  stillThere = new Map<string, number>()
  /** Unconfirmed coins by outpoint, until they are in a block, spent or lost. Saved. */
  waiting = new Map<string, WaitingCoin>()
  /** When something happened at an address, mostly a payment of the wallet. The next read looks there again. */
  touched = new Map<string, number>()
  /** Like `touched`, for addresses where something other than plain money may have moved. Saved. */
  oddTouch = new Map<string, number>()
  /** Script hash → its shared lock, or null for none. */
  locks = new Map<string, SharedLock | null>()
  /** Script hash → why no shared lock was found behind it. */
  lockShapes = new Map<string, string>()

  // Checks of the balances, and searches for new addresses.

  peeked: { at: number; rows: BalanceRow[] } | null = null
  peekRows = new Map<string, BalanceRow>()
  lastPeek = ''
  lastFullPeek = 0
  lastDiscovery = 0
  /** Saved. */
  lastFullWalk = 0

  // Asset lists by address.

  /** When the assets of an address without money were last read. Saved. */
  assetAt = new Map<string, number>()
  /** Address → the length of its asset list, if that is long. Saved. */
  listed = new Map<string, ListedSize>()
  /**
   * Addresses with assets that were left out of the wallet file for lack of room. Their lists must be read whole.
   * Saved.
   */
  cut = new Set<string>()
  /** Addresses whose list could not be read when it was last asked for. */
  assetsUnread = new Set<string>()
  /** Addresses with more assets than were read. */
  truncated = new Set<string>()
  /** Addresses with a huge asset list, whose newest part has to be read. Saved. */
  headDue = new Map<string, number>()
  /** Address → its new outputs, if there were too many to ask the indexer about each. */
  unasked = new Map<string, Set<string>>()
  /** Outputs that the indexer did not know yet: outpoint → address. */
  askAgain = new Map<string, string>()
  /** Transactions, collections and Sigils of which something could not be read, and when. */
  unread = new Map<string, number>()

  // Tokens and Sigils.

  tokensAt = new Map<string, number>()
  /**
   * The start time of the read that was the latest to reach the tokens. Late token counts of other reads are ignored.
   */
  tokensSettled = 0
  /**
   * The wallet's own token payments that the indexer has not counted yet, by "in:" or "out:" and the outpoint. Saved.
   */
  tokenMoves = new Map<string, TokenMove>()
  /** Saved. */
  tokenMeta = new Map<string, TokenName>()
  /** Saved. */
  countAskedAt = new Map<string, number>()
  /** Tokens whose name is being asked for. */
  learning = new Map<string, Promise<void>>()
  /** Token outputs that the wallet made for itself. Saved. */
  ownCoins = new Map<string, OwnToken>()
  /** Hash of a collection → the bytes that open its Sigils. */
  sigilKeys = new Map<string, Uint8Array>()
  /**
   * Sigils that the indexer does not list: the wallet was handed their transactions, or the chain called them unspent.
   */
  sigilsTold = new Map<string, ToldSigil>()

  // What was learned about RUN tokens and collectibles, so that it need not be asked for again each time.

  runReader: RunReader | null = null
  /** By outpoint. */
  runNamed = new Map<string, RunToken>()
  /** What Twetch's market says of collectibles that have no numbers of their own, by outpoint. */
  numberless: { list: Map<string, { collection: string; token: MarketToken }>; failedAt: number } | null = null
  twetchCols: { at: number; list: MarketCollection[] } | null = null
  /** When the market last failed to answer; 0 once it has answered again. */
  twetchColsFailed = 0

  /** Listings that were found in the wallet's own history, whoever made them, by outpoint. Saved. */
  foundSales = new Map<string, FoundSale>()
  /** Address → the height up to which its history was searched for listings. Saved. */
  salesSeen = new Map<string, number>()

  // Work that is going on at the moment. Each kind only runs once at a time.

  refreshRun: Promise<void> | null = null
  assetsRun: Promise<void> | null = null
  assetsNext: { run: () => Promise<void>; settled: (() => void)[] } | null = null
  /** The latest read of the chain that has finished with the money. Older ones must not replace its balances. */
  moneyPass: object | null = null
  /** Which assets are being read; empty when none are. */
  readingNow: '' | 'looks' | 'lists' | 'pieces' | 'tokens' = ''

  // Paying.

  /** Outpoints that the wallet's own payments spent, and when. Saved. */
  spentByUs = new Map<string, number>()
  /** Address → what the wallet's own payments took from it. Saved. */
  spentLately = new Map<string, SpentNote[]>()
  /** The wallet's own payments by txid, for as long as they are followed. Saved. */
  ourPays = new Map<string, FollowedPayment>()
  /** Payments that were given up as lost, and signed ones that the user has cancelled. Saved. */
  unsent: UnsentRow[] = []
  /** When the next check of the wallet's own payments is due; 0 for none. */
  payCheckAt = 0
  /** Cancels the next check of the wallet's own payments. */
  payCheckOff: (() => void) | null = null
  payChecking: Promise<unknown> | null = null
  /** Payments of at least the last hour, mainly for the history. */
  justSent = new Map<string, SentNote>()
  /** Signed payments that wait until their caller sends or discards them. */
  prepared = new Map<string, PreparedEntry>()
  /** Outpoints that payments under way are about to spend; each promise settles when its payment is through. */
  busyCoins = new Map<string, Promise<void>>()
  /**
   * Payments whose outcome is not known yet, by txid (`payments/sending/journal.ts`). Saved, except those that are just
   * being sent and very large ones.
   */
  journal = new Map<string, JournalEntry>()
  /** What a running send is doing, in words; null when none runs. */
  sendStep: string | null = null
  sendStarted = 0
  /** Each function stops a send that is not signed yet. */
  signing = new Set<() => void>()
  /** Stops all sends that are not signed yet, since nobody can tell which one is meant; null if there is none. */
  get stopSend(): (() => void) | null {
    if (this.signing.size === 0) return null
    return () => {
      for (const stop of this.signing) stop()
    }
  }
  lastReceive: string | null = null
  /** Satoshis per 1,000 bytes that miners ask for. */
  policyFeePerKb = DEFAULT_SETTINGS.feePerKb
  /** When the miners were last asked for their fee. */
  policyAt = 0

  // Paid clicks.

  clickCoins: ClickCoin[] = []
  /** Until this time, no other payment takes the coins made for clicks. */
  clickHeldUntil = 0
  clickSplit: Promise<unknown> = Promise.resolve()
  /** Which of two services gets the first batch of payments; they take turns. */
  door: 0 | 1 = 0

  // Address books, by source.

  bookStore: BookStore | null = null
  books = new Map<string, BookRecord>()
  /** Cancels the planned sync. */
  bookTimer: (() => void) | null = null
  /** When the planned sync is due. */
  bookDue = 0
  bookRun: Promise<void> | null = null
  /** The run that follows `bookRun`. */
  bookNext: Promise<void> | null = null

  // History.

  actAddrs = new Map<string, AddressHistory>()
  actRecs = new Map<string, RecordHistory>()
  /** What the reader knows of transactions, by txid; null if it knows nothing of one. */
  actDesc = new Map<string, TxDescription | null>()
  actSweeping: Promise<void> | null = null
  actSweptAll = false
  /**
   * Addresses that have held something since the wallet was opened, or where the first page of the history found
   * transactions.
   */
  activityAt = new Set<string>()
  /**
   * The transactions and blocks that the first page of the history has needed lately, and large transactions of which
   * there is an outline. The wallet file keeps as many as fit.
   */
  pageKept: { txids: ReadonlySet<string>; heights: ReadonlySet<number> } = { txids: new Set(), heights: new Set() }
  /** Height → unix seconds. */
  blockTimes = new Map<number, number>()

  // Other chains, Twetch, the test network.

  /** Source → its keys on other chains. */
  chainKeysKept = new Map<string, ChainAccounts>()
  /** Wallets already searched for Twetch's collectibles. */
  twetchAsked = new Set<string>()
  /** Settles when the latest payment has been reported to Twetch, or could not be. */
  twetchTold: Promise<unknown> | null = null
  testWoc: WhatsOnChain | null = null
  /** Source → paths of its keys that were used on the test network. */
  testPaths = new Map<string, string[]>()
  testFinding: Promise<number> | null = null
}
