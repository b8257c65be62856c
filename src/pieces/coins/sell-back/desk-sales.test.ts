// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure, messageOf, txidOfBefore } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { phone } from '#phone/phone.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { deskSales, finishDeskSales, sellBackOnce, sendToDesk, settle } from './desk-sales.ts'

const quote = {
  sellBack: true,
  why: '',
  deskAddress: '1desk',
  amt: '500',
  payout: 980,
  canSell: 1,
  asked: 1,
  covered: 1,
}
const order = { launch: 'launch', token: 'token', sym: 'TACO', dec: 0, quote }
const once = { tries: 1, between: 0 }

type Answer = () => Response
const says = (status: number, body: unknown) => () => Response.json(body, { status })
const PAID = says(200, { ok: true, paid: 980 })

let asked: unknown[] = []
let answers: Answer[] = []
let putBack = () => {}
beforeEach(() => {
  asked = []
  putBack = answerRequests(async (_, init) => {
    asked.push(JSON.parse(String(init?.body)))
    const answer = answers.shift()
    if (!answer) throw new TypeError('no connection')
    return answer()
  })
})
afterEach(() => {
  putBack()
  deskSales.drop(() => true)
})

const facadeWith = (receiveAddress: Error | { address: string; path: string; sourceId: string }) =>
  fakeFacade({
    wallet: { receiveAddress, sendToken: { txid: 'aa', rawTx: '01', fee: 1, broadcast: true, reference: '' } },
  })
const home = { address: '1home', path: '', sourceId: '' }

test('no coins are sold if there is no address for the money', async () => {
  const facade = facadeWith(new Error('no address'))
  await expect(sendToDesk(order)).rejects.toThrow('no address')
  expect(facade.argsOf('wallet.sendToken')).toEqual([])
})

test('coins only go to another desk than before if the user agrees, whichever coin it is', async () => {
  const facade = facadeWith(home)
  const said = vi.spyOn(phone.dialogs, 'confirm').mockResolvedValue(false)
  await sendToDesk(order)
  await sendToDesk({ ...order, launch: 'another' })
  const toThief = { ...order, launch: 'a third', quote: { ...quote, deskAddress: '1thief' } }
  await expect(sendToDesk(toThief)).rejects.toThrow('Nothing was paid or sent')
  expect([said.mock.calls.length, facade.argsOf('wallet.sendToken').length]).toEqual([1, 2])
})

test('a sale whose answer was lost is remembered', async () => {
  const facade = facadeWith(home)
  facade.set({ wallet: { sendToken: new Failure('outcome-unknown', 'No answer.', { txid: 'bb' }) } })
  await expect(sendToDesk(order)).rejects.toThrow('No answer.')
  expect(deskSales.all()).toMatchObject([{ transfer: 'bb', payTo: '1home', unsure: true }])
})

test('a sale is remembered even if the phone ends the app before there is an answer', async () => {
  const facade = facadeWith(home)
  const leave = new Promise<void>((left) => {
    const sendToken = ({ onSigned }: { onSigned?: OnSigned }) => {
      onSigned?.({ txid: 'cc', rawTx: '01' })
      left()
      return new Promise<never>(() => {})
    }
    facade.set({ wallet: { sendToken } })
  })
  void sendToDesk(order)
  await leave
  expect(deskSales.all()).toMatchObject([{ transfer: 'cc', payTo: '1home', unsure: true }])
})

test('a sale that the desk cannot answer now is finished when the app is opened again', async () => {
  facadeWith(home)
  answers = [
    says(500, { error: 'Bad gateway' }),
    () => new Response('<html>', { status: 404 }),
    says(200, { status: 'maintenance' }),
    says(409, { error: 'The transfer is NOT CONFIRMED' }),
  ]
  const sale = await sendToDesk(order)
  // There are four answers, so the fifth try fails as if there were no connection.
  expect(await settle(sale, { tries: 5, between: 0 })).toBeNull()
  expect(deskSales.all()).toEqual([sale])
  answers = [PAID]
  await finishDeskSales(once)
  expect(deskSales.all()).toEqual([])
  expect(asked.at(-1)).toEqual({ transfer: 'aa', payTo: '1home', slices: 1, raw: '01' })
})

