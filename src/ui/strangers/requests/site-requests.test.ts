import '../../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { openChannel } from './channel.ts'
import type { Question } from './request.ts'
import { SITE_REQUESTS } from './site-requests.ts'
import { todRequests, triedStore } from './tod-requests.ts'

const TXID = 'ab'.repeat(32)
const pay = { to: IDENTITY.address, sats: 250_000 }

test.each([
  ['varnok', { op: 'rooms' }, undefined, 'Only the network’s own app may ask that.'],
  ['market-me', {}, 'Tell "Shop" who you are?', 'Not done.'],
  ['market-shipping', { order: TXID }, 'Show "Shop" where to ship an order?', 'Not done.'],
  ['pay', pay, 'Pay 0.0025 BSV for "Shop"?', 'Not done.'],
])('a page that asks for "%s" gets nothing without a yes', async (type, fields, title, error) => {
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const asked: Question[] = []
  const heard: unknown[] = []
  const channel = openChannel({
    table: { ...todRequests(triedStore(), () => false), ...SITE_REQUESTS },
    page: { name: '"Shop"', address: `site that asks ${type}`, proven: true },
    ask: async (question) => asked.push(question) < 0,
    post: (message) => heard.push(message),
  })
  channel.hear({ type, id: 1, ...fields })
  await vi.waitFor(() => expect(heard).toMatchObject([{ ok: false, error }]))
  expect(asked[0]?.title).toBe(title)
})

test('the user is asked before a refused purchase or sale could tell a page who they are', async () => {
  const row = { txid: TXID, title: 'Mug', price: 5, kind: 'good', seller: IDENTITY.address, active: true }
  const putBack = answerRequests(async () => Response.json({ listing: row, offers: [] }))
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const heard: Record<string, unknown> = {}
  for (const [type, address] of [
    ['market-buy', IDENTITY.address],
    ['market-delist', '1Kx9pQmT2sVbW3nDfLrEoYcGu5HjZ87fRa'],
    ['market-accept', IDENTITY.address],
  ] as const) {
    row.seller = address
    const asked: string[] = []
    const answers: object[] = []
    const channel = openChannel({
      table: SITE_REQUESTS,
      page: { name: '"Shop"', address: `shop that tries ${type}` },
      ask: async ({ title }) => asked.push(title) < 0,
      post: (message) => answers.push(message),
    })
    channel.hear({ type, id: 1, listing: TXID, offer: 'cd'.repeat(32) })
    await vi.waitFor(() => expect(answers).toMatchObject([{ error: 'Not done.' }]))
    heard[type] = asked
  }
  const who = ['Tell "Shop" who you are?']
  expect(heard).toEqual({ 'market-buy': who, 'market-delist': who, 'market-accept': who })
  putBack()
})

test('if a small app is closed while a payment for it is made, the shell says that it was paid', async () => {
  let arrive = () => {}
  const sent = new Promise<void>((resolve) => {
    arrive = resolve
  })
  const facade = fakeFacade({ wallet: { send: () => sent.then(() => ({ txid: TXID }) as never) } })
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  const channel = openChannel({
    table: todRequests(triedStore(), () => false),
    page: { name: '"Shop"', address: 'tod:shop' },
    ask: async () => true,
    post: () => {},
  })
  channel.hear({ type: 'pay', id: 1, ...pay })
  await vi.waitFor(() => expect(facade.argsOf('wallet.send')).toHaveLength(1))
  channel.end()
  arrive()
  await vi.waitFor(() => expect(told).toEqual(['Paid 0.0025 BSV for "Shop".']))
  stop()
})
