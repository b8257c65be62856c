// Race book and lotto, played on blocks whose hashes the test gives.
import { beforeEach, expect, test, vi } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { openChainTip } from '../../chips/chain-tip.ts'
import { chipsOf } from '../../chips/chips.ts'
import { type CasinoSlips, slipsOf } from '../../chips/slips.ts'
import { FLOORS, type FloorThing } from '../../floor/records.ts'
import { AREA, fumble, PLAYER, type Playing, playing } from '../../house/playing.testing.ts'
import { lottoDraw, lottoReturn } from '../../rules/lotto.ts'
import { raceBetReturn, raceField, raceFinish } from '../../rules/races.ts'
import { blockGames } from './blocks.ts'
import { hashOf, startChain } from './chain.testing.ts'

/**
 * The cast hides a missing id from the type checker, so a misspelt one gives undefined and fails
 * only later, when the thing is used.
 */
const thing = (id: string) => FLOORS.flatMap(({ things }) => things).find((one) => one.id === id) as FloorThing
/**
 * Chips are stored in tenths of a dollar, so 10,000 units read as 1000 here and the tests can
 * reckon in dollars.
 */
const chips = () => chipsOf(PLAYER) / 10

let chain: ReturnType<typeof startChain>
beforeEach(() => {
  localStorage.clear()
  // Starting a chain also installs its request answerer, so each test talks to its own chain,
  // whose tip has `hashOf(0)`.
  chain = startChain()
})

/** Sits down once the casino knows the newest block. */
async function sit(id: string, dollars?: number): Promise<Playing> {
  const game = playing(blockGames, thing(id), dollars)
  await game.house.chain.poll()
  // Sitting down again makes the game enter with the tip already known; the first time, the chain
  // had not been polled yet.
  game.house.leave()
  game.house.sitAt(thing(id), AREA)
  game.wait(20)
  return game
}

/** Presses a button that places bets or buys a ticket, and waits until that is done or the player is told why not. */
async function place(game: Playing, key: string): Promise<void> {
  // Counted before the press, so that a message from earlier in the test is not taken for the
  // answer to this one.
  const told = game.told.length
  game.key(key)
  // Buying first waits for the chain's answer, so the check is repeated until it stops throwing. A
  // slip the player already holds would end the wait at once.
  await vi.waitFor(() => {
    game.wait(20)
    const { bets, tickets } = slipsOf(PLAYER)
    if (!bets.length && !tickets.length && game.told.length === told) throw new Error('Not placed yet.')
  })
}

/** Adds a block while the casino is open. */
async function mine(game: Playing, hash: number): Promise<void> {
  chain.mine(hash)
  await game.house.chain.poll()
}

/** How the open race ends if the next block has this hash: the winner's post, and what $10 on it gives back. */
function winnerOf(hash: number): { post: number; back: number } {
  // The horses come from the tip's hash and the finish from the next block's. Call this before
  // mining, while the tip still has `hashOf(0)`; later both the race number and the field would be
  // wrong.
  const field = raceField(chain.height + 1, hashOf(0))
  const { order } = raceFinish(field, hashOf(hash))
  const [post = 0] = order
  // Posts count from 1 and the array from 0, so post 3 is found at index 2.
  const odds = field.horses[post - 1]?.win ?? [1, 1]
  return { post, back: raceBetReturn({ post, kind: 'win', amount: 10, odds }, order) }
}

test('a bet is paid after the player has watched the race, and watching it again pays nothing', async () => {
  const game = await sit('window')
  const { post, back } = winnerOf(7)
  game.lay(10, `${post}:win`)
  // Chips on a price belong to the player until the bets are placed, but can't be laid out a second time.
  expect([chips(), game.house.available()]).toEqual([1000, 990])
  await place(game, 'Place bets $10')
  expect([chips(), game.keys()]).toEqual([990, ['Watch the last race']])
  await mine(game, 7)
  game.wait(18_000)
  // The block is known by now, yet the slip is still open: payment waits for the end of the race
  // on screen, not for the block.
  expect([chips(), slipsOf(PLAYER).bets.length]).toEqual([990, 1])
  // This makes 30 seconds in all, which is past the end of the race.
  game.wait(12_000)
  expect([chips(), game.keys()]).toEqual([990 + back, ['Next race']])
  // Watching the same race again pays nothing.
  game.key('Next race')
  game.key('Watch the last race')
  game.wait(31_000)
  expect(chips()).toBe(990 + back)
})

test('a player who leaves in the middle of a race is paid at once and told who won', async () => {
  const game = await sit('window')
  const { post, back } = winnerOf(3)
  game.lay(10, `${post}:win`)
  await place(game, 'Place bets')
  await mine(game, 3)
  game.wait(2000)
  game.leave()
  expect([chips(), game.told.at(-1)]).toEqual([990 + back, expect.stringMatching(/ won\. Your bets paid \$/)])
})

