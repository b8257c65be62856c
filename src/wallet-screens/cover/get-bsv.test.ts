// @vitest-environment happy-dom
import { P2PKH, Transaction } from '@bsv/sdk'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import { getBsv } from './get-bsv.ts'
import { type CoverCoin, canPay } from './offer.ts'

/**
 * The payout transactions below lock their output to this same address, so they really pay the
 * wallet that asks.
 */
const toAddress = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
const coin = { asset: 'SOL', chain: 'sol', address: 'mine' } as CoverCoin
/**
 * 50,000 satoshis for 0.2 SOL means 250,000 satoshis per SOL, the rate by which later tests
 * divide.
 */
const quote = { payWith: 'SOL' as const, toSat: 50_000, amount: '0.2', impactPct: null, needsAcceptance: false }

let putBack = () => {}
// Globals are unstubbed before the storage is cleared, because one test's stub of `localStorage`
// has no `clear`. Orders are noted in that storage, so a leftover note would make the next test
// resume an old order.
afterEach(() => {
  putBack()
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('SOL can only pay for BSV if the minimum of a Solana address is left', () => {
  // Paying 0.2 leaves 0.0008 SOL in the first case, which is too little, and 0.001 SOL in the
  // second, which is enough.
  expect(['0.2008', '0.201'].map((holds) => canPay({ ...coin, holds }, quote))).toEqual([false, true])
})

test('if the app is closed while BSV is bought, asking again does not pay for it twice', async () => {
  // The responder reads this variable at each request, so changing it between presses changes what
  // the partner says about the order.
  let status = 'waiting'
  putBack = answerRequests(async (url) =>
    Response.json(url.endsWith('/pay/create') ? { payment_id: 'p1', pay_to: 'there', amount: 0.2 } : { status }),
  )
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' } },
    chains: { send: { id: 'paid' } as never },
  })
  /** Starts to buy BSV, and closes the app when the partner begins to swap the coin. */
  const untilTurning = async (toSat = quote.toSat) => {
    const closing = new AbortController()
    // Step 1 comes after the coin was sent, so aborting here leaves a paid order behind that has
    // not been delivered.
    const tell = (step: number) => step === 1 && closing.abort()
    await getBsv(
      { coin, quote: { ...quote, toSat }, sourceId: null, moveAccepted: false, inDollars: true },
      tell,
      closing.signal,
    ).catch(() => {})
  }
  // This press pays. The next one wants 50,400 satoshis, 0.8 % more than the noted order, and must
  // still resume that order.
  await untilTurning()
  // The user chose the same dollars, but the price has changed.
  await untilTurning(50_400)
  // The coin surely went out, so the order still counts after ten minutes.
  vi.setSystemTime(Date.now() + 600_000)
  await untilTurning()
  // Without fake timers, `setSystemTime` moves only the date, and this call puts the real date
  // back.
  vi.useRealTimers()
  status = 'seen'
  await untilTurning()
  // Four presses have led to one payment. The last argument is the order's id, which goes along
  // with the coin.
  expect(facade.argsOf('chains.send')).toEqual([['sol', 'there', '0.2', 'p1']])
  // The coin was sent back, so the next press needs a new order.
  status = 'failed'
  await untilTurning()
  // The responder hands out `p1` again, so the number of payments, not the id, shows that a new
  // order was paid.
  expect(facade.argsOf('chains.send')).toHaveLength(2)
})

test('no coin is paid for BSV if the device has no room to note the order', async () => {
  putBack = answerRequests(async () => Response.json({ payment_id: 'p6', pay_to: 'there', amount: 0.2 }))
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' } },
    chains: { send: { id: 'paid' } as never },
  })
  const setItem = () => {
    throw new Error('full')
  }
  // Reading finds no earlier order, and writing fails. The order is made with the partner by then,
  // but the note has to be stored before the coin goes out: otherwise a closed app could forget a
  // paid order and pay again.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem: () => {} })
  const closing = new AbortController()
  const tell = (step: number) => step > 0 && closing.abort()
  const pressed = getBsv({ coin, quote, sourceId: null, moveAccepted: false }, tell, closing.signal)
  await expect(pressed).rejects.toThrow('no room left')
  expect(facade.argsOf('chains.send')).toEqual([])
})

