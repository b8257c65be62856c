// Reads the price of BSV for all screens together, once a minute while the page is in sight.
import { useSyncExternalStore } from 'react'
import { every, networkNow, now, timeSince, unixNow } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { PRICE_DROPPED_AFTER_S, PRICE_KEY } from '#reader/known-price.ts'
import { compareClock } from '#reader/network-time.ts'
import { isFarApart, readExplorerPrice } from '#reader/rate.ts'
import { readerFetch } from '#reader/reader.ts'

export interface PriceState {
  /** Dollars for 1 BSV, always above 0. */
  usd: number
  /** Percent over the last 24 hours. */
  change24h: number | null
  /** Dollars for 1 BSV over the last 24 hours, oldest first. */
  line: number[] | null
  /** Unix seconds. */
  at: number
  /** Who gave the price; shown as "from <source>". */
  source: string
  stale: boolean
}

const PERIOD_MS = 60_000
const LEAST_BETWEEN_MS = 59_000
const STALE_AFTER = 900

const ageOf = (at: number) => networkNow() / 1000 - at
const isAmount = (value: unknown): value is number => Number.isFinite(value)

/** Reads the price from a service's answer, or from what the device stored. Null if there is no valid price in it. */
function toState(answer: unknown): PriceState | null {
  if (typeof answer !== 'object' || answer === null) return null
  const { usd, change24h, line, at, source, stale }: Record<string, unknown> = { ...answer }
  if (!(Number(usd) > 0 && isAmount(Number(usd)))) return null
  const taken = Number(at) || 0
  return {
    ...answer,
    usd: Number(usd),
    change24h: isAmount(change24h) ? change24h : null,
    line: Array.isArray(line) ? line.filter(isAmount) : null,
    at: taken,
    source: typeof source === 'string' ? source : '',
    stale: stale === true || ageOf(taken) >= STALE_AFTER,
  }
}

function remembered(): PriceState | null {
  const state = toState(readStoredJson(PRICE_KEY))
  return state && ageOf(state.at) < PRICE_DROPPED_AFTER_S ? state : null
}

async function fromReader(): Promise<unknown> {
  const answer = await readerFetch('/api/price')
  return answer.ok ? answer.json() : null
}

const fromExplorer = async (): Promise<unknown> => ({
  usd: await readExplorerPrice(),
  change24h: null,
  line: null,
  at: unixNow(),
  source: 'WhatsOnChain',
})

/**
 * If a new price is far from the last known one, asks the explorer as well. Returns the explorer's price if the new
 * price is far from that, too. Amounts are typed in dollars, so a wrong price would send a wrong amount.
 */
async function checked(state: PriceState): Promise<PriceState> {
  if (!current || !isFarApart(state.usd, current.usd)) return state
  const other = toState(await fromExplorer().catch(() => null))
  return other && isFarApart(state.usd, other.usd) ? other : state
}

let current = remembered()
let begun = 0
let fetching = false
let stopPolling = () => {}
const listeners = new Set<() => void>()

async function fetchBsvPrice(): Promise<void> {
  if (fetching) return
  fetching = true
  begun = now()
  try {
    for (const source of [fromReader, fromExplorer]) {
      const answer = await source().catch(() => null)
      const told = toState(answer)
      if (!told) continue
      const state = await checked(told)
      current = state
      writeStoredJson(PRICE_KEY, state === told ? answer : state)
      void compareClock(state.at)
      return
    }
    const stale = current !== null && ageOf(current.at) >= STALE_AFTER
    if (current && stale && !current.stale) current = { ...current, stale }
  } finally {
    fetching = false
    for (const listener of listeners) listener()
  }
}

function fetchWhenDue(): void {
  if (document.visibilityState !== 'hidden' && timeSince(begun) >= LEAST_BETWEEN_MS) void fetchBsvPrice()
}

const fetchNow = () => void fetchBsvPrice()

function startPolling(): () => void {
  const stopTimer = every(PERIOD_MS, fetchWhenDue)
  document.addEventListener('visibilitychange', fetchWhenDue)
  window.addEventListener('focus', fetchWhenDue)
  window.addEventListener('online', fetchNow)
  const stopHearing = listen('quenrix:resynced', fetchNow)
  fetchWhenDue()
  return () => {
    stopTimer()
    stopHearing()
    window.removeEventListener('online', fetchNow)
    document.removeEventListener('visibilitychange', fetchWhenDue)
    window.removeEventListener('focus', fetchWhenDue)
  }
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  if (listeners.size === 1) stopPolling = startPolling()
  return () => {
    listeners.delete(listener)
    if (listeners.size === 0) stopPolling()
  }
}

/** The last known price, kept up to date while the component is shown; null before there is any. */
export const useBsvPrice = (): PriceState | null => useSyncExternalStore(subscribe, () => current)

/**
 * Returns how many satoshis a dollar is worth, at the price that all screens share. While that price is unknown, it
 * returns `read`, or 0 if `read` is missing.
 */
export function useSatsPerUsd(read: number | null | undefined): number {
  const price = useBsvPrice()
  return price ? SATS_PER_BSV / price.usd : (read ?? 0)
}
