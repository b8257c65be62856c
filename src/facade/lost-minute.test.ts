// The computer crashes as the miners take a payment. What the page stored in the last minute is gone.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { allStored } from '#common/storage/storage.ts'
import { killedAt } from '../../test/killable-app.ts'
import { openWithOnly } from './cut-short/lost-minute.testing.ts'
import { closeTown, openRichTown, passTime, show } from './cut-short/rich-town.testing.ts'
import { KINDS } from './wishes/kinds.testing.ts'
import type { Town } from './wishes/town.testing.ts'

/**
 * The tests share one town and run in order, so payments of earlier tests are still there. That is
 * why the first tests compare counts before and after.
 */
let town: Town
beforeAll(async () => {
  town = await openRichTown()
}, 300_000)
afterAll(() => closeTown(town))

test.each(['pays a person', 'tips a person', 'books an ad'])(
  '%s once, though the browser lost its note',
  async (name) => {
    const wish = await KINDS[name]?.(town, 20)
    if (!wish) return
    await show(town)
    const before = await wish.came()
    await wish.look?.()
    // Taken before the press, so the store that the app later opens with holds no trace of this
    // payment.
    const written = allStored()
    await killedAt('arc/v1/tx', 'answered', wish.press)
    await openWithOnly(town.network, written)
    passTime(5_000)
    // For some kinds of payments, this press fails, and says that the payment went out.
    await wish.press().catch(() => {})
    // Two presses, one arrival: the second press must notice the first payment without the note of
    // it.
    expect((await wish.came()) - before).toBe(1)
    await show(town)
  },
)

test('pays SOL once, though the browser lost its note', async () => {
  const { sol } = town.network.chains.coins
  const payee = 'US517G5965aydkZ46HS38QLi7UQiSojurfbQfKCELFr'
  const pay = () => window.quenrix.chains.send('sol', payee, '0.5')
  sol.pay((await window.quenrix.chains.accounts()).sol ?? '', 5_000_000_000n)
  const written = allStored()
  const { fetch } = globalThis
  // The request goes through first, so the chain has the payment. Then the app waits for an answer
  // that never comes, as if it had died at that moment.
  const taken = new Promise<void>((resolve) => {
    globalThis.fetch = async (asked, init) => {
      const answer = await fetch(asked, init)
      if (!String(init?.body).includes('sendTransaction')) return answer
      resolve()
      return new Promise(() => {})
    }
  })
  // Not awaited, because this call can't finish.
  void pay().catch(() => {})
  await taken
  // Must happen before the app opens again, or the second payment would hang in the same way.
  globalThis.fetch = fetch
  await openWithOnly(town.network, written)
  expect(await pay()).toMatchObject({ before: expect.any(Number) })
  // 0.5 SOL is 500,000,000 lamports. A second payment would make it 1,000,000,000.
  expect(sol.balance(payee)).toBe(500_000_000n)
})

test('bought chips are still there after the browser lost its last minute, though another payment was made since', async () => {
  const chips = await KINDS['buys casino chips']?.(town, 21)
  const tip = await KINDS['tips a person']?.(town, 22)
  if (!chips || !tip) return
  await chips.open?.()
  await show(town)
  // The browser writes its store to the disk as the chips are paid for, and never after that.
  let written = {}
  const { fetch } = globalThis
  // The copy is made before the request leaves, so it can't contain what the app stores after the
  // miners' answer.
  globalThis.fetch = (asked, init) => {
    if (String(asked).includes('arc/v1/tx')) written = allStored()
    return fetch(asked, init)
  }
  // The normal fetch is back before the tip is paid. Otherwise the tip would replace the copy with
  // a later one.
  await chips.press().finally(() => {
    globalThis.fetch = fetch
  })
  await tip.press()
  await openWithOnly(town.network, written)
  await chips.open?.()
  expect(await chips.came()).toBe(1)
})

test('won chips and written text are still there after the browser lost its last minute, though nothing was paid', async () => {
  // Copied before the two writes, so the values can't come back from this copy.
  const written = allStored()
  const { writeStored } = await import('#common/storage/storage.ts')
  writeStored('casino.chips.v1:1Ada', '500')
  writeStored('quenrix.workshop', '<p>an hour of work</p>')
  // Real waiting time, in which the app has to bring the values to a place that outlives the lost
  // store.
  await new Promise((done) => setTimeout(done, 2_000))
  await openWithOnly(town.network, written)
  expect([localStorage.getItem('casino.chips.v1:1Ada'), localStorage.getItem('quenrix.workshop')]).toEqual([
    '500',
    '<p>an hour of work</p>',
  ])
})

test('a letter is safe on the disk before it is deleted at the network', async () => {
  const key = 'vykmail.inbox.1Ada'
  const { writeStored } = await import('#common/storage/storage.ts')
  writeStored(key, '["old"]')
  // This copy has the old letter only. If the new one is there at the end, it was saved elsewhere
  // before `ack` returned.
  const written = allStored()
  writeStored(key, '["new","old"]')
  // The inbox calls this to delete letters at the network. The call first waits until the store is on the disk.
  await window.quenrix.mail.ack([])
  await openWithOnly(town.network, written)
  expect(localStorage.getItem(key)).toBe('["new","old"]')
})
