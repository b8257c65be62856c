/*
 * Checks the permission manager, the naming of pages and the phone's permission prompt. Most tests
 * script the user: a fake ask function puts each question into `asked` and takes the next entry
 * from `answers`, so the number of questions counts as much as the outcome. The manager changes
 * the `grants` array in place, which lets tests read what was remembered straight from it. The
 * clock is fake, so grants expire and the prompt's pauses pass only when a test moves the time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { hosts, setHosts } from '#common/hosts.ts'
import type { PermissionAnswer, PermissionGrant, PermissionRequest } from '#common/types/app-wallet.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { PermissionManager } from './manager.ts'
import { originatorOf, ownerOf } from './originators.ts'
import { permissionPrompt } from './prompt.ts'

const SITE = 'shop.example'
let grants: PermissionGrant[]
let asked: PermissionRequest[]
/**
 * Used up in order, one per question. A question without a scripted answer is a no, so a test only
 * has to list the answers before the first refusal.
 */
let answers: PermissionAnswer[]
let manager: PermissionManager

beforeEach(() => {
  vi.useFakeTimers()
  setHosts({ own: ['social.example'] })
  grants = []
  asked = []
  answers = []
  manager = new PermissionManager(grants, async (request) => {
    asked.push(request)
    return answers.shift() ?? { approved: false }
  })
  // Vitest runs the returned function after each test, so neither the fake clock nor the own hosts
  // leak into the next one.
  return () => {
    vi.useRealTimers()
    setHosts({ own: [] })
  }
})

const request = (more: Partial<PermissionRequest>): PermissionRequest => ({
  originator: SITE,
  action: 'identity',
  reason: 'It wants something.',
  ...more,
})
const spend = (amount: number, more: Partial<PermissionRequest> = {}) =>
  manager.require(request({ action: 'spending', amount, ...more }))
/**
 * Level 0 passes without a question unless the key is guarded or the wallet's own. With the
 * default level, a question therefore shows that the key was treated as guarded.
 */
const key = (name: string, more: Partial<PermissionRequest> = {}, level: 0 | 1 | 2 = 0) =>
  manager.require(request({ action: 'protocol', protocolID: [level, name], ...more }))
const left = () => grants.find(({ action }) => action === 'spending' || action === 'app')?.remaining

/** Says whether a request was allowed, and how often the user was asked for it: "passed, asked 1". */
const outcome = async (work: Promise<unknown>) => {
  // The request has already started here, because arguments are evaluated first. The count is
  // still right: the manager puts its question in a later microtask, when the request gets its
  // turn.
  const before = asked.length
  const went = await work.then(
    () => 'passed',
    () => 'refused',
  )
  return `${went}, asked ${asked.length - before}`
}

test('a remembered yes connects a site, but it still has to ask before it spends money or uses guarded keys', async () => {
  answers = [{ approved: true, rememberMinutes: 1_440 }]
  await manager.require(request({}))
  const cases: [string, () => Promise<void>][] = [
    ['passed, asked 0', () => manager.require(request({ action: 'certificate' }))],
    ['passed, asked 0', () => manager.require(request({ action: 'basket', basket: 'x' }))],
    ['passed, asked 0', () => key('any app', { signing: true }, 2)],
    ['refused, asked 1', () => spend(1)],
    ['refused, asked 1', () => manager.require(request({ action: 'addresses' }))],
    ['passed, asked 0', () => key('morvik identity')],
    ['refused, asked 1', () => key(' Morvik Identity ', { signing: true })],
    ['refused, asked 1', () => key('morvik escrow', { signing: true }, 2)],
    ['refused, asked 1', () => key('morvik dm', { opening: true }, 2)],
    ['refused, asked 0', () => key(' Quenrix Site', { signing: true })],
    ['refused, asked 1', () => manager.require(request({ originator: 'shop.example:8443' }))],
    ['refused, asked 1', () => manager.require(request({ originator: 'http://shop.example' }))],
  ]
  for (const [expected, work] of cases)
    expect([work.toString(), await outcome(work())]).toEqual([work.toString(), expected])
  // 1,440 minutes are exactly these 24 hours. A grant is over at the moment it expires, not just
  // after it, so no extra millisecond is needed.
  vi.advanceTimersByTime(24 * 3_600_000)
  expect(await outcome(manager.require(request({})))).toBe('refused, asked 1')
})

