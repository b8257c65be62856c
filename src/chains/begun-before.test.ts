/*
 * Checks that `leaveToAnother` blocks on a signing time one minute old or 59 minutes ahead, but
 * not on one 20 minutes old or two days ahead.
 */
import { expect, test } from 'vitest'
import { leaveToAnother } from './begun-before.ts'

test.each([
  ['made a minute ago', -1, true],
  ['made before the clock was set back by an hour', 59, true],
  ['made 20 minutes ago', -20, false],
  ['noted while the clock was two days ahead', 2_880, false],
])("another wallet's payment that was %s keeps this wallet from paying only while it is new", (_, minutes, isLeft) => {
  const pay = () => leaveToAnother(Date.now() + minutes * 60_000)
  if (isLeft) expect(pay).toThrow('send it again from that wallet')
  else expect(pay).not.toThrow()
})
