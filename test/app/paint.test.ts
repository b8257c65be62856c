// Two people paint over each other. Each pays the sum that the button showed, and both see the same canvas.
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** Draws a line with the pencil, from the canvas's middle to the right. */
async function draw(page: Page, paint: Locator, cells: number) {
  const box = await paint.getByRole('img', { name: 'The canvas' }).boundingBox()
  if (!box) throw new Error('No canvas.')
  const x = box.x + box.width / 2
  const y = box.y + box.height / 2
  await page.mouse.move(x + 0.5, y + 0.5)
  await page.mouse.down()
  await page.mouse.move(x + 0.5 + (cells - 1), y + 0.5)
  await page.mouse.up()
}

const canvas = async () => (await (await fetch(`${network.hosts.reader}/api/paint`)).json()).pixels as unknown[][]

/** The button says how many pixels it paints, and for how much. */
const PAINT = /^Paint (\d+) · \d+ sats$/

test('painting costs what the button shows, and painting over somebody else costs more', async () => {
  const people = await Promise.all([openWallet(), openWallet()])
  const paints: Locator[] = []
  for (const { page } of people) {
    await fund(page, 50_000_000)
    const paint = await openApp(page, 'Paint')
    paints.push(paint)
    await paint.getByText('Reading the canvas…').waitFor({ state: 'detached' })
  }
  const [first, second] = people.map(({ page }) => page) as [Page, Page]
  const [ours, theirs] = paints as [Locator, Locator]

  await draw(first, ours, 20)
  const button = ours.getByRole('button', { name: PAINT })
  const [, count] = PAINT.exec(await button.innerText()) ?? []
  expect(await button.innerText()).toBe(`Paint ${count} · ${count} sats`)
  await button.click()
  await ours.getByText(`Painted ${count} pixels. Everyone sees them in a moment.`).waitFor()
  expect(await canvas()).toHaveLength(Number(count))

  await theirs.getByRole('button', { name: '#ff0000' }).click()
  await expect
    .poll(async () => {
      await draw(second, theirs, 20)
      const sum = await theirs.getByRole('button', { name: PAINT }).innerText()
      // Until the first person's pixels are here, painting over them seems to cost as little as untouched ones.
      if (!sum.startsWith(`Paint ${count} · ${2 * Number(count)} `))
        await theirs.getByRole('button', { name: 'Clear' }).click()
      return sum
    })
    .toBe(`Paint ${count} · ${2 * Number(count)} sats`)
  await theirs.getByRole('button', { name: PAINT }).click()
  await theirs.getByText(/^Painted \d+ pixels/).waitFor()
  expect((await canvas()).every(([, , colour, times]) => colour === '#ff0000' && times === 2)).toBe(true)

  // The field for text has the focus as soon as the canvas is pressed.
  await ours.getByRole('button', { name: 'Text', exact: true }).click()
  await ours.getByRole('img', { name: 'The canvas' }).click({ position: { x: 200, y: 200 } })
  await first.keyboard.type('gm')
  await first.keyboard.press('Enter')
  await ours.getByRole('button', { name: PAINT }).waitFor()
  for (const { page } of people) await page.context().close()
})
