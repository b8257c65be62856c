// The coins' marks: plain signs on a disc, told apart at 15 pixels. Draw them again with:
// node scripts/run.mjs art/coin-marks.ts
import { writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findChromium } from '../scripts/chromium.mjs'

interface Mark {
  disc: string
  ink: string
  /** On a field of 32 by 32. Drawn as lines of the width `line`, or filled if there is none. */
  path: string
  line?: number
}

const MARKS = {
  bsv: {
    disc: '#e8b200',
    ink: '#201500',
    line: 3,
    path: 'M12 8v16M12 8.5h5a3.6 3.6 0 0 1 0 7.3h-5M12 15.8h6a3.9 3.9 0 0 1 0 7.7h-6',
  },
  sol: { disc: '#372a63', ink: '#3fe0b0', path: 'M11 9h13l-3 3.4H8zM8 14.3h13l3 3.4H11zM11 19.6h13L21 23H8z' },
  hype: { disc: '#0b2b26', ink: '#97fce4', path: 'M7 16c0-9 7-8 9-2 2 6 9 7 9-2 2 12-7 14-10 7-2-5-6-6-8-3z' },
  eth: { disc: '#5f74d8', ink: '#ffffff', path: 'M16 5l7 11.4L16 20.5l-7-4.1zM9.6 18.7L16 22.5l6.4-3.8L16 27z' },
  usdc: {
    disc: '#2775ca',
    ink: '#ffffff',
    line: 2.2,
    path: 'M19.5 12.6c-.4-1.5-1.7-2.1-3.5-2.1-2 0-3.5.9-3.5 2.6 0 3.9 7.2 1.6 7.2 5.7 0 1.8-1.6 2.8-3.7 2.8-2 0-3.5-.8-3.8-2.4M16 8.3v2M16 21.7v2M11.5 6.5a10.3 10.3 0 0 0 0 19M20.5 6.5a10.3 10.3 0 0 1 0 19',
  },
  saito: {
    disc: '#d3323a',
    ink: '#ffffff',
    line: 2.4,
    path: 'M16 7l8 4.6v8.8L16 25l-8-4.6v-8.8zM8 11.6l8 4.4 8-4.4M16 16v9',
  },
  bells: {
    disc: '#3a2a10',
    ink: '#ffd257',
    path: 'M16 6a2 2 0 0 1 2 2c3 1 4.5 3.5 4.5 7 0 4 1 5.5 2.5 7H7c1.5-1.5 2.5-3 2.5-7 0-3.5 1.5-6 4.5-7a2 2 0 0 1 2-2zM13 23.5h6a3 3 0 0 1-6 0z',
  },
} satisfies Record<string, Mark>

const drawn = ({ disc, ink, path, line }: Mark): string => {
  const pen = line
    ? `fill="none" stroke="${ink}" stroke-width="${line}" stroke-linecap="round" stroke-linejoin="round"`
    : `fill="${ink}"`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><circle cx="16" cy="16" r="16" fill="${disc}"/><path ${pen} d="${path}"/></svg>\n`
}

const { bells, ...others } = MARKS
for (const [coin, mark] of Object.entries(others)) writeFileSync(`public/brand/${coin}-icon.svg`, drawn(mark))

// The catalogue names this one as a PNG.
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({ viewport: { width: 128, height: 128 } })
await page.setContent(`<body style="margin:0">${drawn(bells)}`)
await page.screenshot({ path: 'public/brand/bells-icon.png', omitBackground: true })
await browser.close()
process.exit(0)
