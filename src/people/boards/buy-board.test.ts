import '../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import { readStoredJson } from '#common/storage/storage.ts'
import { type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { newWalletState, sampleSent } from '../../../test/samples.ts'
import { buyBoard, finishBoards } from './buy-board.ts'

const PAID = 'ab'.repeat(32)
const LOST = 'cd'.repeat(32)
const SENT = sampleSent({ txid: PAID, satoshisSent: 20_000 })
const TEA = { slug: 'TEA', name: 'Tea', description: '' }

/** The txid of each order's payment, or "balance". */
let orders: string[]
let answerTo: (pay: string) => [status: number, body: object]
let available: object | Promise<object>
let boards: object[]
let facade: FakeFacade
let putBack: () => void

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  orders = []
  available = { available: true }
  boards = []
  answerTo = (pay) => (pay === 'balance' ? [402, { payTo: '1abc', priceSats: 20_000 }] : [200, { ok: true }])
  putBack = useRequest(async (url, init) => {
    if (url.endsWith('/available')) return Response.json(await available)
    if (url.endsWith('/api/boards')) return Response.json({ boards })
    if (url.includes(LOST)) return new Response('', { status: 404 })
    const { pay } = JSON.parse(String(init?.body))
    orders.push(pay)
    const [status, body] = answerTo(pay)
    if (status === 200 && !('status' in body)) boards = [{ slug: 'TEA', owner: '1me' }]
    return Response.json(body, { status })
  })
  facade = fakeFacade({
    wallet: {
      state: newWalletState(),
      identityAddress: { pub: '', address: '1me' },
      signRecord: async (record) => ({ ...record, pub: '', sig: '' }),
      send: SENT,
    },
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

/** Buys a board, skipping all waiting times. Returns the board, or the message of the error. */
async function buy(agree = async (_: number) => true): Promise<unknown> {
  const bought = buyBoard('1me', TEA, agree).catch((error: Error) => error.message)
  await vi.runAllTimersAsync()
  return bought
}
const payments = () => facade.argsOf('wallet.send').length

test('nothing is paid if the user does not agree to the price, or if the board is taken', async () => {
  const agree = vi.fn(async () => false)
  expect(await buy(agree)).toBeNull()
  expect(agree).toHaveBeenCalledWith(20_000, '')
  available = { available: false, reason: '/TEA is taken' }
  expect(await buy()).toBe('/TEA is taken')
  expect(payments()).toBe(0)
})

test('if the user switches wallets after the yes, no board is paid for', async () => {
  const agree = async () => {
    facade.set({ wallet: { identityAddress: { pub: '', address: '1ben' } } })
    return true
  }
  expect(await buy(agree)).toContain('You switched to another wallet')
  expect(payments()).toBe(0)
})

test('two presses at once buy one board, and the lists of boards are told to update', async () => {
  const heard = vi.fn()
  const stop = listen('quenrix:boards', heard)
  await Promise.all([buy(), buy()])
  stop()
  expect(payments()).toBe(1)
  expect(heard).toHaveBeenCalled()
})

test.each([
  ['before', { available: false, reason: '/TEA is taken' }],
  ['after', { available: true }],
])('a board that an earlier press buys just %s the last look is not paid for again', async (_, seen) => {
  let endLook = () => {}
  const second = buy(async () => {
    available = new Promise((resolve) => {
      endLook = () => resolve(seen)
    })
    return true
  })
  await vi.runAllTimersAsync()
  available = { available: true }
  expect(await buy()).toEqual({ slug: 'TEA', txid: PAID })
  available = { available: false, reason: '/TEA is taken' }
  answerTo = () => [403, { error: '/tea/ is taken.' }]
  endLook()
  await vi.runAllTimersAsync()
  expect([await second, payments()]).toEqual([{ slug: 'TEA' }, 1])
})

test('if a lock ends the first payment for a board, a second press that waited for it buys the board', async () => {
  let lock = () => {}
  facade.set({
    wallet: {
      send: ({ onSigned }) => {
        onSigned?.({ txid: LOST, rawTx: 'beef' })
        return new Promise((_, reject) => {
          lock = () => reject(new Failure('locked', 'The wallet was locked.'))
        })
      },
    },
  })
  answerTo = (pay) =>
    pay === PAID ? [200, { ok: true }] : [pay === LOST ? 409 : 402, { payTo: '1abc', priceSats: 20_000 }]
  const first = buy()
  await vi.runAllTimersAsync()
  const second = buy()
  await vi.runAllTimersAsync()
  facade.set({ wallet: { send: SENT } })
  lock()
  expect(await first).toBe('The wallet was locked.')
  await vi.runAllTimersAsync()
  expect(await second).toEqual({ slug: 'TEA', txid: PAID })
  expect(payments()).toBe(2)
})

test('if the board or its price changes while the user is asked, nothing is paid without a new question', async () => {
  expect(
    await buy(async () => {
      available = { available: false, reason: '/TEA is taken' }
      return true
    }),
  ).toBe('/TEA is taken')
  expect(payments()).toBe(0)
  available = { available: true }
  let priceSats = 20_000
  answerTo = (pay) => (pay === 'balance' ? [402, { payTo: '1abc', priceSats }] : [200, {}])
  const agree = vi.fn(async () => {
    priceSats = 30_000
    return true
  })
  await buy(agree)
  expect(agree.mock.calls).toEqual([
    [20_000, ''],
    [30_000, ''],
  ])
  expect(facade.argsOf('wallet.send')).toMatchObject([[{ satoshis: 30_000 }]])
})

test('a payment that the network has not seen after eight looks is kept, and the next try does not pay again', async () => {
  answerTo = (pay) => (pay === 'balance' ? [402, { payTo: '1abc', priceSats: 20_000 }] : [409, {}])
  expect(await buy()).toMatch(/^The network has not seen your payment yet\. It is safe/)
  expect(orders).toEqual(['balance', 'balance', ...Array(8).fill(PAID)])
  answerTo = () => [200, {}]
  expect(await buy()).toEqual({ slug: 'TEA', txid: PAID })
  expect(orders).toHaveLength(11)
  expect(payments()).toBe(1)
})

test('if the network refuses a board, the app stops asking and says that the payment is kept', async () => {
  answerTo = (pay) => (pay === 'balance' ? [402, { payTo: '1abc', priceSats: 20_000 }] : [403, { error: 'No.' }])
  expect(await buy()).toBe('No. Your payment is kept: press Buy again for /tea/.')
  expect(orders).toHaveLength(3)
})

test.each<[number, object, string]>([
  [200, { status: 'maintenance' }, 'It is safe: try again in a minute with the same tag.'],
  [404, { error: 'Not Found', statusCode: 404 }, 'Your payment is kept: press Buy again for /tea/.'],
])(
  'an answer from a host in front of the network neither opens a board nor loses its payment: %i %j',
  async (status, body, said) => {
    answerTo = (pay) => (pay === 'balance' ? [402, { payTo: '1abc', priceSats: 20_000 }] : [status, body])
    expect(await buy()).toContain(said)
    answerTo = () => [200, { ok: true }]
    expect(await buy()).toEqual({ slug: 'TEA', txid: PAID })
    expect(payments()).toBe(1)
  },
)

test.each<[string, number, object]>([
  ['says the same again', 200, { status: 'granted' }],
  ['does not take the payment twice', 403, { error: 'That payment was used.' }],
])('a board that the network lists a little later counts as bought if the network %s', async (_, status, body) => {
  answerTo = (pay) => {
    if (pay === 'balance') return [402, { payTo: '1abc', priceSats: 20_000 }]
    if (orders.filter((one) => one === PAID).length === 1) return [200, { status: 'granted' }]
    boards = [{ slug: 'TEA', owner: '1me' }]
    return [status, body]
  }
  expect(await buy()).toEqual({ slug: 'TEA', txid: PAID })
})

test('the buyer of a board that somebody else got first is told who may have the money, and pays for the next board', async () => {
  const asked = [402, { payTo: '1abc', priceSats: 20_000 }] as [number, object]
  answerTo = (pay) => (pay === 'balance' ? asked : [403, { error: 'Taken.' }])
  boards = [{ slug: 'TEA', owner: '1ben' }]
  const told =
    'Taken. Somebody else was first. If your activity shows your payment, ask the people who run the network to send it back.'
  expect([await buy(), await buy(), payments()]).toEqual([told, told, 1])
  answerTo = (pay) => (pay === 'balance' ? asked : [200, { ok: true }])
  const next = buyBoard('1me', { ...TEA, slug: 'TEN' }, async () => true)
  await vi.runAllTimersAsync()
  expect([await next, payments()]).toEqual([{ slug: 'TEN', txid: PAID }, 2])
})

const lost = (at: number) => ({ id: 'TEA', txid: LOST, at, said: { address: '1me', name: 'Tea', description: '' } })

test.each([
  ['may have got', 0, expect.stringContaining('Another of your wallets may have paid for /tea/ already'), []],
  ['did not get in a day', 25, { slug: 'TEA', txid: PAID }, [[20_000, '']]],
])('a board that another wallet paid for and %s is not opened with that payment', async (_, hours, end, agreed) => {
  localStorage.setItem('quenrix.paid.boards.v1', JSON.stringify([lost(Date.now() - hours * 3_600_000)]))
  facade.set({ wallet: { identityAddress: { pub: '', address: '1ben' } } })
  const agree = vi.fn(async () => true)
  const bought = buyBoard('1ben', TEA, agree).catch((error: Error) => error.message)
  await vi.runAllTimersAsync()
  expect([await bought, agree.mock.calls]).toEqual([end, agreed])
  expect(orders).not.toContain(LOST)
})

test.each<[string, [number, object], hours: number, isPaidAgain: boolean]>([
  ['for a day', [403, { error: 'That pays the wrong address.' }], 25, true],
  ['for a day, by naming the price again', [402, { payTo: '1abc', priceSats: 20_000 }], 25, true],
  ['for an hour', [403, { error: 'That pays the wrong address.' }], 1, false],
  ['by a host in front of the network', [403, { error: 'Forbidden' }], 25, false],
  ['by a server that is down', [503, { error: 'Down for maintenance.' }], 25, false],
  ['by a server that has not seen it', [409, { error: 'Not here yet.' }], 25, false],
])('a payment refused %s (%j, after %i hours) is made again: %s', async (_, answer, hours, isPaidAgain) => {
  const notes = [lost(Date.now() - hours * 3_600_000)]
  localStorage.setItem('quenrix.paid.boards.v1', JSON.stringify(notes))
  answerTo = (pay) => {
    if (pay === 'balance') return [402, { payTo: '1abc', priceSats: 20_000 }]
    return pay === LOST ? answer : [200, { ok: true }]
  }
  // The wallet first says that the earlier payment went out.
  const before = new Failure('refused', 'You have paid this before.', { txid: LOST })
  let tries = 0
  facade.set({ wallet: { send: async () => (tries++ === 0 ? Promise.reject(before) : SENT) } })
  const agree = vi.fn(async () => true)
  const end = await buy(agree)
  if (isPaidAgain) expect(end).toEqual({ slug: 'TEA', txid: PAID })
  else expect(end).toMatch(/Your payment is kept|It is safe/)
  expect(agree.mock.calls).toEqual(isPaidAgain ? [[20_000, expect.stringContaining('you pay again')]] : [])
  expect(payments()).toBe(isPaidAgain ? 2 : 0)
  expect(readStoredJson('quenrix.paid.boards.v1')).toMatchObject(isPaidAgain ? [] : [{ txid: LOST }])
})

test('a board that belongs to somebody else does not count as bought after an empty answer', async () => {
  available = { available: false }
  boards = [{ slug: 'TEA', owner: '1other' }]
  answerTo = () => [200, { status: 'maintenance' }]
  expect(await buy()).toBe('The board was not created.')
  expect(payments()).toBe(0)
})

test('a payment whose answer was lost is used for the board, unless the miners lost it', async () => {
  facade.set({ wallet: { send: () => Promise.reject(new Failure('outcome-unknown', 'No answer.', { txid: LOST })) } })
  expect(await buy()).toBe('No answer.')
  answerTo = (pay) => (pay === 'balance' ? [402, { payTo: '1abc', priceSats: 20_000 }] : [503, {}])
  await buy()
  expect(orders).toEqual(['balance', 'balance', LOST])
  facade.set({ wallet: { state: { ...newWalletState(), unsent: [{ txid: LOST, at: 0, why: 'lost', sent: 1 }] } } })
  await buy()
  expect(orders.at(-1)).toBe('balance')
})

test('a board that was paid for is opened at the next start, but only for the wallet that paid', async () => {
  facade.set({ wallet: { identityAddress: { address: '1me', pub: '' } } })
  const asked = [402, { payTo: '1abc', priceSats: 20_000 }] as [number, object]
  answerTo = (pay) => (pay === 'balance' ? asked : [409, {}])
  await buy()
  orders = []
  answerTo = () => [200, {}]
  facade.set({ wallet: { identityAddress: { address: '1other', pub: '' } } })
  await finishBoards()
  expect(orders).toEqual([])
  facade.set({ wallet: { identityAddress: { address: '1me', pub: '' } } })
  await finishBoards()
  await finishBoards()
  expect(orders).toEqual([PAID])
  expect(readStoredJson('quenrix.paid.boards.v1')).toEqual([])
  // The board already belongs to the user, so don't tell them that it is taken.
  answerTo = () => [403, { error: '/tea/ is taken.' }]
  boards = [{ slug: 'TEA', owner: '1me' }]
  expect(await buy()).toEqual({ slug: 'TEA' })
  boards = [{ slug: 'TEA', owner: '1other' }]
  expect(await buy()).toBe('/tea/ is taken.')
})

test('a payment that can no longer go out does not keep the user from buying the board', async () => {
  const note = lost(Date.now() - 3_600_000)
  const notes = [{ ...note, said: { ...note.said, rawTx: 'beef' } }]
  localStorage.setItem('quenrix.paid.boards.v1', JSON.stringify(notes))
  answerTo = (pay) => {
    if (pay === 'balance') return [402, { payTo: '1abc', priceSats: 20_000 }]
    return pay === LOST ? [409, {}] : [200, {}]
  }
  // This payment may have gone out, so it must not be forgotten.
  facade.set({ wallet: { radioBroadcast: () => Promise.reject(new Failure('outcome-unknown', 'No answer.')) } })
  expect(await buy()).toMatch('It is safe')
  facade.set({ wallet: { radioBroadcast: () => Promise.reject(new Failure('refused', 'Missing inputs.')) } })
  expect(await buy()).toMatch('never went out')
  expect(await buy()).toEqual({ slug: 'TEA', txid: PAID })
})

test('a payment is not given up in its first ten minutes, even if neither miners nor services know it', async () => {
  facade.set({
    wallet: {
      send: ({ onSigned }) => {
        onSigned?.({ txid: LOST, rawTx: 'beef' })
        throw new Failure('outcome-unknown', 'No answer.')
      },
      radioBroadcast: new Failure('refused', 'Missing inputs.'),
    },
  })
  expect(await buy()).toBe('No answer.')
  answerTo = () => [409, {}]
  expect(await buy()).toMatch('It is safe')
  vi.setSystemTime(Date.now() + 600_000)
  expect(await buy()).toMatch('never went out')
})

test('a payment is noted as soon as it is signed, and is found again if the app ends before it leaves', async () => {
  const asked = [402, { payTo: '1abc', priceSats: 20_000 }] as [number, object]
  let ends: unknown = null
  facade.set({
    wallet: {
      send: ({ onSigned }) => {
        onSigned?.({ txid: LOST, rawTx: 'beef' })
        ends = readStoredJson('quenrix.paid.boards.v1')
        throw new TypeError('the page is gone')
      },
      radioBroadcast: LOST,
    },
  })
  expect(await buy()).toBe('the page is gone')
  expect(ends).toMatchObject([{ id: 'TEA', txid: LOST, said: { rawTx: 'beef' } }])
  // The network has never seen the payment. The same payment is sent again, instead of a new one.
  answerTo = (pay) =>
    pay === 'balance' ? asked : facade.argsOf('wallet.radioBroadcast').length > 0 ? [200, {}] : [409, {}]
  expect(await buy()).toEqual({ slug: 'TEA', txid: LOST })
  expect(facade.argsOf('wallet.radioBroadcast')).toEqual([['beef']])
  expect(payments()).toBe(1)

  // A payment that surely never went out is forgotten.
  answerTo = () => asked
  available = { available: true }
  facade.set({
    wallet: {
      send: ({ onSigned }) => {
        onSigned?.({ txid: LOST, rawTx: 'beef' })
        return new Failure('refused', 'The miners said no.')
      },
    },
  })
  expect(await buy()).toBe('The miners said no.')
  expect(readStoredJson('quenrix.paid.boards.v1')).toEqual([])
})
