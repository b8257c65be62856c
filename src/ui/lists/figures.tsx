import type { ReactNode } from 'react'
import styles from './figures.module.css'

/** Shows a few numbers in large digits, each with its name: `{ 'Ballots cast': 312 }`. */
export const Figures = ({ rows }: { rows: Readonly<Record<string, ReactNode>> }) => (
  <dl className={styles.figures}>
    {Object.entries(rows).map(([name, figure]) => (
      <div key={name}>
        <dt>{name}</dt>
        <dd>{figure}</dd>
      </div>
    ))}
  </dl>
)
