// Words that people of the network's own have clicked, so that whoever clicks first has somebody to race.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { World } from '../world.ts'

const WEEK = 7 * 86_400

/** How often each was clicked in the last minutes, and a week before. */
const CLICKED = [
  { word: 'gm', lately: 26, before: 6 },
  { word: 'hello', lately: 14, before: 10 },
  { word: 'low tide', lately: 6, before: 0 },
  { word: 'frogs', lately: 3, before: 0 },
] as const

/** The board shows so many: each has a transaction of its own, like everybody's clicks. The others share one. */
const LATEST = 20

/** Signed by nobody. */
export function startTheRace({ main }: World): void {
  const now = unixNow()
  const clicks = CLICKED.flatMap(({ word, lately, before }) =>
    Array.from({ length: before + lately }, (_, at) => {
      const t = at < before ? now - WEEK : now - 60 - 9 * (before + lately - at)
      return { p: 'morvik-blast', app: 'clicker', m: word, i: at + 1, t }
    }),
  ).sort((one, other) => one.t - other.t)
  const outputs = clicks.map((click) => ({ script: fromHex(recordScript(click.p, click)), satoshis: 0 }))
  main.pay(outputs.slice(0, -LATEST))
  for (const output of outputs.slice(-LATEST)) main.pay([output])
}
