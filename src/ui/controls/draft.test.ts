import { expect, test } from 'vitest'
import { forgetDrafts, writingAt } from './draft.ts'

test('a form is emptied once it was sent, unless the user has changed it since, and the lock empties all forms', () => {
  const open = () => writingAt('a letter', { to: '', text: '' })
  open().change({ to: 'Ann', text: 'Dear' })
  const sent = open().now()
  open().change({ text: 'Dear Ann' })
  open().done(sent)
  expect(open().now()).toEqual({ to: 'Ann', text: 'Dear Ann' })
  open().done(open().now(), { to: 'Ann' })
  expect(open().now()).toEqual({ to: 'Ann', text: '' })
  forgetDrafts()
  expect(open().now()).toEqual({ to: '', text: '' })
})
