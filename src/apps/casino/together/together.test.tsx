// The shared table played against the network's own dealer: what the player's chips do at each step.
import { beforeEach, expect, test, vi } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import {
  type CardsDesk,
  CardTable,
  type TableRound,
} from '../../../../network/services/reader/apps/worlds/cards/table.ts'
import { chipsOf } from '../chips/chips.ts'
import { FloorRoom } from '../floor/floor-room.ts'
import { FLOORS, type FloorThing } from '../floor/records.ts'
import type { SharedTable } from '../game.ts'
import { PLAYER, type Playing, playing } from '../house/playing.testing.ts'
import { together } from './together.ts'

const thing = FLOORS.flatMap(({ things }) => things).find(({ use }) => use?.game === 'together') as FloorThing
const me = { id: PLAYER, signed: true, name: 'Ann', number: 1, pfp: null }
/**
 * Kept chips are divided by ten to compare in dollars. Chips in the hand or circle still count
 * here until the house takes them.
 */
const chips = () => chipsOf(PLAYER) / 10

let desk: CardsDesk
let table: CardTable
/**
 * Set when the game's constructor calls `listen`, so a game must exist before `tell` is called.
 * The newest game replaces the listener of the one before.
 */
let hear: Parameters<SharedTable['listen']>[0]
beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  desk = { times: { betting: 1000, turn: 1000, over: 9000 }, seed: null, retell: (round) => round }
  table = new CardTable('casino-3', desk)
})

/**
 * The JSON round trip gives the game its own copy, so it shares no objects with the dealer's
 * table.
 */
const tell = (isAnswer = false) => hear(JSON.parse(JSON.stringify(table.viewFor(PLAYER))), isAnswer)

/**
 * `beforeEach` does not reset this, so a test that changes it has to put it back.
 */
let floor = 'casino-3'
/** A floor's room that is connected straight to the network's dealer. */
class Floor extends FloorRoom {
  override get room() {
    return floor
  }
  override listen(listener: typeof hear) {
    hear = listener
  }
  override async ask(request: Record<string, unknown>) {
    const error = table.act(me, request)
    // The new view arrives before the promise resolves, so `hear` runs while the game still counts
    // the request as waiting.
    tell(true)
    return error === null
  }
}

async function sitDown(dollars: number): Promise<Playing> {
  const game = playing(together, thing, dollars, Floor)
  tell()
  // Lets the seat request finish. Until then `isAsking` is true and the buttons stay off.
  await vi.advanceTimersByTimeAsync(0)
  return game
}

/** Lets the network's time pass to its next step. */
function step(ms = 1000): void {
  // The clock has to move before `tick`, which would otherwise see no time gone by.
  vi.advanceTimersByTime(ms)
  table.tick()
  tell()
}

async function press(game: Playing, key: string | RegExp): Promise<void> {
  game.key(key)
  await vi.advanceTimersByTimeAsync(0)
}

/**
 * Deals a hand in which the player may stand or double, as `choice` says. Tries one seed after another, beginning with
 * `from`.
 */
async function dealFor(choice: 'stand' | 'double', bet: number, dollars: number, from = 1): Promise<Playing> {
  for (let seed = from; ; seed++) {
    // A rejected seed leaves chips and a pending hand behind, which must not reach the next try.
    localStorage.clear()
    // Padded to 64 hex digits, the only form of seed that `checkRound` accepts: seed 10 becomes 63
    // zeros and "a".
    desk.seed = seed.toString(16).padStart(64, '0')
    table = new CardTable('casino-3', desk)
    const game = await sitDown(dollars)
    game.lay(bet, 'bet')
    await press(game, `Bet $${bet}`)
    step()
    const view = table.viewFor(PLAYER)
    if (view.you?.choices[choice]) return game
  }
}

const returned = () => {
  const { last } = table.viewFor(PLAYER) as { last: { seats: { returns: number }[] } }
  return last.seats.reduce((sum, { returns }) => sum + returns, 0)
}

test('the stake is taken when the hand is dealt, and winnings are paid when the dealer has turned the cards', async () => {
  const game = await sitDown(1000)
  expect(game.keys()).toEqual([])
  game.lay(600, 'bet')
  // All 600 left the rack, but the circle took only 500. The other 100 are still in the hand.
  expect([game.told.at(-1), game.house.available()]).toEqual(['This table takes $500 at most.', 400])
  // The strip above the picture shows this number.
  expect(game.house.chipsLeft()).toBe(500)
  game.house.hand.empty()
  await press(game, 'Bet $500')
  expect([game.keys(), chips()]).toEqual([['Clear'], 1000])
  const dealt = await dealFor('stand', 100, 1000)
  expect(chips()).toBe(900)
  await press(dealt, 'Stand')
  // The result is known by now, but the money waits in `owed` until the last dealer card is
  // turned.
  expect(chips()).toBe(900)
  dealt.wait(5000)
  expect(chips()).toBe(900 + returned())
  // The network reports the same end again during the next hand.
  step(9000)
  // The commit is in the kept `done` list, so the repeated report pays nothing.
  expect([chips(), dealt.keys()]).toEqual([900 + returned(), ['Bet $100 again']])
})