test('if the user leaves while bought BSV arrives, the next try uses it instead of buying more', async () => {
  // A real transaction is built so that the id in the order's status and the raw hex served later
  // belong together.
  const payout = new Transaction()
  payout.addOutput({ lockingScript: new P2PKH().lock(toAddress), satoshis: quote.toSat })
  const closing = new AbortController()
  // The create path also contains `/pay/`, so it has to be checked first. A request to any other
  // URL fetches the payout transaction, and that is the moment at which the user leaves: the BSV
  // is paid out, but the wallet hasn't taken it in.
  putBack = answerRequests(async (url) => {
    if (url.endsWith('/pay/create')) return Response.json({ payment_id: 'p2', pay_to: 'there', amount: 0.2 })
    if (url.includes('/pay/'))
      return Response.json({ status: 'completed', received_sat: quote.toSat, payout_txid: payout.id('hex') })
    closing.abort()
    return new Response(payout.toHex())
  })
  let spendableSatoshis = 0
  const state = () => sampleState({ spendableSatoshis })
  // Each refresh adds another 50,000 satoshis, as if the payout had just been counted.
  const refresh = () => {
    spendableSatoshis += quote.toSat
    return state()
  }
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' }, state, refresh },
    chains: { send: { id: 'paid' } as never },
  })
  const press = (signal: AbortSignal) => getBsv({ coin, quote, sourceId: null, moveAccepted: false }, () => {}, signal)
  await expect(press(closing.signal)).rejects.toThrow()
  // Nothing aborts this signal, so the presses that use it run to their end.
  const open = new AbortController().signal
  await press(open)
  // The second press finished with the BSV of the first order, so the count is still one. That
  // order is now used up.
  expect(facade.argsOf('chains.send')).toHaveLength(1)
  // This is a new payment that lacks the same amount, so the coin is paid again.
  await press(open)
  expect(facade.argsOf('chains.send')).toHaveLength(2)
})

test('while nobody can say whether the coin went out, the app does not say that it is being swapped', async () => {
  putBack = answerRequests(async (url) =>
    Response.json(
      url.endsWith('/pay/create') ? { payment_id: 'p3', pay_to: 'there', amount: 0.2 } : { status: 'waiting' },
    ),
  )
  // A send that fails with `outcome-unknown` may or may not have moved the coin. The order must be
  // kept, and paying again is only acceptable into that same order.
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' } },
    chains: { send: new Failure('outcome-unknown', 'No answer.') },
  })
  const told: string[] = []
  // The default value makes a new controller for each press, so an earlier abort doesn't carry
  // over.
  const press = (closing = new AbortController()) =>
    getBsv(
      { coin, quote, sourceId: null, moveAccepted: false },
      (step, text) => {
        told.push(text)
        if (step > 0) closing.abort()
      },
      closing.signal,
    )
  await expect(press()).rejects.toThrow()
  // Only the texts of the second press matter, so those of the first are dropped.
  told.length = 0
  await expect(press()).rejects.toThrow('No answer.')
  // One text means that the press never got to the swapping step. It ended with the error of the
  // send itself.
  expect(told).toEqual(['Asking Zorta…'])
  vi.setSystemTime(Date.now() + 600_000)
  // Ten minutes later the unclear order is still the one that gets paid. An order whose coin
  // surely went out is not paid again, as the first buying test shows.
  await expect(press()).rejects.toThrow('No answer.')
  vi.useRealTimers()
  // All three tries paid into the same order.
  expect(facade.argsOf('chains.send')).toEqual(Array(3).fill(['sol', 'there', '0.2', 'p3']))
})

test('a user who wants a little BSV does not pay for a much larger order that may not have been paid', async () => {
  let orders = 0
  putBack = answerRequests(async (url, init) => {
    if (!url.endsWith('/pay/create')) return Response.json({ status: 'waiting' })
    // The partner's price follows the wanted sum: 50,000 satoshis cost 0.2 SOL and 5,000,000 cost
    // 20 SOL.
    const amount = JSON.parse(String(init?.body)).to_sat / 250_000
    return Response.json({ payment_id: `o${++orders}`, pay_to: 'there', amount })
  })
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' } },
    chains: { send: new Failure('outcome-unknown', 'No answer.') },
  })
  const buy = async (toSat: number) => {
    const closing = new AbortController()
    const cover = { coin, quote: { ...quote, toSat, amount: String(toSat / 250_000) }, sourceId: null }
    const tell = (step: number) => step > 0 && closing.abort()
    await expect(getBsv({ ...cover, moveAccepted: false }, tell, closing.signal)).rejects.toThrow()
  }
  // The sums alternate to show that both orders stay noted side by side. Each press returns to the
  // order of its own size, and the larger order doesn't push out the smaller one.
  for (const toSat of [50_000, 5_000_000, 50_000, 5_000_000]) await buy(toSat)
  const paid = facade.argsOf('chains.send').map(([, , amount, order]) => `${amount} for ${order}`)
  expect(paid).toEqual(['0.2 for o1', '20 for o2', '0.2 for o1', '20 for o2'])
  // Without notes the large sum becomes `o3`. The small sum then finds only that one and must open
  // `o4` for 0.2 SOL instead of paying 20 SOL.
  localStorage.clear()
  for (const toSat of [5_000_000, 50_000]) await buy(toSat)
  expect(facade.argsOf('chains.send').at(-1)).toEqual(['sol', 'there', '0.2', 'o4'])
})

