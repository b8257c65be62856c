/*
 * Plays whole rounds in the back room's booths through a simulated house: chips are laid, keys
 * pressed and time passed as a player would do it. The random bytes are replaced, so each test
 * decides what the dealer draws. The checks cover the player's chips, the keys on offer and what
 * the player is told.
 */
import { beforeEach, expect, test } from 'vitest'
import { useRandom as drawBytes } from '#common/random.ts'
import { chipsOf } from '../../chips/chips.ts'
import { FLOORS, type FloorThing } from '../../floor/records.ts'
import { AREA, PLAYER, playing } from '../../house/playing.testing.ts'
import { backRoom } from './back-room.ts'

const booth = (game: string) =>
  FLOORS.flatMap(({ things }) => things).find(({ id }) => id === `booth-${game}`) as FloorThing
/**
 * The player's chips in dollars. They are stored in tenths, so a sum such as 1004.5 comes out
 * exactly.
 */
const chips = () => chipsOf(PLAYER) / 10

/** Which place the dealers draw, counted from 0. */
let drawn = 0
// Writes `drawn` into the first four bytes of each request, so a test can change the draw by
// setting the variable.
beforeEach(() => drawBytes((bytes) => new DataView(bytes.buffer, bytes.byteOffset).setUint32(0, drawn)))

test('the back room takes one guess a game, for $5 at most, and pays after it has shown the answer', () => {
  const game = playing(backRoom, booth('headstails'))
  expect(game.keys()).toEqual([])
  game.lay(4, 'tails')
  game.lay(5, 'tails')
  // The bet can only grow by one more dollar, so the table takes $1 of the $5 chip.
  expect([chips(), game.house.hand.held]).toEqual([995, [1, 1, 1, 1]])
  game.lay(1, 'heads')
  expect(game.told.at(-1)).toBe('One guess a go. Pick your chips up to change it.')
  game.lay(1, 'tails')
  expect([game.told.at(-1), chips()]).toEqual(['This table takes $5 a go at most.', 995])
  drawn = 1
  // The flip ends after 1450 ms, so nothing is paid at 1400. By 1500, the $5 bet has brought back
  // $9.50: 995 + 9.5 = 1004.5.
  game.key('Flip')
  expect(game.keys()).toEqual([])
  game.wait(1400)
  expect(chips()).toBe(995)
  game.wait(100)
  expect([chips(), game.keys()]).toEqual([1004.5, ['Clear', 'Flip, $5 again']])
  drawn = 0
  game.key('Flip, $5 again')
  expect(chips()).toBe(999.5)
  // Leaving during the flip settles it at once. The drawn side is heads, so the $5 on tails stay
  // lost.
  game.leave()
  expect([chips(), game.told.at(-1)]).toEqual([999.5, 'Heads or Tails: Heads. You said tails.'])
})

test('a booth offers the last bet again, but not one of another booth', () => {
  const game = playing(backRoom, booth('rps'))
  const play = () => {
    game.lay(2, 'paper')
    game.key('Throw')
    game.leave()
  }
  // Sits down at another booth in the same room, without leaving first. The visit to `war` makes
  // the room forget the bet, so it is not offered on the return to `rps` either.
  const keysAt = (name: string) => {
    game.house.sitAt(booth(name), AREA)
    game.wait(20)
    return game.keys()
  }
  play()
  expect([keysAt('rps'), keysAt('war'), keysAt('rps')]).toEqual([['Throw, $2 again'], [], []])
})
