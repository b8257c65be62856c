/*
 * Tests how mail moves from the network into the boxes kept on the device. `waiting` plays the
 * network's queue: the fake facade lists it, and `ack` removes letters from it, so what is left
 * shows which letters were not taken. `me` is the identity in use. Tests fill a box with
 * `putInto`, call `fetchNewMail` and then compare the box, the queue and the returned new letters.
 * Both variables are reset before each test and `localStorage` is cleared after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../../../test/page-in-node.ts'
import type { MailRecord, ReceivedMail } from '#common/types/facade-services.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sealOf } from '../../../test/samples.ts'
import { changeMailBox, fetchNewMail, markMailRead, readMailBox, unreadMailCount } from './boxes.ts'
import type { Letter } from './kept-letters.ts'

const ADA = '1Ada'
/**
 * `t` is in seconds and also forms the signature, so samples with different times have different
 * signatures.
 */
const mail = (t: number): MailRecord => ({
  p: 'vykmail',
  from: 'kofi@wallet.invalid',
  to: ['ada'],
  subject: 'Hello',
  text: 'Hi',
  inReplyTo: null,
  t,
  pub: '02',
  sig: `${t}`,
})
const letter = (id: string, t: number, verified = true): ReceivedMail => ({
  id,
  mail: mail(t),
  verified,
  senderKey: '02',
})
const ids = (letters: readonly Letter[]) => letters.map(({ id }) => id)

/**
 * Replaces the whole box, whatever it held.
 */
const putInto = (box: 'inbox' | 'sent', letters: readonly Letter[]) => changeMailBox(ADA, box, () => letters)

/**
 * The facade reads this through functions, so a test can switch wallets midway by assigning it.
 */
