// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { expect, onTestFinished, test, vi } from 'vitest'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { fakeFacade } from '../../test/fake-facade.ts'
import { reloadIfStorageIsLost } from './lost-storage.ts'

/** Like Safari, refuses every request of a page that has lost its storage. */
function refuse(): IDBOpenDBRequest {
  // The message has to begin with the words that `isLost` looks for. Any other error does not
  // count as lost storage.
  const request: { error: Error; onerror?(): void } = {
    error: new Error('Connection to Indexed Database server lost. Refresh the page to try again'),
  }
  // The caller can set `onerror` only after it has got the request, so the failure has to come a
  // moment later.
  queueMicrotask(() => request.onerror?.())
  return request as unknown as IDBOpenDBRequest
}

test('if the phone took the storage from the page, the wallet is locked and the page loads again when its user is back', async () => {
  // An empty `Response` has status 200, so the page counts as served and may be loaded again.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response())
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const facade = fakeFacade({ vault: { lock: true } })
  const fake = fakePhone()
  onTestFinished(usePhone(fake.phone))
  const open = vi.spyOn(indexedDB, 'open')

  onTestFinished(reloadIfStorageIsLost())
  fake.front(true)
  // The first return finds the storage in order. Wait until it was tried, so that the refusal hits
  // the second return.
  await expect.poll(() => open.mock.calls.length).toBe(1)
  open.mockImplementation(refuse)
  fake.front(false)
  fake.front(true)
  await expect.poll(() => reload.mock.calls.length).toBe(1)
  // One lock in all, so the first return did not lock the wallet.
  expect(facade.argsOf('vault.lock')).toHaveLength(1)
})
