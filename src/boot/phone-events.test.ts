// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { followPhone } from './phone-events.ts'

test('links that open the app are announced and kept for a screen, and dangerous ones are ignored', async () => {
  const fake = fakePhone()
  const restore = usePhone(fake.phone)
  // Set before `followPhone`, which asks for this link as soon as it is called.
  fake.answers.launchLink = 'quenrix:pay'
  const heard: unknown[] = []
  listen('quenrix:open-url', (link) => heard.push(link))
  // Both events go into one list, which also shows their order.
  listen('quenrix:front', (front) => heard.push(front))

  const stop = followPhone()
  // The launch link comes through a promise, so it is not there yet when `followPhone` returns.
  await vi.waitFor(() => expect(heard).toEqual(['quenrix:pay']))
  fake.openLink('javascript:alert(1)')
  // Upper case is accepted too, and the link is passed on as written.
  fake.openLink('HTTPS://a.test/')
  fake.front(false)
  stop()
  fake.openLink('quenrix:late')
  expect(heard).toEqual(['quenrix:pay', 'HTTPS://a.test/', false])
  // Links stay here after they were announced, for a screen that opens later.
  expect(window.__quenrixOpen).toEqual(['quenrix:pay', 'HTTPS://a.test/'])
  restore()
})
