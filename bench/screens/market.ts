// Five thousand things for sale, on a processor slowed down four times: how soon the first page shows once its answer
// is there.
import type { Browser, Page } from 'playwright-core'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { Network } from '../../network/open.ts'
import { createWallet, openApp } from '../../test/app/drive/app-driver.ts'
import { person } from '../../test/person.ts'
import { calmest, type Figure } from '../measure.ts'
import { withAppOpen } from '../page/with-app-open.ts'

const LISTINGS = 5_000
const SLOWED_DOWN = 4

async function fillMarket({ main }: Network): Promise<void> {
  const seller = person('who sells everything')
  for (let n = 0; n < LISTINGS; n++) {
    // Every fiftieth thing is a book, which makes 100 books and 4,900 things for the home. The
    // newest book is Thing 4950 and the newest of all is Thing 4999; the waits below rely on both.
    const about = { title: `Thing ${n}`, price: 100 + n, currency: 'USD', category: n % 50 ? 'home' : 'books' }
    const signed = await seller.signRecord({ p: 'morvik-listing', kind: 'good', qty: 1, ...about, t: unixNow() })
    main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }])
    // Mines after the first thing and then after every fiftieth. The call behind the loop takes in
    // the last 49.
    if (n % 50 === 0) main.mine()
  }
  main.mine()
}

/** Notes when a list was drawn. */
const watchLists = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    // The observer keeps hold of this very array. It may be emptied between rounds but not
    // replaced, or new times would go where nobody reads them.
    const drawn: number[] = []
    Object.assign(window, { drawn })
    new MutationObserver((changes) => {
      // Only an added node that is itself the list counts, not one that arrives inside a larger
      // piece of the page.
      const isList = (node: Node) => node instanceof Element && node.matches('[aria-label="For sale"]')
      if (!changes.some(({ addedNodes }) => [...addedNodes].some(isList))) return
      // After the next picture.
      requestAnimationFrame(() => setTimeout(() => drawn.push(performance.now())))
    }).observe(document, { childList: true, subtree: true })
  })

/** Milliseconds from the answer to the picture of its page. */
async function showing(page: Page): Promise<number> {
  const show = async (category: string, first: string) => {
    await page.getByRole('tab', { name: category, exact: true }).click()
    await page.getByText(first, { exact: true }).waitFor()
  }
  // Showing the books first means that the change to "all" has a list to draw in each round.
  await show('books', `Thing ${LISTINGS - 50}`)
  await page.evaluate(() => {
    performance.clearResourceTimings()
    ;(window as unknown as { drawn: number[] }).drawn.length = 0
  })
  await show('all', `Thing ${LISTINGS - 1}`)
  // The text is in the page before its picture is noted, since the note waits for a frame and a
  // timeout.
  await page.waitForFunction(() => (window as unknown as { drawn: number[] }).drawn.length > 0)
  return page.evaluate(() => {
    const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes('/api/market?'))
    // Takes the first drawing after the reset. An answer that ended at 8,000 and a list drawn at
    // 8,120 give 120 ms.
    const [drawn = Number.POSITIVE_INFINITY] = (window as unknown as { drawn: number[] }).drawn
    return drawn - ((answer as PerformanceResourceTiming | undefined)?.responseEnd ?? 0)
  })
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  await fillMarket(network)
  const context = await browser.newContext({ viewport: { width: 412, height: 915 } })
  const page = await context.newPage()
  // Has to come before the page is opened, because an init script only runs in documents loaded
  // after it was added.
  await watchLists(page)
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  await openApp(page, 'Market')
  await page.getByText(`Thing ${LISTINGS - 1}`, { exact: true }).waitFor()
  const devtools = await context.newCDPSession(page)
  // Set only once the market is showing, so that the wallet and the first load run at full speed.
  // The rounds are really slowed down, and their value is not multiplied.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const value = await calmest(() => showing(page))
  return [{ what: `of ${LISTINGS} listings the first page shows after its answer in`, value, atMost: 200, unit: 'ms' }]
}

export const aFullMarket = { name: 'a full market on a slow phone', measure: () => withAppOpen(measureIn) }