test('a player whose app closes in the middle of a hand is paid once, when they see the table again', async () => {
  await dealFor('stand', 100, 1000)
  // Stands in for the closed app: the dealer plays on, but no report reaches the device.
  hear = () => {}
  step()
  step(9000)
  expect(chips()).toBe(900)
  for (const _ of ['once', 'twice']) {
    const game = await sitDown(chips())
    // The first return finds the hand as the table's `last` and settles it. The second finds no
    // pending hand.
    expect(chips()).toBe(900 + returned())
    game.house.close()
  }
})

test('a player cannot leave the floor during a hand, and loses the stake if nobody saw how it ended', async () => {
  const { house, told } = await dealFor('stand', 100, 1000)
  expect(house.stay()).toBe('Your hand at the blackjack table is still being played.')
  // A player who closed the app in the middle of a hand comes back through the lobby.
  floor = 'casino-1'
  expect(house.stay()).toBeNull()
  floor = 'casino-3'
  const empty = new CardTable('casino-3', desk).viewFor(PLAYER)
  // This view has another commit and does not report the pending hand as its last, so `followHand`
  // gives the hand up.
  hear(JSON.parse(JSON.stringify({ ...empty, hand: 9 })), false)
  expect([house.stay(), chips()]).toEqual([null, 900])
  expect(told.at(-1)).toBe('Nobody here saw how your last hand of blackjack ended, so its $100 in chips are gone.')
})

test('a late answer does not take the stake again, and a table with an impossible card is not shown', async () => {
  const game = await sitDown(1000)
  const early = JSON.parse(JSON.stringify(table.viewFor(PLAYER)))
  game.lay(100, 'bet')
  await press(game, 'Bet $100')
  step()
  const keys = game.keys()
  // This answer is older than the view already shown, so `hear` drops it by comparing `now`.
  hear(early, true)
  hear({ ...JSON.parse(JSON.stringify(table.viewFor(PLAYER))), dealer: [{ rank: 99, suit: 7 }] }, false)
  tell()
  // The deal is not fixed here, so the hand may be over and paid already. `returned` is read only
  // if more than 900 is left, since before that `last` may be missing.
  expect([chips() <= 900 || returned() > 0, game.keys()]).toEqual([true, keys])
})

test('doubling takes the bet a second time, and is refused without the chips for it', async () => {
  const poor = await dealFor('double', 100, 150)
  await press(poor, 'Double')
  expect([poor.told.at(-1), chips()]).toEqual(['Doubling takes $100 more in chips.', 50])
  const game = await dealFor('double', 100, 1000)
  await press(game, 'Double')
  game.wait(5000)
  expect(chips()).toBe(800 + returned())
})

test('if the chips cover only part of a doubled bet, only that part is paid', async () => {
  const game = await dealFor('double', 100, 150, 3)
  // The player presses "Double" on their other phone.
  table.act(me, { do: 'double' })
  tell()
  game.wait(5000)
  // The stake is 200 but only 100 was taken, because the remaining 50 cannot cover the second 100.
  // So 400 * 100 / 200 = 200 is paid. The 400 depends on the search starting at seed 3.
  expect([returned(), chips()]).toEqual([400, 50 + 200])
})

test('a hand that the player can no longer pay for wins and loses nothing', async () => {
  const game = await sitDown(100)
  game.lay(100, 'bet')
  await press(game, 'Bet $100')
  // Leaves 40 after the bet was announced, so taking 100 at the deal fails and `taken` is 0. No
  // part of the 40 is used.
  game.house.take(60)
  step()
  expect(game.told.at(-1)).toBe("That hand's $100 is more than your chips: it plays for nothing.")
  step()
  game.wait(5000)
  expect(chips()).toBe(40)
})

test('over many hands, some of them interrupted by closing the app, the chips match what the table paid', async () => {
  const next = mulberry32(3)
  // Gives undefined for an empty list, which happens when no key can be pressed.
  const pick = <Item,>(items: readonly Item[]) => items[Math.floor(next() * items.length)]
  let game = await sitDown(100_000)
  let owed = 100_000
  for (let hand = 0; hand < 120; hand++) {
    game.lay(pick([5, 25, 125]) ?? 5, 'bet')
    await press(game, /^Bet \$\d+$/)
    step()
    while (table.viewFor(PLAYER).phase !== 'over') {
      const key = pick(game.keys())
      if (next() < 0.15) game = await sitDown(chips())
      else if (key) await press(game, key)
    }
    // The network reports the end once more, as it does when others are at the table.
    tell()
    const { last } = table.viewFor(PLAYER) as { last: TableRound }
    // `returns` includes the stake, so the bet is subtracted: a 25 bet doubled to 50 that returns
    // 100 adds 50. Both hands of a split are counted.
    owed += last.seats.reduce((sum, { returns, bet }) => sum + returns - bet, 0)
    // In the other rounds nobody watches the cards turn, and the payment comes when the next
    // hand's commit arrives.
    if (next() < 0.3) game.wait(5000 * next())
    step(9000)
    expect(chips(), `hand ${hand}`).toBe(owed)
  }
})
