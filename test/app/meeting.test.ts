// Two people meet in a room of the games, each in a browser of their own: they see each other walk, talk and fight, one rises
// in rank, and one who loses the connection is back in place. The worlds that stand on the rooms come with apps of their own;
// here it is the cellar of the stage.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { person } from '../person.ts'
import { serveCheckout } from '../serve-checkout.ts'
import { browser, network } from './stage.ts'

const ROOM = 'halls-1'

let stage: Awaited<ReturnType<typeof serveCheckout>>
beforeAll(async () => {
  stage = await serveCheckout()
})
afterAll(() => stage.stop())

/** Their cellar, small since a picture of it costs more than all the rest. */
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

test('two browsers meet in a room: they walk, talk, fight and rank, and a lost line is found again', async () => {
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
  await ann.mouse.move(160, 120)
  await ann.mouse.down()
  await Promise.all([
    bob.getByText(/^Knocked out by /).waitFor(),
    ann.getByText(/^You knocked out /).waitFor(),
    ann.getByText('Rank up: Bronze I, 2 pips').waitFor(),
  ])
  await ann.mouse.up()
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
