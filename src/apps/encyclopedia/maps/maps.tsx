// The versions of a page as branches, and its links as a wheel.
import type { Edge, Version, WikiPage } from '../pages.ts'
import { authorOf } from '../versions.tsx'
import { placeVersions } from './lanes.ts'
import styles from './maps.module.css'

/**
 * Places are in units of the viewBox. Lane 0, row 0 is at (96, 22); lane 1, row 2 is at (96 + 26,
 * 22 + 2 · 46) = (122, 114).
 */
const FIRST_Y = 22
const ROW = 46
const FIRST_X = 96
const LANE = 26
const CURVE = 16
const WIDTH = 560
const COLOURS = ['var(--chart-2)', 'var(--chart-3)', 'var(--chart-1)', 'var(--chart-5)', 'var(--chart-6)']

const xOf = ({ lane }: { lane: number }) => FIRST_X + LANE * lane
const yOf = ({ row }: { row: number }) => FIRST_Y + ROW * row
/**
 * The colours repeat after the fifth lane: lane 5 looks like lane 0.
 */
const colourOf = (lane: number) => COLOURS[lane % COLOURS.length]

export function VersionsMap({ page, onView }: { page: WikiPage; onView: (version: Version) => void }) {
  const placed = placeVersions(page.history)
  // This must come before the lanes are counted, because Math.max of nothing is -Infinity.
  if (placed.length === 0) return <p>No versions yet.</p>
  const lanes = 1 + Math.max(...placed.map(({ lane }) => lane))
  // The words start one lane to the right of the last circle, so no lane runs through them. With
  // two lanes, they start at 148 and the last circle is at 122.
  const wordsX = FIRST_X + LANE * lanes
  // Draw side branches first, so that they never cover the trunk.
  const paths = placed.filter(({ from }) => from).sort((a, b) => b.lane - a.lane)
  return (
    <svg className={styles.versions} viewBox={`0 0 ${WIDTH} ${24 + ROW * placed.length}`} aria-label="Versions">
      {paths.map((one) => (
        <path key={one.version.txid} d={pathOf(one)} stroke={colourOf(one.lane)} />
      ))}
      {placed.map((one) => {
        const { version, lane, from } = one
        const isCurrent = version.txid === page.current?.txid
        const x = xOf(one)
        const y = yOf(one)
        // Entries that are false or null drop out in the filter below. A version that continues
        // the lane of its parent gets no note.
        const notes = [isCurrent && 'current', from && from.lane !== lane && 'written from an older version']
        return (
          // biome-ignore lint/a11y/useSemanticElements: a drawing has no buttons of its own.
          <g
            key={version.txid}
            role="button"
            tabIndex={0}
            onClick={() => onView(version)}
            onKeyDown={({ key }) => key === 'Enter' && onView(version)}
          >
            <title>{`${dayOf(version.ts)} · ${version.txid}`}</title>
            <text x={78} y={y + 4} textAnchor="end" className={styles.day}>
              {dayOf(version.ts)}
            </text>
            <circle
              cx={x}
              cy={y}
              r={isCurrent ? 9 : 7}
              stroke={colourOf(lane)}
              fill={isCurrent ? colourOf(lane) : 'var(--panel)'}
            />
            <text x={wordsX} y={y} fontWeight={isCurrent ? 700 : 500}>
              {version.title || '(untitled)'}
            </text>
            <text x={wordsX} y={y + 16} className={styles.day}>
              {[authorOf(version, page.network), ...notes].filter(Boolean).join(' · ')}
            </text>
          </g>
        )
      })}
    </svg>
  )
}

/**
 * Date wants milliseconds, but ts is in seconds. The day is in UTC, so it is the same for every
 * reader; a ts of 0 gives 1970-01-01.
 */
const dayOf = (ts: number): string => new Date(ts * 1000).toISOString().slice(0, 10)

/**
 * Goes down the parent's lane first and turns into the version's own lane only at its own row.
 * From lane 0, row 0 to lane 1, row 2, the path is "M96 22V98q0 16 16 16H122". CURVE must stay
 * below LANE, or the bend would overshoot the neighbouring lane.
 */
function pathOf(one: ReturnType<typeof placeVersions>[number]): string {
  // A version without a parent would give a line of no length; VersionsMap filters those out
  // before it calls this.
  const from = one.from ?? one
  const x = xOf(one)
  const y = yOf(one)
  const start = `M${xOf(from)} ${yOf(from)}`
  if (from.lane === one.lane) return `${start}V${y}`
  const side = Math.sign(x - xOf(from)) * CURVE
  return `${start}V${y - CURVE}q0 ${CURVE} ${side} ${CURVE}H${x}`
}

interface Connection {
  other: string
  predicate: string
  /**
   * True if the page is the subject of the edge. Otherwise the edge points at the page, and its
   * predicate is drawn with an arrow in front.
   */
  out: boolean
  canonical: boolean
}

/**
 * Each other page appears once, however many edges join the two. The first edge wins, so the order
 * of the edges decides which predicate, direction and state are shown. The limit of 24 applies
 * after duplicates are gone.
 */
function connectionsOf(subject: string, edges: readonly Edge[]): Connection[] {
  const found = new Map<string, Connection>()
  for (const edge of edges) {
    const out = edge.subject === subject
    const other = out ? edge.object : edge.subject
    if (!found.has(other))
      found.set(other, { other, predicate: edge.predicate, out, canonical: edge.state === 'canonical' })
  }
  return [...found.values()].slice(0, 24)
}

/**
 * The ellipsis counts towards the limit: with a limit of 16, a longer text keeps 15 characters.
 */
const cut = (text: string, most: number): string => (text.length > most ? `${text.slice(0, most - 1)}…` : text)

interface LinkMapProps {
  page: WikiPage
  written: ReadonlySet<string>
  onOpen: (subject: string) => void
}

export function LinkMap({ page: { subject, edges }, written, onOpen }: LinkMapProps) {
  const connections = connectionsOf(subject, edges)
  if (connections.length === 0) return <p>No links yet. A page with no connections is a room with no doors.</p>
  return (
    <svg className={styles.links} viewBox="0 0 320 320" aria-label="Links">
      {connections.map(({ other, predicate, out, canonical }, at) => {
        // The quarter turn taken off puts the first link at the top, and the rest follow clockwise
        // because y grows downwards. With four links, the first is at (160, 42) and the second at
        // (278, 160).
        const angle = (at / connections.length) * 2 * Math.PI - Math.PI / 2
        const x = 160 + 118 * Math.cos(angle)
        const y = 160 + 118 * Math.sin(angle)
        return (
          // biome-ignore lint/a11y/useSemanticElements: a drawing has no buttons of its own.
          <g
            key={other}
            role="button"
            tabIndex={0}
            aria-label={other}
            onClick={() => onOpen(other)}
            onKeyDown={({ key }) => key === 'Enter' && onOpen(other)}
          >
            <line x1={160} y1={160} x2={x} y2={y} className={canonical ? styles.canonical : undefined} />
            <circle cx={x} cy={y} r={18} strokeDasharray={written.has(other) ? undefined : '4 3'} />
            <text x={(160 + x) / 2} y={(160 + y) / 2 - 4} className={styles.predicate}>
              {out ? predicate : `← ${predicate}`}
            </text>
            <text x={x} y={y + 30}>
              {cut(other, 16)}
            </text>
          </g>
        )
      })}
      <circle cx={160} cy={160} r={26} className={styles.centre} />
      <text x={160} y={164} className={styles.own}>
        {cut(subject, 12)}
      </text>
    </svg>
  )
}
