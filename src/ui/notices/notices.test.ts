// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'

const NEWS = { app: 'mail', key: '1', title: 'Mail from ann' } as const
const native = vi.fn(async (_note: object) => true)
let store: typeof import('./notices.ts')

beforeEach(async () => {
  localStorage.clear()
  vi.resetModules()
  vi.useFakeTimers()
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  native.mockClear()
  Object.assign(window, { quenrix: { app: { notifyNative: native } } })
  store = await import('./notices.ts')
  return () => vi.useRealTimers()
})

/** What the page shows, read as a component would. */
async function shown() {
  const { renderHook } = await import('@testing-library/react')
  const { result, unmount } = renderHook(() => store.useNotifications())
  const { current } = result
  unmount()
  return current
}

test('a notice is shown once, for eight seconds, or by the phone if the app is not in front', async () => {
  store.postNotification(NEWS)
  store.postNotification(NEWS)
  expect((await shown()).pops).toHaveLength(1)
  expect(native).not.toHaveBeenCalled()
  vi.advanceTimersByTime(8_000)
  expect(await shown()).toMatchObject({ pops: [], notes: [{ id: 'mail:1', read: false }] })

  announce('quenrix:front', false)
  store.postNotification({ ...NEWS, key: '2' })
  expect(native).toHaveBeenCalledWith(expect.objectContaining({ key: 'mail:2', body: 'Mail in Quenrix' }))
})

test('a notice that the user has cleared is not shown again', async () => {
  store.postNotification(NEWS)
  store.clearNotices()
  store.postNotification(NEWS)
  store.postNotification({ ...NEWS, key: '2' })
  expect((await shown()).notes).toMatchObject([{ id: 'mail:2' }])
})

test('hundreds of messages from strangers do not push out the notice of a payment', async () => {
  store.postNotification({ app: 'wallet', key: 'paid', title: 'Money sent to you' })
  for (let n = 0; n < 300; n++) store.postNotification({ app: 'varnok', key: `${n}`, title: `stranger ${n}` })
  const { notes } = await shown()
  expect(notes).toHaveLength(101)
  expect([notes[0]?.title, notes.at(-1)?.title]).toEqual(['stranger 299', 'Money sent to you'])
})

test('a notice of the app in front counts as read, a quiet one does not pop up, and a muted app gives none', async () => {
  store.setFrontApp('mail')
  store.postNotification(NEWS)
  store.postNotification({ app: 'wallet', key: '1', title: 'Money', quiet: true })
  store.setNoticeAppOn('varnok', false)
  store.postNotification({ app: 'varnok', key: '1', title: 'ann · town' })
  expect(await shown()).toMatchObject({
    pops: [],
    notes: [
      { app: 'wallet', read: false },
      { app: 'mail', read: true },
    ],
  })
})

test.each([
  ['varnok', 'ann · town'],
  ['mail', 'Mail from ann'],
] as const)('the words of a message are never stored, and are forgotten at the lock: %s', async (app, title) => {
  store.postNotification({ app, key: '1', title, body: 'the blue door' })
  expect((await shown()).notes[0]?.body).toBe('the blue door')
  expect(JSON.stringify({ ...localStorage })).not.toContain('blue door')
  store.forgetNoticeWords()
  expect((await shown()).notes).toMatchObject([{ title, body: '' }])
})

test('broken rows in the stored list of notices are left out', async () => {
  localStorage.setItem(
    'quenrix.notify.v1',
    JSON.stringify([null, { id: 'x', app: 'radio' }, { id: 'mail:9', app: 'mail' }]),
  )
  vi.resetModules()
  store = await import('./notices.ts')
  expect((await shown()).notes).toMatchObject([{ id: 'mail:9', title: '', read: false }])
})

test.each([
  [59, 'now'],
  [3599, '59m'],
  [86_399, '23h'],
])('%i seconds ago: %s', (seconds, text) => expect(store.agoShort(Date.now() - seconds * 1000)).toBe(text))
