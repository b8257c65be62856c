/*
 * Checks how requests reach the reader's two hosts and how their answers are understood: fallback
 * and time limits, batches of sponsored records, typed addresses, token lists and error texts. A
 * stub takes the place of the network: it records each request in `asked` and replies with
 * whatever `answer` returns at that moment, so a test can change the reader's behaviour halfway
 * through. Both variables are reset before each test, and the stub and any fake clock are removed
 * afterwards. Tests about time move the fake clock instead of waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hosts } from '#common/hosts.ts'
import { request, useRequest } from '#common/request.ts'
import { listOf, or, record, words } from '#common/shape.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { askReader, jsonPost, readerAnswer, reasonIn } from './answer.ts'
import { isFeaturer } from './featurer.ts'
import { readHeldTokens } from './held-tokens.ts'
import { fetchReaderJson, readerFetch, SPONSOR_PATH } from './reader.ts'
import { resolveAddress } from './resolve-address.ts'
import { SponsorQueue } from './sponsor-queue.ts'
import { setViewAsMember } from './view-as-member.ts'

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

let asked: { url: string; init: RequestInit | undefined }[] = []
let answer: (url: string) => Response | Promise<Response> = () => json({})
let putBack: () => void

beforeEach(() => {
  asked = []
  answer = () => json({})
  putBack = useRequest(async (url, init) => {
    asked.push({ url, init })
    return answer(url)
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

const isFirst = (url: string) => url.startsWith(hosts.reader)

// A 404 is an answer, so it is returned after one request. A status from 500 up, or a rejected
// request, leads to a second request, whose 200 is returned.
test.each([
  ['a refusal', () => json({}, 404), 404, 1],
  ['a broken host', () => json({}, 502), 200, 2],
  ['no connection', () => Promise.reject(new TypeError('fetch failed')), 200, 2],
])('the second reader is asked only when the first cannot answer: %s', async (_, first, status, requests) => {
  answer = (url) => (isFirst(url) ? first() : json({}))
  expect((await readerFetch('/api/x')).status).toBe(status)
  expect(asked).toHaveLength(requests)
})

test('the second reader is asked once the first has been silent for twelve seconds', async () => {
  vi.useFakeTimers()
  // This stub replaces the recording one for a while. The first host settles only when its signal
  // aborts, as a real hanging request would, so the second host's turn depends on the deadline
  // alone.
  const hanging = useRequest((url, init) =>
    isFirst(url)
      ? new Promise((_, fail) => init?.signal?.addEventListener('abort', () => fail(init.signal?.reason)))
      : Promise.resolve(json({})),
  )
  let done = false
  const reading = readerFetch('/api/x').then(() => {
    done = true
  })
  // The deadline is 12,000 ms: at 11,900 nothing may have happened yet, and at 12,100 the second
  // host has answered.
  await vi.advanceTimersByTimeAsync(11_900)
  expect(done).toBe(false)
  await vi.advanceTimersByTimeAsync(200)
  await reading
  hanging()
})

test('fetchReaderJson returns the first answer that is JSON, and asks nobody else after a refusal', async () => {
  answer = (url) => (isFirst(url) ? new Response('<html>') : json({ ok: 1 }))
  expect(await fetchReaderJson('/api/x')).toEqual({ ok: 1 })
  answer = () => json({}, 401)
  await expect(fetchReaderJson('/api/x')).rejects.toThrow('the reader answered 401')
  answer = () => json({}, 503)
  await expect(fetchReaderJson('/api/x')).rejects.toThrow('the reader answered 503')
  // Two requests for the page that is not JSON, one for the 401, which ends the search, and two
  // for the 503.
  expect(asked).toHaveLength(5)
})

test('the login page of a Wi-Fi is not read as an empty list, nor as a refusal of what was sent', async () => {
  answer = () => new Response('<html>Welcome to the train</html>')
  // A missing list may be read as an empty one here, so without a check of the whole answer the
  // login page would pass as "no entries".
  const lists = or(listOf(words), [])
  await expect(askReader('/api/x', record({ lists }))).rejects.toThrow('makes no sense')
  expect(await readerAnswer('/api/x')).toMatchObject({ ok: false })
  // After a post, the same page counts as success with an empty body: calling it a refusal would
  // suggest that the record was not accepted.
  expect(await readerAnswer('/api/x', jsonPost({}))).toMatchObject({ ok: true, body: {} })
})

test('the view as a member is sent in a header, next to those of the caller', async () => {
  setViewAsMember(true)
  await readerFetch('/api/x', { headers: { accept: 'a/b' } })
  // The setting is remembered outside the test, so it must be switched off again, here also to
  // show that the header disappears.
  setViewAsMember(false)
  await readerFetch('/api/x')
  const headers = asked.map(({ init }) => Object.fromEntries(new Headers(init?.headers)))
  expect(headers).toEqual([{ accept: 'a/b', 'x-morvik-view': 'member' }, {}])
})

/**
 * Posts five records at the same time, and then a sixth. The first two are sent at once, each on its own; the next
 * three have to wait.
 */
