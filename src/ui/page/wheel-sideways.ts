// A mouse has one wheel: over a row that only moves sideways, such as tabs or a shelf, it moves that row.

/** From then on nothing that stands beyond the edge of a row is out of a mouse's reach. */
export function wheelSideways(page: HTMLElement): void {
  // Only such a row listens to the wheel itself: elsewhere the browser scrolls without asking.
  page.addEventListener('pointerover', ({ pointerType, target }) => {
    if (pointerType !== 'mouse') return
    for (let at = target; at instanceof Element && at !== page; at = at.parentElement) {
      if (at.scrollWidth > at.clientWidth && movesOnlySideways(at)) return at.addEventListener('wheel', onWheel)
    }
  })
}

function movesOnlySideways(element: Element): boolean {
  const { overflowX, overflowY } = getComputedStyle(element)
  return overflowX === 'auto' && (overflowY === 'hidden' || element.scrollHeight <= element.clientHeight)
}

function onWheel(event: Event): void {
  const row = event.currentTarget
  // What cannot be cancelled belongs to a page that was already moving when the row came under the pointer.
  if (!(event instanceof WheelEvent && row instanceof Element) || !event.cancelable) return
  if (event.deltaX !== 0 || event.shiftKey || event.ctrlKey) return
  const before = row.scrollLeft
  row.scrollLeft += event.deltaY
  // At its end the page goes on.
  if (row.scrollLeft !== before) event.preventDefault()
}
