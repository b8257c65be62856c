// Shows a player's badge and rank.
import type { ReactNode } from 'react'
import { RankBadge } from '#games/leaders/rank-badge.tsx'
import { rankTier } from '../runs/ranks.ts'
import styles from './panel.module.css'

interface MazeBadgeProps {
  readonly furthest: number
  readonly width: number
  readonly height: number
}

export function MazeBadge({ furthest, width, height }: MazeBadgeProps) {
  const { badge, name } = rankTier(furthest)
  return <RankBadge badge={badge} width={width} height={height} title={name} />
}

interface StandingProps {
  readonly furthest: number
  readonly lines: readonly string[]
  /** A button in the corner. */
  readonly children?: ReactNode
}

/** The player's own badge and rank, with some lines about the run. */
export function Standing({ furthest, lines, children }: StandingProps) {
  const { name, pips } = rankTier(furthest)
  return (
    <div className={styles.standing}>
      {children}
      <MazeBadge furthest={furthest} width={120} height={100} />
      <p>
        <b>
          {name} · {pips} of 4
        </b>
        {lines.map((line) => (
          <span key={line}>{line}</span>
        ))}
      </p>
    </div>
  )
}
