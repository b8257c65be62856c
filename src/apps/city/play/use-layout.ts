// How much room a city has: whether the screen is narrow, and which part of it the controls cover.
import { type RefObject, useEffect, useLayoutEffect, useState } from 'react'
import type { CityView } from '../map/city-view.ts'

/** The least width of a wide screen. On a narrower one, the tools are at the bottom, near the thumb. */
const WIDE_FROM = 960

export function useNarrow(container: RefObject<HTMLElement | null>): boolean {
  const [isNarrow, setNarrow] = useState(true)
  useLayoutEffect(() => {
    const box = container.current
    if (!box) return
    const measure = () => {
      // A hidden window has no width, so it keeps its layout.
      if (box.clientWidth > 0) setNarrow(box.clientWidth < WIDE_FROM)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(box)
    return () => observer.disconnect()
  }, [container])
  return isNarrow
}

const BESIDE_PANEL = 8

/** What a sheet covers: the right side or, if it is almost as wide as the screen, the bottom. */
const sheetEdge = (width: number, all: number) => (width < 0.9 * all ? 'right' : 'bottom')

function measureCovers(box: HTMLElement) {
  const covers = { top: 0, right: 0, bottom: 0, left: 0 }
  const all = box.getBoundingClientRect()
  for (const piece of box.querySelectorAll<HTMLElement>('[data-covers]')) {
    const { top, right, bottom, left, width } = piece.getBoundingClientRect()
    const { covers: said } = piece.dataset
    const edge = said === 'sheet' ? sheetEdge(width, all.width) : said
    if (edge === 'top') covers.top = Math.max(covers.top, bottom - all.top)
    if (edge === 'bottom') covers.bottom = Math.max(covers.bottom, all.bottom - top)
    if (edge === 'left') covers.left = Math.max(covers.left, right - all.left)
    if (edge === 'right') covers.right = Math.max(covers.right, all.right - left + BESIDE_PANEL)
  }
  return {
    top: Math.round(covers.top),
    right: Math.round(covers.right),
    bottom: Math.round(covers.bottom),
    left: Math.round(covers.left),
  }
}

/**
 * Tells the map how much the elements with `data-covers` cover. Measures again when `shown` or an element's size
 * changes.
 */
export function useInsets(
  container: RefObject<HTMLElement | null>,
  view: RefObject<CityView | null>,
  isNarrow: boolean,
  shown: string,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is shown is found on the page.
  useEffect(() => {
    const box = container.current
    if (!box) return
    const measure = () => box.clientWidth > 0 && view.current?.setInsets(measureCovers(box))
    const observer = new ResizeObserver(measure)
    observer.observe(box)
    for (const piece of box.querySelectorAll('[data-covers]')) observer.observe(piece)
    return () => observer.disconnect()
  }, [container, view, isNarrow, shown])
}
