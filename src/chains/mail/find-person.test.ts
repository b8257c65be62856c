/*
 * Runs findPerson with invented fetchers in place of the network and checks which failure comes
 * out. The difference matters to callers: "busy" means that nobody could answer now, while the
 * other refusals are final answers about a name or domain. A name with a domain takes two
 * requests, first for the domain's lookup address and then for the person, so several fetchers
 * answer by URL or record what was asked.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { NO_NETWORK } from '#common/errors.ts'
import type { Request } from '#common/request.ts'
import { findPerson } from './find-person.ts'

// Fake time or a stubbed navigator left behind would change how the following tests run.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// The last address lacks {local}; the others contain it and have to be refused by isPublicAddress.
test.each([
  'http://mail.example/{local}',
  'https://192.168.1.1/{local}',
  'https://router/{local}',
  'https://{local}.mail.example/',
  'https://mail.example/',
])('a domain that has its people looked up at %s takes no mail', async (lookup) => {
  const asked: string[] = []
  const fetcher: Request = async (url) => {
    asked.push(url)
    return Response.json({ lookup })
  }
  await expect(findPerson('ann@mail.example', { reader: 'https://reader.example', fetcher })).rejects.toThrow(
    'mail.example does not take Vyk Mail.',
  )
  // Only the domain's own file was requested, so the name never went to the refused address.
  expect(asked).toEqual(['https://mail.example/.well-known/vykmail'])
})

// At another host, $420 is asked for as 420. The refused names hold an @, a full-width @ with
// padding that could push the real domain out of sight, or a sign that reverses the text after it.
test.each([
  ['ann', true],
  ['$420', true],
  ['josé.b+tea', true],
  ['ann@home.example', false],
  [`ann＠home.example${'\u00a0'.repeat(40)}`, false],
  ['\u202elaer', false],
])('only names that cannot pass for another person’s are found at a mail host: %s', async (name, isFound) => {
  const identityKey = `02${'ab'.repeat(32)}`
  const fetcher: Request = async (url) =>
    Response.json(url.includes('well-known') ? { lookup: 'https://mail.example/{local}' } : { identityKey })
  const found = findPerson(`${name}@mail.example`, { reader: 'https://reader.example', fetcher })
  await (isFound ? expect(found).resolves.toMatchObject({ identityKey }) : expect(found).rejects.toThrow('Nobody is'))
})

test.each(['$420', ' $420@wallet.invalid ', '$$420', '#$420'])(
  'nothing is sent to user #420 for %s, the person with that handle',
  async (who) => {
    // This reader would return a valid key for anybody, so the refusal has to come from the check
    // made before the person is asked for.
    const fetcher: Request = async () => Response.json({ identityKey: `02${'ab'.repeat(32)}` })
    const found = findPerson(who, { reader: 'https://reader.example', fetcher })
    await expect(found).rejects.toThrow('$420 could also mean user #420')
  },
)

test('a host that never answers is given up after ten seconds', async () => {
  vi.useFakeTimers()
  const fetcher: Request = (_, init) =>
    new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)))
  // The expectation is attached before time moves, so the rejection is already handled when it
  // comes. The abort counts as no answer, which for a domain means that it takes no mail.
  const found = expect(findPerson('ann@mail.example', { reader: '', fetcher })).rejects.toThrow('does not take')
  await vi.advanceTimersByTimeAsync(10_000)
  await found
})

test.each([
  ['silent', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['broken', async () => new Response('', { status: 502 })],
])('a reader that is %s does not make a person unknown, or a payment unsure', async (_, fetcher) => {
  // Without a domain the reader is asked directly, and its silence is not taken as an answer about
  // the person. The code "busy" tells a payer that nothing was paid.
  await expect(findPerson('ann', { reader: 'https://reader.example', fetcher })).rejects.toMatchObject({ code: 'busy' })
})

test('a domain whose server is down may still take mail', async () => {
  const fetcher: Request = async () => new Response('', { status: 502 })
  const found = findPerson('ann@mail.example', { reader: 'https://reader.example', fetcher })
  await expect(found).rejects.toMatchObject({ code: 'busy', message: expect.stringContaining('Try again') })
})

test('a phone without a network does not know which domains take mail', async () => {
  // The same failed fetch counts as "takes no mail" while the browser is online, because browsers
  // can hide a host's answer. Only onLine being false keeps it a network failure.
  vi.stubGlobal('navigator', { onLine: false })
  const fetcher: Request = () => Promise.reject(new TypeError('Failed to fetch'))
  const found = findPerson('ann@mail.example', { reader: 'https://reader.example', fetcher })
  await expect(found).rejects.toMatchObject({ code: 'busy', message: NO_NETWORK })
})

test('an answer that is made to freeze the page is still read quickly', async () => {
  // The x at the end keeps the slashes from being end slashes. A pattern that tried again from
  // each of the 60,000 would take time that grows with their square.
  const messageBox = `https://box.example/${'/'.repeat(60_000)}x`
  const fetcher: Request = async () => Response.json({ identityKey: `02${'ab'.repeat(32)}`, messageBox })
  const start = performance.now()
  await findPerson('ann', { reader: 'https://reader.example', fetcher })
  expect(performance.now() - start).toBeLessThan(5_000)
})

test('an answer that never ends is not read to the end, because the sender of a letter can name any domain', async () => {
  let megabytes = 0
  const endless = new ReadableStream({
    // Sends spaces, which JSON allows before a value, and closes after 50 chunks so that the test
    // ends even if no limit stops the reading.
    pull: (stream) => (megabytes++ < 50 ? stream.enqueue(new Uint8Array(1_000_000).fill(32)) : stream.close()),
  })
  const fetcher: Request = async () => new Response(endless)
  await expect(findPerson('ann@mail.example', { reader: '', fetcher })).rejects.toThrow('does not take')
  expect(megabytes).toBeLessThan(5)
})
