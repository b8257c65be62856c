// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { reported } from './reporting.ts'

test('an unexpected error is reported with the name of its member, but not whom the user was looking for', async () => {
  window.reportToLog = vi.fn()
  const pay = reported('pay', {
    send: async () => {
      throw new Failure('not-found', 'Nobody is sarah.')
    },
    read: async () => {
      throw new Error('Request blocked')
    },
  })
  await expect(pay.send()).rejects.toThrow('Nobody is sarah.')
  await expect(pay.read()).rejects.toThrow('blocked')
  // The code 'not-found' keeps the first message, and the name in it, out of the log. The plain
  // error has no such code, so it is reported. Both errors still reach the caller.
  expect(vi.mocked(window.reportToLog).mock.calls).toEqual([['pay:read', 'Request blocked']])
})
