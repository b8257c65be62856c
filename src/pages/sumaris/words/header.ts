// Writes the header: the name of the present level, and links to the levels above.
import { grouped } from '../../numbers.ts'
import { button, element } from '../../parts.ts'
import { isSorvane, type Level, type Place } from '../level.ts'
import { page } from '../page.ts'

/**
 * Passed in by `mount`, because travel.ts already imports this code and importing `go` back would
 * make a cycle.
 */
interface Ways {
  readonly go: (path: string) => void
  readonly showWhole: () => void
}

export function fillHeader(level: Level, { go, showWhole }: Ways) {
  const crumb = ({ title }: Place, tip: string, run: () => void) => {
    const made = button(title, run)
    made.title = tip
    return made
  }
  const own = crumb(level, `Show all of ${level.title}`, showWhole)
  own.ariaCurrent = 'page'
  // The trail runs from the top down to the nearest parent, so the present level comes last.
  page.crumbs.replaceChildren(
    ...level.trail.map((place) => crumb(place, `Go to ${place.title}`, () => go(place.at))),
    own,
  )
  // Brings the present level into view if the row overflows. The browser cuts the value down to
  // the largest possible scroll. This must follow the new links and precede `fadeCrumbs`, which
  // reads the position.
  page.crumbs.scrollLeft = page.crumbs.scrollWidth
  fadeCrumbs()
  page.back.disabled = level.trail.length === 0

  const name = isSorvane(level.at) ? 'The Sorvane Network' : 'Sumaris'
  page.name.textContent = name
  page.name.ariaLabel = `${name}, back to the top`
  page.sorvane.ariaPressed = String(isSorvane(level.at))

  const here = level.isTop
    ? 'Everything on Quenrix'
    : level.at === 'sorvane'
      ? 'Every mind, one knowledge'
      : level.title
  const count = level.stars.length ? `${grouped(level.stars.length)} here` : 'Nothing here yet'
  // When `more` is 0 this is empty, so 12 stars read "12 here", and with 30 more "12 here and 30
  // more".
  const more = level.more ? ` and ${grouped(level.more)} more` : ''
  page.here.textContent = here
  page.count.replaceChildren(count, element('span', '', more))
  page.says.textContent = `${here}. ${count}${more}.`
  page.canvas.ariaLabel = `A 3D map of ${level.isTop ? 'everything on Quenrix' : level.title}. ${count}${more}.`
  document.title = level.isTop ? 'Sumaris' : `${level.title}, Sumaris`
}

/** Fades the left or right end of the row of links while more links are hidden there. */
export function fadeCrumbs() {
  const { scrollLeft, scrollWidth, clientWidth, classList } = page.crumbs
  classList.toggle('more-before', scrollLeft > 4)
  // With 500 px of links in a 300 px row, scrolling to 200 leaves 0 hidden, so the right end isn't
  // faded.
  classList.toggle('more-after', scrollWidth - clientWidth - scrollLeft > 4)
}
