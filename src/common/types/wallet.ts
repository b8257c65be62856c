// What a wallet holds: the records that engine, facade and screens pass to each other.
// Amounts are whole satoshis, times ms; an outpoint is `<txid>_<vout>`.

// Wallets and their keys.

export type SourceKind = 'mnemonic' | 'wif' | 'watch'
export type SourceOrigin = 'quenrix' | 'yours' | 'tripcode' | 'twetch' | 'other'

/** One wallet inside the app. */
export interface WalletSource {
  id: string
  kind: SourceKind
  /** Native wallets are the app's own. */
  role: 'native' | 'imported'
  /** Missing in old files until the engine has read them. */
  origin?: SourceOrigin
  label: string
  /** The phrase, or private keys, one on each line; empty for a wallet that only watches. */
  secret: string
  passphrase?: string
  createdAt: number
  /**
   * Ids of the derivation templates (kinds of paths) that the wallet uses. The first one gives the wallet its receiving
   * addresses.
   */
  activeTemplates: string[]
  keys: KeyEntry[]
  /** The path of the identity key, if it is not the usual one. */
  identityPath?: string
  /** The identity key, if it is not made from the wallet's phrase. */
  identityWif?: string
  /** Keys that belong to the wallet although its phrase does not make them. */
  extraWifs?: string[]
  /** Set until a search for used addresses has tried every known derivation template. */
  walkAll?: true
  /** The wallet's coins never pay together with those of other wallets. */
  keepApart?: true
  twetch?: TwetchNotes
  testnet?: { satoshis: number; checkedAt: number }
}

/** A wallet as screens see it. */
export type PublicSource = Omit<WalletSource, 'secret' | 'passphrase' | 'identityWif' | 'extraWifs'>

export interface KeyEntry {
  address: string
  path: string
  templateId: string
  sourceId: string
  /** false: the address of the uncompressed key. */
  compressed?: boolean
}

/** What is known of a wallet's Twetch account. */
export interface TwetchNotes {
  /** null if Twetch knows no user with this key. */
  userId?: number | null
  name?: string | null
  icon?: string | null
  /** Where Twetch keeps the account's collectibles. */
  nftAddress?: string | null
  derived?: boolean
  nftPath?: string | null
  nftSeen?: boolean
  checkedAt?: number
  confirmedAt?: number
  confirmedUserId?: number
}

export interface WalletSettings {
  /** Satoshis per 1,000 bytes; if the miners' rate is higher, that one counts. */
  feePerKb: number
  /** A search ends after this many unused addresses in a row. */
  gapLimit: number
  customTemplates: CustomTemplate[]
  maxAssetsPerAddress: number
  /** Wallets that apps may spend from. If the list is empty, apps spend from the wallet that the user is on. */
  appSpendingSourceIds: string[]
  /**
   * Whether change goes to the wallet that the user is on, even if another one pays. Twetch accounts, and wallets that
   * are kept apart, keep their own change.
   */
  funnelToNative: boolean
  fixedReceiveAddress: boolean
  changeSplit: { pieceSatoshis: number; maxPieces: number }
  advanced: boolean
  /** The wallet that the user is on: it signs for them, and pays. */
  identitySourceId?: string
  spendFromAllWallets?: boolean
  noteAppPayments?: boolean
  wocApiKey?: string
  indexerApiKey?: string
  /** false turns the sealed address book off. */
  addressBook?: boolean
}

/** A derivation path of the user's own: `{i}` stands for the index, and `{c}` for the branch, 0 or 1. */
interface CustomTemplate {
  pattern: string
  label: string
}

// What wallets hold.

/** An unspent output. */
export interface Coin {
  txid: string
  vout: number
  satoshis: number
  address: string
  path: string
  sourceId: string
  compressed?: boolean
  unconfirmed?: boolean
  standard?: boolean
  /** Locked to a bare public key. */
  form?: 'p2pk'
  /** One of the wallet's own payments sent this output back to the wallet, and has not been seen in a block yet. */
  pendingChange?: true
  createdAt?: number
  /** The asset that the coin carries; such a coin is not money. */
  holds?: 'ordinal' | 'token' | 'unidentified'
  protected?: true
  protectedReason?: string
}

