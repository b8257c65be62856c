/*
 * Checks what the app shows about people: their names, user numbers, frames and shortened
 * addresses, and which addresses of a wallet are given out. Tests that need the network pass a
 * function to `answering`, which stands in for the reader and counts the requests. Since loaded
 * lists can be kept between calls, the tests look at that count as well as at the results. A test
 * that replaces the request function or listens for an event calls `stop` at its end, so that the
 * next one starts with the usual setup.
 */
import '../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { fakeFacade } from '../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, samplePiece, sampleSources, sampleState, YOURS_ID } from '../../test/samples.ts'
import { calledNow } from './called-at.ts'
import { faceOf, shortAddress, whoLine } from './face-summary.ts'
import { loadFaces } from './faces.ts'
import { loadHolders } from './holders.ts'
import { numbersAt, numbersOf, numbersText } from './numbers.ts'
import { ringClass, ringOf } from './rings.ts'
import { identityAddressesOf, setSignerIdentity } from './signer.ts'

/**
 * Calls `answer` anew for every request, so a test can change what the network says between two
 * calls. A `Response` goes out as it is, which lets a test send a 404, and anything else is sent
 * as JSON with status 200.
 */
const answering = (answer: () => unknown) => {
  const asked = vi.fn(async () => {
    const body = answer()
    return body instanceof Response ? body : Response.json(body)
  })
  return { asked, stop: useRequest(asked) }
}

test('one request for the list of people serves all callers for five minutes, and a failure keeps the last list', async () => {
  vi.useFakeTimers()
  const face = { a: IDENTITY.address, n: 'Ann', h: 'ann', q: 1, r: 'Legendary', v: 2, p: `b://${'a'.repeat(64)}` }
  let body: unknown = new Response('', { status: 404 })
  const { asked, stop } = answering(() => body)
  expect(await loadFaces()).toBeNull()
  // Only the first entry is complete. The second has no address and is dropped, "shiny" is not a
  // known tier, so only `q` is left of the third, and the last loses its tier because it has no
  // `q`.
  body = { faces: [face, { n: 'nobody' }, { a: '1b', q: 1, r: 'shiny' }, { a: '1c', r: 'rare' }] }
  const [one, two] = await Promise.all([loadFaces(), loadFaces(true)])
  expect(one).toBe(two)
  expect([...(one ?? [])]).toEqual([
    [IDENTITY.address, { n: 'Ann', h: 'ann', q: 1, r: 'legendary', v: 2, p: face.p }],
    ['1b', { q: 1 }],
    ['1c', {}],
  ])
  // Together the two steps make 301 seconds. After 299 the list is still fresh and the count stays
  // at two. After 301 a third request goes out, fails, and the very same map comes back.
  vi.advanceTimersByTime(299_000)
  await loadFaces()
  expect(asked).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(2_000)
  body = new Response('', { status: 404 })
  expect(await loadFaces()).toBe(one)
  expect(asked).toHaveBeenCalledTimes(3)
  // Only the first holder is valid: 1.5 is not a whole number, and the third entry has no `ids`.
  body = [
    { n: 5, at: '1b', ids: [] },
    { n: 1.5, at: '1b', ids: [] },
    { n: 6, at: '1b' },
  ]
  expect(await loadHolders()).toEqual([{ n: 5, at: '1b', ids: [] }])
  stop()
  vi.useRealTimers()
})

test('a person who is newer than the list gets their name after one more request', async () => {
  const known = [{ a: IDENTITY.address, h: 'ann' }]
  const { asked, stop } = answering(() => ({ faces: known }))
  await loadFaces(true)
  const newcomer = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
  // The fake network answers with this same array, so the newcomer is in the next answer but not
  // in the list that was loaded above.
  known.push({ a: newcomer, h: 'bo' })
  // `calledNow` answers at once, with null for a name it does not have yet. The three lookups lead
  // to one more request together, which makes two.
  expect([calledNow(newcomer), calledNow(newcomer), calledNow('a visitor')]).toEqual([null, null, null])
  await vi.waitFor(() => expect(calledNow(newcomer)).toBe('$bo'))
  expect(asked).toHaveBeenCalledTimes(2)
  stop()
})

