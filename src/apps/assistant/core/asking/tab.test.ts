/*
 * Tests how a bill from the reader is settled: when `settleTab` pays, when it only reports an
 * earlier payment, and when it refuses to go on. Payments not yet reported are kept in
 * `localStorage`, which is cleared before every test and which some tests fill through
 * `noteUntold`. The wallet and the network are faked, so each test decides what they answer; the
 * checks look at the payments made and the notes left.
 */
import '../../../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { person } from '../../../../../test/person.ts'
import { IDENTITY } from '../../../../../test/samples.ts'
import { reportsTaken, settleTab } from './tab.ts'
import { untoldOf } from './untold.ts'

beforeEach(() => localStorage.clear())
// Removes the fake storage of the first test, which would otherwise stay for the later ones.
afterEach(() => vi.unstubAllGlobals())

/** Notes a payment that the reader has not been told about. */
const noteUntold = (txid: string, raw: string, at: number) => {
  // The key and the shape must match what the code under test reads, or the note goes unseen.
  const note = { id: IDENTITY.address, at, said: { persona: 'oramel', raw }, txid }
  localStorage.setItem('quenrix.paid.answers.v1', JSON.stringify([note]))
}

test('a device without room to note the payment pays nothing', async () => {
  const setItem = () => {
    throw new Error('full')
  }
  // Reading works and finds no notes; only writing fails.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem: () => {} })
  const left = vi.fn()
  fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      // Plays a wallet that calls `onSigned` before the payment leaves. An error thrown there must
      // stop it, so that `left` is not reached.
      payScripts: (_, options) => {
        const payment = { txid: 'ab'.repeat(32), rawTx: '00' }
        options?.onSigned?.(payment)
        left()
        return payment as never
      },
    },
  })
  const due = [{ address: IDENTITY.address, sats: 500 }]
  await expect(settleTab(due, 'oramel', reportsTaken())).rejects.toThrow('no room left')
  expect(left).not.toHaveBeenCalled()
})

test.each([
  ['accepts it, so nothing is paid now', 200, []],
  // The reader will never take this payment, so the next question must not wait for it.
  ['refuses it, so the bill is paid again', 400, [500]],
])('when a payment from weeks ago is reported, the reader %s', async (_, status, paid) => {
  const payer = IDENTITY.address
  const at = Date.now() - 20 * 86_400_000
  noteUntold('cd'.repeat(32), '', at)
  const payScripts = vi.fn(() => ({ txid: 'ef'.repeat(32), rawTx: '00' }) as never)
  fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: (record) => ({ ...record, t: 1, pub: IDENTITY.pub, sig: '00' }) as never,
      payScripts,
    },
  })
  // Only the request about the old payment, known by `cdcd` in its body, gets the status under
  // test; any other is accepted.
  const putBack = useRequest(async (_url, init) =>
    String(init?.body).includes('cdcd') ? Response.json({ tab: 0 }, { status }) : Response.json({ tab: 0 }),
  )
  await settleTab([{ address: payer, sats: 500 }], 'oramel', reportsTaken())
  putBack()
  expect(payScripts.mock.calls.map(([outputs]: unknown[]) => (outputs as { satoshis: number }[])[0]?.satoshis)).toEqual(
    paid,
  )
  // The note goes in both cases, whether the reader took the payment or refused it.
  expect(untoldOf(payer)).toEqual([])
})

test('a second bill for the same amount gets a payment of its own', async () => {
  const payer = IDENTITY.address
  // The wallet hands out the first payment again for the second bill. That one has been reported
  // already, so a third call is needed, which gives `2b`.
  const made = ['1a', '1a', '2b'].map((digits) => ({ txid: digits.repeat(32), rawTx: '00' }) as never)
  const payScripts = vi.fn(() => made.shift() as never)
  fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: (record) => ({ ...record, t: 1, pub: IDENTITY.pub, sig: '00' }) as never,
      payScripts,
    },
  })
  const reported: string[] = []
  const putBack = useRequest(async (_url, init) => {
    reported.push(JSON.parse(String(init?.body)).txid.slice(0, 2))
    return Response.json({ tab: 0 })
  })
  for (let bill = 0; bill < 2; bill++) await settleTab([{ address: payer, sats: 500 }], 'oramel', reportsTaken())
  putBack()
  expect([reported, untoldOf(payer)]).toEqual([['1a', '2b'], []])
})

