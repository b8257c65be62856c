/*
 * Checks when `call` and `submit` turn to a second endpoint and when they stay with the first.
 * Requests go to a fake that notes the endpoint's letter in `asked` and answers after the delay in
 * `answersAfter`. The clock is fake as well, so tests with delays start the call without awaiting
 * it and only then move time on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { call, type RpcNetwork, submit } from './json-rpc.ts'

let restore = () => {}
let asked: string[] = []
/** Milliseconds until each endpoint answers with its own name. An endpoint that is missing here never answers. */
let answersAfter: Record<string, number> = {}
let count = 0
/** Each test has its own endpoints, because slow ones are remembered for a while. */
let network: RpcNetwork

beforeEach(() => {
  vi.useFakeTimers()
  asked = []
  count += 1
  const urls = ['a', 'b'].map((name) => `https://${name}.test/${count}`)
  network = { name: 'Chain', endpoints: () => urls, busy: [] }
  restore = useRequest(async (url) => {
    const name = new URL(url).hostname[0] ?? ''
    asked.push(name)
    await new Promise((resolve) => name in answersAfter && setTimeout(resolve, answersAfter[name]))
    return Response.json({ result: name })
  })
})
afterEach(() => {
  restore()
  vi.useRealTimers()
})

test.each([
  ['the first answers in time', { a: 2_000, b: 0 }, 2_000, 'a', 'a'],
  ['the first is silent', { b: 500 }, 3_500, 'b', 'ab'],
  ['the first answers late, but still before the next one', { a: 4_000, b: 9_000 }, 4_000, 'a', 'ab'],
])('the next node is only asked if the first one is slow: %s', async (_, speeds, ms, by, who) => {
  answersAfter = speeds
  const answer = vi.fn()
  void call(network, 'balance', []).then(answer)
  // Stopping one millisecond short pins the exact time. If `a` is silent, `b` is asked after 3,000
  // ms and answers 500 ms later, so there must be nothing at 3,499.
  await vi.advanceTimersByTimeAsync(ms - 1)
  expect(answer).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(answer).toHaveBeenCalledWith(by)
  expect(asked.join('')).toBe(who)
})

test('a node that was silent is asked last for a minute, and then first again', async () => {
  answersAfter = { b: 0 }
  const ask = async () => {
    asked = []
    const answer = call(network, 'balance', [])
    await vi.advanceTimersByTimeAsync(4_000)
    await answer
    return asked.join('')
  }
  // The first round waits 3,000 ms for `a`, marks it slow and takes the answer of `b`. The second
  // round starts with `b`, which answers at once.
  expect([await ask(), await ask()]).toEqual(['ab', 'b'])
  // `a` was marked at 3,000 ms and both rounds end at 8,000, so by 68,000 the mark is older than
  // `SLOW_FOR_MS`.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await ask()).toBe('ab')
})

test.each([
  ['to take a payment', () => submit(network, 'send', [])],
  ['whether it has a payment', () => call(network, 'eth_getTransactionByHash', [])],
])('only one node at a time is asked %s', async (_, ask) => {
  // Far longer than `PROMPT_MS`: through `callPromptly`, `b` would be asked too.
  answersAfter = { a: 15_000, b: 0 }
  const done = ask()
  await vi.advanceTimersByTimeAsync(15_000)
  await done
  expect(asked).toEqual(['a'])
})

test.each([
  ['every node turned away unread was not made', 429, 429, 'busy'],
  ['one node may have taken is unsure', 502, 429, 'outcome-unknown'],
])('a payment that %s', async (_, first, second, code) => {
  restore()
  // `push` returns the new length, so only the first request gets `first`. A 502 sets `lost`, and
  // the 429 after it does not clear that.
  restore = useRequest(async () => new Response('', { status: asked.push('') === 1 ? first : second }))
  await expect(submit(network, 'send', [])).rejects.toMatchObject({ code })
})
