// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { phone, usePhone as putPhone } from '#phone/phone.ts'
import { PRICE_KEY } from '#reader/known-price.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { HouseGiftBlock } from './house-gift-block.tsx'

beforeEach(() => {
  // Stored prices and known payees would otherwise carry over from one test to the next.
  localStorage.clear()
  // Let a minute pass. Otherwise, the next screen that opens does not read the price again.
  vi.setSystemTime(Date.now() + 60_000)
})
afterEach(cleanup)

test('the button for a gift names the amount in BSV, and asks before it pays', async () => {
  // Answers by path. Any other request gets an empty object.
  const answers: Record<string, object> = {
    '/api/donate': { enabled: true, address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' },
    '/api/price': { usd: 0.1, at: Math.floor(Date.now() / 1000) },
  }
  answerRequests(async (url) => Response.json(answers[new URL(url).pathname] ?? {}))
  const perform = vi.fn(async () => {})
  render(<HouseGiftBlock desk={{ busy: false, running: null, perform }} />)
  // The amount starts at $5, and 5 / 0.1 = 50 BSV.
  fireEvent.click(await screen.findByRole('button', { name: 'Give $5.00 (50 BSV)' }))
  // The first press only opens the question. The task starts with the yes.
  expect(perform).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: 'Give it' }))
  expect(perform).toHaveBeenCalledTimes(1)
})

test('a gift that may have gone out is the same payment when it is given again, whatever the price is by then', async () => {
  // This object is changed later in the test, and later requests then answer with the new price.
  const price = { usd: 25, at: Math.floor(Date.now() / 1000) }
  const donate = { enabled: true, address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' }
  answerRequests(async (url) => Response.json(url.includes('price') ? price : donate))
  const facade = fakeFacade({ wallet: { send: new Failure('outcome-unknown', 'It may have gone out.') } })
  // Swallows the error of the task, as the real perform does after showing it. The block still
  // sees the failure, because it handles it inside the task.
  const perform = async (_: string, task: () => Promise<unknown>) => void (await task().catch(() => {}))
  render(<HouseGiftBlock desk={{ busy: false, running: null, perform }} />)
  // The 'online' event makes the block read the price again without being opened anew.
  const readPrice = () => act(async () => void window.dispatchEvent(new Event('online')))
  const give = async (name: string) => {
    fireEvent.click(await screen.findByRole('button', { name }))
    await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Give it' })))
  }
  await screen.findByRole('button', { name: /^Give \$5/ })
  await readPrice()
  // 5 / 25 = 0.2 BSV, which is 20,000,000 satoshis.
  await give('Give $5.00 (0.2 BSV)')
  price.usd = 50
  await readPrice()
  // Without this wait, the old amount on the button could simply mean that the new price had not
  // arrived yet.
  await waitFor(() => expect(localStorage.getItem(PRICE_KEY)).toContain('50'))
  // At $50 a BSV, $5 would be 0.1 BSV. The button still says 0.2, because the block holds on to
  // the price of the unsure gift.
  await give('Give $5.00 (0.2 BSV)')
  expect(facade.argsOf('wallet.send').map(([request]) => request)).toMatchObject([
    { satoshis: 20_000_000 },
    { satoshis: 20_000_000 },
  ])
  // With another amount, this is a new gift at the new price.
  fireEvent.click(screen.getByRole('radio', { name: '$20' }))
  // 20 / 50 = 0.4, so the price that was held has been dropped.
  expect(screen.getByRole('button', { name: 'Give $20.00 (0.4 BSV)' })).toBeTruthy()
})

test('a gift is made once, though the user leaves, comes back and gives it again', async () => {
  const price = { usd: 25, at: Math.floor(Date.now() / 1000) }
  const donate = { enabled: true, address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' }
  answerRequests(async (url) => Response.json(url.includes('price') ? price : donate))
  let arrive = () => {}
  // The payment stays open until arrive is called, so both presses fall into the time of the same
  // payment.
  const send = () =>
    new Promise<never>((_, refuse) => {
      arrive = () => refuse(new Error('That is enough.'))
    })
  const facade = fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, send } })
  const gifts: Promise<unknown>[] = []
  // Collects the task without waiting for it. Waiting would block the test, since the payment does
  // not end by itself.
  const perform = async (_: string, task: () => Promise<unknown>) => void gifts.push(task())
  for (let presses = 0; presses < 2; presses++) {
    const { unmount } = render(<HouseGiftBlock desk={{ busy: false, running: null, perform }} />)
    fireEvent.click(await screen.findByRole('button', { name: /^Give \$5/ }))
    await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Give it' })))
    // The first round must reach the wallet before the screen closes. In the second round this
    // already holds.
    await waitFor(() => expect(facade.argsOf('wallet.send')).not.toEqual([]))
    unmount()
  }
  // Ends the open payment with an error. allSettled accepts that, as only the number of calls
  // matters here.
  arrive()
  await Promise.allSettled(gifts)
  expect(facade.argsOf('wallet.send')).toHaveLength(1)
})

test('a gift goes to another address than the last one only after a yes', async () => {
  // Another address is already stored as the payee of house gifts, so the one that the network
  // names below is a change.
  localStorage.setItem('quenrix.payees.v1', '{"house gift":["1HouseOfBefore"]}')
  const price = { usd: 25, at: Math.floor(Date.now() / 1000) }
  answerRequests(async (url) => Response.json(url.includes('price') ? price : { enabled: true, address: '1Thief' }))
  const facade = fakeFacade({ wallet: {} })
  // The user says no to the new address.
  const confirm = vi.fn(async () => false)
  const putBack = putPhone({ dialogs: { ...phone.dialogs, confirm } })
  const perform = vi.fn(async (_: string, task: () => Promise<unknown>) => {
    // The check sits inside perform because the task's error would otherwise be lost in the click
    // handler.
    await expect(task()).rejects.toThrow('Nothing was paid')
  })
  render(<HouseGiftBlock desk={{ busy: false, running: null, perform }} />)
  fireEvent.click(await screen.findByRole('button', { name: /^Give \$5/ }))
  await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Give it' })))
  // Waits for the check inside perform, so that its failure also fails this test.
  await perform.mock.results[0]?.value
  expect(confirm).toHaveBeenCalledTimes(1)
  expect(facade.argsOf('wallet.send')).toEqual([])
  // Gives the phone its former dialogs back for later tests.
  putBack()
})
