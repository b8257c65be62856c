// What the reader keeps besides the ledger, and what tests set there.
import { type ChatDesk, newChatDesk } from './chat/desk.ts'
import type { CardSale } from './money/onramp.ts'
import type { Signer } from './signed.ts'

/** A flag that people can earn. Whoever knows the text of a "secret" one gets it. */
export interface Flag {
  kind: 'code' | 'secret'
  code: string
  name: string
  text?: string
}

/** A piece of a collection that the network features, as a picture to wear. */
interface FeaturedPiece {
  outpoint: string
  pfp: string
  image: string
  collection: string
  name: string
}

export interface ReaderDesk {
  /** Token → identity address. Clear it, and everybody has to sign in again. */
  readonly sessions: Map<string, string>
  /** Identity address → public key of those who have signed in or signed a record. */
  readonly keys: Map<string, string>
  /** Addresses whose every record the house pays for, besides the holders of #0, #1 and #2. */
  readonly free: Set<string>
  /** What a record costs its author on top of the fee, by kind ("morvik-assert"). */
  readonly prices: Map<string, number>
  readonly flags: Flag[]
  /** The outpoints of the network's own sites on chain, by name. */
  readonly sites: Map<string, string>
  /** Asked before the house writes a record: each returns why the house should refuse it, or null. */
  readonly refusals: ((signer: Signer) => string | null)[]
  /** Failures that apps reported, oldest first. */
  readonly reports: Record<string, unknown>[]
  /** The result of checking a numbered collectible that somebody wears as their picture. */
  readonly nftFace: { ok: boolean; rarity?: string; rank?: number; name?: string; why?: string }
  readonly featured: FeaturedPiece[]
  /** Pieces (outpoints) whose labels the index is still reading when it is next asked. */
  readonly unreadPieces: Set<string>
  /** Number coins (outpoints) of a design that is no longer read. */
  readonly oldCoins: Set<string>
  /** What the index says of a piece (outpoint), instead of what it finds itself. */
  readonly verdicts: Map<string, { verdict: string; why?: string }>
  /** Servers, rooms, and what is said in them. */
  readonly chat: ChatDesk
  /** Purchases by card, by the secret that the buy page is opened with. */
  readonly cardSales: Map<string, CardSale>
  /** Why the house's till is running low; null while it is not. */
  lowTill: string | null
  /** Whether two of #0, #1 and #2 have published the keys that guard the pots. */
  arbitersReady: boolean
}

export const newReaderDesk = (): ReaderDesk => ({
  sessions: new Map(),
  keys: new Map(),
  free: new Set(),
  prices: new Map([
    ['morvik-domain', 20_000],
    ['morvik-deed', 3_000],
  ]),
  flags: [
    { kind: 'code', code: 'first-light', name: 'First light' },
    { kind: 'secret', code: 'lantern', name: 'Lantern bearer', text: 'the lamp is in the window' },
  ],
  sites: new Map(),
  refusals: [],
  reports: [],
  nftFace: { ok: true, rarity: 'rare', rank: 1204 },
  featured: [],
  unreadPieces: new Set(),
  oldCoins: new Set(),
  verdicts: new Map(),
  chat: newChatDesk(),
  cardSales: new Map(),
  lowTill: null,
  arbitersReady: true,
})
