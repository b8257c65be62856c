// What the user is told while the chain is being read.
import { groupDigits } from '#common/texts/numbers.ts'
import type { ReadProgress } from '#common/types/wallet.ts'
import type { ReadPass } from './pass.ts'

const addressCount = (n: number, written = String(n)): string => `${written} ${n === 1 ? 'address' : 'addresses'}`

export const tellStart = (pass: ReadPass, addresses: number): void =>
  tell(pass, {
    phase: 'querying',
    scanned: 0,
    found: 0,
    message: `Checking the balances of ${addressCount(addresses, groupDigits(addresses))}`,
  })

export const tellDone = (pass: ReadPass, pieces: number): void =>
  tell(pass, { phase: 'done', scanned: pass.read.size, found: pieces, message: 'Up to date' })

/**
 * Tells the user how many coins have been read so far. `addresses` is how many addresses there are to read. Call the
 * returned function with an address, the coins found there so far, and the part of its list that is read.
 */
export function coinProgress(
  pass: ReadPass,
  addresses: number,
): (address: string, coins: number, part: number) => void {
  const steps = new Map<string, { coins: number; part: number }>()
  const sum = { coins: 0, part: 0, done: 0 }
  return (address, coins, part) => {
    const before = steps.get(address) ?? { coins: 0, part: 0 }
    steps.set(address, { coins, part })
    sum.coins += coins - before.coins
    sum.part += part - before.part
    if (part === 1) sum.done++
    tell(pass, {
      phase: 'querying',
      scanned: sum.done,
      found: sum.coins,
      message: `Reading coins: ${groupDigits(sum.coins)} so far, ${sum.done} of ${addressCount(addresses)}`,
      done: Math.round(sum.part * 1000),
      total: addresses * 1000,
    })
  }
}

export const tellAssetLists = (pass: ReadPass, done: number, total: number, pieces: number): void =>
  tell(pass, {
    phase: 'assets',
    scanned: done,
    found: pieces,
    message: `Reading assets: ${done} of ${addressCount(total)}`,
    done,
    total,
  })

/** Tells the user how far the search for assets is. If `total` is 0, the message names no numbers. */
export function tellAssets(pass: ReadPass, checked: number, total: number, pieces: number): void {
  const scanned = total > 0 ? Math.min(checked, total) : checked
  const counts = total > 0 ? `: ${groupDigits(scanned)} of ${groupDigits(total)} coins checked` : ''
  const message = `Looking for ordinals and tokens${counts}`
  tell(pass, { phase: 'assets', scanned, found: pieces, message, done: scanned, total })
}

const tell = (pass: ReadPass, progress: Omit<ReadProgress, 'templateId'>): void =>
  pass.onProgress?.({ templateId: '', ...progress })
