import type { ReactNode } from 'react'
import styles from './facts.module.css'

/** A few facts, a line each: `{ 'You pay': '1.52 BSV' }`. */
export const Facts = ({ rows }: { rows: Readonly<Record<string, ReactNode>> }) => (
  <dl className={styles.facts}>
    {Object.entries(rows).map(([name, fact]) => (
      <div key={name}>
        <dt>{name}</dt>
        <dd>{fact}</dd>
      </div>
    ))}
  </dl>
)