/** An inscription. */
export interface Piece {
  outpoint: string
  txid: string
  vout: number
  satoshis: number
  address: string
  sourceId: string
  /** The outpoint at which the piece was inscribed. */
  origin: string | null
  contentType: string | null
  /** Bytes of its file. */
  size: number | null
  name: string | null
  description: string | null
  collectionId: string | null
  collectionName: string | null
  mintNumber: number | null
  rank: number | null
  attributes: Attribute[]
  map: InscriptionMap | null
  contentUrl: string
  /** The same file at several servers, first choice first. */
  contentUrls: string[]
}

export interface Attribute {
  name: string
  value: string
  rarity?: string
}

/** The labels an app wrote into an inscription, as texts: `app`, `type`, `name` and the like. */
export type InscriptionMap = Partial<Record<string, string>>

export interface CollectionRecord {
  /** The outpoint of its inscription. */
  id: string
  name: string | null
  description: string | null
  app: string | null
  quantity: number | null
  /** Trait → its values. */
  traits: Record<string, string[]>
  rarityLabels: unknown[]
  royalties: unknown[]
  imageUrl: string
}

/** What one address holds of a token. */
export interface TokenHolding {
  id: string
  protocol: 'bsv-20' | 'bsv-21'
  symbol: string
  /** In the smallest unit, as a whole number. */
  amount: string
  decimals: number
  sourceId: string
  address: string
}

/** An output that the indexer knows but cannot name. */
export interface UnknownOutput {
  outpoint: string
  txid: string
  vout: number
  satoshis: number
  address: string
  sourceId: string
  height: number | null
  /** The output's locking script, cut if it is long; null until somebody has looked at it. */
  script: string | null
  decoded: string | null
  /** Readable texts found in the transaction. */
  markers: string[]
  /** What the output seems to be, in words. */
  guess: string | null
}

export interface SigilAsset {
  outpoint: string
  txid: string
  vout: number
  satoshis: number
  address: string
  sourceId: string
  height: number | null
  /** 1: sent with the owner's key alone. 2: needs the issuer's signature as well. */
  version: 1 | 2
  transferable: boolean
  name: string | null
  /** The name without its number. */
  seriesName: string | null
  number: number | null
  series: number | null
  description: string | null
  /** Version 2: the issuer's public key. Version 1: a hash of the collection's name or id. */
  issuerPubKey: string
  /** The issuer in words. */
  issuer: string | null
  imageRef: string | null
  imageUrl: string | null
  imageUrls: string[]
  modelUrl: string | null
  modelUrls: string[]
  attributes: Attribute[]
  collectionId?: string
  collectionName?: string
  /** The id of the Sigil's collection at Twetch's market. Only set for Sigils whose number comes from there. */
  marketCollection?: string
  path?: string
}

/** Coins at an address, under a lock that opens with `m` of its `n` keys. This wallet has `mine` of these keys. */
export interface HeldLock {
  address: string
  sourceId: string
  sats: number
  coins: number
  m: number
  n: number
  mine: number
  script: string
}

// What the screens get.

