// Tries strangers' pictures in a real browser: nothing else shows what one makes of them.
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { builtAlone } from '../../scripts/script-text.ts'
import { openBrowser } from './browser.ts'

const ROOT = join(import.meta.dirname, '../..')

const drawing = (inner: string, of = 'width="800" height="800"') =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${of}>${inner}</svg>`

const BOX = '<rect width="800" height="800" fill="red"/>'
/** Ten times as many boxes with each level. */
const boxes = (levels: number, name = 'a') =>
  Array.from({ length: levels + 1 }, (_, level) => {
    const inner = level ? `<use href="#${name}${level - 1}"/>`.repeat(10) : BOX
    return `<g id="${name}${level}">${inner}</g>`
  }).join('')
const bomb = drawing(`<defs>${boxes(7)}</defs><use href="#a7"/>`)
const inData = `data:image/svg+xml;base64,${btoa(bomb)}`
const curves = Array.from({ length: 100 }, (_, i) => `C${i}e7 0 ${7 * i} 8e7 9 ${3 * i}e7`).join('')

/** Pictures that each froze the page for more than ten seconds, or for good. */
const HOSTILE: readonly (readonly [what: string, svg: string])[] = [
  ['repeats its parts millions of times', bomb],
  ['repeats its parts under encoded names', bomb.replaceAll('"#a', '"#%61')],
  ['repeats its parts by moving', drawing(`${boxes(7)}<use href="#a0"><set attributeName="href" to="#a7"/></use>`)],
  ['has such a drawing in it', drawing(`<image width="800" height="800" href="${inData}"/>`)],
  ['has such a drawing in its style', drawing('', `width="800" height="800" style="background:url('${inData}')"`)],
  [
    'has such a drawing in a page',
    drawing(
      `<foreignObject width="800" height="800"><img xmlns="http://www.w3.org/1999/xhtml" src="${inData}"/></foreignObject>`,
    ),
  ],
  [
    'fills each part with a thousand others',
    drawing(
      `<pattern id="p" width="1" height="1">${BOX.repeat(1000)}</pattern><g fill="url(#p)">${'<rect width="800" height="800"/>'.repeat(1000)}</g>`,
    ),
  ],
  [
    'puts a thousand parts on each corner',
    drawing(`<marker id="m">${BOX.repeat(1000)}</marker><path marker-mid="url(#m)" d="M0 0${'h1'.repeat(20_000)}"/>`),
  ],
  ['blurs by a style sheet', drawing(`<style>rect{filter:${'blur(50px) '.repeat(30)}}</style>${BOX.repeat(1500)}`)],
  [
    'blurs an area far larger than itself',
    drawing(
      `<filter id="f" x="-999999" y="-999999" width="1999999" height="1999999"><feMorphology operator="dilate" radius="5000"/><feGaussianBlur stdDeviation="900"/></filter>${BOX.replace('/>', ' filter="url(#f)"/>').repeat(180)}`,
    ),
  ],
  ['draws curves as long as a country', drawing(`<path fill="none" stroke="red" stroke-width="9" d="M0 0${curves}"/>`)],
  [
    'enlarges its curves to that length',
    drawing(
      `<g transform="scale(1000) scale(10000)"><path fill="none" stroke="red" d="M0 0${curves.replaceAll('e7', '')}"/></g>`,
    ),
  ],
  [
    'enlarges its curves by a calculation',
    drawing(
      `<g style="transform:scale(calc(10000000 + env(x, (0))))"><path fill="none" stroke="red" d="M0 0${curves.replaceAll('e7', '')}"/></g>`,
    ),
  ],
  ...[
    'viewBox="0 0 1e9 1e9"',
    'transform="scale(0) x"',
    'transform="scale(0)" style="transform:none"',
    'transform="skewX(91)"',
    'style="transform:scaleX(1e-7)"',
  ].map(
    (excuse) =>
      [
        `only seems to shrink its curves again by ${excuse}`,
        drawing(
          `<g transform="scale(10000000)"><g ${excuse}><path fill="none" stroke="red" d="M0 0${curves.replaceAll('e7', '')}"/></g></g>`,
        ),
      ] as const,
  ),
  [
    'draws dashes around very large circles',
    drawing(
      '<circle r="10%" fill="none" stroke="red" stroke-dasharray="1"/>'.repeat(100),
      'viewBox="0 0 1500000 1500000"',
    ),
  ],
  [
    'has a million dashes',
    drawing(`<g stroke="red" stroke-dasharray=".01">${'<path d="M0 0L1000000 9L0 0L1000000 9"/>'.repeat(100)}</g>`),
  ],
  ['moves its parts by a very long word', drawing(`<g transform="${'a'.repeat(190_000)}">${BOX}</g>`)],
  ['has two million empty parts', drawing('<g/>'.repeat(2_000_000))],
]

let browser: Browser
let page: Page
let served = ''

beforeAll(async () => {
  browser = await openBrowser()
  page = await browser.newPage()
  await page.route('http://pictures.example/**', (route) =>
    route.fulfill(
      route.request().url().endsWith('.svg')
        ? { contentType: 'image/svg+xml', body: served }
        : { contentType: 'text/html', body: '<!doctype html>' },
    ),
  )
  await page.goto('http://pictures.example/')
  await page.addScriptTag({ content: await builtAlone(join(ROOT, 'src/common/strangers-pictures/tame-picture.ts')) })
})
afterAll(() => browser.close())

let count = 0

/** How many of 100 x 100 pixels are another colour than in the drawing itself; null when nothing is shown. */
async function otherPixels(svg: string, original = svg): Promise<number | null> {
  served = svg
  return page.evaluate(
    async ([address, text]) => {
      const pixelsOf = async (src: string) => {
        const picture = new Image()
        picture.src = src
        await picture.decode()
        const pen = Object.assign(document.createElement('canvas'), { width: 100, height: 100 }).getContext('2d')
        pen?.drawImage(picture, 0, 0, 100, 100)
        return pen?.getImageData(0, 0, 100, 100).data ?? []
      }
      const { tamePicture } = (globalThis as unknown as { plainScript: { tamePicture(url: string): Promise<string> } })
        .plainScript
      const shown = await tamePicture(address)
      if (shown === 'data:,') return null
      const tame = await pixelsOf(shown)
      const own = await pixelsOf(`data:image/svg+xml,${encodeURIComponent(text)}`)
      return tame.filter((value, at) => Math.abs(value - (own[at] ?? 0)) > 40).length / 4
    },
    [`/${++count}.svg`, original] as const,
  )
}

test.each(HOSTILE)('a drawing that %s does not freeze the page', { timeout: 30_000 }, async (_, svg) => {
  await otherPixels(svg, drawing(''))
})

test('harmless drawings look as they were drawn', async () => {
  const styled = drawing(
    `<style>.a,.b{fill:url(#g)}.b{stroke:#00f;stroke-width:20;stroke-dasharray:50 30}</style><defs><linearGradient id="g"><stop
    stop-color="lime"/><stop offset="1" stop-color="red"/></linearGradient><clipPath id="c"><circle cx="200" cy="200" r="200"/>
    </clipPath><filter id="f"><feDropShadow dx="30" dy="30"/></filter></defs><rect class="a" width="400" height="400"
    clip-path="url(#c)"/><g transform="translate(400 400) scale(2)"><path class="b" d="M20 20H180V180H20z" filter="url(#f)"/></g>`,
    'viewBox="0 0 800 800"',
  )
  const brand = join(ROOT, 'public/brand')
  const files = (await readdir(brand)).filter((name) => name.endsWith('.svg'))
  for (const svg of [styled, ...(await Promise.all(files.map((name) => readFile(join(brand, name), 'utf8'))))])
    expect(await otherPixels(svg), svg.slice(0, 200)).toBeLessThan(500)
})
