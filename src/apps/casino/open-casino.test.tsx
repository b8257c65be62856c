/*
 * Plays through whole visits to an open casino: switching wallets, coming back to a drawn ticket,
 * going out of sight, and using things on the floors. The tests share the variable `casino`, which
 * each of them fills and which is closed afterwards. The wallet is a fake, and requests are
 * answered in the test itself. The casino learns who plays only after a promise, so tests that
 * depend on the identity wait for it first. Most steps go through `use`, which puts the player at
 * a thing and draws one frame.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'
import { pick } from '#common/json.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { chipsOf, setChips } from './chips/chips.ts'
import { keyOf, readKeptJson } from './chips/kept.ts'
import { addLottoTicket, slipsOf } from './chips/slips.ts'
import { FLOORS } from './floor/records.ts'
import { hashOf, startChain } from './games/blocks/chain.testing.ts'
import { AREA, pen } from './house/playing.testing.ts'
import { OpenCasino } from './open-casino.ts'
import { lottoDraw } from './rules/lotto.ts'
import { CasinoScreen } from './screen/screen.tsx'
import { keepPending, newPending } from './together/pending.ts'

const OTHER = { pub: '02', address: '1Other' }

// Requests fail with status 503 unless a test arranges other answers, so nothing here depends on a
// network.
beforeEach(() => answerRequests(async () => new Response('', { status: 503 })))
let casino: OpenCasino
// Closing stops the timers and listeners of the casino, which would otherwise run on into the next
// test. Each test therefore has to set `casino`.
afterEach(() => casino.close())

/**
 * The wallet tells its address, but the other two calls get an error, as if it were locked.
 */
const wallet = (identityAddress: typeof IDENTITY) => {
  const locked = new Error('Locked.')
  return { wallet: { identityAddress, signRecord: locked, varnokSelfId: locked } }
}

/** Takes the player to a thing, and has them use it. */
function use(id: string): void {
  const floor = FLOORS.find(({ things }) => things.some((one) => one.id === id))
  const thing = floor?.things.find((one) => one.id === id)
  if (!floor || !thing?.spot) throw new Error(`Nobody can use ${id}.`)
  // This skips the title. The player has to stand on the right floor, at the thing's spot, before
  // `activate` runs.
  casino.place = 'floor'
  casino.hall.enter(floor.n)
  casino.hall.walker.place(thing.spot, 'up')
  casino.activate(thing)
  // A game may offer its spots only after it has been drawn, as the slot machines do.
  casino.frame(pen, AREA, 0.02, casino.now())
}

test('when the user switches wallets during a hand, the table pays the first wallet, and the second has its own chips', async () => {
  const facade = fakeFacade(wallet(IDENTITY))
  setChips(IDENTITY.address, 10_000)
  setChips(OTHER.address, 500)
  casino = new OpenCasino()
  await vi.waitFor(() => expect(casino.house.identity).toBe(IDENTITY.address))
  use('bj2')
  // Keeps hold of the first player's house, because `casino.house` is replaced when the wallet
  // switches.
  const { house } = casino
  house.keep(() =>
    expect(
      house.play?.view
        .spots()
        .find(({ place }) => place)
        ?.place?.(100),
    ).toBe(100),
  )
  casino.pressKey(1, 'Deal')
  // The cards are random, so the test reads what the table owes at this moment instead of
  // expecting a fixed sum.
  const owed = readKeptJson(keyOf('owed', IDENTITY.address))
  const dollars = Object.values(owed ?? {}).reduce((sum, one) => sum + Number(pick(one, 'dollars')), 0)

  facade.set(wallet(OTHER))
  announce('quenrix:signer')
  await vi.waitFor(() => expect(casino.house.identity).toBe(OTHER.address))
  expect([casino.place, house.closed.aborted, casino.house.chips()]).toEqual(['floor', true, 50])
  // Ten chips are a dollar. Of the $1000, $100 was bet, so $900 and the owed dollars remain. If
  // $100 is owed, that makes 10,000 chips.
  expect(chipsOf(IDENTITY.address)).toBe(10 * (900 + dollars))
})

test('a lotto ticket that was drawn while the casino was closed is paid when it opens again', async () => {
  const chain = startChain()
  const draw = chain.height + 1
  const me = IDENTITY.address
  setChips(me, 0)
  // The pick is taken from the numbers that the hash of block 4 will give, so it is sure to be
  // right. The ticket is kept before that block is mined.
  addLottoTicket(me, { draw, picks: lottoDraw(draw, hashOf(4)).slice(0, 1), price: 2 })
  chain.mine(4)
  // More blocks than the explorer lists.
  for (let n = 0; n < 20; n++) chain.mine(n)
  fakeFacade(wallet(IDENTITY))
  casino = new OpenCasino()
  // The player began with no chips, so 60 is exactly the $6 won. The ticket must be gone too, or
  // it could be paid again.
  await vi.waitFor(() => expect([chipsOf(me), slipsOf(me).tickets]).toEqual([60, []]))
  expect(casino.notice.text).toMatch(/^Lotto draw .* It paid \$6\.$/)
})

