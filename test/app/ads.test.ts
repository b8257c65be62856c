// Ads are paid once and run as long as they were paid for; a classified ad without a name does not give its author
// away.
import type { Page } from 'playwright-core'
import { afterEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { inscribe } from '../../network/assets.ts'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { follow, openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const BANNER = Buffer.from(
  '<svg xmlns="http://www.w3.org/2000/svg" width="728" height="90"><rect width="728" height="90" fill="teal"/></svg>',
)
/**
 * Matches the button whatever price it shows, for steps where the price is not the point.
 */
const toBook = /^Book it for/

// Takes back the clock set by `moveOn`, also after a failed test; otherwise the tests that follow
// would run in the moved time.
afterEach(() => vi.restoreAllMocks())

/** Moves the network's clock forward; the phones' clocks stay as they are. */
function moveOn(minutes: number): void {
  // Taken before the spy replaces `Date.now`. Looked up inside the mock, it would be the mock
  // itself, calling itself without end.
  const now = Date.now.bind(Date)
  vi.spyOn(Date, 'now').mockImplementation(() => now() + minutes * 60_000)
}

const slot = (page: Page) => page.getByRole('complementary', { name: 'Advertisement' })

test('an ad is paid once although the answer is lost, runs for its two minutes, and is counted', async () => {
  const [{ page: ann }, { page: bob }, { page: cy }] = await Promise.all([openWallet(), openWallet(), openWallet()])
  await fund(ann, 1_000_000)
  // Ad blockers do this.
  await ann.addStyleTag({ content: 'div[aria-label="Ads"] { display: none !important }' })
  await openApp(ann, 'Ads')
  await ann.getByLabel('Minutes').fill('2')
  // Zero bytes under a picture's name and type: they can't be decoded, so the app has to refuse
  // the file.
  const unseen = { name: 'tea.heic', mimeType: 'image/heic', buffer: Buffer.alloc(400_000) }
  await ann.locator('input[type=file]').setInputFiles(unseen)
  await ann.getByText('that file is not a picture this device can read').waitFor()
  await ann.locator('input[type=file]').setInputFiles({ name: 'tea.svg', mimeType: 'image/svg+xml', buffer: BANNER })
  // The size appears once the picture is accepted, so the booking below does not start without it.
  await ann.getByText(/^\d+ KB$/).waitFor()
  const said = { 'Where a click goes': 'https://tea.example', 'What it says, for people who cannot see it': 'Tea' }
  // Changed behind the open page, which still has the old price. Two minutes at 150 sats are 300
  // sats, or 0.000003 BSV, the price that the app has to name before it takes any payment.
  network.apps.ads.prices.banner = 150
  await follow(ann, said, toBook)
  await ann.getByText(/^The price has changed: it is 0.000003 BSV now\. Nothing was paid/).waitFor()

  // One miner takes the payment, but nobody can say so.
  const silent = ['policy-arc', 'explorer', 'ordinals', 'junglebus', 'overlay']
  network.fault('arc', { loseAnswer: true })
  for (const name of silent) network.fault(name, { drop: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true, only: '/api/r' })
  await follow(ann, 'Book it for 0.000003 BSV')
  await ann.getByText(/No answer from the network/).waitFor()
  for (const name of ['arc', 'reader', 'fallback-reader', ...silent]) network.fault(name, null)
  // The same booking again, now that the network answers. It has to find the first payment and not
  // make another; the single list item below shows that no second ad came of it.
  await follow(ann, 'Book it for 0.000003 BSV')
  await ann.getByText('Running').waitFor()
  expect(await ann.getByRole('list', { name: 'Your ads' }).getByRole('listitem').count()).toBe(1)

  await openApp(bob, 'Dwelm List')
  expect(await slot(bob).innerText()).toBe('Ad')
  await slot(bob).getByRole('button', { name: 'Open the ad: Tea' }).click()
  // Polled, because the counts arrive some time after the click. The whole list is compared, so a
  // second counted ad would fail the test too.
  await expect.poll(() => [...network.apps.ads.seen.values()]).toEqual([{ impressions: 1, clicks: 1 }])
  // Ann leaves her list and comes back to it, and is then expected to see the new counts.
  await follow(ann, 'Book a slot', 'Yours')
  await ann.getByText(/seen 1 · pressed 1/).waitFor()

  // The ad was booked for 2 minutes, so this takes the network to its end.
  moveOn(2)
  // Starts listening before the app is opened, as the answer could otherwise pass unnoticed.
  // Awaiting it below also matters for the count of 0: before the answer, an empty page would
  // prove nothing.
  const asked = cy.waitForResponse(/\/api\/ads\/current\/banner/)
  await openApp(cy, 'Dwelm List')
  expect(await (await asked).json()).toMatchObject({ showing: null })
  expect(await slot(cy).count()).toBe(0)
  await follow(ann, 'Book a slot', 'Yours')
  await ann.getByText('over', { exact: true }).waitFor()
  for (const page of [ann, bob, cy]) await page.context().close()
})

test('the author of an anonymous ad is named nowhere, even after an edit and in the replies', async () => {
  const [{ page: ann }, { page: bob }] = await Promise.all([openWallet(), openWallet()])
  const { address } = await ann.evaluate(() => window.quenrix.wallet.identityAddress())
  // Gives Ann a number that could leak. Without one, the check for 4711 at the end would pass for
  // nothing.
  network.numbers.set(address, [4711])
  await openApp(ann, 'Dwelm List')
  const ad = { title: 'A blue desk', city: 'Tokyo, Japan', price: '0.5' }
  await follow(ann, 'post to classifieds', ad, 'BSV', 'anonymous', { as: 'Fern' }, 'post')
  await follow(ann, /^A blue desk/, 'edit', { title: 'A green desk' }, 'post')
  await ann.getByText(/^Saved/).waitFor()

  const board = await openApp(bob, 'Dwelm List')
  await follow(bob, /^A green desk/, { 'is this still available?': 'Is it still there?' }, 'Send')
  // Waits for the reply, so that the text read next includes the replies as well as the ad.
  await board.getByText('Is it still there?').waitFor()
  const text = await board.innerText()
  // The price was typed in BSV: 0.5 × 100,000,000 is 50,000,000 sats. Of "Tokyo, Japan", the board
  // shows just the city.
  expect(text).toContain('A green desk: 50,000,000 sats (Tokyo)')
  expect(text).toContain('by Fern (anonymous)')
  // The first six characters are enough to catch an address that is shown shortened.
  expect(text).not.toMatch(new RegExp(`4711|${address.slice(0, 6)}`))
  for (const page of [ann, bob]) await page.context().close()
})

test('a tall picture in a square ad leaves the search of Dravo on the screen', async () => {
  const { page } = await openWallet()
  const key = neighbourKey('Ada')
  const author = addressOf(publicKeyOf(key))
  // The network pays for the ads of its founders.
  network.numbers.set(author, [0])
  // Ten times as tall as it is wide, so at its full height it would push the page far down.
  const body =
    '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="3000"><rect width="300" height="3000"/></svg>'
  const image = inscribe(network.main, author, { contentType: 'image/svg+xml', body })
  // Ads start on whole minutes, counted from 1970: 90,000 ms would give 1. Rounding down puts the
  // start in the current minute at the latest, so the ad is already running when the app opens.
  const start = Math.floor(Date.now() / 60_000)
  await writeRecord(network, key, { p: 'OPENAD1', slot: 'square', start, minutes: 60, image })
  const dravo = await openApp(page, 'Dravo')
  // Waits until the picture takes up room. Measured earlier, the search would be high on the
  // screen even if the picture pushed it down later.
  await expect.poll(async () => (await slot(page).boundingBox())?.height).toBeGreaterThan(200)
  // If the search is not laid out, there is no box, `y` is undefined, and the check fails too.
  expect((await dravo.getByLabel('find or start a page').boundingBox())?.y).toBeLessThan(800)
  await page.context().close()
})
