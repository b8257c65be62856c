// The engine's pace and its limits, by subject. Durations are in milliseconds, amounts in satoshis.
import { depositPaths } from '#chain/keys/key-paths.ts'
import { SAME_WISH_MS } from '#common/paying/same-wish.ts'

const SECOND = 1_000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** The version of the saved chain state. If a file has another one, the chain is read again. */
export const SNAPSHOT_VERSION = 2

// Reading coins.
export const ASSET_CONCURRENCY = 8
/** How long until the coins of an address are read again even if its balance is the same. */
export const COIN_REREAD_MS = 6 * HOUR
/** The most addresses that one read of the chain reads again only because `COIN_REREAD_MS` has passed. */
export const COIN_SWEEP_MAX = 20
/** Of the addresses that report no money although the wallet lists coins there, one read checks at most this many. */
export const DOUBT_READ_MAX = 40
export const FULL_PEEK_MS = 3 * MINUTE
/**
 * When the user asks for a read, addresses where nothing lies or is expected are checked last, if there are at least
 * this many.
 */
export const COLD_AFTER_MIN = 40
/** How long until the wallet searches the chain for new addresses again. */
export const WALK_AGAIN_MS = 10 * MINUTE
/** How long until the search for new addresses starts from the first address again. */
export const FULL_WALK_MS = DAY
/**
 * A search for used addresses stops at this index. It is so high because old wallets used a new address for the change
 * of every payment.
 */
export const WALK_INDEX_MAX = 10_000
/** How far a reported balance may be from the coins that were read, and still count as the same. */
export const BALANCE_SLACK_SATS = 1_000

// Reading pieces and tokens.
export const ASSET_REREAD_MS = 15 * MINUTE
export const HAND_ASSET_FLOOR_MS = 30 * SECOND
export const COLD_ASSET_REREAD_MS = 6 * HOUR
export const ASSET_SWEEP_MAX = 40
export const DEPOSIT_SWEEP_MAX = 12
/** If an address has at least this many assets, its list is remembered for a while, and only checked for changes. */
export const QUICK_LOOK_MIN = 200
export const QUICK_LOOK_FOR_MS = HOUR
/** If an address has at least this many assets, usually only the newest pages of its list are read. */
export const HUGE_LIST = 5_000
/** How long until a very long asset list is read whole again. */
export const HUGE_WHOLE_MS = DAY
export const HEAD_PAGES_MAX = 5
export const QUICK_HOLDS_MAX = 200
export const UNASKED_MAX = 20_000
export const ASK_AGAIN_MAX = 2_000
export const UNREAD_RETRY_MS = 30 * MINUTE
export const TOKENS_WAIT_MS = 4 * SECOND
export const MOVES_RECOUNT_MS = MINUTE
export const MOVES_NUDGE_MS = 30 * MINUTE
export const SIGIL_TOLD_MS = 2 * HOUR

// Addresses with very many or very few coins.
export const COINS_BY_CHANGE_MIN = 1_000
export const COINS_BY_CHANGE_TXS = 60
export const COINS_BY_CHANGE_FOR_MS = HOUR
export const COINS_HUGE = 20_000
export const COINS_HUGE_FOR_MS = DAY
/** Addresses with fewer coins than this are read together, if there are at least `FEW_MIN` of them. */
export const FEW_COINS = 20
export const FEW_MIN = 3

// Unconfirmed balances and coins.
export const PENDING_ASK_MAX = 100
export const PENDING_FRESH_MS = 10 * SECOND
export const PENDING_STALE_MS = 10 * MINUTE
/** How long the wallet keeps an unconfirmed coin that the chain has stopped listing, unless a block has the coin. */
export const MEMPOOL_HOLD_MS = 20 * MINUTE
export const WAITING_MAX = 5_000
/** How many outputs to ask the indexer about at a time if a list leaves them out. */
export const LEFT_OUT_INDEX_MAX = 50
/** How many outputs to ask the explorer about at a time if a list leaves them out. */
export const LEFT_OUT_ASK_MAX = 5
export const WAITING_SAVED_MAX = 1_000
/** If the balances were checked this recently, a read that the wallet starts by itself doesn't ask for them again. */
export const PEEK_REUSE_MS = 10 * SECOND
export const PROBE_WAIT_MS = 4 * SECOND

// The wallet's own payments.
/**
 * How long the wallet ignores a coin that it has spent but a service still lists. Once the chain has the payment, this
 * lasts longer.
 */