test('a wallet has the numbers that the network lists for it, or those of its own pieces', () => {
  const named = (name: string, change = {}) => samplePiece({ sourceId: YOURS_ID, name, ...change })
  // Two pieces named 42 count once, and "4x" is no number. The third piece has the same bad name,
  // but counts by its collection and mint number, whatever the case of the collection's id. Its 0
  // must not be taken for a missing number.
  const state = sampleState({
    ordinals: [
      named('User Number 42'),
      named('User Number 4x'),
      named('User Number 4x', { collectionId: NUMBERS_COLLECTION_ID.toUpperCase(), mintNumber: 0 }),
      named('User Number 42'),
    ],
  })
  const yours = state.sources[1]?.keys[1]?.address ?? ''
  // The network's list replaces the wallet's own pieces, so 0 and 42 disappear, and 9, 3, 3, 12
  // become 3, 9, 12. An address counts if it is in `at` or among the `ids`, which is why the main
  // wallet gets the same numbers.
  const holders = [9, 3, 3, 12].map((n) => ({ n, at: yours, ids: [IDENTITY.address] }))
  expect(numbersOf(state, YOURS_ID)).toEqual([0, 42])
  expect(numbersOf(state, YOURS_ID, holders)).toEqual([3, 9, 12])
  expect(numbersOf(state, MAIN_ID, holders)).toEqual([3, 9, 12])
  expect(numbersAt(holders, IDENTITY.address)).toEqual([3, 9, 12])
  // A wallet that is only watched gets no numbers, even though the list names its address.
  const watched = { ...state, sources: state.sources.map((source): PublicSource => ({ ...source, kind: 'watch' })) }
  expect(numbersOf(watched, YOURS_ID, holders)).toEqual([])
})

test('a wallet is shown with its name, handle, numbers and Twetch account', () => {
  const state = sampleState()
  // The name is noted at one address and the handle at another. `faceOf` has to put both together.
  const other = state.sources[0]?.keys[2]?.address ?? ''
  const faces = new Map([
    [IDENTITY.address, { n: 'Ann', q: 1 as const, r: 'rare' as const, v: 1 as const }],
    [other, { h: 'ann' }],
  ])
  const face = faceOf(
    state,
    MAIN_ID,
    faces,
    [1, 2, 3, 4, 5].map((n) => ({ n, at: other, ids: [] })),
  )
  expect(face).toMatchObject({ name: 'Ann', handle: 'ann', pic: null, twetch: null, ring: { tier: 'rare' }, badge: 1 })
  // Three of the five numbers are shown, and "+2" stands for the others. The name is not part of
  // this line, so without handle, numbers and account it is empty.
  expect(whoLine({ ...face, twetch: 42 })).toBe('$ann · #1 #2 #3 +2 · Twetch @42')
  expect(whoLine({ ...face, numbers: [], handle: null })).toBe('')
  expect(numbersText([3, 7])).toBe('#3 #7')
  expect(shortAddress(IDENTITY.address)).toBe('18Vyyz…Tn4Lk')
})

// Without `q` there is no frame at all. An unknown tier still gets the square one, and "Epic" is
// matched in lower case. Each class begins with a space, so it can follow other classes directly.
test.each([
  [undefined, ''],
  [{ r: 'rare' }, ''],
  [{ q: 1, r: 'shiny' }, ' nft-sq'],
  [{ q: 1, r: 'Epic' }, ' nft-sq nft-ring r-epic'],
])('the frame of %o is "%s"', (face, classes) => {
  expect(ringClass(ringOf(face))).toBe(classes)
})

test('the addresses of a wallet that is kept apart are not given out', () => {
  const [main, yours] = sampleSources()
  const apart = { ...yours, keepApart: true } as PublicSource
  const identities = [
    { sourceId: MAIN_ID, identityAddress: IDENTITY.address },
    { sourceId: YOURS_ID, identityAddress: apart.keys[0]?.address ?? '' },
  ]
  // Of these four, only the last is added: the first belongs to the wallet that is kept apart, the
  // second is already in the list, and the third is not an address.
  const extra = [apart.keys[1]?.address ?? '', IDENTITY.address, 'mx…', '1BoatSLRHtKNngkdXEeobR76b53LETtpyT']
  expect(identityAddressesOf({ sources: main ? [main, apart] : [] }, identities, extra)).toEqual([
    IDENTITY.address,
    '1BoatSLRHtKNngkdXEeobR76b53LETtpyT',
  ])
})

test('a switch to another identity is announced, even if the device could not save it', async () => {
  const full = new Failure('busy', 'This device has no room left.')
  fakeFacade({ wallet: { setIdentity: full } })
  const heard = vi.fn()
  // Listens before the switch, because the event comes while the call that fails is still running.
  const stop = listen('quenrix:signer', heard)
  await expect(setSignerIdentity(YOURS_ID)).rejects.toBe(full)
  expect(heard).toHaveBeenCalledOnce()
  stop()
})
