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

/** Each click is a transaction, like everybody's, and signed by nobody. */
export function startTheRace({ main }: World): void {
  const now = unixNow()
  for (const { word, lately, before } of CLICKED)
    for (let i = 1; i <= before + lately; i++) {
      const click = { p: 'morvik-blast', app: 'clicker', m: word, i, t: i > before ? now - 60 - i : now - WEEK }
      main.pay([{ script: fromHex(recordScript(click.p, click)), satoshis: 0 }])
    }
}