export const SPENT_BY_US_MS = 30 * MINUTE
export const SPENT_LATELY_MS = 3 * HOUR
export const OUR_PAYS_MS = SAME_WISH_MS
export const OUR_PAYS_MAX = 300
export const OWN_COINS_MAX = 2_000
/** How long to remember payments if the chain has not said how they ended. */
export const OUR_PAYS_OPEN_MS = 30 * DAY
export const PAY_CHECK_AFTER_MS = 3 * MINUTE
export const PAY_SURE_AFTER_MS = HOUR
export const NEVER_KEPT_AFTER_MS = 8 * MINUTE
/**
 * How many lost or cancelled payments to remember. If one is lost, so are all that were paid from its change, and the
 * user is told of each.
 */
export const UNSENT_MAX = OUR_PAYS_MAX
export const UNSENT_ASKED_MAX = 20
/** How long the wallet's own change counts as new: the chain may not list it yet. */
export const PENDING_CHANGE_MS = 30 * MINUTE
export const CLICKS_HELD_MS = 10 * MINUTE
export const JUST_SENT_MS = HOUR
/** Before a payment to an address spends more coins than this, the wallet checks whether they are still there. */
export const RECHECK_COINS = 20
export const RECHECK_ADDRESSES = 25
export const RECHECK_MS = 15_000
/** How long to wait for the chain to say which addresses are free. */
export const NEW_ADDRESS_MS = 15_000
/** How long the services may take to notice a payment that was sent. */
export const SERVICES_LAG_MS = 10 * MINUTE
export const UNSURE_MAX = OUR_PAYS_MAX
export const UNSURE_SAVED_MAX_BYTES = 1_000_000
/** How many bytes of payments to note in the browser's store at a time. It is small. */
export const LEAVING_MAX_BYTES = 100_000
/** Of payments with more bytes than this, only a short note is kept. The whole one would take up too much memory. */
export const NOTED_MAX_BYTES = 25_000_000
export const FEE_POLICY_MS = 10 * MINUTE

// Keys that apps derive.
export const DERIVED_KEYS_MAX = 5_000
/** Each full check of the balances includes this many of the newest derived keys that hold nothing. */
export const DERIVED_NEWEST = 50
/** Each full check of the balances includes this many of the older derived keys that hold nothing, in turn. */
export const DERIVED_TURN = 50

// The test network.
export const TEST_COINS_MS = DAY
export const TEST_KEYS_MAX = 120

// Address books, the message box and Twetch.
export const MAILBOX_AD_MS = DAY
export const UNMINED_MS = 5 * MINUTE
export const BOOK_PULL_MS = 30 * MINUTE
export const BOOK_WAIT_MS = 8 * SECOND
export const BOOK_AGAIN_MS = 2 * MINUTE
export const TWETCH_TOKENS_CHECK = 40
export const TWETCH_RESYNC_WAIT_MS = 2_500
export const TWETCH_LOOK_MAX = 400
export const TWETCH_TELL_MAX = 150
export const TWETCH_TELL_GAP_MS = 250
export const TOKEN_META_SAVED_MAX = 200

// Screens and history.
/** Screens get all pieces if there are no more than this. */
export const SCREEN_ORDINALS_MIN = 20_000
export const SCREEN_PER_COLLECTION = 2_000
export const SCREEN_PAGE_MAX = 5_000
/** Stands for "not in a block yet": sorts above every block. */
export const UNMINED_HEIGHT = Number.MAX_SAFE_INTEGER
export const ACTIVITY_SCAN_MAX = 5_000
export const ACTIVITY_BATCH_MIN = 20
export const ACTIVITY_READS_MAX = 400
/** In seconds, as the reader's times are. */
export const ACTIVITY_ESTIMATE_AFTER_S = 21_600
export const SMALL_IN_SATS = 5_000
export const KEPT_LIST_MAX = 500

/** How many transactions of the history's first page the wallet file keeps at most. */
export const PAGE_KEPT_MAX = 400
/** How many hex digits the transactions of the history's first page may have together in the wallet file. */
export const PAGE_KEPT_DIGITS = 200_000
/**
 * If a transaction has more hex digits than this, the wallet file only keeps its outline, which is the transaction
 * without the files that it carries. If that is too long, too, the file keeps nothing of it.
 */
export const PAGE_KEPT_TX_DIGITS = 20_000

/** When the wallet searches its history for listings, it reads at most this many older pages of one address. */
export const SALE_PAGES_MAX = 50
export const INSCRIPTION_MAX_BYTES = 99_000_000

/** The paths of the keys at which 1Sat wallets receive. */
export const DEPOSIT_PATHS: ReadonlySet<string> = new Set(depositPaths())
