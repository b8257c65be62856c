// A ranking with a row for each player. One row at a time can be open.
import { Fragment, type ReactNode } from 'react'
import { Row, Rows } from '#ui/lists/row.tsx'
import { rankOf, rankText } from '../rooms/ranks.ts'
import styles from './leaders.module.css'
import { RankBadge } from './rank-badge.tsx'
import { playerDisplayName } from './texts.ts'

/**
 * The level is optional because tournament rows can come without one. Such rows are drawn without
 * a badge.
 */
interface Ranked {
  readonly addr: string
  readonly name: string | null
  readonly number: number | null
  readonly level?: number | null
}

/**
 * Generic over the row type, so that the callbacks get the caller's full row, with fields such as
 * points that this list knows nothing about.
 */
interface LeaderRowsProps<Player extends Ranked> {
  readonly label: string
  readonly rows: readonly Player[]
  readonly me: string | null
  /** The address whose row is open. */
  readonly open: string | null
  /**
   * Gets the address of a row to open, or null when the open row is pressed again.
   */
  readonly onOpen: (address: string | null) => void
  readonly place: (row: Player) => number
  readonly value: (row: Player) => string
  readonly details: (row: Player) => ReactNode
}

/**
 * Keeps no state: the caller holds the open address. `details` runs only for the open row, so
 * anything it loads is not requested for closed ones.
 */
export function LeaderRows<Player extends Ranked>(props: LeaderRowsProps<Player>) {
  const { label, rows, me, open, onOpen, place, value, details } = props
  return (
    <Rows label={label}>
      {rows.map((row) => {
        // Compares addresses, which also serve as keys, so an address may appear only once in the
        // rows.
        const isOpen = open === row.addr
        const level = row.level ?? null
        // Tests for null rather than for a falsy value, because level 0 has a badge too.
        const rank = level === null ? null : rankOf(level)
        return (
          <Fragment key={row.addr}>
            <Row
              picture={
                <>
                  <span className={styles.place}>{place(row)}</span>
                  {rank && <RankBadge badge={rank.badge} title={rankText(rank)} width={34} height={22} />}
                </>
              }
              title={`${playerDisplayName(row)}${row.addr === me ? ' (you)' : ''}`}
              side={value(row)}
              current={row.addr === me}
              open={isOpen}
              onPress={() => onOpen(isOpen ? null : row.addr)}
            />
            {isOpen && <li className={styles.details}>{details(row)}</li>}
          </Fragment>
        )
      })}
    </Rows>
  )
}
