// What the newest block has decided, and the race that is open now. It is worked out once for each block.
import { lottoBalls, raceRun } from '../../chips/blocks.ts'
import type { BlockHeader, Chain } from '../../game.ts'
import { type RaceField, type RaceRun, raceField } from '../../rules/races.ts'

export interface Draw {
  readonly n: number
  /** In the order in which they were drawn. */
  readonly balls: readonly number[]
}

export interface Newest {
  /** The race that takes bets until the next block. */
  readonly open: RaceField
  /**
   * The newest race and the newest draw whose results are known. `at` is when their block arrived, by the house's
   * clock. It is a time long ago if the block was already there when the casino opened, or if it replaced another one.
   */
  readonly ran: { readonly run: RaceRun; readonly at: number } | null
  readonly drawn: { readonly draw: Draw; readonly at: number } | null
}

/**
 * Returns a function that looks up what the newest block has decided. As long as no block is known, that function
 * returns null.
 */
export function newestOf(chain: Pick<Chain, 'tip' | 'since'>): () => Newest | null {
  let known: (Newest & { readonly tip: BlockHeader }) | null = null
  return () => {
    const { tip, since: at } = chain
    if (!tip || tip === known?.tip) return known
    const run = raceRun(tip.height)
    const balls = lottoBalls(tip.height)
    known = {
      tip,
      open: raceField(tip.height + 1, tip.hash),
      ran: run ? { run, at } : (known?.ran ?? null),
      drawn: balls ? { draw: { n: tip.height, balls }, at } : (known?.drawn ?? null),
    }
    return known
  }
}
