// Lists the stars as buttons, for people without a pointer. A button is invisible until it gets the focus, which lights
// its star.
import { button, element } from '../../parts.ts'
import type { Level, Star } from '../level.ts'
import { page } from '../page.ts'
import { view } from '../view.ts'
import { light, openPanel } from './panel.ts'
import { nameOf } from './star-words.ts'

/** How many stars to list, clusters first: nobody would step through more. */
const MOST = 80

export function fillWays(level: Level, go: (path: string, aim: { into: Star }) => void) {
  const stars = [...level.stars].sort((a, b) => Number(b.isCluster) - Number(a.isCluster) || b.n - a.n).slice(0, MOST)
  page.ways.replaceChildren(
    ...stars.map((star) => {
      const enter = () => (star.isCluster && star.at ? go(star.at, { into: star }) : openPanel(star))
      const key = button(nameOf(star), enter, 'way')
      key.addEventListener('focus', () => {
        view.isKeyed = true
        light(star)
      })
      key.addEventListener('blur', () => {
        view.isKeyed = false
      })
      const row = element('li')
      row.append(key)
      return row
    }),
  )
}
