// A pass is one read of the chain, from the first balance to the last asset list. Its steps share the record
// `ReadPass`.
import type { BalanceRow } from '#chain/explorer/rows.ts'
import type { AddressAssets } from '#chain/indexer/classify.ts'
import { now } from '#common/clock.ts'
import type { Coin, ReadProgress, TokenHolding } from '#common/types/wallet.ts'
import { ASSET_REREAD_MS, HAND_ASSET_FLOOR_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { Balance, CoinReadNote } from '../records.ts'
import { nextReadStamp } from './coin-holds.ts'

export interface RefreshOptions {
  /** Resolves once the money is read, and reads the assets in the background. Only for a read of all wallets. */
  background?: boolean
  /** Whether a screen asked for this read, so that the user may be waiting for it. */
  full?: boolean
  /**
   * With `full`: "moved" reads the coins where something moved, "all" reads every coin. If `coins` is missing,
   * everything is read again, assets too.
   */
  coins?: 'moved' | 'all'
  /** Called whenever there is something new to show. */
  onUpdate?: () => void
  /** With `background`: called once the reading of the assets has ended, even if it failed. */
  onSettled?: () => void
}

export type OnProgress = (progress: ReadProgress) => void

export interface ReadPass {
  /** When the pass began. This also identifies it. */
  started: number
  /**
   * The read number when the pass began. Every read of an address takes the next number, so that an older result never
   * replaces a newer one.
   */
  readFrom: number
  readAt: Map<string, number>
  /** Whether only some wallets are read. */
  partial: boolean
  scopedIds: Set<string>
  /** Whether a screen asked for this pass, or it only reads some wallets. */
  full: boolean
  /** Whether a screen asked to read only the addresses where something moved. */
  coinsMoved: boolean
  /** Whether all assets are read again, even where probably nothing has changed. */
  deep: boolean
  onProgress?: (progress: ReadProgress) => void
  onUpdate?: () => void

  /** The wallet's coins when the pass began. */
  before: Coin[]
  /** Addresses whose balance was asked for or remembered, in order. */
  read: Set<string>
  /** Those of the addresses in `read` that may hold coins. */
  funded: Set<string>
  rows: BalanceRow[]
  noRows: boolean
  fresh: Coin[]
  results: Map<string, AddressAssets>
  /** Addresses whose assets were worked out from the latest changes, and not read from a whole list. */
  deltas: Set<string>
  failures: number
  lastError: string
  chainDown: boolean
  assetsIn: boolean
  /** Addresses whose assets are read after the money. */
  later: string[]
  /** Durations of the steps, and a few counts, for the report. */
  ms: Partial<Record<PassTiming, number>>

  /** Addresses whose coins were worth less than their balance last time. New coins there are checked one by one. */
  verify: Set<string>
  /** How many coins this pass may still check at the addresses in `verify`. */
  verifyLeft: number

  /**
   * Addresses whose balances came from memory, and are checked a little later: quiet ones, and those for which the
   * explorer gave no balance.
   */
  cold: string[]
  coldChecked: boolean
  fromPeek: boolean

  tip?: number | null
  byChange: number
  quick: number
  coinsBy?: 'known' | 'outpoint' | 'lists'
  tokenCounts?: TokenCounts
  /** Reads that wait for the unconfirmed balances; each returns whether it read anything. */
  lateWork: (() => Promise<boolean>)[]
  lateIn: boolean

  /** Copies of the money figures, made when a background pass reported them. */
  reportedNow?: Map<string, Balance>
  coinReadsNow?: Map<string, CoinReadNote>
  pendingNow?: Map<string, number>
  behind: boolean
}

/** The complete coin list of an address: its outpoints, and which of them an unconfirmed transaction spends. */
export interface Listing {
  seen: Set<string>
  spent: Set<string>
}

type PassTiming =
  | 'coins'
  | 'wocWait'
  | 'shown'
  | 'money'
  | 'walk'
  | 'assets'
  | 'tokens'
  | 'names'
  | 'wanted'
  | 'unknown'
  | 'sigils'
  | 'byOutpoint'
  | 'total'

/** The indexer's count of the tokens at some addresses. */
export interface TokenCounts {
  asked: ReadonlySet<string>
  /** By address; null where there was no answer. */
  answers: Promise<ReadonlyMap<string, TokenHolding[] | null>>
  from: number
  /** When the count of each address was asked for. */
  askedAt: ReadonlyMap<string, number>
}

/** An error in a screen must not end a read. */
const harmless = <Args extends unknown[]>(tell: ((...args: Args) => void) | undefined) =>
  tell &&
  ((...args: Args): void => {
    try {
      tell(...args)
    } catch (error) {
      console.error('[quenrix] telling how a read goes:', error)
    }
  })

/** The record for a read that begins now; `sourceIds` limits it to some wallets. */
export function newPass(
  wallet: MasterWallet,
  onProgress: OnProgress | undefined,
  sourceIds: readonly string[] | undefined,
  { full = false, coins, onUpdate }: RefreshOptions,
): ReadPass {
  const partial = sourceIds !== undefined
  // If the device's clock was ahead and has been set back, read all assets. Otherwise, some lists would not be read
  // until the clock has caught up.
  const isSetBack = wallet.lastRefresh > now()
  return {
    started: now(),
    readFrom: nextReadStamp(),
    readAt: new Map(),
    partial,
    scopedIds: new Set(sourceIds ?? wallet.sources.map(({ id }) => id)),
    full: full || partial,
    coinsMoved: coins === 'moved' && !partial,
    deep: partial || (full && coins === undefined) || isSetBack,
    onProgress: harmless(onProgress),
    onUpdate: harmless(onUpdate),
    before: wallet.utxos,
    read: new Set(),
    funded: new Set(),
    rows: [],
    noRows: false,
    fresh: [],
    results: new Map(),
    deltas: new Set(),
    failures: 0,
    lastError: '',
    chainDown: false,
    assetsIn: false,
    later: [],
    ms: {},
    verify: new Set(),
    verifyLeft: 0,
    cold: [],
    coldChecked: false,
    fromPeek: false,
    byChange: 0,
    quick: 0,
    lateWork: [],
    lateIn: false,
    behind: false,
  }
}

/** How long until the assets at an address are read again if new ones are expected there. */
export const rereadAfter = ({ full }: ReadPass): number => (full ? HAND_ASSET_FLOOR_MS : ASSET_REREAD_MS)

/** Milliseconds since the pass began. */
export const sinceStart = (pass: ReadPass): number => now() - pass.started
