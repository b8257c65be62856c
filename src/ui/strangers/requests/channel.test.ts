import { afterEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { openChannel, type PageIdentity } from './channel.ts'
import { type Question, type RequestTable, row } from './request.ts'

const CHAT = `${'ab'.repeat(32)}_0`
const table: RequestTable = {
  buy: row({
    check: ({ what }) => String(what),
    question: (what) => ({ title: what, detail: '' }),
    load: async () => (what) => `${what} bought`,
  }),
  chat: { only: 'varnok', answer: async () => ({ value: 'letters' }) },
}

function open(page: Partial<PageIdentity> = {}) {
  const asked: { question: Question; answer: (yes: boolean) => void }[] = []
  const heard: unknown[] = []
  const channel = openChannel({
    table,
    page: { name: '"Shop"', address: CHAT, proven: true, ...page },
    ask: (question) => new Promise((answer) => asked.push({ question, answer })),
    post: (message) => heard.push(message),
  })
  return { channel, asked, heard }
}

afterEach(() => vi.useRealTimers())

test('the questions of a page are asked one by one, and a "no" also refuses those that wait', async () => {
  vi.useFakeTimers()
  const { channel, asked, heard } = open({ address: 'tod:tea' })
  for (const [id, what] of ['tea', 'milk', 'sugar'].entries()) channel.hear({ type: 'buy', id, what })
  await vi.advanceTimersByTimeAsync(0)
  expect(asked.map(({ question }) => question.title)).toEqual(['tea'])
  asked[0]?.answer(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(asked.map(({ question }) => question.title)).toEqual(['tea', 'milk'])
  asked[1]?.answer(false)
  await vi.advanceTimersByTimeAsync(0)
  expect(asked).toHaveLength(2)
  expect(heard).toEqual([
    { type: 'buy-re', id: 0, ok: true, value: 'tea bought' },
    { type: 'buy-re', id: 1, ok: false, error: 'Not done.' },
    { type: 'buy-re', id: 2, ok: false, error: 'Not done.' },
  ])
  await vi.advanceTimersByTimeAsync(5000)
  channel.hear({ type: 'buy', id: 3, what: 'bread' })
  await vi.advanceTimersByTimeAsync(0)
  expect(asked).toHaveLength(3)
})

test('a page may have 30 requests running, and any more are refused at once', async () => {
  const { channel, asked, heard } = open()
  for (let id = 0; id < 40; id++) channel.hear({ type: 'buy', id, what: 'tea' })
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  expect(heard).toHaveLength(10)
  expect(heard[0]).toMatchObject({ id: 30, ok: false })
})

test('a page cannot ask sooner after a "no" by loading itself again, nor by leaving while it asks', async () => {
  vi.useFakeTimers()
  const questions: number[] = []
  const load = async (address: string, wait = 0, page: Partial<PageIdentity> = {}) => {
    await vi.advanceTimersByTimeAsync(wait)
    const { channel, asked } = open({ address, ...page })
    channel.hear({ type: 'buy', id: 1, what: 'tea' })
    await vi.advanceTimersByTimeAsync(0)
    questions.push(asked.length)
    return { no: () => asked[0]?.answer(false), leave: () => channel.end() }
  }
  ;(await load('tod:no')).no()
  await load('tod:no')
  await load('tod:no', 5000)
  const { leave, no } = await load('tod:gone')
  leave()
  // When a page is closed, its question disappears, which counts as a no.
  no()
  await load('tod:gone')
  expect(questions).toEqual([1, 0, 1, 1, 0])

  // All .void sites have the same address here.
  questions.length = 0
  ;(await load('void:', 0, { voidKey: 'tea' })).no()
  await load('void:', 0, { voidKey: 'tea' })
  await load('void:', 0, { voidKey: 'milk' })
  expect(questions).toEqual([1, 0, 1])
})

test('a "yes" does nothing if the page is gone by then', async () => {
  const { channel, asked, heard } = open()
  channel.hear({ type: 'buy', id: 1, what: 'tea' })
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  channel.end()
  expect(asked[0]?.question.gone?.aborted).toBe(true)
  asked[0]?.answer(true)
  await new Promise((done) => setTimeout(done))
  expect(heard).toEqual([])
})

test.each([
  ['the app at its known address', {}, true],
  ['a page that only a server vouches for', { proven: false }, false],
  ['another site', { address: `${'ab'.repeat(32)}_1` }, false],
])('a request for the chat is only answered if the chat app itself asks: %s', async (_, page, ok) => {
  setHosts({ chainApps: [`varnok=${CHAT}:02${'ab'.repeat(32)}`] })
  const { channel, heard } = open(page)
  channel.hear({ type: 'chat', id: 1 })
  await vi.waitFor(() => expect(heard).toMatchObject([{ type: 'chat-re', ok }]))
})

test.each([[null], ['buy'], [{ type: 'toString' }], [{ type: 7 }]])('%j is not a request', (message) =>
  expect(open().channel.hear(message)).toBe(false),
)
