// Words that the network's own people have clicked, so that the first visitor has somebody to race against.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { World } from '../world.ts'

const WEEK = 7 * 86_400

/** How often each word was clicked in the last few minutes, and how often a week ago. */
const CLICKED = [
  { word: 'gm', lately: 26, before: 6 },
  { word: 'hello', lately: 14, before: 10 },
  { word: 'low tide', lately: 6, before: 0 },
  { word: 'frogs', lately: 3, before: 0 },
] as const

/** Each click that the board shows has a transaction of its own, as everybody's clicks do. The older ones share one. */
const SHOWN_CLICKS = 20

/** Puts the clicks on chain, unsigned like everybody's. */
export function startTheRace({ main }: World): void {
  const now = unixNow()
  const clicks = CLICKED.flatMap(({ word, lately, before }) =>
    Array.from({ length: before + lately }, (_, at) => {
      const t = at < before ? now - WEEK : now - 60 - 9 * (before + lately - at)
      return { p: 'morvik-blast', app: 'clicker', m: word, i: at + 1, t }
    }),
  ).sort((one, other) => one.t - other.t)
  const outputs = clicks.map((click) => ({ script: fromHex(recordScript(click.p, click)), satoshis: 0 }))
  main.pay(outputs.slice(0, -SHOWN_CLICKS))
  for (const output of outputs.slice(-SHOWN_CLICKS)) main.pay([output])
}