async function postFive(page: () => Response): Promise<{ paths: string[]; answers: unknown[] }> {
  const paths: string[] = []
  const queue = new SponsorQueue(async (path, init) => {
    paths.push(path)
    // The single address echoes the body it got as the txid, which shows whose record was sent and
    // that the spaces around it were trimmed.
    return path === SPONSOR_PATH ? json({ txid: String(init.body) }) : page()
  }, SPONSOR_PATH)
  const post = async (n: number) => {
    const got = await queue.post({ method: 'POST', body: ` {"n":${n}} ` })
    return [got.status, await got.json()]
  }
  // All five are posted before any answer arrives. Posts 1 and 2 occupy the two senders, so 3, 4
  // and 5 are still waiting when a sender becomes free and takes them together.
  const answers = await Promise.all([1, 2, 3, 4, 5].map(post))
  // The sixth finds an empty queue and goes out alone, which shows that the queue still works
  // after the batch.
  await post(6)
  return { paths: paths.map((path) => path.replace('/api/sponsor/', '')), answers: answers.slice(2) }
}

const alone = [3, 4, 5].map((n) => [200, { txid: `{"n":${n}}` }])
const single = 'opreturn'

test('records that have to wait are sent together, and each gets its own answer', async () => {
  // One item for each of records 3, 4 and 5, in that order. The last has neither `ok` nor an
  // error, so its status 200 is raised to 400 and a standard text is filled in; otherwise a
  // failure would look like a success.
  const items = [{ ok: true, txid: 'c' }, { ok: false, status: 429, error: 'busy', fallback: true }, { status: 200 }]
  expect(await postFive(() => json({ items }))).toEqual({
    paths: [single, single, 'page', single],
    answers: [
      [200, { ok: true, txid: 'c' }],
      [429, { error: 'busy', fallback: true }],
      [400, { error: 'The record was not sent.' }],
    ],
  })
})

// With a 404 there are no items, and with one item for three records nobody can tell whose it is.
// Either way the three are sent again singly, so four single requests follow the page, the last
// being the sixth record.
test.each([
  ['is missing', () => json({}, 404)],
  ['gives too few answers', () => json({ items: [{ ok: true }] })],
])('records that have to wait are sent one by one if the address for several %s', async (_, page) => {
  expect(await postFive(page)).toEqual({
    paths: [single, single, 'page', single, single, single, single],
    answers: alone,
  })
})

const TXID = 'AB'.repeat(32)
const onion = (length: number) => `${'a'.repeat(length)}.onion`