export interface WalletState {
  sources: PublicSource[]
  utxos: Coin[]
  ordinals: Piece[]
  /**
   * How many pieces of each large collection are missing from `ordinals`. "Unnamed" stands for pieces without a
   * collection.
   */
  ordinalsMore?: Record<string, number>
  ordinalsTotal?: number
  tokens: TokenHolding[]
  /** Address → when the indexer last counted its tokens, in milliseconds. */
  tokensCounted?: Record<string, number>
  unknown: UnknownOutput[]
  sigils: SigilAsset[]
  collections: CollectionRecord[]
  balances: SourceBalance[]
  settings: WalletSettings
  totalSatoshis: number
  spendableSatoshis: number
  /** 0 until the wallet's coins have been read from the chain: before that, nobody knows what it holds. */
  lastRefresh: number
  refreshWarning: string | null
  shortfall: ShortfallEntry[]
  held: HeldLock[]
  /** Addresses that the last reading found in addition to those that the wallet knew. */
  discovered: string[]
  collectiblesReading?: true
  /** Some addresses could not be asked about collectibles and tokens, so there may be more than are listed. */
  collectiblesUnread?: true
  /** The wallet file does not keep all collectibles, and the others have not been read again yet. */
  collectiblesCut?: true
  unsent?: UnsentPayment[]
  /**
   * Payments that were cut short when the app was closed or the wallet was locked. The user has not heard how they
   * ended.
   */
  cutShort?: CutShortPayment[]
  /** Payments of the last day that may have gone out. This includes most of those in `cutShort`. */
  unsure?: UnsurePayment[]
  /** Payments whose outcome the user may have missed, because they locked the wallet or the app was closed. */
  behindLock?: EndedPayment[]
}

export interface SourceBalance {
  sourceId: string
  label: string
  kind: SourceKind
  confirmed: number
  unconfirmed: number
  spendable: number
  /** Satoshis that carry assets, or are too few to spend. */
  inAssets: number
  addressCount: number
  ordinalCount: number
  sigilCount: number
  unknownCount: number
  /** The wallet holds more assets than were read. */
  hasMore: boolean
  /** Some coins could not be read, or did not add up to what the chain reported. */
  mismatched: boolean
  /** Satoshis that a reading under way has seen, but whose coins are not loaded yet. */
  reading?: number
  /** The wallet's phrase or keys alone may not bring back everything it holds, but its backup file does. */
  needsFile?: true
}

/** An address whose reported balance exceeds the coins that could be read. */
export interface ShortfallEntry {
  address: string
  sourceId: string
  missing: number
}

/** A payment of this wallet that did not end as usual. */
export interface CutShortPayment {
  txid: string
  at: number
  /** Satoshis. */
  sent: number
}

export interface UnsurePayment {
  txid: string
  /** The address that a plain payment went to. */
  to?: string
  /** Satoshis. */
  sent: number
  /**
   * The balance has already gone down by this payment: the wallet no longer lists the coins that the payment spends.
   */
  isCounted?: true
}

export interface EndedPayment extends CutShortPayment {
  /** If false, nothing was paid. */
  isOut: boolean
}

export interface UnsentPayment extends CutShortPayment {
  why: 'lost' | 'never taken'
}

/** A step of a reading, reported while it runs. */
export interface ReadProgress {
  phase: 'querying' | 'deriving' | 'assets' | 'done'
  /** The derivation template being searched, or "book" for the address book; empty for other steps. */
  templateId: string
  scanned: number
  found: number
  message: string
  /** How far the step is, if that is known. */
  done?: number
  total?: number
}

/**
 * Summary of the last reading. It contains addresses and exact amounts: pass it through `reportForLog` before you send
 * it anywhere.
 */
export interface RefreshReport {
  sources: number
  addresses: number
  funded: number
  chainFailures: number
  lastChainError: string
  reportedSats: number
  loadedSats: number
  pendingSats?: number
  missingSats: number
  heldSats?: number
  spentLatelySats?: number
  /**
   * Whether the last address that was given out was read, and whether it holds money. Both are null if none was given
   * out.
   */
  receiveKnown: boolean | null
  receiveFunded: boolean | null
  partial: boolean
  took: { shown: string; coins: string; all: string }
  kind: 'one wallet' | 'deep' | 'by hand' | 'read again' | 'by itself'
  indexer: string
  where: Record<string, string | true>
  /** Up to three addresses where the most money is missing, with notes on how their coins were read. */
  gaps: ({ at: string; missing: number; confirmed?: number; unconfirmed?: number } & Record<string, unknown>)[]
}
