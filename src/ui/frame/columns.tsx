import type { ReactNode } from 'react'
import styles from './columns.module.css'

type Place = 'side' | 'middle' | 'beside'

type ColumnsProps = Partial<Record<Place, ReactNode>> & {
  /** The place that a narrow window shows. */
  here: Place
}

/** Places of an app: one at a time in a narrow window, beside each other in a wide one. What is out of sight keeps its state. */
export const Columns = ({ here, ...places }: ColumnsProps) => (
  <div className={styles.columns}>
    {(['side', 'middle', 'beside'] as const).map(
      (place) =>
        places[place] && (
          <div key={place} className={[styles[place], place === here && styles.here].filter(Boolean).join(' ')}>
            {places[place]}
          </div>
        ),
    )}
  </div>
)