test('a bill that waits for an earlier payment is not paid after the user has switched to another wallet', async () => {
  let front = IDENTITY
  let pay = () => {}
  const isPaid = new Promise<void>((resolve) => {
    pay = resolve
  })
  const payScripts = vi.fn(async () => {
    await isPaid
    return { txid: 'ab'.repeat(32), rawTx: '00' } as never
  })
  fakeFacade({
    wallet: {
      // Reads `front` when called, so the switch below takes effect midway through the payment.
      identityAddress: () => front,
      signRecord: (record) => ({ ...record, t: 1, pub: front.pub, sig: '00' }) as never,
      payScripts,
    },
  })
  const asked = new AbortController()
  const due = [{ address: IDENTITY.address, sats: 500 }]
  const first = settleTab(due, 'oramel', reportsTaken())
  const second = settleTab(due, 'oramel', reportsTaken(), { signal: asked.signal })
  // The first payment must have begun before the switch, and it stays open until `pay` is called.
  // The second call is then still waiting for it and must end without a payment.
  await vi.waitUntil(() => payScripts.mock.calls.length > 0)
  front = person('somebody else')
  asked.abort()
  pay()
  await expect(first).rejects.toThrow('You switched to another wallet.')
  await expect(second).rejects.toThrow('aborted')
  expect(payScripts).toHaveBeenCalledTimes(1)
})

test('a payment is not made again just because one service does not know it, while the others are busy', async () => {
  const payer = IDENTITY.address
  noteUntold('ab'.repeat(32), '00', Date.now())
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: (record) => ({ ...record, t: 1, pub: IDENTITY.pub, sig: '00' }) as never,
      radioBroadcast: new Failure('refused', 'Too many requests.'),
    },
  })
  // One lookup answers 404, as if the payment were unknown, while the rest answer 429, which says
  // nothing about it.
  const putBack = useRequest(async (url) => Response.json({}, { status: url.endsWith('/hex') ? 404 : 429 }))
  await expect(settleTab([{ address: payer, sats: 500 }], 'oramel', reportsTaken())).rejects.toThrow(
    'That payment may have gone out',
  )
  putBack()
  // The note stays for another try, and the wallet was not asked to pay.
  expect([untoldOf(payer).length, facade.argsOf('wallet.payScripts')]).toEqual([1, []])
})

test.each([
  ['a moment ago, is kept, as the services may only be slow', 0, 1],
  ['an hour ago, is given up, and a new one is made', 3_600_000, 0],
])('a payment that no service knows or accepts, made %s', async (_, age, left) => {
  const payer = IDENTITY.address
  noteUntold('ac'.repeat(32), '00', Date.now() - age)
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: (record) => ({ ...record, t: 1, pub: IDENTITY.pub, sig: '00' }) as never,
      radioBroadcast: new Failure('refused', 'Missing inputs.'),
      payScripts: { txid: 'ad'.repeat(32), rawTx: '00' } as never,
    },
  })
  // Only the new payment, `adad`, is accepted; a report of the old one gets 404.
  const putBack = useRequest(async (_url, init) => {
    const isTaken = String(init?.body).includes('adad')
    return Response.json(isTaken ? { tab: 0 } : { error: 'Not seen.' }, { status: isTaken ? 200 : 404 })
  })
  const settled = settleTab([{ address: payer, sats: 500 }], 'oramel', reportsTaken())
  await (left ? expect(settled).rejects.toThrow('Not seen.') : settled)
  putBack()
  // Either the old note is left and nothing new is paid, or the note is gone and one payment was
  // made.
  expect([untoldOf(payer).length, facade.argsOf('wallet.payScripts').length]).toEqual([left, 1 - left])
})
