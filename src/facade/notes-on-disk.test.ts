// The browser dies as the miners take a payment, and its computer with it: what the page stored in the last minute is gone.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { allStored } from '#common/storage/storage.ts'
import { killedAt, PASSWORD, startApp } from '../../test/killable-app.ts'
import { closeTown, openRichTown, passTime, show } from './cut-short/rich-town.testing.ts'
import { KINDS } from './wishes/kinds.testing.ts'
import type { Town } from './wishes/town.testing.ts'

let town: Town
beforeAll(async () => {
  town = await openRichTown()
}, 300_000)
afterAll(() => closeTown(town))

/** Starts the app anew with what the browser had written. */
async function openWithOnly(written: Record<string, string>): Promise<void> {
  const starting = startApp(town.network)
  localStorage.clear()
  for (const [key, text] of Object.entries(written)) localStorage.setItem(key, text)
  await starting
  await window.quenrix.vault.unlock(PASSWORD)
}

test.each(['pays a person', 'tips a person', 'books an ad'])(
  '%s once, though the browser lost its note',
  async (name) => {
    const wish = await KINDS[name]?.(town, 20)
    if (!wish) return
    await show(town)
    const before = await wish.came()
    await wish.look?.()
    const written = allStored()
    await killedAt('arc/v1/tx', 'answered', wish.press)
    await openWithOnly(written)
    passTime(5_000)
    // Some say that it went out.
    await wish.press().catch(() => {})
    expect((await wish.came()) - before).toBe(1)
    await show(town)
  },
)

test('chips that came are there, though the browser lost them, and another payment left since then', async () => {
  const chips = await KINDS['buys casino chips']?.(town, 21)
  const tip = await KINDS['tips a person']?.(town, 22)
  if (!chips || !tip) return
  await chips.open?.()
  await show(town)
  // The browser writes its store to the disk as the chips are paid for, and no more after that.
  let written = {}
  const { fetch } = globalThis
  globalThis.fetch = (asked, init) => {
    if (String(asked).includes('arc/v1/tx')) written = allStored()
    return fetch(asked, init)
  }
  await chips.press().finally(() => {
    globalThis.fetch = fetch
  })
  await tip.press()
  await openWithOnly(written)
  await chips.open?.()
  expect(await chips.came()).toBe(1)
})

test('a letter that was taken from the network is there, though the browser lost it', async () => {
  const key = 'vykmail.inbox.1Ada'
  localStorage.setItem(key, '["old"]')
  const written = allStored()
  localStorage.setItem(key, '["new","old"]')
  // As the inbox does before each is deleted there.
  await window.quenrix.mail.ack([])
  await openWithOnly(written)
  expect(localStorage.getItem(key)).toBe('["new","old"]')
})