test('a site that knows one identity of the user has to ask before it sees another one', async () => {
  let identity = 'first'
  const ask = async (one: PermissionRequest) => {
    asked.push(one)
    return answers.shift() ?? { approved: false }
  }
  manager = new PermissionManager(grants, ask, () => identity)
  // The second answer gives no minutes, yet it is remembered: a yes to "addresses" is kept without
  // an end. Both grants carry the identity "first".
  answers = [{ approved: true, rememberMinutes: 1_440 }, { approved: true }]
  await manager.require(request({}))
  await manager.require(request({ action: 'addresses' }))
  const both = [request({}), request({ action: 'addresses' })]
  for (const one of both) expect(await outcome(manager.require(one))).toBe('passed, asked 0')
  identity = 'second'
  expect(manager.isConnected(SITE)).toBe(false)
  for (const one of both) expect(await outcome(manager.require(one))).toBe('refused, asked 1')
  // If the user trusts a site, that counts for all their identities.
  manager.trustApp(SITE, 1)
  identity = 'first'
  // The three grants are the two for the first identity and the trust, which carries no identity.
  // Changing identity hides grants but does not delete them.
  expect([manager.isTrusted(SITE), manager.list()]).toEqual([true, expect.objectContaining({ length: 3 })])
})

test('an allowance pays until it is used up, and never covers an invalid amount', async () => {
  answers = [{ approved: true, rememberMinutes: 60, allowance: 100_000 }]
  await spend(30_000)
  expect(left()).toBe(70_000)
  expect(await outcome(spend(70_000))).toBe('passed, asked 0')
  // With NaN, what would be left is NaN too, and `NaN >= 0` is false. The failed deduction also
  // revokes the grant, which had 0 left, so `grants` is empty at the end.
  expect(await outcome(spend(Number.NaN))).toBe('refused, asked 1')
  expect(await outcome(spend(1))).toBe('refused, asked 1')
  expect(grants).toEqual([])
})

test('a new allowance takes the place of the one before', async () => {
  // Each yes leaves 100,000 − 10,000 = 90,000. The second grant replaces the first, so 90,000
  // passes and a single satoshi more needs a question.
  const keep = { approved: true, rememberMinutes: 60, allowance: 100_000 }
  answers = [keep, keep]
  await spend(10_000)
  // Somebody new is paid, so the user is asked again.
  await spend(10_000, { payees: { name: 'share of shop.example', keys: ['Ann'] } })
  expect(await outcome(spend(90_000))).toBe('passed, asked 0')
  expect(await outcome(spend(1))).toBe('refused, asked 1')
})

test('payments that only cost a fee use up the allowance, too', async () => {
  manager.trustApp(SITE, 2_000)
  // Fees are collected until they exceed 1,000. The first 900 waits, the second makes 1,800 and
  // leaves 200 of 2,000, the third waits again. The fourth would take 1,800 from 200 and is
  // refused; a failed deduction stores nothing, so the fifth and sixth meet the same sum.
  const free = async () => outcome(spend(0, { fee: 900 }))
  const outcomes = []
  for (let i = 0; i < 6; i++) outcomes.push(await free())
  expect(outcomes).toEqual([...Array(3).fill('passed, asked 0'), ...Array(3).fill('refused, asked 1')])
})

