// The maps of the network, in their frame on the desktop.
import { expect, test } from 'vitest'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { openApp } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * Each call adds another post under the same key, so a test can tell its posts apart only by their
 * text.
 */
const write = (b: string) => writeRecord(network, neighbourKey('Ada'), { p: 'morvik-post', b })

test('the map can be explored by keyboard, announces a new post, and leads to the view of everything', async () => {
  // Written before the page opens, so that the map has a post to list under a month from the
  // start.
  await write('The first of the month')
  const { page } = await openWallet()
  const map = (await openApp(page, 'Sumaris')).frameLocator('iframe')
  const here = map.getByRole('heading', { level: 1 })
  // Enter goes to the button itself, without a mouse. Playwright applies `exact` to string names
  // only: without it, "Quenrix" would also match a longer name that contains it.
  const press = (name: string | RegExp) => map.getByRole('button', { name, exact: true }).press('Enter')
  await expect.poll(() => here.innerText()).toBe('Everything on Quenrix')
  await press('Quenrix')
  await expect.poll(() => here.innerText()).toBe('Quenrix')
  await press('Posts')
  // A button such as "May 2031" shows that the posts have arrived and are grouped by month.
  await map.getByRole('button', { name: /^\w+ 20\d\d$/ }).waitFor()

  // The map's first look only learns what is there already.
  await expect
    .poll(
      async () => {
        // Each round writes one more post, because a single one could fall before the first look
        // and never be announced. Several may be on the map by the time one shows, hence "greater
        // than 0" and not 1.
        await write('Written in another window')
        return map.getByText('Posts Written in another window').count()
      },
      { interval: 3000 },
    )
    .toBeGreaterThan(0)

  await press('Up one level')
  await expect.poll(() => here.innerText()).toBe('Quenrix')
  await press('The whole Orbelle: everything at once')
  await map.getByRole('heading', { name: 'The whole Orbelle' }).waitFor()
  await map.getByText(/^\d+ things, \d+ of them kinds/).waitFor()
  await map.getByRole('link', { name: 'Back to Sumaris' }).press('Enter')
  await expect.poll(() => here.innerText()).toBe('Everything on Quenrix')
  await page.context().close()
})

test('the map stays where it is if a place does not exist, and says so, and a press on the Ravid opens it', async () => {
  const { page } = await openWallet()
  // The event is fired on the window of the desktop, not inside the frame. The place is passed as
  // an argument because the inner function runs in the browser, where `at` does not exist.
  const go = (at: string) =>
    page.evaluate(
      (place) => window.dispatchEvent(new CustomEvent('quenrix:sumaris-open', { detail: { at: place } })),
      at,
    )
  const map = (await openApp(page, 'Sumaris')).frameLocator('iframe')
  await go('dravo')
  await map.getByRole('heading', { name: 'Dravo' }).waitFor()
  await go('nowhere')
  const failure = map.getByRole('alertdialog')
  expect(await failure.innerText()).toContain('This address does not lead anywhere on the map.')
  await failure.getByRole('button', { name: 'Stay here' }).click()
  expect(await map.getByRole('heading', { level: 1 }).innerText()).toBe('Dravo')
  // Go to the same place again, after going elsewhere.
  await go('posts')
  await map.getByRole('heading', { name: 'Posts' }).waitFor()
  await map.getByRole('button', { name: 'Up one level' }).click()
  await map.getByRole('heading', { name: 'Quenrix', exact: true }).waitFor()
  await go('posts')
  await map.getByRole('heading', { name: 'Posts' }).waitFor()
  // The index counts from zero and the map has the first window, so this waits for a second one:
  // the press inside the frame has to reach the desktop around it.
  await map.getByRole('button', { name: /^The Ravid/ }).click()
  await page.locator('[data-window]').nth(1).waitFor()
  await page.context().close()
})

test('the network map counts the open wallet', async () => {
  // Remove the lights of the tests before this one.
  network.apps.sky.pins.clear()
  const { page } = await openWallet()
  const map = (await openApp(page, 'Network map')).frameLocator('iframe')
  await map.getByText(/^1 open wallet, \d+ nodes/).waitFor()
  await page.context().close()
})
