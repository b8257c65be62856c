/*
 * Runs the chain follower against a test network whose blocks, hashes and faults the tests
 * control. The network and the cache of headers last for the whole run, so the chain grows from
 * test to test and heights are counted from its current tip. Time is a number that the tests move
 * by hand, and what the follower reports is collected in `told` and `came`.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { openNetwork } from '../../../../network/open.ts'
import type { BlockHeader } from '../game.ts'
import { lottoDraw } from '../rules/lotto.ts'
import { fetchRecentHeaders } from './blocks.ts'
import { openChainTip } from './chain-tip.ts'
import { chipsOf } from './chips.ts'
import { addLottoTicket, addRaceBet, slipsOf } from './slips.ts'

const ME = '1Player'
const network = await openNetwork({ emptyBlocks: 100 })
setHosts(network.hosts)
afterAll(() => network.close())
/**
 * Padded to 64 hex digits, because headers with any other form of hash are rejected.
 */
const hashOf = (n: number) => n.toString(16).padStart(64, '0')

/**
 * Not reset between tests: a new follower counts as never having polled, whatever the clock says.
 */
let clock = 0
let told: string[] = []
let came: BlockHeader[] = []
const open = () =>
  openChainTip({
    now: () => clock,
    identity: () => ME,
    tell: (text) => void told.push(text),
    shout: () => {},
    sound: () => {},
    arrived: (tip) => void came.push(tip),
  })

beforeEach(() => {
  localStorage.clear()
  told = []
  came = []
})

test('a lotto ticket is paid when the block of its draw arrives, and the player is told', async () => {
  const chain = open()
  const tip = await chain.fresh()
  expect([tip?.height, came]).toEqual([network.main.tip.height, []])
  const draw = network.main.tip.height + 1
  // Picking a ball that this hash is known to draw makes the ticket a sure winner.
  const [ball = 0] = lottoDraw(draw, hashOf(5))
  addLottoTicket(ME, { draw, picks: [ball], price: 2 })
  network.headerHashes.set(draw, hashOf(5))
  network.main.mine()
  await chain.poll()
  expect(came).toMatchObject([{ height: draw, hash: hashOf(5) }])
  // Adding the ticket took no chips, so the 60 units are just the $6 prize, at ten units to the
  // dollar.
  expect([chipsOf(ME), chain.lastLotto?.msg]).toEqual([60, 'Caught 1: $6!'])
  expect(told).toEqual([`Lotto draw ${draw}: you caught 1 of 1. It paid $6.`])

  // Another block replaces the newest one. The new block counts from now on, but does not start another draw.
  network.headerHashes.set(draw, hashOf(6))
  await chain.poll()
  expect([chain.tip?.hash, came.length]).toEqual([hashOf(6), 1])
})

test('a bet whose block the explorer does not deliver keeps no other bet waiting', async () => {
  const chain = open()
  // A status of 500 becomes "not-found", which lets the poll go on to the next block. "busy" would
  // end it.
  network.fault('explorer', { refuse: { status: 500 }, only: '/block/7/' })
  // Each race needs two blocks, and one poll asks for six at most.
  for (const race of [7, 20, 30, 40]) addRaceBet(ME, { race, post: 1, kind: 'win', amount: 1, odds: [1, 1] })
  const open_ = () => slipsOf(ME).bets.map(({ race }) => race)
  await chain.poll()
  // The first poll asks for 6, 7, 19, 20, 29 and 30, which decides races 20 and 30. The second
  // asks for 39 and 40 before it tries 7 again.
  expect(open_()).toEqual([7, 40])
  await chain.poll()
  expect(open_()).toEqual([7])
  network.fault('explorer', null)
  await chain.poll()
  expect(open_()).toEqual([])
})

test('the newest block is too old to bet on when the explorer has not answered for ten seconds', async () => {
  const chain = open()
  await chain.fresh()
  network.fault('explorer', { drop: true })
  clock += 9000
  // After 9 seconds the reading is old enough to try again but still good enough to use when that
  // fails. After 11 it is not.
  expect((await chain.fresh())?.height).toBe(network.main.tip.height)
  clock += 2000
  expect([await chain.fresh(), chain.failing, chain.isDue(true)]).toEqual([null, true, false])
  clock += 20_000
  // After a failure the wait is 20 seconds instead of the usual 30.
  expect(chain.isDue(false)).toBe(true)
  await expect(fetchRecentHeaders()).rejects.toThrow()
  network.fault('explorer', null)
})

test('when a block is replaced by another branch of the chain, the new block decides the lotto draw', async () => {
  const chain = open()
  clock += 20_000
  await chain.fresh()
  const draw = network.main.tip.height + 1
  addLottoTicket(ME, { draw, picks: [7], price: 1 })
  // Holds the ticket back, as if the draw were still being shown, so that the block can be
  // replaced before anything is paid.
  chain.watched.draw = draw
  network.main.mine()
  await chain.poll()
  const lost = chain.tip?.hash
  network.main.reorganise()
  await chain.poll()
  expect([chain.tip?.height, slipsOf(ME).tickets.length]).toEqual([draw + 1, 1])
  chain.watched.draw = undefined
  // Reads nothing new: the last poll has already put the replacing block in the cache.
  chain.settle()
  const won = network.main.block(draw)?.hash ?? ''
  expect(won).not.toBe(lost)
  expect([chain.lastLotto?.balls, slipsOf(ME).tickets]).toEqual([lottoDraw(draw, won), []])
})
