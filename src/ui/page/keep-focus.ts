// Keeps the focus near a button that disappears when it is pressed. Otherwise, people who use a keyboard or a screen
// reader would start at the top of the page again.

/**
 * A button that led to another view, and disappeared when that view took its place. `screen` is the element around both
 * views.
 */
interface Left {
  name: string
  screen: HTMLElement
}

const SCREENS = 'main, dialog, [data-window]'
/**
 * The focus only returns to buttons that stood inside one of these elements. A "Back" button stands outside, and nobody
 * wants to return to it.
 */
const SEVERAL = 'li, fieldset, [role="group"]'

const HEADINGS = 'h1, h2, h3'
const NAMED = `${HEADINGS}, ul, ol, dialog, [aria-label], [aria-labelledby]`

const nameOf = (element: HTMLElement): string => (element.ariaLabel ?? element.textContent).trim()

const isSeen = (element: HTMLElement): boolean =>
  element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]')

/** The button or link with this name; null if there is none or more than one, or if it can't be seen. */
function sameAs(name: string, screen: HTMLElement): HTMLElement | null {
  const [one, another] = [...screen.querySelectorAll<HTMLElement>('button, a')].filter((at) => nameOf(at) === name)
  return one && !another && isSeen(one) ? one : null
}

const headingIn = (place: HTMLElement): HTMLElement | undefined =>
  [...place.querySelectorAll<HTMLElement>(HEADINGS)].find(isSeen)

/**
 * Moves the focus into a place, so that people who use a keyboard go on from there. Screen readers read out its name or
 * heading.
 */
export function focusInside(place: HTMLElement): void {
  const next = whereIn(place, [])
  if (next.tabIndex < 0) next.tabIndex = -1
  next.focus({ preventScroll: true })
}

/**
 * Returns the element that should get the focus: a heading in what was added or, without one, an element with a name.
 * If it had no name, screen readers would read out all of its text.
 */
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
 * Watches the page from now on. When the element with the focus goes away, the focus moves to the place around it or,
 * if the user went back, to the button that had led them on. A field that was disabled gets its focus back once it is
 * enabled.
 */
export function keepFocus(page: HTMLElement): void {
  /** The element that had the focus last, and everything around it, from the inside out. */
  let path: HTMLElement[] = []
  /** The buttons that went away when they were pressed, the latest last. */
  let ledHere: readonly Left[] = []

  page.addEventListener('focusin', ({ target }) => {
    path = []
    ledHere = ledHere.filter(({ screen }) => screen.contains(target as Node))
    for (let at = target; at instanceof HTMLElement && at !== page; at = at.parentElement) path.push(at)
  })
  page.addEventListener('focusout', ({ target }) => {
    // When an element is removed, browsers send this event before they remove it. So wait a moment to see whether it is
    // still there.
    queueMicrotask(() => {
      if (target !== path[0] || !path[0]?.isConnected || path[0].matches(':disabled')) return
      // If the element can still be seen, the user has left it by themselves. Otherwise, it is hidden while the next
      // screen loads.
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
    const back = ledHere.findLastIndex((left) => left.name !== name && sameAs(left.name, screen))
    const before = ledHere[back] && sameAs(ledHere[back].name, screen)
    if (before) ledHere = ledHere.slice(0, back)
    else if (name && path.some((one) => one.matches(SEVERAL))) ledHere = [...ledHere, { name, screen }]
    const next = before ?? whereIn(near, changes)
    if (next.tabIndex < 0) next.tabIndex = -1
    next.focus({ preventScroll: true })
    if (before?.matches(':focus-visible')) before.scrollIntoView({ block: 'nearest' })
  }
  new MutationObserver(mend).observe(page, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}
