// Finds out how large a page draws itself: a page that is a card states its size in its styles, or on a canvas or SVG.
import { firstText } from '#chain/content/body.ts'
import { deadline } from '#common/clock.ts'
import { request } from '#common/request.ts'

export interface CardSize {
  w: number
  h: number
  /** The radius of the corners; 0 for none. */
  r: number
  /** Whether the size was read from the page. */
  fixed: boolean
}

export const DEFAULT_CARD_SIZE: CardSize = { w: 420, h: 588, r: 16, fixed: false }

const READ = 400_000
const WAIT_MS = 8_000
const LEAST = 160
const MOST = 2400

const NUMBER = String.raw`(\d+(?:\.\d+)?)`
const declared = (name: string) => new RegExp(String.raw`(?:^|[;{\s])${name}\s*:\s*${NUMBER}px`, 'i')
const DECLARED = { w: declared('width'), h: declared('height'), r: declared('border-radius') }
const attribute = (name: string) => new RegExp(String.raw`\s${name}\s*=\s*["']?${NUMBER}(?:px)?(?=["'\s>/]|$)`, 'i')
const ATTRIBUTE = { w: attribute('width'), h: attribute('height') }

const numberIn = (text: string, pattern: RegExp) => Number(pattern.exec(text)?.[1] ?? 0)

type Size = Omit<CardSize, 'fixed'>

const declaredIn = (styles: string): Size => ({
  w: numberIn(styles, DECLARED.w),
  h: numberIn(styles, DECLARED.h),
  r: numberIn(styles, DECLARED.r),
})

// Each of these searches looks at every letter only once, so no page can be made to slow them down.
function* sizesIn(page: string): Iterable<Size> {
  for (const [, styles = ''] of page.matchAll(/\{([^{}]*)\}/g)) yield declaredIn(styles)
  for (const [, double, single] of page.matchAll(/\sstyle\s*=\s*(?:"([^"]*)"|'([^']*)')/gi))
    yield declaredIn(double ?? single ?? '')
  for (const upToEnd of page.split('>').slice(0, -1)) {
    const tag = upToEnd.slice(Math.max(0, upToEnd.search(/<(canvas|svg)\b/i)))
    if (/^<(canvas|svg)/i.test(tag)) yield { w: numberIn(tag, ATTRIBUTE.w), h: numberIn(tag, ATTRIBUTE.h), r: 0 }
  }
}

const fits = (length: number) => length >= LEAST && length <= MOST

/** The largest size that the page names, with both sides from 160 to 2400 pixels; null if it names none. */
export function sniffCardSize(page: string): CardSize | null {
  let largest: Size | null = null
  for (const size of sizesIn(page.slice(0, READ))) {
    if (fits(size.w) && fits(size.h) && (!largest || size.w * size.h > largest.w * largest.h)) largest = size
  }
  return largest && { ...largest, fixed: true }
}

const known = new Map<string, CardSize>()

export const knownCardSize = (url: string): CardSize | null => known.get(url) ?? null

/**
 * Returns the size of a page, or the usual size if the page can't be read or states none. Remembers the answer until
 * the app is closed.
 */
export async function fetchCardSize(url: string): Promise<CardSize> {
  const size = known.get(url) ?? (await readCardSize(url).catch(() => null)) ?? DEFAULT_CARD_SIZE
  known.set(url, size)
  return size
}

async function readCardSize(url: string): Promise<CardSize | null> {
  const answer = await request(url, { signal: deadline(WAIT_MS) })
  return answer.ok ? sniffCardSize(await firstText(answer, READ)) : null
}
