// The assets of a collector, 20,001 pieces in 300 collections, on a processor slowed down four times: how soon the view
// opens, how soon its search answers, and how many elements it puts on the page.
import type { Browser, Page } from 'playwright-core'
import type { Network } from '../../network/open.ts'
import { openApp, unlock } from '../../test/app/drive/app-driver.ts'
import { calmest, type Figure } from '../measure.ts'
import { drawn, slowestAnswer } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'
import { collect, PASSWORD, PIECES, SLOWED_DOWN } from '../wallet/slow-phone.ts'

const COLLECTIONS = 300
const SCREENS = 40

/**
 * Builds a piece from its number alone, so each run gets the same wallet. For n = 677 the
 * collection is 677 % 300 = 77, its id is 4d padded with zeros to 64 digits plus "_0", and the
 * traits are Colour 2 and Hat 26. Pieces 77 and 377 share that id, which puts them into one
 * collection.
 */
const pieceOf = (n: number) => {
  const collection = n % COLLECTIONS
  const traits = { Eyes: `Colour ${n % 9}`, Hat: `Hat ${n % 31}` }
  const id = `${collection.toString(16).padStart(64, '0')}_0`
  const subTypeData = { collectionId: id, collectionName: `Collection ${collection}`, mintNumber: n, traits }
  return { body: `${n}`, map: { name: `Piece ${n}`, subType: 'collectionItem', subTypeData } }
}

const elements = (page: Page) => page.evaluate(() => document.querySelectorAll('*').length)

/** The most page elements at any moment on the way down. Every eight screens, one more collection is opened. */
async function mostWhileScrolling(page: Page): Promise<number> {
  let most = 0
  for (let screen = 0; screen < SCREENS; screen++) {
    const closed = page.getByTitle('Open this collection')
    // At most five are opened on one way down, at screens 0, 8, 16, 24 and 32. The count is asked
    // first because a click on a button that is not there would wait until it times out.
    if (screen % 8 === 0 && (await closed.count()) > 0) await closed.last().click()
    await page.mouse.wheel(0, 800)
    await drawn(page)
    most = Math.max(most, await elements(page))
  }
  return most
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await page.getByLabel('Password again', { exact: true }).waitFor()
  await page.evaluate((text) => window.quenrix.vault.importFile(text), await collect(network, pieceOf, 10))
  await page.reload()
  await unlock(page, PASSWORD)
  await page.evaluate(async () => {
    const { wallet } = window.quenrix
    // The refresh is given the ids of all sources in the wallet's state, and is awaited before the
    // view is opened.
    await wallet.refresh((await wallet.state()).sources.map(({ id }) => id))
  })
  const assets = page.getByRole('tab', { name: /^Assets/ })
  await assets.click()
  // The locale is fixed so that the number reads "20,001" on any machine. Waiting for the full
  // count keeps the loading of pieces out of the timings below.
  await page.getByRole('button', { name: `Ordinals ${PIECES.toLocaleString('en-US')}` }).waitFor()

  const search = page.getByRole('searchbox')
  const opening = await calmest(async () => {
    // From the second round on the view is still open from the round before. Going back happens
    // outside slowestAnswer, so only the way in is timed.
    if (await search.count()) await page.getByRole('button', { name: 'The wallet' }).click()
    return slowestAnswer(page, async () => {
      await page.getByRole('button', { name: /^Manage: select many/ }).click()
      await search.waitFor()
    })
  })
  const typing = await calmest(async () => {
    // Each round starts from an empty field, and emptying it is not timed.
    await search.fill('')
    return slowestAnswer(page, () => search.pressSequentially('piece 77', { delay: 120 }))
  })
  // A few dozen pieces, all of them on the page.
  await search.fill('piece 177')
  await page.getByRole('button', { name: 'Piece 177', exact: true }).waitFor()
  const few = await mostWhileScrolling(page)
  await search.fill('')
  // The first count leaves the page scrolled down. Both counts have to start at the top to be
  // comparable.
  await page.evaluate(() => window.scrollTo(0, 0))
  const many = await mostWhileScrolling(page)

  const library = await openApp(page, 'Library')
  await library.getByRole('button', { name: /^Everything 20,/ }).waitFor()
  const find = library.getByRole('searchbox')
  const finding = await calmest(async () => {
    await find.fill('')
    return slowestAnswer(page, () => find.pressSequentially('piece 77', { delay: 120 }))
  })
  // The times are multiplied here: with a factor of four, an opening of 30 ms counts as 120. The
  // last figure is a ratio and is not: 1,200 elements against 1,000 give 1.2, whatever the speed.
  return [
    { what: 'the view opens in', value: SLOWED_DOWN * opening, atMost: 200, unit: 'ms' },
    { what: 'a letter typed into the search is answered in', value: SLOWED_DOWN * typing, atMost: 50, unit: 'ms' },
    {
      what: "a letter typed into the Library's search is answered in",
      value: SLOWED_DOWN * finding,
      atMost: 50,
      unit: 'ms',
    },
    { what: 'page elements while scrolling, for each that a few pieces take', value: many / few, atMost: 1.3 },
  ]
}

export const browsingPieces = {
  name: 'the assets of a collector on a slow phone',
  measure: () => withAppOpen(measureIn),
}
