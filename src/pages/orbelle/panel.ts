// Says what a circle is: next to the pointer, and in a panel with links.
import { hosts } from '#common/hosts.ts'
import { grouped } from '../numbers.ts'
import { isFramed, pageAddress } from '../reader.ts'
import type { Circle } from './circles.ts'
import { page } from './page.ts'
import { show, view } from './view.ts'

export function hover(circle: Circle | null, x = 0, y = 0) {
  const { tip, canvas, tipName, tipCount } = page
  if (circle !== view.hovered) {
    view.hovered = circle
    view.isDirty = true
    tip.hidden = !circle
    canvas.style.cursor = circle ? 'pointer' : ''
    tipName.textContent = circle?.label ?? ''
    tipCount.textContent = circle?.kids.length ? `${grouped(circle.n)} under it` : ''
  }
  if (circle)
    tip.style.translate = `${Math.max(8, Math.min(view.W - tip.offsetWidth - 8, x + 14))}px ${Math.max(8, y - 40)}px`
}

/** The names of the kinds around a circle, the outermost first. */
function kindsAround({ parent }: Circle): string[] {
  return parent?.parent ? [...kindsAround(parent), parent.label] : []
}

export function choose(circle: Circle | null) {
  view.chosen = circle
  view.isDirty = true
  document.body.classList.toggle('reads', circle !== null)
  page.panel.inert = !circle
  if (!circle) return
  const isKind = circle.kids.length > 0
  const around = kindsAround(circle)
  page.title.textContent = circle.label
  page.text.textContent = [
    isKind ? `${grouped(circle.n)} under it. ` : '',
    around.length ? `In ${around.join(' › ')}` : 'At the top',
  ].join('')
  page.go.textContent = isKind ? 'Go inside' : 'Where it lives'
  page.go.hidden = !circle.at
  page.go.href = pageAddress('sumaris', circle.at)
  // Hide this link if the map is shown on the app's desktop, in a frame that can't open windows.
  page.chain.hidden = !circle.tx || isFramed
  page.chain.href = `${hosts.explorerPages}/tx/${circle.tx}`
  if (isKind) show(circle)
}
