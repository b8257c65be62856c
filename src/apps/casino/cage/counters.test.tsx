// A press at a counter never pays a price that the player had no time to read, never more than the wallet has, and
// never twice.
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { FLOORS, type FloorThing } from '../floor/records.ts'
import { READ_MS, SECOND_TAP_MS } from '../hand/second-tap.ts'
import { PLAYER, playing } from '../house/playing.testing.ts'
import { atm } from './atm.ts'
import { bankOf } from './bank.ts'
import { Cage } from './cage.tsx'

/** The lines on the ATM's screen. */
const screenOf = vi.hoisted(() => ({ lines: [] as readonly string[] }))
vi.mock('./atm-pages.ts', async (original) => {
  const pages = await original<typeof import('./atm-pages.ts')>()
  const atmFace: typeof pages.atmFace = (...given) => Object.assign(screenOf, pages.atmFace(...given))
  return { ...pages, atmFace }
})

const things = FLOORS.flatMap((floor) => floor.things)
const machine = things.find(({ use }) => use?.game === 'bank') as FloorThing
const payScripts = vi.fn(async () => ({ txid: '0'.repeat(64), rawTx: '' }))
const { potSeatKeys } = hosts
let spendable = 60_000

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  spendable = 60_000
  setHosts({ potSeatKeys: ['02', '03'].map((sign) => sign + 'a'.repeat(64)) })
  answerRequests(async () => new Response('', { status: 503 }))
  const wallet = {
    payScripts,
    identityAddress: async () => ({ address: PLAYER }),
    state: async () => ({ spendableSatoshis: spendable }),
  }
  vi.stubGlobal('quenrix', { wallet })
  payScripts.mockClear()
})
afterEach(() => {
  cleanup()
  setHosts({ potSeatKeys })
  vi.unstubAllGlobals()
})

async function stepUp() {
  const game = playing(atm, machine)
  const bank = bankOf(game.house)
  await vi.waitFor(() => expect([bank.isFree, bank.spendable]).toEqual([false, spendable]))
  return { ...game, bank }
}

/** Waits until the player has had time to read the price. */
const read = () => act(() => vi.advanceTimersByTimeAsync(READ_MS))

test('the ATM pays once, and only after the player had time to read the price', async () => {
  const { press, wait, bank } = await stepUp()
  for (const id of ['buy', 'coinBSV', 'agree', 'amt500', 'pay']) {
    press(id)
    wait(SECOND_TAP_MS)
  }
  expect(bank.isBusy).toBe(false)
  await read()
  press('pay')
  await vi.waitFor(() => expect(bank.isBusy).toBe(false))
  expect(payScripts).toHaveBeenCalledOnce()
})

test('a player who asks the partner again while it is still busy is told to wait', async () => {
  vi.stubGlobal('navigator', { clipboard: { readText: async () => '11111111111111111111111111111111' } })
  const { press, wait, bank } = await stepUp()
  await vi.waitFor(() => expect(bank.partner.coins).not.toBeNull())
  Object.assign(bank.partner, { coins: ['SOL'], isBusy: true })
  for (const id of ['buy', 'coinSOL', 'agree', 'zamt100', 'zpaste']) {
    press(id)
    wait(SECOND_TAP_MS)
  }
  await act(() => vi.advanceTimersByTimeAsync(0))
  wait(20)
  expect(screenOf.lines).toEqual(['One moment: asking Zorta. Try again.'])
})

test('the cage pays once, and only after the player had time to read the price', async () => {
  const { house } = await stepUp()
  render(<Cage house={house} chips="$0" onDone={() => {}} />)
  fireEvent.click(screen.getByRole('checkbox'))
  fireEvent.click(screen.getByText('$500'))
  const pay = screen.getByText(/^Pay 50,000 sats/)
  fireEvent.click(pay)
  expect(bankOf(house).isBusy).toBe(false)
  await read()
  fireEvent.click(pay)
  await vi.waitFor(() => expect(bankOf(house).isBusy).toBe(false))
  expect(payScripts).toHaveBeenCalledOnce()
})

