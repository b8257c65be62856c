// The Ravid: a walk to an app's door and through its halls, first by thumb, then by keys; a house that lights up when
// somebody writes; and a round in the Arena.
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { follow, openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** In front of the house west of the square. Visitors arrive on the square's south side, and look north. */
const DOOR = { x: -29, z: 15 }
const SAID = 'Seven swifts over the yard'

const write = (b: string) => writeRecord(network, neighbourKey('Ada'), { p: 'morvik-post', b })

const BILLBOARD =
  '<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="600"><rect width="900" height="90"/></svg>'

async function bookAd(page: Page): Promise<void> {
  await fund(page, 1_000_000)
  await openApp(page, 'Ads')
  await follow(page, /^Billboard/, { Minutes: '30' })
  const file = { name: 'tea.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(BILLBOARD) }
  await page.locator('input[type=file]').setInputFiles(file)
  await page.getByText(/^\d+ KB$/).waitFor()
  await follow(page, { 'Where a click goes': 'https://tea.example' }, /^Book it for/)
  await page.getByText('Running').waitFor()
}

let phone: Page
beforeAll(async () => {
  await write('The first of the month')
  phone = (await openWallet({ hasTouch: true, isMobile: true })).page
})

async function enterCity(page: Page): Promise<void> {
  await openApp(page, 'The Ravid')
  await page.getByText(/ apps stand here /).waitFor()
  await page.getByText('Raising the city…').waitFor({ state: 'detached' })
}

/**
 * Walks to the door; returns its name. `steer` gets the direction as steps to the east and to the south, each from -1
 * to 1.
 */
async function walkToDoor(page: Page, steer: (x: number, z: number) => Promise<unknown>): Promise<string> {
  const door = page.getByRole('region', { name: 'At a door' })
  const root = page.locator('[data-at]')
  const isThere = async () => {
    if (await door.isVisible()) return true
    const [x = 0, z = 0] = ((await root.getAttribute('data-at')) ?? '').split(',').map(Number)
    const far = Math.hypot(DOOR.x - x, DOOR.z - z)
    await steer((DOOR.x - x) / far, (DOOR.z - z) / far)
    return false
  }
  await expect.poll(isThere, { interval: 100 }).toBe(true)
  return door.getByRole('heading').innerText()
}

/** Goes through the halls to something that was posted, with the help of each hall's directory. */
async function goDeep(page: Page, press: (name: string | RegExp) => Promise<void>): Promise<void> {
  for (const [door, depth] of [
    [/^→ Posts/, 'one door in'],
    [/^→ \w+ 20\d\d/, 'two doors in'],
  ] as const) {
    await press('Directory')
    await press(door)
    await page.getByText(depth).waitFor()
  }
  await press('Directory')
  await press(/^The first of the month/)
  await page.getByRole('region', { name: 'The first of the month' }).waitFor()
}

test('a booked ad is shown in the city with its picture, and a new post lights up the house of its app', async () => {
  // The picture is read only once, by whichever app shows it first, so listen for it from the start.
  const picture = phone.waitForResponse(/\/api\/b\/[0-9a-f]{64}/)
  await bookAd(phone)
  await enterCity(phone)
  expect((await picture).ok()).toBe(true)
  await expect.poll(() => phone.locator('[data-ads]').getAttribute('data-ads')).toContain('{"on":"screen","key":"ad:')
  const lit = phone.locator('[data-pulses]')
  // The city's first look only learns what is there already.
  await expect.poll(async () => (await lit.count()) > 0 || write(SAID).then(() => false), { interval: 4000 }).toBe(true)
  await phone.getByText(`: ${SAID}`).first().waitFor()
})

test('a player can walk by thumb to a door, through its halls to a post, out again, and open the app', async () => {
  const fingers = await phone.context().newCDPSession(phone)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
  const x0 = 80
  const y0 = 520
  await touch('touchStart', { x: x0, y: y0 })
  const name = await walkToDoor(phone, (x, z) => touch('touchMove', { x: x0 + 60 * x, y: y0 + 60 * z }))
  await touch('touchEnd')

  const tap = (label: string | RegExp) => phone.getByRole('button', { name: label }).last().tap()
  await tap('Go in')
  await phone.getByText(/^the lobby/).waitFor()
  const asked: string[] = []
  phone.on('request', (request) => asked.push(request.url()))
  await goDeep(phone, tap)
  // The city rests while its halls are open.
  expect(asked.filter((url) => url.includes('/api/quelvistor/'))).toEqual([])
  await tap('Directory')
  await tap(/^← Back to Posts/)
  await phone.getByText('one door in').waitFor()
  await tap('Out to the city')
  await phone.getByRole('region', { name: 'At a door' }).getByRole('button', { name: 'Open' }).tap()
  const opened = phone.getByRole('region', { name, exact: true })
  await opened.getByRole('button', { name: /^close / }).tap()
  // The city is as it was before the other window covered it.
  await phone.getByRole('region', { name: 'At a door' }).waitFor()
})

test('a round in the Arena runs through all its phases, and a player who is out can watch', async () => {
  const { worlds } = network.apps
  Object.assign(worlds.times, { countdown: 4_000, round: 12_000, results: 5_000 })
  await phone.getByRole('button', { name: 'Map', exact: true }).tap()
  const map = phone.getByRole('img', { name: /^The city from above/ })
  const box = await map.boundingBox()
  if (!box) throw new Error('There is no map.')
  // The Arena is outside the north-eastern corner.
  await map.tap({ position: { x: 0.94 * box.width, y: 0.06 * box.height } })
  await phone.getByRole('heading', { name: 'The Arena' }).waitFor()
  worlds.company = 2
  await phone.getByRole('button', { name: 'Go in' }).tap()

  const arena = phone.locator('[data-phase]')
  // One round follows the other, so a page that is too slow for one shows the phase in the next.
  const until = (phase: string, gate: 'shut' | 'open') =>
    expect.poll(() => arena.evaluate(({ dataset }) => [dataset.phase, dataset.gate])).toEqual([phase, gate])
  await until('live', 'shut')
  const player = [...(worlds.rooms.get('arena')?.members.values() ?? [])].find(({ lines }) => lines.size > 0)
  if (!player) throw new Error('The arena does not know the player.')
  const isOut = () => {
    // The next blow, or the ring, puts them out.
    player.hp = 1
    return phone.getByText(/^You are out: /).isVisible()
  }
  await expect.poll(isOut).toBe(true)
  await expect.poll(() => arena.getAttribute('data-stands')).toBe('1')
  await until('over', 'open')
  await phone.getByText(/ wins$|^Nobody is left standing$/).waitFor()
  await until('countdown', 'open')
  await phone.getByRole('button', { name: 'Leave' }).tap()
  await phone.getByText('By the Arena').waitFor()
  worlds.company = 0
  await phone.context().close()
})

test('a player can walk by keys alone to a door, through its halls, and open the app from its lobby', async () => {
  const { page } = await openWallet({ viewport: { width: 480, height: 480 } })
  await enterCity(page)
  const held = new Set<string>()
  const hold = async (...keys: string[]) => {
    for (const key of held) if (!keys.includes(key)) await page.keyboard.up(key)
    for (const key of keys) if (!held.has(key)) await page.keyboard.down(key)
    held.clear()
    for (const key of keys) held.add(key)
  }
  const name = await walkToDoor(page, (x, z) =>
    hold(...(Math.abs(x) > 0.2 ? [x < 0 ? 'a' : 'd'] : []), ...(Math.abs(z) > 0.2 ? [z < 0 ? 'w' : 's'] : [])),
  )
  await hold()
  await page.keyboard.press('e')
  await page.getByText(/^the lobby/).waitFor()
  const press = (label: string | RegExp) => page.getByRole('button', { name: label }).last().press('Enter')
  await goDeep(page, press)
  for (const back of [/^← Back to Posts/, /^← Back to /]) {
    await press('Directory')
    await press(back)
  }
  await page.getByText(/^the lobby/).waitFor()
  await press('Directory')
  await press(`Open ${name}`)
  await page.getByRole('region', { name, exact: true }).waitFor()
  await page.context().close()
})