test('a bet on a race is $2 to $100, and chips that are laid after the press are not placed', async () => {
  const game = await sit('window')
  game.lay(1, '1:win')
  game.key('Place bets $1')
  expect(game.told.at(-1)).toBe('Each bet is $2 at least.')
  game.lay(105, '1:win')
  // With $1 already laid, only $99 of the $105 fits under the limit, so $6 stays in the hand.
  expect([game.told.at(-1), game.house.hand.inHand]).toEqual(['A bet is $100 at most.', 6])
  game.wait(9000)
  game.key('Place bets $100')
  // While the chain is being asked, no key can be pressed and no chips can be added.
  expect(game.keys()).toEqual([])
  game.lay(50, '2:win')
  await vi.waitFor(() => expect(slipsOf(PLAYER).bets).toHaveLength(1))
  // Only the $100 has left the player's chips. The late $50 is still in the hand and still counts
  // as the player's.
  expect([chips(), game.house.hand.inHand]).toEqual([900, 50])
})

test('players get their chips back if the race has already started or its horses have changed', async () => {
  const game = await sit('window')
  // Kept before mining, because the tip moves on while the chips still lie on this race.
  const n = chain.height + 1
  game.lay(20, '1:win')
  game.wait(9000)
  // The casino hears of this block only when the player places the bets.
  chain.mine(1)
  await place(game, 'Place bets')
  const count = (height: number) => height.toLocaleString('en-US')
  expect(game.told.at(-1)).toBe(
    `Race ${count(n)} is off. Bets go on race ${count(n + 1)} now; your chips are back in your rack.`,
  )
  game.leave()
  game.house.sitAt(thing('window'), AREA)
  game.lay(20, '1:win')
  // Block n's hash decides the horses of race n + 1, so replacing it changes the field while the
  // race number stays the same.
  chain.replace(n, 2)
  await game.house.chain.poll()
  game.wait(20)
  expect(game.told.at(-1)).toBe(`Race ${count(n + 1)} has different horses now. Your chips are back in your rack.`)
  expect([chips(), game.house.available(), slipsOf(PLAYER).bets]).toEqual([1000, 1000, []])
})

test('a player who leaves before a bet or ticket is confirmed buys nothing, is told so, and can start again at once', async () => {
  const race = await sit('window')
  race.lay(20, '1:win')
  race.wait(9000)
  race.key('Place bets')
  // Nothing is awaited after the press, so the player leaves while the chain's answer is still on
  // its way.
  race.leave()
  expect(race.told.at(-1)).toBe('You left before your bets were placed. Your chips are back in your rack.')
  race.house.sitAt(thing('window'), AREA)
  race.lay(10, '2:win')
  await place(race, 'Place bets $10')
  // The late answer to the first press must not place the $20 on post 1; only the new $10 on post
  // 2 may count.
  expect([chips(), slipsOf(PLAYER).bets.map(({ post }) => post)]).toEqual([990, [2]])

  const lotto = await sit('lotto')
  lotto.wait(9000)
  lotto.key('Quick pick')
  lotto.key('Play $1')
  lotto.leave()
  expect(lotto.told.at(-1)).toBe('You left before your ticket was bought, so it cost nothing.')
  lotto.house.sitAt(thing('lotto'), AREA)
  lotto.wait(20)
  // Leaving raises the visit count, so a purchase still pending from the earlier visit no longer
  // blocks the buttons.
  expect(lotto.keys()).toContain('Play $1')
})

test('no bet and no ticket is taken while the chain cannot be reached', async () => {
  const race = await sit('window')
  race.lay(20, '1:win')
  race.wait(11_000)
  chain.isDown = true
  await place(race, 'Place bets')
  expect(race.told.at(-1)).toMatch(/^The races run on the chain's blocks, and the chain can't be reached/)
  const lotto = await sit('lotto')
  // Without a tip there is no next draw, so Play is off. Clear is off too, as nothing is marked,
  // laid out or on the board.
  expect(lotto.keys()).toEqual(['Quick pick'])
  expect(chips()).toBe(1000)
})

test('a lotto ticket is paid after the player has seen the draw', async () => {
  const game = await sit('lotto')
  // Worked out before the block is mined, so the picks can be taken from balls that are sure to
  // come.
  const balls = lottoDraw(chain.height + 1, hashOf(9))
  const picks = balls.slice(0, 4)
  for (const pick of picks) game.press(String(pick))
  game.lay(7, 'ticket')
  game.lay(5, 'ticket')
  // The ticket takes $3 of the second $5, since $7 already lies on it, and $2 stays in the hand.
  expect([game.told.at(-1), game.house.hand.inHand]).toEqual(['A ticket is $10 at most.', 2])
  game.house.hand.empty()
  await place(game, 'Play $10')
  expect([chips(), game.keys()]).toEqual([990, []])
  await mine(game, 9)
  // A draw counts as seen 160 ms per ball plus 400 ms after it starts, which falls between the
  // third and the fourth second.
  game.wait(3000)
  expect(chips()).toBe(990)
  game.wait(1000)
  expect([chips(), game.house.chain.lastLotto?.msg]).toEqual([1990, 'Caught 4: $1,000!'])
  // The price of the last ticket is kept, so Play offers $10 again although no chips are laid out.
  expect(game.keys()).toEqual(['Quick pick', 'Clear', 'Play $10'])
})