test('a casino out of sight leaves the room of its floor, unless a hand at the shared table still has to be paid', async () => {
  fakeFacade(wallet(IDENTITY))
  casino = new OpenCasino()
  await vi.waitFor(() => expect(casino.house.identity).toBe(IDENTITY.address))
  casino.beInSight(false)
  expect(casino.room.room).toBeNull()
  casino.beInSight(true)
  const { room } = casino.room
  if (room === null) throw new Error('Nobody came back.')
  // An unpaid hand in this room is now on record, and it alone keeps the player there: they are
  // not sitting at a game.
  keepPending(IDENTITY.address, newPending({ room, commit: 'c', hand: 1, seat: 's', want: 25, taken: 25 }))
  casino.beInSight(false)
  expect(casino.room.room).toBe(room)
})

test('the elevator stops at every floor', () => {
  fakeFacade(wallet(IDENTITY))
  casino = new OpenCasino()
  expect([1, 2, 3, 4, 5, 6, 7, 8].every((floor) => casino.isOpen(floor))).toBe(true)
})

test('a player stays on a stool until an arrow key is pressed', () => {
  fakeFacade(wallet(IDENTITY))
  casino = new OpenCasino()
  use('stool0')
  expect([casino.place, casino.hall.walker.seat?.id, casino.hall.atHand]).toEqual(['floor', 'stool0', null])
  casino.key('ArrowDown', true)
  // The key is only noted when it goes down. The walker gets up in the next frame.
  casino.frame(pen, AREA, 0.02, casino.now())
  expect(casino.hall.walker.seat).toBeNull()
})

test('a touch that the system interrupts presses nothing', async () => {
  fakeFacade(wallet(IDENTITY))
  setChips(IDENTITY.address, 10_000)
  render(
    <CasinoScreen
      open={() => {
        casino = new OpenCasino()
        return casino
      }}
    />,
  )
  await vi.waitFor(() => expect(casino.house.identity).toBe(IDENTITY.address))
  use('a2-0')
  const spin = casino.house.play?.view.spots().find(({ id }) => id === 'spin')
  // A pixel of the picture is two pixels of the page wide. A button at x = 50 is touched at 104,
  // which is 2 pixels inside it.
  const at = { clientX: 2 * ((spin?.x ?? 0) + 2), clientY: 2 * ((spin?.y ?? 0) + 2), pointerType: 'touch' }
  const picture = screen.getByRole('application')
  const touched = (end: typeof fireEvent.pointerUp) => {
    fireEvent.pointerDown(picture, at)
    end(picture, at)
    casino.pressKey(-1, '')
    return casino.house.chips()
  }
  expect(touched(fireEvent.pointerCancel)).toBe(1000)
  // The same touch, ended normally, does take a bet. This shows that the first one really was on
  // the button.
  expect(touched(fireEvent.pointerUp)).toBeLessThan(1000)
})

test('the notice that a seat is taken disappears when the player finds a free one', () => {
  fakeFacade(wallet(IDENTITY))
  casino = new OpenCasino()
  // This seat is occupied, so the player stays on the floor and gets the notice. The free seat
  // next clears it.
  use('a1-2')
  expect(casino.notice.text).toBe('Someone is there already.')
  use('a1-3')
  expect([casino.place, casino.notice.text]).toEqual(['game', null])
})

test('a player whose place at the craps table is taken can play from another one, and go on from there', () => {
  fakeFacade(wallet(IDENTITY))
  casino = new OpenCasino()
  const stopPlaying = () => {
    casino.leave()
    casino.frame(pen, AREA, 0.02, casino.now())
  }
  use('craps')
  stopPlaying()
  const { walker } = casino.hall
  // Ann sits exactly where the player stands. The room counts in tiles of 16 pixels, so a walker
  // at x = 232 is at 14.5.
  const ann = { id: 'ann', x: walker.x / 16, z: walker.y / 16, yaw: 2, anim: 'sit', name: 'Ann', number: null }
  casino.room.company.hear([ann], null, casino.now())
  casino.actHere()
  stopPlaying()
  // After the second game the player must stand on a free tile, with the craps table still within
  // reach.
  expect(casino.room.company.hasTaken(walker.tile())).toBe(false)
  expect(casino.hall.atHand?.id).toBe('craps')
})
