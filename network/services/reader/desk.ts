// What the reader keeps beside the ledger, and what tests set there.

/** A flag that people can earn; who knows the text of a "secret" one wins it. */
export interface Flag {
  kind: 'code' | 'secret'
  code: string
  name: string
  text?: string
}

export interface ReaderDesk {
  /** Token → identity address. Clear it, and everybody has to sign in again. */
  readonly sessions: Map<string, string>
  /** Identity address → public key of those who have signed in or signed a record. */
  readonly keys: Map<string, string>
  /** Addresses whose every record the house pays for, beside the holders of #0, #1 and #2. */
  readonly free: Set<string>
  /** What a record costs its author beside the fee, by kind ("morvik-assert"). */
  readonly prices: Map<string, number>
  readonly flags: Flag[]
  /** The network's own sites on chain, by name; outpoints. */
  readonly sites: Map<string, string>
  /** Failures that apps reported, oldest first. */
  readonly reports: Record<string, unknown>[]
  /** Why the house's till runs low; null while it does not. */
  lowTill: string | null
}

export const newReaderDesk = (): ReaderDesk => ({
  sessions: new Map(),
  keys: new Map(),
  free: new Set(),
  prices: new Map(),
  flags: [
    { kind: 'code', code: 'first-light', name: 'First light' },
    { kind: 'secret', code: 'lantern', name: 'Lantern bearer', text: 'the lamp is in the window' },
  ],
  sites: new Map(),
  reports: [],
  lowTill: null,
})
