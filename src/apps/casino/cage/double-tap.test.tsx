// Where an amount stood comes the key that pays for it: the second tap of a double one is no word for that.
import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from '#common/clock.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { FLOORS, type FloorThing } from '../floor/records.ts'
import { PLAYER, playing } from '../house/playing.testing.ts'
import { atm } from './atm.ts'
import { bankOf, READ_MS } from './bank.ts'
import { BuyChips } from './buy-chips.tsx'

const things = FLOORS.flatMap((floor) => floor.things)
const machine = things.find(({ use }) => use?.game === 'bank') as FloorThing
const payScripts = vi.fn(async () => ({ txid: '0'.repeat(64), rawTx: '' }))
/**
 * Read while the module loads, before `beforeEach` replaces the keys, so that `afterEach` can put
 * the real ones back.
 */
const { potSeatKeys } = hosts

beforeEach(() => {
  setHosts({ potSeatKeys: ['02', '03'].map((sign) => sign + 'a'.repeat(64)) })
  // No test reaches a network. A purchase still goes through, because `buy` takes a pot status
  // that it can't fetch as null and then skips the comparison of keys.
  answerRequests(async () => new Response('', { status: 503 }))
  const wallet = { payScripts, identityAddress: async () => ({ address: PLAYER }), state: async () => ({}) }
  vi.stubGlobal('quenrix', { wallet })
  // Both tests share this mock, and each expects exactly one call, so the count has to start at
  // zero.
  payScripts.mockClear()
})
afterEach(() => {
  setHosts({ potSeatKeys })
  vi.unstubAllGlobals()
})

async function stepUp() {
  const game = playing(atm, machine)
  const bank = bankOf(game.house)
  // Compared with `false` itself, so that a value that isn't known yet keeps the test waiting.
  await vi.waitUntil(() => bank.isFree === false)
  return { ...game, bank }
}

test('at the ATM', async () => {
  const { press, wait, bank } = await stepUp()
  // No time passes between these presses, so `pay` lands right after `amt500`, like the second tap
  // of a double one, and must not start a payment.
  for (const id of ['buy', 'coinBSV', 'agree', 'amt500', 'pay']) press(id)
  expect(bank.isBusy).toBe(false)
  wait(1000)
  press('pay')
  await vi.waitUntil(() => !bank.isBusy)
  expect(payScripts).toHaveBeenCalledOnce()
})

test('at the cage', async () => {
  const { bank } = await stepUp()
  bank.choose(500)
  render(<BuyChips bank={bank} />)
  const pay = screen.getByText(/^Pay 50,000 sats/)
  fireEvent.click(pay)
  expect(bank.isBusy).toBe(false)
  // This file uses no fake timers, so the pause takes real time. The second click goes to the same
  // button element as the first.
  await pause(READ_MS)
  fireEvent.click(pay)
  await vi.waitUntil(() => !bank.isBusy)
  expect(payScripts).toHaveBeenCalledOnce()
})
