// Somebody presses, leaves while the miners take their time, comes back to a fresh button and presses again: that is one payment.
import '../../../test/killable-app.ts'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../../network/open.ts'
import { firstApp, killedAt, newPhone, openApp } from '../../../test/killable-app.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import { settle, type Town, type Wish } from '../wishes/town.testing.ts'
import { MORE_KINDS } from './more-wishes.testing.ts'

const realNow = Date.now
let town: Town
let network: Network

const show = async () => {
  network.main.mine()
  await window.quenrix.wallet.refresh()
}

beforeAll(async () => {
  // A spy would be gone after the first test.
  Date.now = () => realNow() + ahead
  ;({ network } = await firstApp())
  await newPhone(network, PHRASE)
  town = { network, me: await window.quenrix.wallet.identityAddress() }
  settle(town)
  for (let coins = 0; coins < 25; coins++) network.main.pay(town.me.address, 100_000_000)
  await show()
}, 300_000)
// An ad that costs nothing is booked before the second press.
afterEach(() => void network.reader.free.delete(town.me.address))
afterAll(async () => {
  Date.now = realNow
  await window.quenrix.vault.lock()
  await network.close()
})

/** Milliseconds that passed between two presses, but for nobody's patience: what is signed anew then says another time. */
let ahead = 0

async function pressTwice({ press, later, came }: Pick<Wish, 'press' | 'later' | 'came'>): Promise<void> {
  await show()
  const before = await came()
  network.fault('arc', { delay: 700 })
  const first = press()
  await new Promise((done) => setTimeout(done, 350))
  ahead += 5_000
  // Some say that it is on its way already.
  const again = press().catch(() => {})
  await Promise.all([first, again])
  network.fault('arc', null)
  await later?.()
  expect((await came()) - before).toBe(1)
  await show()
}

test.each(Object.keys(KINDS))('%s once, however often it is pressed meanwhile', async (name) => {
  const wish = await KINDS[name]?.(town, 700_000 + Object.keys(KINDS).indexOf(name))
  if (wish) await pressTwice(wish)
})

test.each(Object.entries(MORE_KINDS))('%s once, however often it is pressed meanwhile', async (_, kind) =>
  pressTwice(await kind(town)),
)

test.each([
  ['mints', KINDS.mints],
  ['puts up a site', MORE_KINDS['puts up a site']],
])('%s once, though the app ended meanwhile and its screen had no time to look', async (_, kind) => {
  const wish = await kind?.(town, 0)
  if (!wish) return
  const before = await wish.came()
  await show()
  await killedAt('arc/v1/tx', 'answered', wish.press)
  await openApp(network)
  // Some say that it went out.
  await wish.press().catch(() => {})
  await (await import('#apps/mint/collections/minting.ts')).finishPendingMints()
  expect((await wish.came()) - before).toBe(1)
  await show()
})
