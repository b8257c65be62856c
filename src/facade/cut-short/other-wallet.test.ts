// Nobody said what became of a payment, and its user asks for it again with another wallet in front. That must be the
// same payment, and the press after it a new one.
import '../../../test/killable-app.ts'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { Network } from '../../../network/open.ts'
import { killedAt, metAt, openApp } from '../../../test/killable-app.ts'
import { PEOPLE } from '../wishes/people.testing.ts'
import { TOKENS } from '../wishes/tokens.testing.ts'
import type { Town, Wish } from '../wishes/town.testing.ts'
import { type Another, addAnother } from './another.testing.ts'
import { closeTown, openRichTown, show } from './rich-town.testing.ts'

// Tips are left out: another wallet pays its own, because a second tip only costs two cents.
const { 'tips a person': _, ...KINDS } = { ...PEOPLE, 'buys from a pool': TOKENS['buys from a pool'] }

let town: Town
let network: Network
let another: Another

beforeAll(async () => {
  // The app asks whether founder #2 has a new address, because each wish pays #2 at another one.
  window.confirm = () => true
  town = await openRichTown()
  network = town.network
  another = await addAnother(network)
}, 300_000)
afterEach(async () => {
  await another.goes()
})
afterAll(() => closeTown(town))

async function expectOneMore({ press, came }: Wish, before: number): Promise<void> {
  expect((await came()) - before).toBe(1)
  await show(town)
  await press()
  expect((await came()) - before).toBe(2)
}

test.each(Object.entries(KINDS))('%s once, though another wallet asks again after a crash', async (_, kind) => {
  const wish = await kind(town, 730_000)
  await show(town)
  const before = await wish.came()
  await killedAt('arc/v1/tx', 'answered', wish.press)
  await openApp(network)
  await another.comes()
  await show(town)
  // Some wishes fail here, and say that the payment went out.
  await wish.press().catch(() => {})
  await expectOneMore(wish, before)
})

test.each(Object.entries(KINDS))('%s once, though another wallet asks again in the meantime', async (_, kind) => {
  const wish = await kind(town, 740_000)
  await show(town)
  const before = await wish.came()
  let again: Promise<unknown> = Promise.resolve()
  const pressAgain = async () => {
    await another.comes()
    again = wish.press()
  }
  await metAt('arc/v1/tx', pressAgain, wish.press)
  await again
  await expectOneMore(wish, before)
})
