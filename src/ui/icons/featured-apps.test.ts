// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { checkFeaturer, setFeaturedApps, useFeaturedApps } from './featured-apps.ts'

/**
 * Ends the answering that was set up last. It starts as a function that does nothing, so afterEach
 * can call it in any case.
 */
let stop = () => {}
// The hook's first render reads the stored lists, so one test's list would otherwise show up in
// the next.
beforeEach(() => localStorage.clear())
afterEach(() => stop())

const answer = (body: object, status = 200) => {
  stop = answerRequests(async () => Response.json(body, { status }))
}
const silence = () => {
  stop = answerRequests(async () => {
    throw new Error('no network')
  })
}
const listOf = (...ids: string[]) => ids.map((id) => ({ id, note: '' }))
const idsOf = ({ apps }: { apps: readonly { id: string }[] }) => apps.map(({ id }) => id).join(' ')

// An empty list falls back to the seven built-in apps. The network's own list is shown but does
// not count as picked. In the last row, the entry without an id and the null are dropped, which
// leaves two of four.
test.each([
  ['nobody picked, and no list', { apps: [], default: true }, 7, false],
  ['the network has a list of its own', { apps: listOf('a', 'b', 'c'), default: true }, 3, false],
  ['the founders picked', { apps: [...listOf('a', 'b'), { note: 'no id' }, null], default: false }, 2, true],
])('featured apps are shown now and, later, without the network: %s', async (_what, body, count, picked) => {
  answer(body)
  const first = renderHook(() => useFeaturedApps())
  // Nothing is stored yet, so the first render has the built-in apps, whatever the network is
  // about to say.
  expect(first.result.current).toMatchObject({ picked: false, apps: { length: 7 } })
  await waitFor(() => expect(first.result.current).toMatchObject({ picked, apps: { length: count } }))
  first.unmount()
  silence()
  // With the network gone, only storage can supply this list. It is checked without waiting,
  // because the hook reads storage during its first render.
  const second = renderHook(() => useFeaturedApps())
  expect(second.result.current).toMatchObject({ picked, apps: { length: count } })
})

test("a founder's new list of featured apps is signed and shown, and a refused one changes nothing", async () => {
  const facade = fakeFacade({ wallet: { signRecord: (record) => ({ ...record, pub: '', sig: '' }) } })
  answer({ apps: listOf('old'), default: false })
  const { result } = renderHook(() => useFeaturedApps())
  await waitFor(() => expect(idsOf(result.current)).toBe('old'))

  // The refusal makes setFeaturedApps throw before it stores or announces anything, so the hook
  // has no reason to read again.
  answer({ error: 'Only the founders may do that.' }, 403)
  await expect(setFeaturedApps(listOf('new'))).rejects.toThrow('Only the founders may do that.')
  expect(idsOf(result.current)).toBe('old')

  // This answer serves two requests: the founder's order, and the new reading that the
  // announcement sets off in the hook.
  answer({ apps: listOf('new'), default: false })
  await act(async () => {
    expect(await setFeaturedApps(listOf('new'))).toEqual({ apps: listOf('new'), isDefault: false })
  })
  await waitFor(() => expect(idsOf(result.current)).toBe('new'))
  // The refused order was signed too, hence the last call. The time in the record is not compared,
  // since toMatchObject ignores fields that are not listed.
  expect(facade.argsOf('wallet.signRecord').at(-1)).toMatchObject([
    { p: 'morvik-admin', path: '/admin/featured-apps', apps: listOf('new') },
  ])
})

test('an old list of featured apps that arrives late does not replace the one that a founder has just saved', async () => {
  fakeFacade({ wallet: { signRecord: (record) => ({ ...record, pub: '', sig: '' }) } })
  let saved = 'old'
  let answerOld = () => {}
  const lateAnswer = new Promise<void>((resolve) => {
    answerOld = resolve
  })
  // The body is built before the wait, so the held request still brings "old" after the save has
  // changed the variable. Requests that come after the save find "new" and are answered at once.
  stop = answerRequests(async (url) => {
    if (url.includes('/admin/')) saved = 'new'
    const body = { apps: listOf(saved), default: false }
    if (saved === 'old') await lateAnswer
    return Response.json(body)
  })
  const { result } = renderHook(() => useFeaturedApps())
  await act(() => setFeaturedApps(listOf('new')))
  // Lets the first reading finish after the save. By then it is no longer the current one, neither
  // for the module nor for the hook.
  await act(async () => answerOld())
  await waitFor(() => expect(idsOf(result.current)).toBe('new'))
  // A fresh hook starts from storage, so this shows that the late answer did not overwrite the
  // stored list either.
  expect(idsOf(renderHook(() => useFeaturedApps()).result.current)).toBe('new')
})

test('users may only pick featured apps if the network says so', async () => {
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  answer({ featurer: true })
  expect(await checkFeaturer()).toBe(true)
  // A failed request counts as a no: checkFeaturer returns false and does not reject.
  silence()
  expect(await checkFeaturer()).toBe(false)
})
