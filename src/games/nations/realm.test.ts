/*
 * Follows a nation from writing it to the moment the network returns it, and checks the limits of
 * a head of state and the suggestions for new nations. Requests are answered from `given` and
 * noted in `asked`, so a test changes `given` to let the network catch up. The clock and the
 * storage are reset before each test, because a pending nation depends on both.
 */
import '../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { defaultFlag } from './flag-words.ts'
import { HeadShape } from './head.ts'
import { eraOfYear, nationNameIdea } from './name-ideas.ts'
import { fetchRealm, writeNation } from './realm.ts'

const ann = person('ann')
const old = { name: 'Old Ash', txid: 'aa', ts: 5 }
const txid = 'b'.repeat(64)
let given: object = old
let asked: string[] = []
let putBack = () => {}

beforeEach(() => {
  // Only `Date` is faked, so promises and timers run as usual. The time in ms matches the `ts` of
  // 1_900_000_000 seconds used below.
  vi.useFakeTimers({ toFake: ['Date'], now: 1_900_000_000_000 })
  localStorage.clear()
  asked = []
  given = old
  fakeFacade({ wallet: { ...ann, signer: { pub: ann.pub, address: ann.address, via: 'quenrix' } } })
  putBack = answerRequests(async (url, init) => {
    asked.push(init?.method === 'POST' ? 'post' : new URL(url, 'http://x').pathname)
    if (init?.method === 'POST') return Response.json({ txid })
    return Response.json({ nation: given, realm: { deeds: 2, seats: [4, 'x'], cities: [], people: 7 } })
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

const fields = {
  name: 'New Ash',
  motto: null,
  flag: defaultFlag('abc'),
  capital: '1.0',
  mode: 'geo',
  color: null,
} as const

test('a nation that was just saved is shown until the network has it', async () => {
  // The answer has no `addr`, so the requested address is filled in, and the seat "x" is dropped.
  expect(await fetchRealm('1a')).toMatchObject({ addr: '1a', nation: { name: 'Old Ash' }, realm: { seats: [4] } })
  expect(await writeNation('1a', fields)).toMatchObject({ txid, nation: { mode: 'geo', pending: true } })
  // The network still returns the old nation, whose `txid` differs and whose `ts` of 5 lies far
  // before the writing, so the pending one wins.
  expect((await fetchRealm('1a')).nation).toMatchObject({ name: 'New Ash', txid, pending: true })
  expect(await fetchRealm('1a')).toBe(await fetchRealm('1a'))
  // One read came before the writing and one after it, because writing forgets the kept answer;
  // the other calls were served from memory.
  expect(asked.filter((one) => one !== 'post')).toHaveLength(2)
  given = { ...fields, txid, ts: 1_900_000_000 }
  // Forcing is needed, since the answer kept for a minute still holds the pending nation.
  expect((await fetchRealm('1a', true)).nation).not.toHaveProperty('pending')
})

test('a saved nation that never reaches the network is forgotten after ten minutes', async () => {
  await writeNation('1b', fields)
  // 660_000 ms is eleven minutes, just past the limit of 600_000.
  vi.setSystemTime(Date.now() + 660_000)
  expect((await fetchRealm('1b')).nation?.name).toBe('Old Ash')
  // The stored entry is removed by the read itself, not by a timer.
  expect(localStorage.length).toBe(0)
})

test('a nation without a proper name or flag is not saved', async () => {
  await expect(writeNation('1a', { ...fields, name: ' A ' })).rejects.toThrow('at least two letters')
  await expect(writeNation('1a', { ...fields, flag: null })).rejects.toThrow('That flag cannot be drawn.')
  // Both refusals come before anything is signed or sent.
  expect(asked).toEqual([])
})

test('the numbers of a head of state are kept within their limits', () => {
  // Rounding goes down, so -5.5 becomes -6, and a missing number such as `power` becomes 0.
  const head = { title: 'governor', popularity: 140, treasury: -5.5, troops: '7.9', raids: { won: 1 } }
  expect(readAs(HeadShape, head)).toEqual({
    title: 'governor',
    next: null,
    popularity: 100,
    power: 0,
    treasury: -6,
    troops: 7,
    raids: { won: 1, lost: 0, held: 0, fell: 0 },
  })
  // An office has no fallback, so an unknown one refuses the whole head.
  expect(readAs(HeadShape, { title: 'king' })).toBeNull()
})

test('a new nation gets suggestions for its name and its flag', () => {
  // The name's hash picks the first pattern and `n` steps on from there: "Ash Harbor" starts at
  // index 4 and goes on to 5 and 6.
  const ideas = (name: string) => [0, 1, 2].map((n) => nationNameIdea(name, n))
  expect(ideas('Ash Harbor')).toEqual(['Ashia', 'United Ash Lands', 'Kingdom of Ash Harbor'])
  expect(ideas('')).toEqual(['Free State of the Plains', 'theia', 'United the Lands'])
  const flag = { field: 'canton', colors: ['#9aa0a6', '#c8102e'], emblem: 'star', emblemColor: '#ffffff' }
  expect(defaultFlag('abc')).toEqual(flag)
  expect(defaultFlag('abc/more')).toMatchObject({ field: 'h2', colors: ['#0f7c7c', '#1f4e9c'], emblem: 'sun' })
  // A boundary year already belongs to the later era: 1909 gives 0, 1910 gives 1.
  expect([1909, 1910, 1950, 2000, null].map(eraOfYear)).toEqual([0, 1, 2, 3, 0])
})