test('a player whose wallet has too little is told so, and can buy once money arrives', async () => {
  spendable = 0
  const { press, wait, bank } = await stepUp()
  for (const id of ['buy', 'coinBSV', 'agree', 'amt100']) {
    press(id)
    wait(SECOND_TAP_MS)
  }
  expect([bank.note, bank.pending]).toEqual(['Your wallet has 0 sats; this needs 10,000.', null])
  // Money arrives while the player is standing there.
  announce('quenrix:wallet-changed', { spendableSatoshis: 90_000 } as WalletState)
  expect(bank.choose(100)).toBe(true)
})

test('a player who leaves while the wallet pays, and comes back, has paid once and is told so', async () => {
  let end = () => {}
  payScripts.mockImplementationOnce(async () => {
    await new Promise<void>((done) => {
      end = done
    })
    return { txid: '1'.repeat(64), rawTx: '' }
  })
  const { house, bank } = await stepUp()
  bank.agree(true)
  bank.choose(500)
  await read()
  bank.payChosen()
  await vi.waitFor(() => expect(payScripts).toHaveBeenCalledOnce())
  render(<Cage house={house} chips="$0" onDone={() => {}} />)
  fireEvent.click(screen.getByText('Paying…'))
  end()
  await vi.waitFor(() => screen.getByText('$500 in chips for 50,000 sats. Good luck.'))
  expect(payScripts).toHaveBeenCalledOnce()

  // This purchase ends before the player comes back.
  cleanup()
  bank.choose(100)
  await read()
  bank.payChosen()
  await vi.waitFor(() => expect(bank.isBusy).toBe(false))
  render(<Cage house={house} chips="$500" onDone={() => {}} />)
  screen.getByText('$100 in chips for 10,000 sats. Good luck.')
})

test('the cage shows a single note about a payment without an answer, and keeps it when the player drops the amount', async () => {
  payScripts.mockImplementationOnce(async (...[, how]: unknown[]) => {
    ;(how as { onSigned: (payment: { txid: string }) => void }).onSigned({ txid: '2'.repeat(64) })
    throw new Error('No answer.')
  })
  const { house, bank } = await stepUp()
  render(<Cage house={house} chips="$0" onDone={() => {}} />)
  act(() => {
    bank.agree(true)
    bank.choose(100)
  })
  await read()
  await act(async () => bank.payChosen())
  await vi.waitFor(() => expect(bank.isBusy).toBe(false))
  expect(screen.getAllByText(/may have gone out/)).toHaveLength(1)
  act(() => bank.drop())
  expect(screen.getAllByText(/may have gone out/)).toHaveLength(1)
})

test.each([
  ['waiting', 60, 'Send exactly'],
  ['waiting', 540, 'too late'],
  ['seen', 60, 'Seen'],
])(
  'ten minutes before its end, an order is %s; %i seconds later, the player reads: %s',
  async (status, passed, said) => {
    const asked = { id: 'a', payTo: 'So1', amount: '0.1', payWith: 'SOL', toAddress: '1', toSat: 1, createdAt: 1 }
    const order = { ...asked, who: PLAYER, dollars: 100, status, expiresAt: unixNow() + 600, done: false, note: null }
    localStorage.setItem('casino.zorta.v1', JSON.stringify([order]))
    const { house, press, wait } = await stepUp()
    render(<Cage house={house} chips="$0" onDone={() => {}} />)
    await act(() => vi.advanceTimersByTimeAsync(1_000 * passed))
    press('buy')
    wait(SECOND_TAP_MS)
    for (const shown of [document.body.textContent, screenOf.lines.join()]) {
      expect(shown).toContain(said)
      expect(shown?.includes('Send exactly')).toBe(said === 'Send exactly')
    }
  },
)
