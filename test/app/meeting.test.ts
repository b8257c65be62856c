// The frame that all 3D worlds share, on the stage. Two people meet in a room, each in their own browser: they see each
// other walk, talk and fight, one rises in rank, and one loses the connection and comes back to the same place.
// Different worlds also rest while they are covered, and let a headset in.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { person } from '../person.ts'
import { serveCheckout } from '../serve-checkout.ts'
import { browser, network } from './drive/stage.ts'

const ROOM = 'halls-1'

let stage: Awaited<ReturnType<typeof serveCheckout>>
beforeAll(async () => {
  stage = await serveCheckout()
})
afterAll(() => stage.stop())

/** Opens the room where they meet. The window is small, because drawing costs more than everything else. */
async function enter(name: string, place: { x: number; z: number; yaw: number }): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 320, height: 240 } })
  const page = await context.newPage()
  const asked = { show: 'Meeting', as: name, room: ROOM, reader: network.hosts.reader, ...place }
  const query = new URLSearchParams(Object.entries(asked).map(([key, value]) => [key, String(value)]))
  await page.goto(`${stage.address}/test/stage/index.html?${query}`)
  return page
}

/** What the page shows of somebody: "idle", "walk-1", "avatar:run"; empty when they are not there. */
const seen = async (page: Page, name: string): Promise<string> => {
  const all = (await page.locator('[data-people]').getAttribute('data-people')) ?? ''
  const { address } = person(name)
  return (
    all
      .split(' ')
      .find((one) => one.startsWith(address))
      ?.slice(address.length + 1) ?? ''
  )
}

test('two players in a room can talk and fight, see each other walk, and come back after a lost connection', async () => {
  const { worlds } = network.apps
  // The first blow that lands is worth a rank.
  worlds.careers.of(person('ann').address).xp = 49
  const [ann, bob] = await Promise.all([
    enter('ann', { x: 0, z: 1, yaw: 0 }),
    enter('bob', { x: 0, z: -0.5, yaw: Math.PI }),
  ])
  await expect.poll(() => seen(ann, 'bob')).toMatch(/guard|gun/)
  await expect.poll(() => seen(bob, 'ann')).toMatch(/guard|gun/)

  const room = worlds.rooms.get(ROOM)
  const member = room?.members.get(person('bob').address)
  if (!room || !member) throw new Error('The room does not know Bob.')
  member.hp = 1
  await ann.mouse.move(200, 60)
  await ann.mouse.down()
  await Promise.all([
    bob.getByText(/^Knocked out by /).waitFor(),
    ann.getByText(/^You knocked out /).waitFor(),
    ann.getByText('Rank up: Bronze I, 2 pips').waitFor(),
  ])
  await ann.mouse.up()
  await expect.poll(() => seen(ann, 'bob')).toMatch(/guard|gun/)

  // Somebody who is reading cannot fight.
  await bob.getByRole('button', { name: 'More' }).click()
  await bob.getByRole('button', { name: 'Hunt' }).click()
  await expect.poll(() => seen(ann, 'bob')).toBe('idle')
  await bob.getByRole('dialog').press('Escape')
  await expect.poll(() => seen(ann, 'bob')).toMatch(/guard|gun/)

  await bob.keyboard.down('KeyA')
  await expect.poll(() => seen(ann, 'bob')).toMatch(/walk|run/)
  await bob.keyboard.up('KeyA')
  await bob.keyboard.press('t')
  await bob.getByLabel('Say something to the people near you').fill('Is anybody here?')
  await bob.keyboard.press('Enter')
  await ann.getByText('Is anybody here?').waitFor()

  worlds.cut()
  await expect.poll(() => room.members.get(member.id)).not.toBe(member)
  // The last steps before the cut may not have been sent.
  const place = { x: expect.closeTo(member.pose?.x ?? 0, 0), z: expect.closeTo(member.pose?.z ?? 0, 0) }
  await expect.poll(() => room.members.get(member.id)?.pose).toMatchObject(place)
  await expect.poll(() => seen(ann, 'bob')).toMatch(/guard|gun/)
  await Promise.all([ann, bob].map((page) => page.context().close()))
})

interface Deeds {
  frames: number
  joined: number
  x: number
  z: number
  yaw: number
}

/** What a world of the stage has done so far. */
const deeds = (page: Page, world: string): Promise<Deeds> =>
  page.evaluate((name) => ({ ...(window as unknown as { seen: Record<string, Deeds> }).seen[name] }) as Deeds, world)

async function show(world: string): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 320, height: 240 } })
  await page.goto(`${stage.address}/test/stage/index.html?show=${world}`)
  await page.locator('canvas.view-3d').waitFor()
  return page
}

test('a 3D world that is covered rests, and then goes on where it was', async () => {
  const page = await show('Town')
  const goesOn = async (world: string) => {
    const { frames } = await deeds(page, world)
    await expect.poll(async () => (await deeds(page, world)).frames).toBeGreaterThan(frames + 2)
  }
  const walk = async (world: string) => {
    const { z } = await deeds(page, world)
    await page.keyboard.down('w')
    await expect.poll(async () => (await deeds(page, world)).z).toBeLessThan(z - 0.5)
    await page.keyboard.up('w')
  }
  await goesOn('town')
  await walk('town')

  await page.keyboard.press('e')
  await goesOn('maze')
  const town = await deeds(page, 'town')
  expect(town.joined).toBe(0)
  await walk('maze')
  await page.keyboard.press('v')
  await goesOn('maze')
  expect(await deeds(page, 'town')).toEqual(town)
  await page.keyboard.press('q')
  await goesOn('town')
  // The last step before the world was covered may still have to end.
  const place = { x: town.x, z: expect.closeTo(town.z, 0) }
  expect(await deeds(page, 'town')).toMatchObject({ joined: 1, ...place })

  await page.getByRole('button', { name: 'Put away' }).click()
  await expect.poll(async () => (await deeds(page, 'town')).joined).toBe(0)
  const away = await deeds(page, 'town')
  await page.keyboard.press('w')
  expect(await deeds(page, 'town')).toEqual(away)
  await page.getByRole('button', { name: 'Show' }).click()
  await goesOn('town')
  expect(await deeds(page, 'town')).toMatchObject({ joined: 1, ...place })
  await page.close()
})

test('with a headset, the left stick walks, and each push of the right one turns once', async () => {
  const page = await show('Street&vr')
  await page.getByRole('button', { name: 'Enter VR' }).click()
  await page.getByRole('button', { name: 'In VR' }).waitFor()
  const push = (hand: 'left' | 'right', x: number, y: number) =>
    page.evaluate(
      ([side, ...axes]) => {
        const { headset } = window as unknown as { headset: import('iwer').XRDevice }
        headset.controllers[side]?.updateAxes('thumbstick', ...axes)
      },
      [hand, x, y] as const,
    )
  await push('left', 0, -1)
  await expect.poll(async () => (await deeds(page, 'street')).z).toBeLessThan(11)
  await push('left', 0, 0)
  await push('right', 1, 0)
  await expect.poll(async () => (await deeds(page, 'street')).yaw).toBeCloseTo(-Math.PI / 6)
  const { frames } = await deeds(page, 'street')
  await expect.poll(async () => (await deeds(page, 'street')).frames).toBeGreaterThan(frames + 5)
  expect((await deeds(page, 'street')).yaw).toBeCloseTo(-Math.PI / 6)
  await page.close()
})