// Transaction ids in chain addresses become lower case and their separator becomes "_", while void
// addresses keep their case. A ".void" or ".vyk" in the path of a web page does not count. An
// onion name needs at least 16 characters to get http; with 15 it is treated like any other host.
test.each([
  ['', null],
  [`void:${'z'.repeat(68)}.void/`, `void:${'z'.repeat(68)}.void`],
  [`see (https://${'z'.repeat(68)}.void#/tea).`, `void:${'z'.repeat(68)}.void#/tea).`],
  [`"${'z'.repeat(68)}.void".`, `void:${'z'.repeat(68)}.void`],
  [`${'z'.repeat(60)}.void`, `void:${'z'.repeat(60)}.void`],
  [`<${TXID}i0.void#${'k'.repeat(22)}>`, `void:${TXID}i0.void#${'k'.repeat(22)}`],
  ['https://a.example/tea.void', 'https://a.example/tea.void'],
  [`${TXID}i3`, `chain:${TXID.toLowerCase()}_3`],
  [`chain:${TXID}.0`, `chain:${TXID.toLowerCase()}_0`],
  ['HTTP://a.example/x.vyk', 'HTTP://a.example/x.vyk'],
  ['a.example', 'https://a.example'],
  [onion(16), `http://${onion(16)}`],
  [onion(15), `https://${onion(15)}`],
])('the address %s opens %s', async (typed, url) => {
  expect(await resolveAddress(typed)).toEqual({ url })
  expect(asked).toEqual([])
})

// App names are lowercased, but of a chain target only the kind is: "Site:Blog" becomes
// "site:Blog". Only web targets get the typed path "/a?b", and the final slash of "b.example/" is
// dropped first, to avoid a double one.
test.each([
  [{ registered: false }, { url: null, registered: false }],
  [
    { registered: true, target: 'APP:Chat-1' },
    { url: null, registered: true, app: 'chat-1' },
  ],
  [
    { registered: true, target: 'Site:Blog' },
    { url: null, registered: true, chain: 'site:Blog' },
  ],
  [
    { registered: true, target: '10.0.0.1:8080' },
    { url: 'http://10.0.0.1:8080/a?b', registered: true },
  ],
  [
    { registered: true, target: 'b.example/' },
    { url: 'https://b.example/a?b', registered: true },
  ],
])('a name is looked up without its path, and opens what it stands for: %o', async (told, resolved) => {
  answer = () => json(told)
  expect(await resolveAddress('https://Mine.VYK/a?b')).toEqual({ name: 'mine.vyk', ...resolved })
  expect(asked[0]?.url).toBe(`${hosts.reader}/api/name/resolve/mine.vyk`)
})

test('a name that cannot be looked up is not called free', async () => {
  answer = () => json({ error: 'down' }, 503)
  // `registered` has to be absent here, since false would mean that the name is free.
  expect(await resolveAddress('mine.vyk')).toEqual({ url: null, name: 'mine.vyk' })
})

test('users who may pick the featured apps still may while the reader does not answer', async () => {
  vi.useFakeTimers()
  answer = () => json({ featurer: true })
  // The calls are awaited in turn, so the second can use what the first learned: one request
  // serves both.
  expect([await isFeaturer('1a', 'https://r'), await isFeaturer('1a', 'https://r')]).toEqual([true, true])
  expect(asked).toHaveLength(1)
  vi.advanceTimersByTime(700_000)
  answer = () => json({}, 500)
  // The earlier yes for "1a" survives the failure, but "1b" was never confirmed and gets no.
  expect([await isFeaturer('1a', 'https://r'), await isFeaturer('1b', 'https://r')]).toEqual([true, false])
})

