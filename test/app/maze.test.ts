// The Maze: a walk from Genesis into the next rooms, first by thumb, then by keys. The player leaves, and comes back to
// the same place, here and on another device.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { hosts, setHosts } from '#common/hosts.ts'
import { surveyPage } from '#games/land/survey.ts'
import { mazeOf } from '../../src/apps/maze/layout/build.ts'
import { cellKey, DIRECTIONS, keyX, keyY, toCell, toWorld } from '../../src/apps/maze/layout/ground/grid.ts'
import type { Maze } from '../../src/apps/maze/layout/types.ts'
import { openApp } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const DISTRICTS = 200

/** For each cell, the next one on the way to a district's room. */
function waysTo({ grid, rooms }: Maze, height: number): Map<number, number> {
  const { ox = 0, oy = 0 } = rooms.get(height) ?? {}
  const next = new Map([[cellKey(ox, oy), cellKey(ox, oy)]])
  for (const key of next.keys()) {
    for (const [dx, dy] of DIRECTIONS) {
      const from = cellKey(keyX(key) + dx, keyY(key) + dy)
      if (grid.isOpen(keyX(from), keyY(from)) && !next.has(from)) next.set(from, key)
    }
  }
  return next
}

async function placeOf(page: Page): Promise<{ x: number; z: number; yaw: number }> {
  const root = page.locator('[data-at][data-yaw]')
  const [x = 0, z = 0] = ((await root.getAttribute('data-at')) ?? '').split(',').map(Number)
  return { x, z, yaw: Number(await root.getAttribute('data-yaw')) }
}

/**
 * Walks until the player is in that district. `steer` gets the way to the next cell, and the direction in which the
 * player looks.
 */
async function walkTo(
  page: Page,
  maze: Maze,
  height: number,
  steer: (x: number, z: number, yaw: number) => Promise<void>,
) {
  const ways = waysTo(maze, height)
  const isThere = async () => {
    const { x, z, yaw } = await placeOf(page)
    const here = cellKey(toCell(x), toCell(z))
    if (maze.grid.atKey(here).district?.height === height) return true
    const next = ways.get(here) ?? here
    await steer(toWorld(keyX(next)) - x, toWorld(keyY(next)) - z, yaw)
    return false
  }
  await expect.poll(isThere, { interval: 50 }).toBe(true)
}

test('a player walks by thumb and by keys, leaves, and comes back to the same place, even on another device', async () => {
  network.apps.land.districts = DISTRICTS
  setHosts(network.hosts)
  const { districts } = await surveyPage(hosts.reader, 0)
  const maze = mazeOf(districts)
  // A small screen, because drawing costs more than everything else.
  const phone = { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true }
  const { page, phrase } = await openWallet(phone)
  await openApp(page, 'Velmora Maze')
  await page.getByRole('button', { name: 'Menu' }).waitFor()

  const fingers = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
  const x0 = 90
  const y0 = 380
  await touch('touchStart', { x: x0, y: y0 })
  await walkTo(page, maze, 1, async (x, z, yaw) => {
    const off = Math.atan2(-x, -z) - yaw
    const turn = Math.atan2(Math.sin(off), Math.cos(off))
    const side = Math.max(-1, Math.min(1, -0.8 * turn))
    await touch('touchMove', { x: x0 + 60 * side, y: y0 - (Math.abs(turn) < 0.5 ? 54 : 0) })
  })
  await touch('touchEnd')

  const held = new Set<string>()
  const hold = async (...keys: string[]) => {
    for (const key of held) if (!keys.includes(key)) await page.keyboard.up(key)
    for (const key of keys) if (!held.has(key)) await page.keyboard.down(key)
    held.clear()
    for (const key of keys) held.add(key)
  }
  await walkTo(page, maze, 2, async (x, z, yaw) => {
    // The same direction as the player sees it: how far ahead, and how far to the side.
    const ahead = -x * Math.sin(yaw) - z * Math.cos(yaw)
    const aside = x * Math.cos(yaw) - z * Math.sin(yaw)
    await hold(
      ...(Math.abs(ahead) > 2 ? [ahead > 0 ? 'w' : 's'] : []),
      ...(Math.abs(aside) > 2 ? [aside > 0 ? 'd' : 'a'] : []),
    )
  })
  await hold()
  await page.getByText(/^District 2/).waitFor()

  await page.getByRole('button', { name: 'Menu' }).click()
  const before = await placeOf(page)
  await page.getByRole('button', { name: 'Save & exit' }).click()
  await expect.poll(() => page.locator('[data-at][data-yaw]').count()).toBe(0)
  await openApp(page, 'Velmora Maze')
  await page.getByText(/^District 2/).waitFor()
  const after = await placeOf(page)
  expect(Math.hypot(after.x - before.x, after.z - before.z)).toBeLessThan(1)
  await page.context().close()

  // The reader is slow, and the player has already begun again when it answers.
  network.fault('reader', { delay: 10_000, only: '/api/assertions' })
  const { page: other } = await openWallet(phone, phrase)
  await openApp(other, 'Velmora Maze')
  await other
    .getByText(/^Genesis/)
    .first()
    .waitFor()
  await other.getByText(/^District 2/).waitFor()
  const there = await placeOf(other)
  expect(Math.hypot(there.x - before.x, there.z - before.z)).toBeLessThan(1)
  network.fault('reader', null)
  await other.context().close()
})

test('two players meet in the maze, and one reads what the other left on a skull', async () => {
  const small = { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true }
  const [{ page: ada }, { page: bob }] = await Promise.all([openWallet(small), openWallet(small)])
  // Only the app on a computer sends last words, so the test sends them itself.
  await ada.evaluate(async (reader) => {
    const died = { district: 0, dx: 3, dz: -4, message: 'Not through the red door' }
    const run = { startedAt: 1, furthest: 12, district: 0, kills: 3, deaths: 1, damage: 100, shots: {}, cheated: false }
    const signed = await window.quenrix.wallet.signRecord({
      p: 'maze-run',
      t: Math.floor(Date.now() / 1000),
      ...run,
      died,
    })
    await fetch(`${reader}/api/maze/run`, { method: 'POST', body: JSON.stringify(signed) })
  }, network.hosts.reader)
  await Promise.all([openApp(ada, 'Velmora Maze'), openApp(bob, 'Velmora Maze')])
  await Promise.all([ada.getByText(/· 1 other$/).waitFor(), bob.getByText(/· 1 other$/).waitFor()])
  await bob.getByText('Not through the red door').waitFor()

  await bob.getByRole('button', { name: 'Top view' }).click()
  await bob.locator('.maze-above').waitFor()
  const from = await placeOf(bob)
  const fingers = await bob.context().newCDPSession(bob)
  const push = (type: 'touchStart' | 'touchMove', x: number, y: number) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] })
  await push('touchStart', 90, 380)
  await push('touchMove', 90, 440)
  // Down the screen is south.
  await expect.poll(async () => (await placeOf(bob)).z - from.z).toBeGreaterThan(5)
  expect((await placeOf(bob)).x).toBeCloseTo(from.x, 0)
  await Promise.all([ada.context().close(), bob.context().close()])
})
