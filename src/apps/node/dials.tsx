import type { ReactNode } from 'react'
import styles from './node.module.css'

/** Figures that one reads across a room. */
export const Dials = ({ rows }: { rows: Readonly<Record<string, ReactNode>> }) => (
  <dl className={styles.dials}>
    {Object.entries(rows).map(([name, figure]) => (
      <div key={name}>
        <dt>{name}</dt>
        <dd>{figure}</dd>
      </div>
    ))}
  </dl>
)