test('a quick pick chooses six numbers if none are marked', async () => {
  const game = await sit('lotto')
  game.key('Quick pick')
  await place(game, 'Play $1')
  expect(slipsOf(PLAYER).tickets[0]?.picks).toHaveLength(6)
})

test('if a block is replaced while its race is being shown, the new block decides what is paid', async () => {
  const game = await sit('window')
  const first = winnerOf(7)
  const second = winnerOf(8)
  // If both hashes gave the same winner, the payout could not show which block decided it.
  expect(first.post).not.toBe(second.post)
  // The bet is on the second block's winner, so settling by the block shown first would pay
  // nothing.
  game.lay(10, `${second.post}:win`)
  await place(game, 'Place bets')
  await mine(game, 7)
  game.wait(5000)
  chain.replace(chain.height, 8)
  await game.house.chain.poll()
  game.wait(26_000)
  expect(chips()).toBe(990 + second.back)
})

/** What all slips ever bought have won or lost, in chip units, worked out from the rules alone. */
function balanceOf(slips: readonly CasinoSlips[], hashes: ReadonlyMap<number, string>): number {
  // The same slip turns up in many snapshots, so slips are keyed by id to count each one once.
  const bets = new Map(slips.flatMap(({ bets }) => bets).map((slip) => [slip.id, slip]))
  const tickets = new Map(slips.flatMap(({ tickets }) => tickets).map((slip) => [slip.id, slip]))
  let sum = 0
  for (const slip of bets.values()) {
    // A race needs two hashes: the block before it gives the horses, and its own block gives the
    // finish.
    const field = raceField(slip.race, hashes.get(slip.race - 1) ?? '')
    sum += raceBetReturn(slip, raceFinish(field, hashes.get(slip.race) ?? '').order) - slip.amount
  }
  for (const { draw, picks, price } of tickets.values())
    sum += lottoReturn(picks, price, lottoDraw(draw, hashes.get(draw) ?? '')) - price
  // Turns dollars into chip units, so a lost $10 bet counts as -100. Rounding removes
  // floating-point remainders.
  return Math.round(10 * sum)
}

test('whatever is pressed, and wherever the app ends, chips and slips add up', async () => {
  // A fixed seed gives the same sequence of choices on each run.
  const choose = mulberry32(5)
  let bought = 0
  for (let round = 0; round < 30; round++) {
    localStorage.clear()
    const hashes = new Map([[chain.height, hashOf(chain.height)]])
    // Gives the tip the hash that belongs to its height, as `block` does for later ones, so the
    // map agrees with the chain from the start.
    chain.replace(chain.height, chain.height)
    const seen: CasinoSlips[] = []
    const block = () => {
      chain.mine(chain.height + 1)
      hashes.set(chain.height, hashOf(chain.height))
    }
    const game = await sit(round % 2 ? 'window' : 'lotto')
    for (let step = 0; step < 60; step++) {
      fumble(game, choose)
      // One number decides the whole step: below 0.1 a block is mined and polled, below 0.15 there
      // is only a poll, and above 0.95 the player changes seats.
      const way = choose()
      if (way < 0.1) block()
      if (way < 0.15) await game.house.chain.poll()
      else await new Promise(setImmediate)
      // Settled slips disappear from the store, so they are collected at each step for the final
      // sum.
      seen.push(slipsOf(PLAYER))
      if (way > 0.95) {
        game.leave()
        game.house.sitAt(thing(choose() < 0.5 ? 'window' : 'lotto'), AREA)
      }
    }
    // In the other rounds the house is just dropped, as if the app had ended without closing.
    if (choose() < 0.5) game.house.close()
    // The casino opens again some blocks later.
    for (let n = 0; n < 3; n++) block()
    const ports = { now: () => 0, tell: () => {}, shout: () => {}, sound: () => {}, arrived: () => {} }
    // Polling without any game open must settle what is left, so no slip may depend on its race or
    // draw being watched.
    await openChainTip({ ...ports, identity: () => PLAYER }).poll()
    expect(slipsOf(PLAYER)).toEqual({ bets: [], tickets: [] })
    expect(chipsOf(PLAYER), `round ${round}`).toBe(10_000 + balanceOf(seen, hashes))
    // This counts steps at which a slip was held, so one slip can count several times.
    bought += seen.filter(({ bets, tickets }) => bets.length || tickets.length).length
  }
  // Guards against a run in which hardly anything was bought and the sums agreed for that reason
  // alone.
  expect(bought).toBeGreaterThan(100)
})