// Two hosts with 12 seconds each make 24.
test.each([
  ['both hosts of the reader', () => readerFetch('/api/x'), 24, 2],
  ['the first host alone', () => readerFetch('/api/x', { first: true }), 12, 1],
  ['any other service', () => request('https://tea.example/'), 20, 1],
])('a request that gets no answer ends after some time: it goes to %s', async (_, ask, seconds, requests) => {
  vi.useFakeTimers()
  answer = () =>
    new Promise((_, fail) => {
      // The request was recorded just before `answer` was called, so the last entry is the one
      // being answered.
      const signal = asked.at(-1)?.init?.signal
      signal?.addEventListener('abort', () => fail(signal.reason))
    })
  const end = vi.fn()
  // Not awaited, because the request can only end once the fake clock moves below.
  ask().catch(end)
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
  expect(end).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(end.mock.calls).toMatchObject([[{ name: 'TimeoutError' }]])
  expect(asked).toHaveLength(requests)
})

// Amounts are whole numbers of the smallest unit: 1234500 with 4 decimals is 123.4500, shown
// without the closing zeros. Text that is no number comes back unchanged.
test.each([
  ['1234500', 4, '123.45'],
  ['5', 3, '0.005'],
  ['1000000', 0, '1,000,000'],
  ['-1500', 3, '-1.5'],
  ['ten', 2, 'ten'],
] as const)('formatTokenAmount(%s, %i) is %s', (amount, decimals, text) => {
  expect(formatTokenAmount(amount, decimals)).toBe(text)
})

test('tokens with impossible decimals or amounts are left out', async () => {
  const token = { id: 'a', sym: 'A', protocol: 'bsv-21', dec: 2, confirmed: '5', pending: '0' }
  const tokens = [token, { ...token, dec: 1e9 }, { ...token, dec: -1 }, { ...token, confirmed: '-5' }]
  answer = () => json({ tokens })
  expect((await readHeldTokens(['1a'])).tokens).toEqual([token])
})

test('tokens are counted at all addresses, even if there are more than the reader takes at a time', async () => {
  const token = { id: 'a', sym: 'A', protocol: 'bsv-21', dec: 2, pending: '1' }
  answer = (url) => {
    const addresses = new URL(url).searchParams.get('addrs')?.split(',') ?? []
    // Refusing more than 40 makes the test fail if all 90 addresses are sent in one request.
    if (addresses.length > 40) return json({ error: 'That is more than 40 addresses.' }, 400)
    const by = addresses.map((addr) => ({ addr, confirmed: '5' }))
    const [failed] = addresses
    return json({
      tokens: [{ ...token, confirmed: String(5 * by.length), valueSats: by.length, by }],
      failed: [failed],
    })
  }
  const addresses = Array.from({ length: 90 }, (_, at) => `1a${at}`)
  const { tokens, failed } = await readHeldTokens(addresses)
  // The 90 addresses go out as 40, 40 and 10. Confirmed amounts add up to 200 + 200 + 50 = 450,
  // and the pending 1 of each answer to 3.
  expect(tokens).toMatchObject([{ id: 'a', confirmed: '450', pending: '3', valueSats: 90 }])
  expect([tokens[0]?.by?.map(({ addr }) => addr), failed]).toEqual([addresses, ['1a0', '1a40', '1a80']])
})

// Stock phrases of web servers tell a user nothing and give an empty reason. A sentence of the
// reader's own is kept, even if it contains "not found" or a number.
test.each<[object, string]>([
  [{ error: 'Not Found', statusCode: 404 }, ''],
  [{ error: 'Unauthorized' }, ''],
  [{ message: 'Bad Request' }, ''],
  [{ error: '404 page not found' }, ''],
  [{ error: 'HTTP Error 403: Forbidden.' }, ''],
  [{ error: 'not_found' }, ''],
  [{ error: 'error code: 1020' }, ''],
  [{ error: { code: 404, message: 'Not Found' } }, ''],
  [{}, ''],
  [{ error: 'Sold out.' }, 'Sold out.'],
  [{ error: 'That payment was not found.' }, 'That payment was not found.'],
  [{ error: 'nobody has #77' }, 'nobody has #77'],
])("the reason in the reader's answer %j is %j", (body, said) => expect(reasonIn({ body: { ...body } })).toBe(said))
