// What the colours on the map mean.
import type { Facts } from '../data/facts.ts'
import { COLORS } from '../map/colors.ts'
import type { MapState } from '../map/land-map.ts'
import styles from './bar.module.css'

interface Entry {
  readonly text: string
  readonly color: string
  readonly title?: string
  /** Shows a frame instead of a filled square. */
  readonly frame?: true
}

const GROUND = 'linear-gradient(135deg, #3e692e, #cbb68a)'
const CLOUD = 'linear-gradient(135deg, #bdc2c9, #4c4f52)'

function entriesOf({ layers, realms, skiers }: Facts, isAbove: boolean): Entry[] {
  const entries: Entry[] = []
  if (layers.land)
    entries.push(
      isAbove
        ? { text: 'unclaimed', color: GROUND, title: 'Land with nothing over it is unclaimed' }
        : { text: 'unclaimed', color: COLORS.free },
      { text: 'held', color: COLORS.held },
      { text: 'yours', color: COLORS.mine, frame: true },
      { text: 'for sale', color: COLORS.sale },
    )
  if (layers.world && realms.nations.length > 0) {
    const title = 'Bordered where it holds the Seats; its flag over its capital'
    entries.push({ text: "a nation's plots, in its color", color: realms.colors[0] ?? '', title })
  }
  if (layers.skarn)
    entries.push(
      { text: 'a player, where they are', color: COLORS.runner },
      { text: '☠ where each last fell (hover or tap for their last words)', color: 'var(--muted)' },
      { text: 'how far anyone has gone', color: COLORS.runner, frame: true },
    )
  if (layers.ski && skiers.length > 0) entries.push({ text: 'how far each skier has gone', color: COLORS.skier })
  return entries
}

const NOTHING_ON = 'Just the land itself. Turn on Land, Infinity Skarn, Viv Evizu or Downhill above.'

export function MapKey({ facts, state }: { facts: Facts; state: MapState }) {
  const { layers, look, reading } = facts
  const isAbove = state.hasAbove && look === 'sat'
  const entries = entriesOf(facts, isAbove)
  const cloud = { text: 'cloud: not read yet', color: CLOUD }
  const unread = 'The reader has not read these blocks yet; tap a district to read it'
  const all: Entry[] = isAbove ? [...entries, { ...cloud, title: unread }] : entries
  return (
    <footer data-float className={styles.key}>
      {Object.values(layers).some(Boolean) || <p>{NOTHING_ON}</p>}
      {all.length > 0 && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the list can be scrolled with the keyboard, too.
        <ul tabIndex={0} aria-label="What the colours mean">
          {all.map(({ text, color, title, frame }) => (
            <li key={text} title={title} data-frame={frame} style={{ '--mark': color } as object}>
              {text}
            </li>
          ))}
        </ul>
      )}
      <p>
        Drag, scroll or pinch; tap {state.sector > 1 ? 'an area to go closer' : 'a district for its card'}.
        {reading && ' Reading the survey…'}
      </p>
    </footer>
  )
}
