import type { ChainId } from '#common/types/facade-services.ts'
import { type Chains, newChains } from './chains/chains.ts'
import { Ledger } from './ledger/ledger.ts'
import { type AppDesks, newAppDesks } from './services/reader/apps/apps.ts'
import { newReaderDesk, type ReaderDesk } from './services/reader/desk.ts'
import { MneeDesk } from './services/reader/money/mnee-desk.ts'
import { PaymailDesk } from './services/reader/people/paymail-desk.ts'
import { newTwetch, type TwetchBooks } from './services/twetch/books.ts'

/** What all services of one network look at. Tests set what is in it. */
export interface World extends Ground {
  /** The desk of each app's back end, such as `apps.declare`. */
  readonly apps: AppDesks
}

export interface ExplorerRows {
  /**
   * How many transactions fit into one answer, for all its addresses together: this many in blocks, and as many again
   * that wait for one.
   */
  history: number
  /** How many coins fit into one answer, for all its addresses together. */
  coins: number
}

/** The world without its apps. */
export interface Ground {
  readonly main: Ledger
  /** The chain of the test network. */
  readonly test: Ledger
  /** Solana, Ethereum and the others: `chains.coins.sol.pay(address, units)`. */
  readonly chains: Chains
  /** How many rows the explorer puts into one answer. Tests lower this, to see a list that is cut off. */
  readonly explorerRows: ExplorerRows
  /**
   * Height → the hash that the explorer's block headers show instead of the true one. Races and lotto draws follow from
   * it.
   */
  readonly headerHashes: Map<number, string>
  readonly pieces: {
    /** Whether the index of pieces cannot read the newer sale lock, just as its published code can't. */
    knowsV1Only: boolean
  }
  readonly price: {
    /** Dollars for 1 BSV. */
    usd: number
    /** Percent. */
    change24h: number
    /** Dollars for one coin of the other chains. */
    coins: Record<ChainId, number>
  }
  /** Address → the user numbers it holds. */
  readonly numbers: Map<string, number[]>
  /** Sessions, flags, prices and the like. */
  readonly reader: ReaderDesk
  /** Dollars on BSV: `mnee.issue(address, units)`. */
  readonly mnee: MneeDesk
  /** What came to the reader's own paymail addresses: `paymails.pay(identityKey, satoshis, sender)`. */
  readonly paymails: PaymailDesk
  /** Twetch's accounts and its market. */
  readonly twetch: TwetchBooks
}

export function newWorld({ emptyBlocks = 0 } = {}): World {
  const main = new Ledger('main', { emptyBlocks })
  const ground: Ground = {
    main,
    test: new Ledger('test'),
    chains: newChains(),
    explorerRows: { history: 1_000, coins: 20 },
    headerHashes: new Map(),
    pieces: { knowsV1Only: false },
    price: {
      usd: 25,
      change24h: 1.5,
      coins: { sol: 150, hype: 35, bells: 0.12, eth: 3000, usdcEth: 1, usdcSol: 1, saito: 0.002, usdcHl: 1 },
    },
    numbers: new Map(),
    reader: newReaderDesk(),
    mnee: new MneeDesk(main),
    paymails: new PaymailDesk(main),
    twetch: newTwetch(),
  }
  return { ...ground, apps: newAppDesks(ground) }
}
