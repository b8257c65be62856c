/** From now on, the mouse wheel scrolls rows that only move sideways, such as tabs, while the mouse is over them. */
export function wheelSideways(page: HTMLElement): void {
  // Listen to the wheel only on the row under the mouse. The browser can then scroll everything else without waiting
  // for this code.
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
  // Leave alone an event that can't be cancelled: the page was already scrolling when the row came under the pointer.
  if (!(event instanceof WheelEvent && row instanceof Element) || !event.cancelable) return
  if (event.deltaX !== 0 || event.shiftKey || event.ctrlKey) return
  const before = row.scrollLeft
  row.scrollLeft += event.deltaY
  // Once the row has reached its end, the wheel scrolls the page.
  if (row.scrollLeft !== before) event.preventDefault()
}
