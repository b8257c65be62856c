import styles from './node.module.css'

/** The unit or the brackets after a figure, which are shown in small letters. */
const UNIT = /( (?:BSV|sats|\(.+\)))$/

interface DialsProps {
  rows: Readonly<Record<string, string>>
  /** The name of the row that is shown in green, because all is well. */
  goodRow?: string
}

/** Figures in large print, each under its name. */
export const Dials = ({ rows, goodRow }: DialsProps) => (
  <dl className={styles.dials}>
    {Object.entries(rows).map(([name, figure]) => {
      const [value, unit] = /^\D*\d/.test(figure) ? figure.split(UNIT) : [figure]
      return (
        <div key={name}>
          <dt>{name}</dt>
          <dd className={name === goodRow ? styles.good : undefined}>
            {value}
            {unit && <small className={styles.unit}>{unit}</small>}
          </dd>
        </div>
      )
    })}
  </dl>
)
