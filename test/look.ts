// A screenshot of a page: npm run look -- <url> <out.png> [width] [height]. Without a height the whole page is shown.
// A url that begins with / is served from this checkout:
// npm run look -- "/test/stage/index.html?show=Pieces" /tmp/a.png 360
import { AxeBuilder } from '@axe-core/playwright'
import { chromium } from 'playwright-core'
import { findChromium } from '../scripts/chromium.mjs'
import { serveCheckout } from './serve-checkout.ts'

const [url = '', out = '', width = '412', height] = process.argv.slice(2)
if (!url || !out)
  throw new Error('Say what to look at and where to put it: npm run look -- <url> <out.png> [width] [height]')

/** Use `npx vite` if it is running, since our own server would have to read the whole checkout first. */
const RUNNING = 'http://127.0.0.1:5173'
// It may belong to another checkout, and then refuses our files.
const isRunning = await fetch(`${RUNNING}/@fs${process.cwd()}/test/stage/index.html`).then(
  ({ ok }) => ok,
  () => false,
)
const server = url.startsWith('/') && !isRunning ? await serveCheckout() : null
const base = url.startsWith('/') ? (server?.address ?? RUNNING) : ''
const browser = await chromium.launch({ executablePath: findChromium() })
try {
  const context = await browser.newContext({
    viewport: { width: Number(width), height: Number(height ?? 915) },
    deviceScaleFactor: 2,
    reducedMotion: 'reduce',
  })
  const page = await context.newPage()
  page.on('pageerror', (error) => console.log(`The page failed: ${error.message}`))
  page.on('console', (message) => {
    if (['error', 'warning'].includes(message.type())) console.log(`The page says: ${message.text()}`)
  })
  await page.goto(base + url, { waitUntil: 'load', timeout: 120_000 })
  if (url.includes('/test/stage/')) await page.waitForSelector('#root *', { timeout: 120_000 })
  // Some pages never fall silent.
  await page.waitForLoadState('networkidle', { timeout: 12_000 }).catch(() => {})
  await page.evaluate(() => document.fonts.ready)
  const missing = await page.getByText(/^There is no story /).allInnerTexts()
  if (missing[0]) throw new Error(missing[0])
  await page.screenshot({ path: out, fullPage: height === undefined })
  const { violations } = await new AxeBuilder({ page }).analyze()
  for (const { id, help, nodes } of violations) console.log(`${id}: ${help}\n  ${nodes[0]?.html}`)
  const cut = await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)
  if (cut > 0) console.log(`The page is ${cut} px wider than the screen.`)
} finally {
  await browser.close()
  await server?.stop()
}
process.exit(0)
