// Whoever walks the page by keyboard or hears it read stays where they were when the button that they pressed goes away.

/** What was pressed when its view gave way to the next, and the screen that had both. */
interface Left {
  name: string
  screen: HTMLElement
}

const SCREENS = 'main, dialog, [data-window]'
/** What leads on is one of several; a way back stands alone, and nobody wants to return to it. */
const SEVERAL = 'li, fieldset, [role="group"]'

const HEADINGS = 'h1, h2, h3'
const NAMED = `${HEADINGS}, ul, ol, dialog, [aria-label], [aria-labelledby]`

const nameOf = (element: HTMLElement): string => (element.ariaLabel ?? element.textContent).trim()

const isSeen = (element: HTMLElement): boolean =>
  element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]')

/** What is called the same as before: only if nothing else is. */
function sameAs(name: string, screen: HTMLElement): HTMLElement | null {
  const [one, another] = [...screen.querySelectorAll<HTMLElement>('button, a')].filter((at) => nameOf(at) === name)
  return one && !another && isSeen(one) ? one : null
}

const headingIn = (place: HTMLElement): HTMLElement | undefined =>
  [...place.querySelectorAll<HTMLElement>(HEADINGS)].find(isSeen)

/** Leads there who walks by keyboard: to its heading, which is read out. */
export function focusInside(place: HTMLElement): void {
  const next = whereIn(place, [])
  if (next.tabIndex < 0) next.tabIndex = -1
  next.focus({ preventScroll: true })
}

/** The heading of what came instead. A place without a name would be read out whole: its own heading says where one is. */
function whereIn(place: HTMLElement, changes: readonly MutationRecord[]): HTMLElement {
  for (const came of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
    const heading = came instanceof HTMLElement && place.contains(came) && headingIn(came)
    if (heading) return heading
  }
  if (place.matches(NAMED)) return place
  const within = [...place.querySelectorAll<HTMLElement>(NAMED)].find(
    (one) => isSeen(one) && !one.matches('button, input'),
  )
  return headingIn(place) ?? within ?? place.closest<HTMLElement>(NAMED) ?? place
}

/**
 * From then on the place around an element that goes takes its focus, or what led away from there when that is back; a field
 * that was switched off gets it back.
 */
export function keepFocus(page: HTMLElement): void {
  /** What had the focus last, and everything around it, from the inside out. */
  let path: HTMLElement[] = []
  /** The way here, the latest last. */
  let way: readonly Left[] = []

  page.addEventListener('focusin', ({ target }) => {
    path = []
    way = way.filter(({ screen }) => screen.contains(target as Node))
    for (let at = target; at instanceof HTMLElement && at !== page; at = at.parentElement) path.push(at)
  })
  page.addEventListener('focusout', ({ target }) => {
    // The browser tells of a removal before it is done: only afterwards one sees whether the user went away by themselves.
    queueMicrotask(() => {
      if (target !== path[0] || !path[0]?.isConnected || path[0].matches(':disabled')) return
      // Hidden while the next screen loads.
      if (isSeen(path[0])) path = []
      else mend([])
    })
  })

  const mend = (changes: readonly MutationRecord[]) => {
    const [last] = path
    if (!last || document.activeElement !== document.body) return
    if (last.isConnected && isSeen(last)) return last.focus({ preventScroll: true })
    const main = page.querySelector('main')
    const near = path.find((one) => one.isConnected && isSeen(one) && !one.contains(main)) ?? main
    if (!near) return
    const screen = near.closest<HTMLElement>(SCREENS) ?? near
    const name = nameOf(last)
    const back = way.findLastIndex((left) => left.name !== name && sameAs(left.name, screen))
    const before = way[back] && sameAs(way[back].name, screen)
    if (before) way = way.slice(0, back)
    else if (name && path.some((one) => one.matches(SEVERAL))) way = [...way, { name, screen }]
    const next = before ?? whereIn(near, changes)
    if (next.tabIndex < 0) next.tabIndex = -1
    next.focus({ preventScroll: true })
    if (before?.matches(':focus-visible')) before.scrollIntoView({ block: 'nearest' })
  }
  new MutationObserver(mend).observe(page, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}
