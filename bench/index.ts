// npm run bench: measures how fast our parts are, compared with what you would use instead. `npm run bench phrase` runs
// only those with that word in their name. Both sides must give the same answer; the exit code says whether every part
// is as fast as it must be. Parts that can't be compared with anything have limits.
// `libraries/` has what is compared, `page/` the browser in which most of the others are measured.
import { deepStrictEqual } from 'node:assert'
import { checkingAnElection } from './libraries/ballots.ts'
import { keysAndSignatures } from './libraries/curve.ts'
import { walkingAPhrase } from './libraries/discovery.ts'
import { signing250Coins } from './libraries/payments.ts'
import { reading10000Records } from './libraries/records.ts'
import { type Figure, longestHold, timed } from './measure.ts'

interface Comparison {
  name: string
  /** Ours must be at least this many times as fast as theirs. */
  atLeast: number
  /** The longest time, in ms, for which ours may keep the page from drawing. */
  pageHeldAtMost?: number
  ours(): Promise<unknown>
  theirs(): Promise<unknown>
}

const comparisons: Comparison[] = [
  ...keysAndSignatures,
  walkingAPhrase,
  signing250Coins,
  reading10000Records,
  checkingAnElection,
]

interface Limits {
  name: string
  measure(): Promise<Figure[]>
}

const ENOUGH_MS = 4_000
const ROUNDS = { least: 2, most: 10 }

/** The best times of both sides, which take turns, so that a busy machine slows both. */
async function compare({ ours, theirs }: Comparison): Promise<{ mine: number; other: number }> {
  const began = performance.now()
  let mine = Number.POSITIVE_INFINITY
  let other = Number.POSITIVE_INFINITY
  for (let round = 0; round < ROUNDS.most; round++) {
    if (round >= ROUNDS.least && performance.now() - began > ENOUGH_MS) break
    const answers: unknown[] = []
    mine = Math.min(mine, await timed(async () => answers.push(await ours())))
    other = Math.min(other, await timed(async () => answers.push(await theirs())))
    deepStrictEqual(answers[0], answers[1])
  }
  return { mine, other }
}

const wanted = process.argv.slice(2).join(' ')
for (const comparison of comparisons.filter(({ name }) => name.includes(wanted))) {
  const { name, atLeast, pageHeldAtMost, ours } = comparison
  const { mine, other } = await compare(comparison)
  const held = pageHeldAtMost === undefined ? 0 : await longestHold(ours)
  const passed = other / mine >= atLeast && held <= (pageHeldAtMost ?? 0)
  if (!passed) process.exitCode = 1
  const figures = [
    `${(other / mine).toFixed(1)} times as fast (at least ${atLeast})`,
    `${mine.toFixed(1)} ms against ${other.toFixed(1)}`,
    ...(pageHeldAtMost === undefined ? [] : [`holds the page ${held.toFixed(0)} ms (at most ${pageHeldAtMost})`]),
  ]
  console.log(`${passed ? 'ok  ' : 'SLOW'} ${name}: ${figures.join(', ')}`)
}

// Loaded only now: the wallet lends its curve to the BSV library, and the comparisons are with the library as it comes.
const { keepingALargeWallet } = await import('./wallet/large-wallet.ts')
const { openingAndSaving } = await import('./wallet/in-the-page.ts')
const { onASlowPhone } = await import('./wallet/slow-phone.ts')
const { firstOpenings } = await import('./wallet/first-opening.ts')
const { openingAPaidWallet } = await import('./wallet/opening.ts')
const { movingWallpapers } = await import('./screens/wallpapers.ts')
const { fullHome } = await import('./screens/home.ts')
const { browsingPieces } = await import('./screens/assets.ts')
const { aRoomOfPeople } = await import('./worlds/people.ts')
const { largeLand } = await import('./screens/land.ts')
const { aFullMarket } = await import('./screens/market.ts')
const { aPriceChart } = await import('./screens/chart.ts')
const { talking } = await import('./screens/chat.ts')
const { streamingAnAnswer } = await import('./screens/assistant.ts')
const { skiing } = await import('./worlds/ski.ts')
const { theMaze } = await import('./worlds/maze.ts')
const { theRavid } = await import('./worlds/ravid.ts')
const { anEveningAtTheCasino } = await import('./worlds/casino.ts')
const { aCityGrows } = await import('./worlds/city-rules.ts')
const { aCityOnAPhone } = await import('./worlds/city-map.ts')
const { theStreetsOfACity } = await import('./worlds/city-street.ts')
const { tenYearsOfACity } = await import('./worlds/city-played.ts')
const limits: Limits[] = [
  keepingALargeWallet,
  openingAndSaving,
  firstOpenings,
  onASlowPhone,
  openingAPaidWallet,
  movingWallpapers,
  fullHome,
  browsingPieces,
  aRoomOfPeople,
  largeLand,
  skiing,
  theMaze,
  aCityOnAPhone,
  theStreetsOfACity,
  theRavid,
  anEveningAtTheCasino,
  aCityGrows,
  tenYearsOfACity,
  talking,
  streamingAnAnswer,
  aFullMarket,
  aPriceChart,
]

for (const { name, measure } of limits.filter((one) => one.name.includes(wanted))) {
  const figures = await measure()
  console.log(`${name}:`)
  for (const { what, value, atMost, unit = 'times' } of figures) {
    const passed = value <= atMost
    if (!passed) process.exitCode = 1
    const figure = Number.isInteger(value) ? value : value.toFixed(1)
    console.log(`${passed ? 'ok  ' : 'SLOW'}   ${what}: ${figure} ${unit} (at most ${atMost})`)
  }
}
// The measured wallets would go on reading by themselves.
process.exit()
