// Somebody presses, leaves while the miners take their time, comes back to a fresh button and presses again: that is one payment.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../../network/open.ts'
import { firstApp, newPhone } from '../../../test/killable-app.ts'
import { KINDS, settle, type Town } from './wishes.testing.ts'

let town: Town
let network: Network

const show = async () => {
  network.main.mine()
  await window.quenrix.wallet.refresh()
}

beforeAll(async () => {
  ;({ network } = await firstApp())
  await newPhone(network, PHRASE)
  town = { network, me: await window.quenrix.wallet.identityAddress() }
  settle(town)
  for (let coins = 0; coins < 25; coins++) network.main.pay(town.me.address, 100_000_000)
  await show()
}, 300_000)
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

test.each(Object.keys(KINDS))('%s once, however often it is pressed meanwhile', async (name) => {
  const wish = await KINDS[name]?.(town, 700_000 + Object.keys(KINDS).indexOf(name))
  if (!wish) return
  await show()
  network.fault('arc', { delay: 700 })
  const first = wish.press()
  await new Promise((done) => setTimeout(done, 350))
  // Some say that it is on its way already.
  const again = wish.press().catch(() => {})
  await Promise.all([first, again])
  network.fault('arc', null)
  await wish.later?.()
  expect(await wish.came()).toBe(1)
  await show()
})
