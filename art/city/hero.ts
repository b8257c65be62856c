// The town at the top of the city game's home, as the map draws it: node scripts/run.mjs art/city/hero.ts
import { writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findChromium } from '../../scripts/chromium.mjs'
import { serveCheckout } from '../../test/serve-checkout.ts'

const FILE = 'public/city/hero.webp'

const server = await serveCheckout()
const browser = await chromium.launch({ executablePath: findChromium() })
try {
  const page = await browser.newPage({ viewport: { width: 1400, height: 310 } })
  await page.goto(`${server.address}/test/stage/index.html?show=CityMap&era=2&at=25,26`)
  await page.waitForFunction(() => 'cityMap' in window)
  // Gives the sheets time to arrive, and the streets time to fill.
  await page.waitForTimeout(6_000)
  const url = await page.evaluate(() => document.querySelector('canvas')?.toDataURL('image/webp', 0.8) ?? '')
  const bytes = Buffer.from(url.split(',')[1] ?? '', 'base64')
  writeFileSync(FILE, bytes)
  console.log(`${FILE}: ${Math.round(bytes.length / 1024)} KB`)
} finally {
  await browser.close()
  await server.stop()
}
process.exit(0)
