/*
 * Puts a fake behind the shared `phone` object, checks its answers, recorded calls and links, and
 * then restores the old parts.
 */
import { expect, test } from 'vitest'
import { fakePhone } from './phone.testing.ts'
import { phone, usePhone } from './phone.ts'

test('a test can put a fake phone in, and take it out again', async () => {
  const before = phone.dialogs
  const fake = fakePhone()
  const restore = usePhone(fake.phone)
  fake.answers.confirm = true
  expect(await phone.dialogs.confirm({ title: 'Pay?', message: '5' })).toBe(true)
  expect(fake.calls).toEqual([['dialogs.confirm', { title: 'Pay?', message: '5' }]])

  const links: string[] = []
  const stop = phone.life.onLink((link) => links.push(link))
  fake.openLink('quenrix:a')
  stop()
  // Sent after `stop`, so this link must not reach the list.
  fake.openLink('quenrix:b')
  expect(links).toEqual(['quenrix:a'])

  // An Error set as the answer makes the call reject.
  fake.answers.photo = new Error('No gallery.')
  await expect(phone.photos.pick()).rejects.toThrow('No gallery.')
  restore()
  expect(phone.dialogs).toBe(before)
})
