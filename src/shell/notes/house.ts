import { useEffect, useState } from 'react'
import { every, later } from '#common/clock.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { numbersOf } from '#people/numbers.ts'
import { postAdminRecord } from '#people/reader/admin.ts'
import { useHolders } from '#ui/people/use-people.ts'

const FIRST_MS = 20_000
const EVERY_MS = 30 * 60_000

/** The user numbers of the network's founders. They are told when the network's own wallet, the house, needs money. */
const FOUNDERS: ReadonlySet<number> = new Set([0, 1, 2])

export interface House {
  isFounder: boolean
  /**
   * Why the network's own wallet needs money. Null if it doesn't, if the reader has not answered yet, and for users who
   * are not founders.
   */
  low: string | null
}

export function useHouse(wallet: WalletState): House {
  const holders = useHolders()
  const { identitySourceId } = wallet.settings
  const isFounder =
    identitySourceId !== undefined &&
    numbersOf(wallet, identitySourceId, holders).some((number) => FOUNDERS.has(number))
  return { isFounder, low: useHouseLow(isFounder) }
}

function useHouseLow(isFounder: boolean): string | null {
  const [low, setLow] = useState<string | null>(null)
  useEffect(() => {
    if (!isFounder) return
    let gone = false
    const ask = async () => {
      // After a failure, the reader's earlier answer stays on the screen.
      const answer = await postAdminRecord('/admin/house/money').catch(() => null)
      if (gone || !answer) return
      setLow(answer.low === true ? String(answer.lowWhy || 'The house is low.') : null)
    }
    const stops = [later(FIRST_MS, ask), every(EVERY_MS, ask)]
    return () => {
      gone = true
      for (const stop of stops) stop()
      setLow(null)
    }
  }, [isFounder])
  return low
}