test('a sale that the desk refuses stays on the list with the reason, and can be tried again', async () => {
  facadeWith(home)
  answers = [says(400, { error: 'Those are not its coins.' })]
  const sale = await sendToDesk(order)
  await expect(settle(sale, once)).rejects.toThrow('Those are not its coins.')
  const [kept = sale] = deskSales.all()
  expect(kept.refused).toBe('Those are not its coins.')
  answers = [PAID]
  expect(await settle(kept, once)).toBe(980)
  expect(deskSales.all()).toEqual([])
})

test('no coins are sold if the device has no room to note the sale, and a sale that was noted stays when it fills up', async () => {
  const facade = facadeWith(home)
  const stored = new Map<string, string>()
  const kept = () => JSON.parse(stored.get('quenrix.deskSales.v1') ?? '[]')
  let room = 2
  const setItem = (key: string, text: string) => {
    if (text.length > room) throw new Error('full')
    stored.set(key, text)
  }
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null, setItem })
  const rawTx = '01'.repeat(200)
  const left: string[] = []
  const sendToken = ({ onSigned }: { onSigned?: OnSigned }) => {
    onSigned?.({ txid: 'dd', rawTx })
    left.push('dd')
    return { txid: 'dd', rawTx, fee: 1, broadcast: true, reference: '' }
  }
  facade.set({ wallet: { sendToken } })
  await expect(sendToDesk(order)).rejects.toThrow('no room left to keep your sale')
  expect([left, deskSales.all()]).toEqual([[], []])
  room = 200
  const sale = await sendToDesk(order)
  expect(kept()).toMatchObject([{ transfer: 'dd', payTo: '1home' }])
  answers = [says(400, { error: 'No. '.repeat(100) })]
  await expect(settle(sale, once)).rejects.toThrow('No.')
  expect(kept()).toMatchObject([{ transfer: 'dd', payTo: '1home' }])
  vi.unstubAllGlobals()
})

test('the user is told that their coins have left, whether the desk has not seen them yet or refuses to pay', async () => {
  const facade = facadeWith(home)
  facade.set({ wallet: { signer: { ...IDENTITY, via: 'quenrix' } } })
  const telling = { patience: once, onSent: () => {}, paidText: () => 'Sold.', openText: () => 'Not paid yet.' }
  answers = [says(409, { error: 'not confirmed yet' })]
  expect(await sellBackOnce(order, telling)).toBe('Not paid yet.')
  deskSales.drop(() => true)
  answers = [says(409, { error: 'Somebody sold that slice first.' })]
  const refusal = await sellBackOnce(order, telling).catch((error: unknown) => error)
  expect([messageOf(refusal), txidOfBefore(refusal)]).toEqual([
    expect.stringContaining('did not pay for them (Somebody sold that slice first). Ask again'),
    deskSales.all()[0]?.transfer,
  ])
})

test('if the desk refuses an earlier sale, the next try says so and sells nothing, and the one after that sells', async () => {
  const facade = facadeWith(home)
  facade.set({ wallet: { signer: { ...IDENTITY, via: 'quenrix' } } })
  const telling = { patience: once, onSent: () => {}, paidText: () => 'Sold.', openText: () => 'Not paid yet.' }
  deskSales.add({
    launch: 'launch',
    token: 'token',
    transfer: 'bb',
    payTo: '1home',
    slices: 1,
    sym: 'TACO',
    amt: '500',
    dec: 0,
    unsure: true,
  })
  answers = [says(409, { error: 'Sold before.' }), says(409, { error: 'Sold before.' }), PAID]
  await finishDeskSales(once)
  const refusal = await sellBackOnce(order, telling).catch((error: unknown) => error)
  expect([txidOfBefore(refusal), facade.argsOf('wallet.sendToken')]).toEqual(['bb', []])
  expect(await sellBackOnce(order, telling)).toBe('Sold.')
})

test.each([
  ['trade panel', 'token tools', 'launch', 'token'],
  ['token tools', 'trade panel', 'token', 'launch'],
])('if the answer was lost, coins that the %s sold are not sold again by the %s', async (_, _other, first, second) => {
  const facade = facadeWith(home)
  const unheard = new Failure('outcome-unknown', 'No answer.', { txid: 'bb' })
  facade.set({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, sendToken: unheard } })
  const telling = { patience: once, onSent: () => {}, paidText: () => 'Sold.', openText: () => 'Not paid yet.' }
  await expect(sellBackOnce({ ...order, launch: first }, telling)).rejects.toThrow('No answer.')
  answers = [PAID]
  expect(await sellBackOnce({ ...order, launch: second }, telling)).toBe('Sold.')
  expect([facade.argsOf('wallet.sendToken').length, deskSales.all()]).toEqual([1, []])
})
