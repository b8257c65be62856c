// What the coins hub knows of the other chains: the wallet's addresses there, what they hold, and what it is worth.
import { useRef, useState } from 'react'
import { type ChainPrices, fetchChainPrices } from '#chains/catalogue/prices.ts'
import { type ChainTokenLists, chainTokenLists } from '#chains/catalogue/token-lists.ts'
import { pause } from '#common/clock.ts'
import type { ChainAddresses, ChainBalances } from '#common/types/facade-services.ts'
import { useRead } from '../use-read.ts'

export interface ChainHoldings {
  accounts: ChainAddresses | null
  balances: ChainBalances | null
  prices: ChainPrices
  /** A list is null until it was read, and after its first reading failed. */
  tokens: ChainTokenLists
  /** The lists were asked for, whatever came of it. */
  tokensRead: boolean
  reload(): void
}

const NO_TOKENS: ChainTokenLists = { sol: null, eth: null, hype: null }
const FIRST_RETRY_MS = 2_000
const LONGEST_RETRY_MS = 60_000

/** Asks until it is answered, each time after twice the wait. */
async function untilAnswered<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  for (let wait = FIRST_RETRY_MS; ; wait = Math.min(2 * wait, LONGEST_RETRY_MS)) {
    try {
      return await ask()
    } catch {
      await pause(wait, signal)
    }
  }
}

/** `key`: the shown wallet's id, a colon, and a count that changes when everything shall be read again. */
export function useChainBalances(key: string): ChainHoldings {
  const [round, setRound] = useState(0)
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

  const balances = useRead(sol && accounts?.sourceId, () => chains.balances(), { version })
  const prices = useRead(sol && 'prices', fetchChainPrices, { version })
  const tokens = useRead(
    sol || evm ? { sol, evm } : null,
    async (owner) => {
      const name = JSON.stringify(owner)
      const old = known.current.owner === name ? known.current.lists : NO_TOKENS
      const read = await chainTokenLists(owner)
      const lists = { sol: read.sol ?? old.sol, eth: read.eth ?? old.eth, hype: read.hype ?? old.hype }
      known.current = { owner: name, lists }
      return lists
    },
    { version },
  )

  return {
    accounts,
    balances: balances.data ?? null,
    prices: prices.data ?? {},
    tokens: tokens.data ?? NO_TOKENS,
    tokensRead: tokens.data !== undefined,
    reload: () => setRound((last) => last + 1),
  }
}