test('nothing is paid while a larger order is coming, though one for this sum has expired', async () => {
  let orders = 0
  let isExpired = false
  putBack = answerRequests(async (url, init) => {
    if (url.endsWith('/pay/create')) {
      const amount = JSON.parse(String(init?.body)).to_sat / 250_000
      return Response.json({ payment_id: `o${++orders}`, pay_to: 'there', amount })
    }
    // Only the first order can expire. The second goes on waiting, so its BSV may still come.
    return Response.json({ status: url.endsWith('/o1') && isExpired ? 'expired' : 'waiting' })
  })
  // Here the send returns a receipt, so both payments surely went out, unlike in the test before.
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' } },
    chains: { send: { chain: 'sol', id: 'signature', to: 'there', amount: '1', fee: '0' } },
  })
  const buy = async (toSat: number) => {
    const closing = new AbortController()
    const cover = { coin, quote: { ...quote, toSat, amount: String(toSat / 250_000) }, sourceId: null }
    const tell = (step: number) => step > 0 && closing.abort()
    await expect(getBsv({ ...cover, moveAccepted: false }, tell, closing.signal)).rejects.toThrow()
  }
  await buy(50_000)
  // The order for 50,000 satoshis can't cover 5,000,000, so a second one is paid.
  await buy(5_000_000)
  isExpired = true
  // The expired order alone would call for a new payment, but the 5,000,000 satoshis still on
  // their way cover this sum, so no third send follows.
  await buy(50_000)
  expect(facade.argsOf('chains.send').map(([, , amount]) => amount)).toEqual(['0.2', '20'])
})

test('BSV that the wallet does not count yet is not bought a second time', async () => {
  // Only the timeouts are faked, and they run on by themselves, so waits between requests take no
  // real time. The date stays real until the spies below replace it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
  const payout = new Transaction()
  payout.addOutput({ lockingScript: new P2PKH().lock(toAddress), satoshis: quote.toSat })
  putBack = answerRequests(async (url) => {
    if (url.endsWith('/pay/create')) return Response.json({ payment_id: 'p5', pay_to: 'there', amount: 0.2 })
    if (!url.includes('/pay/')) return new Response(payout.toHex())
    return Response.json({ status: 'completed', received_sat: quote.toSat, payout_txid: payout.id('hex') })
  })
  const receiveAddress = { address: toAddress, path: '', sourceId: '' }
  // The state is the same before and after a refresh, so the wallet never shows the payout
  // although the order is completed.
  const facade = fakeFacade({
    wallet: { receiveAddress, state: sampleState(), refresh: sampleState() },
    chains: { send: { id: 'paid' } as never },
  })
  const press = () =>
    getBsv({ coin, quote, sourceId: null, moveAccepted: false }, () => {}, new AbortController().signal)
  const bought = () => facade.argsOf('chains.send').length
  for (let presses = 0; presses < 3; presses++) await press()
  expect(bought()).toBe(1)
  // The wallet has counted the BSV by itself. The next press only notices that; the press after it buys more.
  const [held] = sampleState().utxos
  if (!held) throw new Error('The sample wallet holds coins.')
  // The sample coin gets the payout's transaction id, by which the wallet can be seen to hold the
  // bought BSV.
  const state = sampleState({ utxos: [{ ...held, txid: payout.id('hex') }] })
  facade.set({ wallet: { state, refresh: state } })
  await press()
  expect(bought()).toBe(1)
  // The BSV of the next order is spent before anybody looks.
  facade.set({ wallet: { state: sampleState(), refresh: sampleState() } })
  // The first of these presses buys, since the earlier order is settled. The second must wait for
  // the new order, whose BSV never shows up in the wallet.
  for (let presses = 0; presses < 2; presses++) await press()
  expect(bought()).toBe(2)
  // A clock set back by an hour must not make the noted order look outdated, so the count stays at
  // two.
  const setBack = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000)
  for (let presses = 0; presses < 2; presses++) await press()
  setBack.mockRestore()
  expect(bought()).toBe(2)
  // Eleven minutes ahead, the missing BSV no longer holds up a purchase. Two presses add just one
  // payment, because the order they make is fresh again.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 660_000)
  for (let presses = 0; presses < 2; presses++) await press()
  clock.mockRestore()
  vi.useRealTimers()
  expect(bought()).toBe(3)
})

test('if the user switches wallets while the order is made, nothing is paid', async () => {
  const signer = { pub: '', address: 'mine', via: 'quenrix' } as const
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' }, signer },
    chains: { send: { id: 'paid' } as never },
  })
  const asked: string[] = []
  // The wallet changes before the partner's answer arrives, so the signer has to be compared again
  // between making the order and sending the coin.
  putBack = answerRequests(async (url) => {
    asked.push(url)
    facade.set({ wallet: { signer: { ...signer, address: 'another' } } })
    return Response.json({ payment_id: 'p4', pay_to: 'there', amount: 0.2, secret: 'hush' })
  })
  const { signal } = new AbortController()
  const order = { coin, quote, sourceId: null, moveAccepted: false }
  await expect(getBsv(order, () => {}, signal)).rejects.toThrow('You switched to another wallet, so nothing was paid.')
  expect(facade.argsOf('chains.send')).toEqual([])
  // The last request cancels the order that was just made, so it isn't left open with the partner.
  expect(asked.at(-1)).toMatch(/p4.cancel$/)
})
