// The app ends as the miners take a payment, and is updated before it starts again. So the note has the form of an
// older version.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { killedAt, openApp } from '../../../test/killable-app.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import type { Town } from '../wishes/town.testing.ts'
import { closeTown, openRichTown, passTime, show } from './rich-town.testing.ts'

/**
 * Each test lets the app end just after the miners answered, rewrites the note that it left into
 * the older form, starts the app again and presses once more. The rewriting has to happen before
 * `openApp`, so that the app starts with nothing but the older note.
 */
let town: Town
beforeAll(async () => {
  town = await openRichTown()
}, 300_000)
afterAll(() => closeTown(town))

test.each([
  ['tips a person', KINDS['tips a person'], 'quenrix.paid.tips.v1', 'quenrix.tips.open.v1', true],
  ['books an ad', KINDS['books an ad'], 'quenrix.paid.ads.v1', 'quenrix.ads.booking.v1', false],
] as const)('%s once, though an older version noted it', async (_, kind, key, olderKey, isList) => {
  const wish = await kind?.(town, 10)
  if (!wish) return
  const before = await wish.came()
  await wish.look?.()
  await killedAt('arc/v1/tx', 'answered', wish.press)
  // If the app left no note, the empty text makes `JSON.parse` throw, and the test fails here.
  const [{ id, at, said }] = JSON.parse(localStorage.getItem(key) ?? '')
  const [who, what] = JSON.parse(id)
  // The older form has a flat id and whole seconds: `["a",["b","c"]]` becomes `["a","b","c"]`, and
  // 5,999 milliseconds become 5.
  const older = { ...said, id: JSON.stringify([who, ...what]), at: Math.floor(at / 1000) }
  localStorage.removeItem(key)
  localStorage.setItem(olderKey, JSON.stringify(isList ? [older] : older))
  await openApp(town.network)
  passTime(5_000)
  await wish.press()
  expect((await wish.came()) - before).toBe(1)
  await show(town)
})
