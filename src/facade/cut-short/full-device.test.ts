// The browser's store is full, and the app ends as the miners take a payment. Users who press again pay only once: the
// payment was noted in the room that is kept for that, or refused before anything was paid.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fillDevice } from '../../../test/full-device.ts'
import { killedAt, openApp } from '../../../test/killable-app.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import type { Town } from '../wishes/town.testing.ts'
import { MORE_KINDS } from './more-wishes.testing.ts'
import { closeTown, openRichTown, passTime, show } from './rich-town.testing.ts'

let town: Town
beforeAll(async () => {
  town = await openRichTown()
}, 300_000)
afterAll(() => closeTown(town))

test.each(Object.entries({ ...KINDS, ...MORE_KINDS }))('%s at most once on a full device', async (_, kind) => {
  const wish = await kind(town, 740_000)
  await show(town)
  const before = await wish.came()
  await wish.look?.()
  const makeRoom = fillDevice()
  await killedAt(wish.handOver ?? 'arc/v1/tx', 'answered', wish.press).catch(() => {})
  await openApp(town.network)
  passTime(5_000)
  await show(town)
  await wish.press().catch(() => {})
  makeRoom()
  await show(town)
  expect((await wish.came()) - before).toBeLessThan(2)
  // Some wishes make the house pay for everything that the user writes afterwards. Undo that, or the next wish costs
  // nothing.
  town.network.reader.free.delete(town.me.address)
})
