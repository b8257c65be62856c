/*
 * Calls the bytes-keeping fetch on a made-up page and checks which way a call goes, what the phone
 * is asked, how its answer becomes a response, and when a call fails. The helper gives the page
 * one mock for the bridge's fetch and one for the phone's requests, then installs the replacement
 * over the first. The tests compare the mocks' calls or read the response. New mocks are made for
 * each page, so no counts carry over between tests.
 */
import { expect, test, vi } from 'vitest'
import { toBase64 } from '#common/bytes.ts'
import type { NativeAnswer, NativeRequest } from '#phone/plugins/web-requests.ts'
import { installWholeFetch } from './whole-fetch.ts'

const ANDROID = 'Mozilla/5.0 (Linux; Android 13; Mobile)'
/**
 * 255 and 128 are not valid UTF-8 here, so a detour through text would change them.
 */
const bytes = Uint8Array.of(0, 255, 128, 10)
const OCTETS = { 'content-type': 'application/octet-stream' }

function phonePage(answer: NativeAnswer | Promise<NativeAnswer> = { status: 200, data: '' }, userAgent = ANDROID) {
  const bridgeFetch = vi.fn(async (..._: Parameters<typeof fetch>) => new Response('by the bridge'))
  const native = vi.fn(async (_plugin: string, _method: string, _request: NativeRequest) => answer)
  const page = {
    fetch: bridgeFetch as typeof fetch,
    location: new URL('https://localhost/index.html') as unknown as Location,
    navigator: { userAgent } as Navigator,
    androidBridge: {},
    CapacitorWebFetch: fetch,
    Capacitor: { nativePromise: native },
  }
  installWholeFetch(page)
  // `sent` is a function because the mock has no calls until the test has used `page.fetch`.
  return { page, bridgeFetch, native, sent: () => native.mock.calls[0]?.[2] }
}

test.each<[string, string, RequestInit | undefined, boolean, string?]>([
  [
    'JSON text',
    'https://a.test/',
    { method: 'POST', body: '{}', headers: { 'content-type': 'application/json' } },
    false,
  ],
  ['bytes', 'https://a.test/', { method: 'post', body: bytes, headers: OCTETS }, true],
  ['bytes without a type', 'https://a.test/', { method: 'PUT', body: bytes.buffer }, true],
  ['a blob', 'https://a.test/', { method: 'POST', body: new Blob([bytes]) }, true],
  [
    'bytes that are text',
    'https://a.test/',
    { method: 'POST', body: bytes, headers: { 'content-type': ' Text/plain' } },
    false,
  ],
  ['bytes on Android 7', 'https://a.test/', { method: 'POST', body: bytes }, false, 'Android 7.1'],
  [
    'text that asks for bytes',
    'https://a.test/',
    { method: 'POST', body: '{}', headers: { accept: 'application/octet-stream' } },
    true,
  ],
  ['an aggregation', 'https://a.test/', { method: 'POST', headers: { 'x-aggregation': ' Yes ' } }, true],
  [
    'a form',
    'https://a.test/',
    { method: 'POST', body: new URLSearchParams('a=1'), headers: { 'x-aggregation': 'yes' } },
    false,
  ],
  ['the page itself', '/upload', { method: 'POST', body: bytes }, false],
  ['a GET', 'https://a.test/', { headers: { accept: 'application/octet-stream' } }, false],
  ['no options', 'https://a.test/', undefined, false],
  ['no address', 'https://', { method: 'POST', body: bytes }, false],
])("only requests with bytes go past the phone's bridge: %s to %s", async (_, url, options, isNative, userAgent) => {
  // An undefined answer or user agent selects the helper's default, so rows without a user agent
  // run as Android 13.
  const { page, bridgeFetch, native } = phonePage(undefined, userAgent)
  await page.fetch(url, options)
  // Both counts are compared, so a call that goes both ways, or neither, fails too.
  expect([native.mock.calls.length, bridgeFetch.mock.calls.length]).toEqual(isNative ? [1, 0] : [0, 1])
})

test('bytes arrive unchanged, in requests and in answers', async () => {
  // The status is a string and the base64 ends in a line break: the first must become a number,
  // and the second must be removed before decoding.
  const { page, sent } = phonePage({
    status: '201',
    data: `${toBase64(bytes)}\n`,
    headers: { 'X-A': 'b' },
    url: 'https://b.test/',
  })
  // No content type is given, so the request must name application/octet-stream itself.
  const answer = await page.fetch('https://a.test/x', {
    method: 'POST',
    body: bytes,
    headers: { 'x-key': '1' },
    redirect: 'manual',
  })
  expect(sent()).toEqual({
    url: 'https://a.test/x',
    method: 'POST',
    headers: { 'x-key': '1', 'Content-Type': 'application/octet-stream' },
    data: toBase64(bytes),
    dataType: 'file',
    responseType: 'arraybuffer',
    disableRedirects: true,
  })
  // A constructed Response has an empty `url`, so this one was set afterwards, from the phone's
  // answer and not from the address that was called.
  expect([answer.status, answer.url, answer.headers.get('x-a')]).toEqual([201, 'https://b.test/', 'b'])
  expect(new Uint8Array(await answer.arrayBuffer())).toEqual(bytes)
})

// Parsed JSON is turned back into text, and an error's words are not decoded as base64. A 204 must
// drop its data, because a Response with that status can't have a body.
test.each<[string, NativeAnswer, string]>([
  ['parsed JSON', { status: 200, headers: { 'CONTENT-TYPE': 'application/json' }, data: { a: [1] } }, '{"a":[1]}'],
  ['an error in words', { status: 500, error: true, data: 'Out of order' }, 'Out of order'],
  ['nothing', { status: 204, data: 'AAAA' }, ''],
])('an answer of %s can be read as text', async (_, answer, text) => {
  expect(await (await phonePage(answer).page.fetch('https://a.test/', { method: 'POST', body: bytes })).text()).toBe(
    text,
  )
})

// A missing status counts as 0, below the accepted 200 to 599. 302 lies inside that range, so only
// the check for unwanted redirects stops it.
test.each<[string, NativeAnswer, RequestInit, string]>([
  ['no status', {}, {}, 'Failed to fetch'],
  ['a redirect that was not wanted', { status: 302 }, { redirect: 'error' }, 'the host answered with a redirect'],
])('a request fails after an answer with %s', async (_, answer, options, message) => {
  const call = phonePage(answer).page.fetch('https://a.test/', { method: 'POST', body: bytes, ...options })
  await expect(call).rejects.toThrow(message)
})

test('an aborted call fails at once with its reason, even if the phone has not finished it', async () => {
  // This answer never settles, so only the signal can end the call.
  const { page } = phonePage(new Promise<NativeAnswer>(() => {}))
  const abort = new AbortController()
  const call = page.fetch('https://a.test/', { method: 'POST', body: bytes, signal: abort.signal })
  // The call is still waiting for its body's bytes here, so the signal is already aborted when the
  // phone's request is due.
  abort.abort(new Error('Too slow.'))
  await expect(call).rejects.toThrow('Too slow.')
})

test("fetch is only replaced on pages with the phone's bridge, and only once", () => {
  const plain = { fetch, location: {} as Location, navigator: { userAgent: ANDROID } as Navigator }
  installWholeFetch(plain)
  expect(plain.fetch).toBe(fetch)
  const { page } = phonePage()
  const whole = page.fetch
  // Without the mark on the first replacement, this would wrap it in a second one.
  installWholeFetch(page)
  expect(page.fetch).toBe(whole)
})
