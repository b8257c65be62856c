/*
 * Checks how answers from the reader are merged, sealed, dropped and read back on the device. The
 * pages go through a fake IndexedDB, and a fake wallet seals them for the identity in `who`. A
 * page that is in memory is answered from there, so a test that wants the stored copy has to flush
 * and then forget the chats. The tests flush directly instead of waiting for the timer.
 */
import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { forgetChats } from '../whose.ts'
import { flushKeptPages, keepChatAnswer, keptAnswerFor } from './pages.ts'
import { keptStore } from './store.ts'

const ROOM = '/chat/b%3ATEA/messages'
let who = 'ann'

beforeEach(async () => {
  vi.useRealTimers()
  who = 'ann'
  forgetChats()
  // forgetChats empties the memory but not the database, so the rows of the previous test are
  // deleted one by one.
  for (const { k } of await keptStore().all()) await keptStore().del(k)
  fakeFacade({
    wallet: {
      identityAddress: () => (who ? { pub: '', address: who } : new Error('unlock first')),
      // Stands in for the wallet's encryption: only the same identity can open a text again.
      varnokKept: async (what: string, value = '') => {
        // pages.ts accepts only 64 hex digits as a salt: `ann` becomes `a11` followed by 61 zeros.
        if (what === 'salt') return who.padEnd(64, '0').replace(/[^0-9a-f]/g, '1')
        if (what === 'seal') return btoa(`${who}|${value}`)
        const [owner, ...text] = atob(value).split('|')
        if (owner !== who) throw new Error('not yours')
        return text.join('|')
      },
    },
  })
})

const messages = (...ids: number[]) => ids.map((id) => ({ id, body: `m${id}` }))
const idsOf = (answer: Record<string, unknown> | null) => (answer?.messages as { id: number }[])?.map(({ id }) => id)

test('new messages are added to the kept page, but not older history or messages after a gap', async () => {
  await keepChatAnswer(`${ROOM}?after=1`, { messages: messages(2) }, 'ann')
  expect(await keptAnswerFor(ROOM)).toBeNull()
  await keepChatAnswer(ROOM, { messages: messages(5, 6), pins: [] }, 'ann')
  await keepChatAnswer(`${ROOM}?before=5`, { messages: messages(3, 4) }, 'ann')
  // Message 6 is in both lists and must appear once. The stored message 5 proves that there is no
  // gap before the new ones.
  await keepChatAnswer(`${ROOM}?after=5`, { messages: messages(6, 7), pins: [7] }, 'ann')
  expect(idsOf(await keptAnswerFor(ROOM))).toEqual([5, 6, 7])
  expect(await keptAnswerFor(`${ROOM}?before=6`)).toMatchObject({
    messages: messages(5),
    pins: [7],
    kept: expect.any(Number),
  })
  expect(idsOf(await keptAnswerFor(`${ROOM}?after=5`))).toEqual([6, 7])
  // Messages 8 and 9 are missing, so message 10 must not be added to the page.
  await keepChatAnswer(`${ROOM}?after=9`, { messages: messages(10) }, 'ann')
  expect(idsOf(await keptAnswerFor(ROOM))).toEqual([5, 6, 7])
})

test('kept pages are sealed on the device, and only their owner can read them', async () => {
  await keepChatAnswer('/chat/rooms', { rooms: ['with bob'] }, 'ann')
  expect(await flushKeptPages()).toBe(1)
  const [{ k = '' } = {}] = await keptStore().all()
  expect(JSON.stringify(await keptStore().get(k))).not.toMatch(/rooms|bob/)
  forgetChats()
  expect(await keptAnswerFor('/chat/rooms')).toMatchObject({ rooms: ['with bob'] })
  // The read above has put ann's page back into memory, so null also requires that the change of
  // identity is noticed before memory is searched.
  for (who of ['cyd', '']) expect(await keptAnswerFor('/chat/rooms')).toBeNull()
})

test('an answer for an identity that is no longer in front is not kept', async () => {
  who = 'bob'
  await keepChatAnswer('/chat/rooms', { rooms: ["ann's"] }, 'ann')
  expect(await keptAnswerFor('/chat/rooms')).toBeNull()
  await keepChatAnswer('/chat/rooms', { rooms: ["bob's"] }, 'bob')
  // Another identity becomes active while the page is being encrypted.
  const flushing = flushKeptPages()
  forgetChats()
  expect(await flushing).toBe(0)
})

test('the oldest pages make room for new ones', async () => {
  // With the new page there are 301, one over the limit, so the flush deletes the page with `at` 1
  // and leaves 2 as the smallest.
  for (let at = 1; at <= 300; at++) await keptStore().put({ k: `old ${at}`, at, box: '' })
  await keepChatAnswer('/boards', { boards: [] }, 'ann')
  await flushKeptPages()
  const left = await keptStore().all()
  expect([left.length, Math.min(...left.map(({ at }) => at))]).toEqual([300, 2])
})
