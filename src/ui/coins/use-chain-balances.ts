// The wallet's addresses on chains other than BSV, what they hold, and the prices.
import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react'
import { CHAIN_COINS } from '#chains/catalogue/coins.ts'
import { type ChainPrices, fetchChainPrices } from '#chains/catalogue/prices.ts'
import { type ChainTokenLists, chainTokenLists } from '#chains/catalogue/token-lists.ts'
import { later, now, pause, timeSince } from '#common/clock.ts'
import { laterInSight } from '#common/later-in-sight.ts'
import type { ChainAddresses, ChainId } from '#common/types/facade-services.ts'
import { useRead } from '../use-read.ts'

type Balances = Partial<Record<ChainId, string | null>>

export interface ChainHoldings {
  accounts: ChainAddresses | null
  /**
   * Whether the accounts belong to a wallet that is not shown now. This happens while only a watched wallet is shown,
   * which has no accounts of its own. Also true until the accounts have been read.
   */
  areElsewhere?: boolean
  /**
   * By coin; null until the first balance is known or the first reading is over. After that, a coin that was not read
   * yet is missing, and a coin whose chain has never answered is null.
   */
  balances: Balances | null
  /** Coins whose chain did not answer the last time: their balances are older. */
  silent?: readonly ChainId[]
  /** Whether the balances are being read now. */
  isReading?: boolean
  prices: ChainPrices
  /** Each list is null until it has been read once. */
  tokens: ChainTokenLists
  /** Whether the first reading of the lists is over, even if it failed. */
  tokensRead: boolean
  /** Reads everything again, now and once more when the next block should be there. Call this after a payment. */
  reload(): void
}

/** How often to read the prices and the lists of tokens. These answers are long. */
const LISTS_EVERY_MS = 300_000
/** How long prices are still shown when newer ones can't be read. */
const OLD_PRICE_MS = 3_600_000

const NO_TOKENS: ChainTokenLists = { sol: null, eth: null, hype: null }
const FIRST_RETRY_MS = 2_000
const LONGEST_RETRY_MS = 60_000
/** How long to wait for the next block: most chains only count a payment once it is in a block. */
const BLOCK_MS = 20_000
/** How long to wait before asking again when a chain did not answer. */
const SILENT_RETRY_MS = 20_000
/** How often to look for MNEE and for money on other chains, because nothing tells the wallet when it arrives. */
export const COINS_EVERY_MS = 60_000

/** Asks until there is an answer, and doubles the wait after each failure, up to a minute. */
async function untilAnswered<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  for (let wait = FIRST_RETRY_MS; ; wait = Math.min(2 * wait, LONGEST_RETRY_MS)) {
    try {
      return await ask()
    } catch {
      await pause(wait, signal)
    }
  }
}

/**
 * Reads what the wallet's identity holds on other chains, and keeps it up to date. `key` is the wallet's id, a colon
 * and any text. When that text changes, everything is read again.
 */
export function useChainBalances(key: string): ChainHoldings {
  const [round, readAgain] = useReducer((last: number) => last + 1, 0)
  const known = useRef<{ owner: string; lists: ChainTokenLists }>({ owner: '', lists: NO_TOKENS })
  const version = `${key} ${round}`
  const [wanted] = key.split(':')
  const { chains } = window.quenrix

  const asked = useRead(chains ? 'accounts' : null, (_, signal) => untilAnswered(() => chains.accounts(), signal), {
    version,
  })
  const ofAnother = asked.reading && wanted !== '' && asked.data?.sourceId !== wanted
  const accounts = (!ofAnother && asked.data) || null
  const { sol = null, evm = null } = accounts ?? {}

  const [heard, setHeard] = useState<{ owner: string; balances: Balances }>({ owner: '', balances: {} })
  const balances = useRead(
    sol && accounts?.sourceId,
    async (owner, signal) => {
      const hear = (change: (old: Balances) => Balances) => {
        if (!signal.aborted)
          setHeard((last) => ({ owner, balances: change(last.owner === owner ? last.balances : {}) }))
      }
      const read = await chains.balances((id, balance) => hear((old) => ({ ...old, [id]: balance })))
      const ids = CHAIN_COINS.map(({ id }) => id)
      // Keeps the old balance of a chain that did not answer: the money must not seem to be gone.
      hear((old) => Object.fromEntries(ids.map((id) => [id, read[id] ?? old[id] ?? null])))
      return { silent: ids.filter((id) => read[id] === null) }
    },
    { version, every: COINS_EVERY_MS },
  )
  const askAgain = useEffectEvent(balances.again)
  useEffect(
    () => (balances.data?.silent.length ? laterInSight(SILENT_RETRY_MS, () => askAgain()) : undefined),
    [balances.data],
  )

  const priced = useRef(0)
  const readPrices = async (): Promise<ChainPrices> => {
    try {
      const prices = await fetchChainPrices()
      priced.current = now()
      return prices
    } catch (failure) {
      if (timeSince(priced.current) > OLD_PRICE_MS) return {}
      throw failure
    }
  }
  const prices = useRead(sol && 'prices', readPrices, { version, every: LISTS_EVERY_MS })
  const tokens = useRead(
    sol || evm ? { sol, evm } : null,
    async (owner) => {
      const name = JSON.stringify(owner)
      const old = known.current.owner === name ? known.current.lists : NO_TOKENS
      const read = await chainTokenLists(owner)
      const asked = [...(owner.sol ? (['sol'] as const) : []), ...(owner.evm ? (['eth', 'hype'] as const) : [])]
      const partly = asked.filter((chain) => !read[chain] || read.partly?.includes(chain))
      const lists = { sol: read.sol ?? old.sol, eth: read.eth ?? old.eth, hype: read.hype ?? old.hype, partly }
      known.current = { owner: name, lists }
      return lists
    },
    { version, every: LISTS_EVERY_MS },
  )
  const askForTokensAgain = useEffectEvent(tokens.again)
  useEffect(
    () => (tokens.data?.partly.length ? laterInSight(COINS_EVERY_MS, () => askForTokensAgain()) : undefined),
    [tokens.data],
  )

  return {
    accounts,
    balances: sol !== null && heard.owner === accounts?.sourceId ? heard.balances : null,
    silent: balances.data?.silent ?? [],
    isReading: sol !== null && balances.reading,
    prices: prices.data ?? {},
    tokens: tokens.data ?? NO_TOKENS,
    tokensRead: tokens.data !== undefined,
    reload: () => {
      readAgain()
      later(BLOCK_MS, readAgain)
    },
  }
}