test('if a site asks for a hundred equal payments, a yes pays one, and a no declines all that are waiting', async () => {
  answers = [{ approved: true }, { approved: false }]
  // All hundred get their numbers before the first dialog opens. The yes has no minutes and pays
  // only the first; the no to the second covers every number up to 100. The payment below is
  // number 101, so it is asked about again.
  const payments = await Promise.allSettled(Array.from({ length: 100 }, () => spend(5_000)))
  expect(payments.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect(asked).toHaveLength(2)
  expect(await outcome(spend(5_000))).toBe('refused, asked 1')
})

test('after 20 refusals, a site is declined under all its names without a question, but other sites can still ask', async () => {
  // The names differ in subdomain, scheme or port, but `ownerOf` gives "evil.example" for each of
  // them.
  for (let i = 0; i < 30; i++)
    await outcome(manager.require(request({ originator: i % 2 ? `a${i}.evil.example` : `http://evil.example:${i}` })))
  expect(asked).toHaveLength(20)
  expect(await outcome(manager.require(request({})))).toBe('refused, asked 1')
})

test.each([
  ['http://a.shop.example:81', 'shop.example'],
  ['www.tea.co.uk', 'tea.co.uk'],
  ['tea.com.au:8443', 'tea.com.au'],
  ['co.uk', 'co.uk'],
  ['play.game.io', 'game.io'],
  ['localhost:3000', 'localhost'],
])('%s belongs to the owner of %s', (originator, owner) => expect(ownerOf(originator)).toBe(owner))

test('equal questions share a dialog unless they spend money, and only one dialog is open at a time', async () => {
  let open = 0
  const widest = { dialogs: 0 }
  manager = new PermissionManager(grants, async (one) => {
    asked.push(one)
    widest.dialogs = Math.max(widest.dialogs, ++open)
    // Keeps the dialog open for a moment, so that a second one opened too early would raise the
    // count.
    await Promise.resolve()
    open--
    return { approved: true }
  })
  // The two equal identity requests share one dialog, and each payment gets its own: three in all.
  await Promise.all([manager.require(request({})), manager.require(request({})), spend(1), spend(1)])
  expect([asked.length, widest.dialogs]).toEqual([3, 1])
})

test("the maker's own sites need no permission, except for what is confirmed each time", async () => {
  const own = { originator: 'social.example' }
  for (const one of [{ action: 'addresses' }, { action: 'guarded' }] as const)
    expect(await outcome(manager.require(request({ ...own, ...one })))).toBe('passed, asked 0')
  expect(await outcome(manager.confirm(request(own)))).toBe('refused, asked 1')
  const forged = request({ originator: 'http://social.example', action: 'guarded' })
  expect(await outcome(manager.require(forged))).toBe('refused, asked 1')
})

test('a yes is not remembered for a page without https, which others could imitate', async () => {
  const forgeable = request({ originator: 'http://shop.example' })
  answers = [{ approved: true, rememberMinutes: 1_440 }]
  await manager.require(forgeable)
  expect([asked[0]?.once, grants]).toEqual([true, []])
  expect(() => manager.trustApp(forgeable.originator, 1)).toThrow('cannot be trusted')
})

// The answer offers 1,440 minutes, but a guarded key gets the smaller of that and 60.
test('a yes to signing with a guarded key lasts an hour at most', async () => {
  answers = [{ approved: true, rememberMinutes: 1_440 }]
  await key('onesat', { signing: true })
  expect(await outcome(key('onesat', { signing: true }))).toBe('passed, asked 0')
  vi.advanceTimersByTime(3_600_000)
  expect(await outcome(key('onesat', { signing: true }))).toBe('refused, asked 1')
})

test('an allowance that was given while the clock was a day ahead ends when the clock is set right', async () => {
  const time = Date.now()
  vi.setSystemTime(time + 86_400_000)
  answers = [{ approved: true, rememberMinutes: 60, allowance: 100_000 }]
  expect([await outcome(spend(10)), await outcome(spend(10))]).toEqual(['passed, asked 1', 'passed, asked 0'])
  // The grant now begins a day in the future, more than the minute that is tolerated, so it is
  // dropped. By its expiry alone it would have lasted another 25 hours.
  vi.setSystemTime(time)
  expect(await outcome(spend(10))).toBe('refused, asked 1')
})

test.each([
  ['https://shop.example/a?b', 'shop.example'],
  ['https://shop.example:8443/', 'shop.example:8443'],
  ['http://shop.example/', 'http://shop.example'],
  ['http://shop.example:443/', 'http://shop.example:443'],
  ['http://127.0.0.1:5000/', '127.0.0.1:5000'],
  ['http://localhost/', 'localhost'],
  ['http://localhost.shop.example/', 'http://localhost.shop.example'],
  ['http://127.0.0.1.shop.example/', 'http://127.0.0.1.shop.example'],
  ['http://abcdefabcdefabcd.onion/', 'abcdefabcdefabcd.onion'],
  ['https://user@shop.example/', 'shop.example'],
  ['blob:https://shop.example/1', null],
  ['about:blank', null],
  ['javascript:1', null],
])('the page at %s is called %s', (address, name) => expect(originatorOf(address)).toBe(name))

test('a yes only answers one question, not the others that the site asked at the same moment', async () => {
  // The first two requests have the same wording and share the yes. The third has the same key but
  // another reason, and the yes left no grant, so it takes the second answer.
  answers = [{ approved: true }, { approved: false }]
  const all = ['see your identity key', 'see your identity key', 'read your transaction history'].map((reason) =>
    manager.require(request({ reason })),
  )
  const settled = await Promise.allSettled(all)
  expect(settled.map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled', 'rejected'])
  expect(asked).toHaveLength(2)
})

/** Returns the answer of the permission prompt, which pauses between its dialogs. */
async function answerTo(one: PermissionRequest): Promise<PermissionAnswer | null> {
  const answer = permissionPrompt(one)
  // Time has to move before the answer is awaited, or the prompt would wait for a pause that the
  // fake clock never ends.
  await vi.advanceTimersByTimeAsync(2_000)
  return answer
}

test('a double tap cannot answer two dialogs', async () => {
  const fake = fakePhone()
  const restore = usePhone(fake.phone)
  fake.answers.confirm = true
  const answer = permissionPrompt(request({ action: 'spending', amount: 1 }))
  await vi.advanceTimersByTimeAsync(300)
  expect(fake.calls).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(250)
  expect([fake.calls.length, (await answer)?.rememberMinutes]).toEqual([2, 60])
  const next = permissionPrompt(request({ action: 'spending', amount: 90_000_000 }))
  // The pause also holds between separate requests: 300 ms after the last answer, the next dialog
  // is still not open.
  await vi.advanceTimersByTimeAsync(300)
  expect(fake.calls).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(2_000)
  await next
  restore()
})

test('the dialogs of the phone offer to remember a yes, and say what that allows', async () => {
  const fake = fakePhone()
  const restore = usePhone(fake.phone)
  fake.answers.confirm = true
  expect(await answerTo(request({ action: 'spending', amount: 150_000 }))).toEqual({
    approved: true,
    rememberMinutes: 60,
    allowance: 150_000,
  })
  // A request marked `once` gets a single dialog, without the offer to remember. That is why the
  // titles below are three: two for the payment and one for this.
  expect(await answerTo(request({ action: 'guarded', once: true }))).toEqual({
    approved: true,
    rememberMinutes: null,
  })
  expect(fake.calls.map(([, question]) => (question as { title: string }).title)).toEqual([
    SITE,
    'Keep allowing this app?',
    `${SITE} wants a signature that can move your things`,
  ])
  expect(fake.calls[1]?.[1]).toMatchObject({
    message: expect.stringMatching(/^0\.001 BSV\n\nAllow this app to spend up to 100,000 satoshis/),
  })
  const originator = `social.example.${'safe.'.repeat(20)}evil.example`
  await answerTo(request({ originator, once: true, reason: `${originator} wants your identity key.` }))
  // A long name loses its beginning, not its end, so the registered owner stays visible. The
  // shortened name is 40 characters long, which is also the whole title.
  const message = '…e.safe.safe.safe.safe.safe.evil.example wants your identity key.'
  expect(fake.calls.at(-1)?.[1]).toMatchObject({ title: message.slice(0, 40), message })
  restore()
  expect(hosts.own).toEqual(['social.example'])
})
