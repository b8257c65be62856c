// Says what a star is: in a few lines next to the pointer, and in a panel once the star is pressed. A cluster that
// leads to a level is entered instead.
import { later } from '#common/clock.ts'
import { tamePicture } from '#common/strangers-pictures/tame-picture.ts'
import { grouped } from '../../numbers.ts'
import { button, element } from '../../parts.ts'
import { isFramed, readerBase } from '../../reader.ts'
import type { Level, Star } from '../level.ts'
import { isLoaded, load } from '../load.ts'
import { page } from '../page.ts'
import { measureControls, measureControlsIn } from '../sky/keep-out.ts'
import { screen, view } from '../view.ts'
import { isExplained, nameOf, sortOf, subjectOf, subOf, tiedSorts, tieOf, tipLines } from './star-words.ts'

/** If the pointer rests on a cluster this long, the user probably wants to go in, so its level is fetched. */
const FETCH_AFTER_MS = 260
let dontFetch = () => {}

export function light(star: Star | null) {
  if (star === view.hovered) return
  view.hovered = star
  dontFetch()
  page.canvas.style.cursor = star ? 'pointer' : ''
  page.tip.hidden = !star || star === view.chosen
  if (!star || !view.level) return
  const lines = tipLines(view.level, star).map((line) => element('span', '', line))
  page.tip.replaceChildren(element('b', '', nameOf(star)), ...lines)
  const { at, isCluster } = star
  if (isCluster && at && !isLoaded(at)) dontFetch = later(FETCH_AFTER_MS, () => void load(at).catch(() => {}))
}

export function placeTip(x: number, y: number) {
  const { offsetWidth: w, offsetHeight: h } = page.tip
  const left = x + 16 + w > screen.W - 8 ? x - w - 16 : x + 16
  const top = y + 20 + h > screen.H - 8 ? y - h - 14 : y + 20
  page.tip.style.translate = `${Math.max(8, left)}px ${Math.max(8, top)}px`
}

/**
 * Lists up to `most` sorts, each with its colour and, if it has several stars, their number. The other sorts are only
 * counted.
 */
export function fillSorts(list: HTMLElement, sorts: ReturnType<typeof tiedSorts>, most: number) {
  const items = sorts.slice(0, most).map(({ sort, n }) => {
    const item = element('li', '', sort.label)
    item.style.setProperty('--sort', sort.colour)
    if (n > 1) item.append(element('b', '', grouped(n)))
    return item
  })
  if (sorts.length > most) items.push(element('li', 'rest', `+${sorts.length - most} more`))
  list.replaceChildren(...items)
}

/** Says what a star is, with the important words in bold and a smaller line below. */
function tellingOf(level: Level, star: Star): { readonly says: readonly (string | Node)[]; readonly small: string } {
  const bold = (text: string) => element('b', '', text)
  const sub = subOf(star)
  if (isExplained(level) && (star.about || !star.isCentre)) return { says: [star.about], small: sub }
  const small = sub && `Also written as ${sub}`
  const isSorted = level.sorts.length > 0
  if (star.isCentre) return { says: ['The page for this whole group'], small }
  const tie = isSorted ? tieOf(level, star) : null
  if (tie) return { says: [tie[0], bold(tie[1]), tie[2]], small: sortOf(star) }
  if (level.at === 'dravo/~') return { says: ['In ', bold(level.title), ': not sorted yet'], small }
  if (isSorted && !level.title.startsWith('Part of ')) return { says: ['Kind of ', bold(level.title)], small }
  // On the top level, the group is not the level itself, but the cluster that this star has a link to.
  const group = level.isTop ? star.ties.find(({ star: other }) => other.isCluster)?.star.label : null
  return { says: ['Part of ', bold(group || level.title.replace(/^Part of /, ''))], small }
}

export function openPanel(star: Star) {
  view.chosen = star
  page.tip.hidden = true
  document.body.classList.add('reads')
  page.panel.inert = false
  fillPanel(star)
  requestAnimationFrame(() => {
    screen.shiftTo = screen.isCompact ? -Math.min(page.panel.offsetHeight / 2, 0.24 * screen.H) : 0
    measureControls()
  })
}

function fillPanel(star: Star) {
  const { level } = view
  if (!level) return
  const { says, small } = tellingOf(level, star)
  const words = element('p')
  words.append(...says)
  const sorts = element('ul', 'sorts')
  if (level.sorts.length) fillSorts(sorts, tiedSorts(star), 8)
  const ways = waysOf(level, star)
  const close = button('', closePanel, 'close')
  close.ariaLabel = 'Close'
  const parts = [element('i', 'grip'), close, element('h2', '', nameOf(star)), words]
  if (small) parts.push(element('small', '', small))
  if (star.img) parts.push(pictureOf(star))
  if (sorts.childElementCount) parts.push(element('h3', '', 'What it is tied to'), sorts)
  if (ways.childElementCount) parts.push(ways)
  page.panel.replaceChildren(...parts)
  page.says.textContent = `${star.label || 'Item'}. ${words.textContent}.`
}

function pictureOf(star: Star) {
  const picture = element('img')
  picture.alt = star.label
  picture.addEventListener('error', () => picture.remove())
  void tamePicture(readerBase() + star.img).then((address) => {
    picture.src = address
  })
  return picture
}

function waysOf(level: Level, star: Star) {
  const ways = element('div', 'keys')
  const subject = subjectOf(level, star)
  const read = () => parent.postMessage({ type: 'sumaris-dravo', subject }, '*')
  if (isFramed && subject) ways.append(button('Read in Dravo', read, 'main'))
  // Leave out this link if the map is shown on the app's desktop, in a frame that can't open windows.
  if (!isFramed && star.open) {
    const link = element('a', 'quiet', 'Open on chain')
    Object.assign(link, { href: star.open, target: '_blank', rel: 'noopener noreferrer' })
    ways.append(link)
  }
  return ways
}

/** Call this after the chosen star has got new words. */
export function refreshPanel() {
  if (view.chosen) fillPanel(view.chosen)
}

export function closePanel() {
  if (!view.chosen) return
  view.chosen = null
  screen.shiftTo = 0
  document.body.classList.remove('reads')
  page.panel.inert = true
  measureControlsIn(320)
}