let me = ADA
let waiting: ReceivedMail[]
beforeEach(() => {
  waiting = [letter('b', 20), letter('a', 10)]
  me = ADA
  fakeFacade({
    wallet: { identityAddress: () => ({ address: me, pub: '02' }), varnokKept: sealOf(() => me) },
    mail: {
      list: () => waiting,
      ack: (done) => {
        waiting = waiting.filter(({ id }) => !done.includes(id))
      },
    },
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

test('new letters are stored once, removed from the network, and marked as read one by one', async () => {
  // "a" is already stored and read, so only "b" may be reported as new, though both are waiting.
  await putInto('inbox', [{ ...letter('a', 10), read: true }])
  expect(ids(await fetchNewMail(ADA))).toEqual(['b'])
  expect(ids(await readMailBox(ADA, 'inbox'))).toEqual(['b', 'a'])
  expect(waiting).toEqual([])
  // One, not two: fetching "a" again must not make it unread.
  expect(await unreadMailCount(ADA)).toBe(1)
  await markMailRead(ADA, 'b')
  expect(await unreadMailCount(ADA)).toBe(0)
})

test('a letter that does not fit on the device stays on the network, and counts as new once it fits', async () => {
  await putInto('inbox', [{ ...letter('a', 10), read: true }])
  // Fails the way a browser does when its storage quota is used up.
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await expect(fetchNewMail(ADA)).rejects.toThrow('There is no room for new mail')
  // "a" was stored before and may leave the network, but "b" has to stay, because removing it now
  // would lose it.
  expect(waiting.map(({ id }) => id)).toEqual(['b'])
  full.mockRestore()
  expect(ids(await fetchNewMail(ADA))).toEqual(['b'])
  expect(waiting).toEqual([])
})

test('a letter whose sender could not be looked up is kept, and verified once the network knows them', async () => {
  waiting = [{ ...letter('a', 10, false), why: 'kofi could not be looked up', isUnsure: true }]
  expect(ids(await fetchNewMail(ADA))).toEqual(['a'])
  // The letter is still listed but already stored, so it is not new a second time.
  expect(await fetchNewMail(ADA)).toEqual([])
  expect(await readMailBox(ADA, 'inbox')).toMatchObject([{ verified: false, why: 'kofi could not be looked up' }])
  // The same letter comes again, now verified. It updates the stored copy and clears `why` without
  // counting as new.
  waiting = [letter('a', 10)]
  expect(await fetchNewMail(ADA)).toEqual([])
  const [proven] = await readMailBox(ADA, 'inbox')
  expect([proven?.verified, proven?.why, waiting]).toEqual([true, undefined, []])
})

test("a forged letter is not verified by the cheat's own letter with the same id", async () => {
  // Unverified and without `isUnsure`, unlike the letter in the test before.
  waiting = [letter('a', 10, false)]
  await fetchNewMail(ADA)
  // Shares the id "a" but has another sender and time. The stored letter must keep time 10 and
  // stay unverified.
  const own = letter('a', 20)
  waiting = [{ ...own, mail: { ...own.mail, from: 'cheat@wallet.invalid' } }]
  await fetchNewMail(ADA)
  expect(await readMailBox(ADA, 'inbox')).toMatchObject([{ mail: { t: 10 }, verified: false }])
})

test('a letter with an impossible date is given a possible one', async () => {
  // Times far ahead, one day ahead and far in the past. All three letters are kept, with times no
  // further from zero than the present.
  waiting = [letter('never', 1e13), letter('tomorrow', Date.now() / 1000 + 86_400), letter('long ago', -1e13)]
  await fetchNewMail(ADA)
  const times = (await readMailBox(ADA, 'inbox')).map(({ mail: { t } }) => t)
  expect(times).toHaveLength(3)
  for (const t of times) expect(Math.abs(t)).toBeLessThanOrEqual(Date.now() / 1000)
})

test('the mail of another identity stays on the network', async () => {
  // With another identity in use, nothing is fetched for Ada, and both letters go on waiting.
  me = '1Bob'
  expect(await fetchNewMail(ADA)).toEqual([])
  expect([await readMailBox(ADA, 'inbox'), waiting.length]).toEqual([[], 2])
})

test('a letter from somebody known is kept even if five hundred strangers write', async () => {
  await putInto('inbox', [letter('friend', 5)])
  // 505 unverified letters and the friend's make 506, and the box ends at 500. The friend's is the
  // oldest, so dropping by age alone would lose it.
  waiting = Array.from({ length: 505 }, (_, at) => letter(`spam ${at}`, 9_000 + at, false))
  await fetchNewMail(ADA)
  const inbox = await readMailBox(ADA, 'inbox')
  expect([inbox.length, inbox.at(-1)?.id]).toEqual([500, 'friend'])
})

test('long letters from strangers do not fill the device', async () => {
  await putInto('inbox', [letter('friend', 5)])
  const book = (at: number) => ({
    ...letter(`book ${at}`, 9_000 + at, false),
    mail: { ...mail(at), text: 'x'.repeat(50_000) },
  })
  // 60 letters of 50,000 characters are 3,000,000, above the 2,000,000 allowed below. The queue
  // must still end empty, so letters that are not kept are removed from the network too.
  waiting = Array.from({ length: 60 }, (_, at) => book(at))
  await fetchNewMail(ADA)
  expect((await readMailBox(ADA, 'inbox')).some(({ id }) => id === 'friend')).toBe(true)
  expect(localStorage.getItem(`vykmail.inbox.${ADA}`)?.length).toBeLessThan(2_000_000)
  expect(waiting).toEqual([])
})

test("a sender who floods the inbox pushes out nobody else's letters, whether read or new", async () => {
  const long = (one: ReceivedMail, from: string, text = 'x'.repeat(50_000)): ReceivedMail => ({
    ...one,
    senderKey: from,
    mail: { ...one.mail, from, text },
  })
  const times = Array.from({ length: 30 }, (_, at) => at)
  // 25 read letters of 50,000 characters take 1,250,000, and the flood of 30 adds 1,500,000.
  // Neither these nor the short unread ones may give way to it.
  const read = times.slice(0, 25).map((at): Letter => ({ ...long(letter(`read ${at}`, at), 'kofi'), read: true }))
  const unread = times
    .slice(0, 9)
    .map((at): Letter => ({ ...long(letter(`unread ${at}`, at), 'ada', 'Hi'), read: false }))
  // Boxes are stored newest first, so the mixed letters are sorted by falling time.
  await putInto(
    'inbox',
    [...read, ...unread].sort((a, b) => b.mail.t - a.mail.t),
  )
  waiting = [...times.map((at) => long(letter(`flood ${at}`, 9_000 + at), 'eve')), long(letter('new', 50), 'bob', 'Hi')]
  await fetchNewMail(ADA)
  const kept = ids(await readMailBox(ADA, 'inbox'))
  expect([...read, ...unread].filter(({ id }) => !kept.includes(id))).toEqual([])
  expect(kept).toContain('new')
  // A full box doesn't keep new letters out, either.
  await putInto('inbox', times.map((at) => ({ ...long(letter(`read ${at}`, at), 'kofi'), read: true })).reverse())
  // The box holds 30 long read letters from one sender, and a long one from somebody else must
  // still get in.
  waiting = [long(letter('first', 60), 'zoe')]
  expect(ids(await fetchNewMail(ADA))).toEqual(['first'])
})

test('a verified letter is never thrown away unread', async () => {
  const from = (who: string, at: number): ReceivedMail => ({ ...letter(`${who} ${at}`, at), senderKey: who })
  // Fills the box with 500 read letters, each from a different sender, with times falling from 500
  // to 1.
  const old = Array.from({ length: 500 }, (_, at): Letter => ({ ...from(`old ${at}`, 500 - at), read: true }))
  await putInto('inbox', old)
  const sent = Array.from({ length: 80 }, (_, at) => from(`new ${at}`, 9_000 + at))
  waiting = sent
  await fetchNewMail(ADA)
  // A new letter may be in the box or still on the network; what must not happen is that it is in
  // neither.
  const there = new Set([...ids(await readMailBox(ADA, 'inbox')), ...waiting.map(({ id }) => id)])
  expect(sent.filter(({ id }) => !there.has(id))).toEqual([])
})

test('letters are stored sealed, older ones too, and none is lost while another wallet is in use', async () => {
  const old = { ...letter('old', 5), read: true }
  // Written directly as plain JSON, to stand for a box stored unsealed.
  localStorage.setItem(`vykmail.inbox.${ADA}`, JSON.stringify([old]))
  await fetchNewMail(ADA)
  expect(ids(await readMailBox(ADA, 'inbox'))).toEqual(['b', 'a', 'old'])
  // With nothing waiting, the fetch alone must still seal the plain box.
  waiting = []
  localStorage.setItem(`vykmail.inbox.${ADA}`, JSON.stringify([old]))
  await fetchNewMail(ADA)
  // "Hello" is the subject of the sample letters, so finding it would mean the text is readable.
  expect(localStorage.getItem(`vykmail.inbox.${ADA}`)).not.toContain('Hello')
  // A letter of Ada's can also be stored while another wallet is in front.
  me = '1Bob'
  expect(await readMailBox(ADA, 'inbox')).toEqual([])
  // Ada's box can't be read at this moment, yet the letter must be added without overwriting
  // "old". Both show up, newest first, once her wallet is back.
  await putInto('inbox', [letter('late', 9)])
  me = ADA
  expect(ids(await readMailBox(ADA, 'inbox'))).toEqual(['late', 'old'])
})
