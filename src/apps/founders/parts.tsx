// The building blocks of the founders' pages.
import type { ReactNode } from 'react'
import { changeAgainst, groupedCount } from './formats.ts'
import styles from './parts.module.css'

interface TileProps {
  label: ReactNode
  /**
   * Already formatted text, not a number. `Tile` hands its length to the stylesheet as
   * `--letters`, so "1,234" gives 5 with the comma counted.
   */
  value: string
  sub?: string
  children?: ReactNode
}

/**
 * The style is cast to `object` because React's style type does not know custom properties such as
 * `--letters`.
 */
export const Tile = ({ label, value, sub, children }: TileProps) => (
  <div className={styles.tile}>
    <small>{label}</small>
    <b style={{ '--letters': value.length } as object}>{value}</b>
    {sub && <small>{sub}</small>}
    {children}
  </div>
)

export const Tiles = ({ children }: { children: ReactNode }) => <div className={styles.tiles}>{children}</div>

interface HeroProps {
  label: ReactNode
  value: string
  unit?: string
  children?: ReactNode
}

/** The main figure of a page. */
export const Hero = ({ label, value, unit, children }: HeroProps) => (
  <section className={styles.hero}>
    <small>{label}</small>
    <b>
      {value} {unit && <span>{unit}</span>}
    </b>
    {children}
  </section>
)

interface PanelProps {
  title: string
  line?: string
  /**
   * Placed in the panel's header after the title, outside the heading itself.
   */
  tool?: ReactNode
  children: ReactNode
}

export const Panel = ({ title, line, tool, children }: PanelProps) => (
  <section className={styles.panel}>
    <header>
      <h2>
        {title} {line && <small>{line}</small>}
      </h2>
      {tool}
    </header>
    {children}
  </section>
)

/** The change against the days before; nothing if there is nothing to compare. */
export function ChangeBadge({ now, before, vs = '' }: { now: number; before: number | null; vs?: string }) {
  // A missing earlier figure is kept apart from an earlier figure of 0: null skips the comparison,
  // while 0 is passed on to `changeAgainst`, which may itself give nothing to show.
  const change = before === null ? null : changeAgainst(now, before)
  // The second check of `before` tells TypeScript that it is a number in the title below.
  if (!change || before === null) return null
  return (
    <span
      className={styles.change}
      data-way={change.way}
      title={`${groupedCount(now)} against ${groupedCount(before)} ${vs}`}
    >
      {{ up: '▲', down: '▼', flat: '■' }[change.way]} {change.text} {vs && <small>{vs}</small>}
    </span>
  )
}

export const Dot = ({ color }: { color: string }) => <i className={styles.dot} style={{ background: color }} />

/**
 * `name` is used as the React key, so it has to be unique within one list of parts.
 */
export interface Part {
  readonly name: string
  readonly n: number
  readonly color: string
}

/**
 * Parts of 0 are listed too, unlike in the bar of `PartsBar`.
 */
export const KeyList = ({ parts, write = groupedCount }: { parts: readonly Part[]; write?: (n: number) => string }) => (
  <ul className={styles.keys}>
    {parts.map(({ name, n, color }) => (
      <li key={name}>
        <Dot color={color} />
        {name}
        <b>{write(n)}</b>
      </li>
    ))}
  </ul>
)

interface PartsBarProps {
  parts: readonly Part[]
  label: string
  /**
   * Writes the numbers in the spoken label, the tooltips and the list alike, so the three agree.
   * The widths use the raw `n` as flex-grow: parts of 3 and 1 share the free space three to one,
   * and a part of 0 gets no piece.
   */
  write?: (n: number) => string
}

/** The parts of a whole as one bar, with a list of what each part is. */
export const PartsBar = ({ parts, label, write = groupedCount }: PartsBarProps) => (
  <>
    <div
      className={styles.parts}
      role="img"
      aria-label={`${label}: ${parts.map(({ name, n }) => `${name} ${write(n)}`).join(', ')}`}
    >
      {parts
        .filter(({ n }) => n > 0)
        .map(({ name, n, color }) => (
          <i key={name} title={`${name}: ${write(n)}`} style={{ flexGrow: n, background: color }} />
        ))}
    </div>
    <KeyList parts={parts} write={write} />
  </>
)
