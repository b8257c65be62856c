import styles from './predictions.module.css'

interface BalanceProps {
  yes: number
  /** Draws a small balance without words, for places where a text next to it says the same. */
  small?: boolean
}

/** Draws the percentages for Yes and No as two weights on a beam. The larger one sinks. */
export function Balance({ yes, small = false }: BalanceProps) {
  const no = 100 - yes
  const sizeOf = (percent: number) => 26 + 0.42 * percent
  const left = sizeOf(yes)
  const right = sizeOf(no)
  const letters = (size: number) => Math.max(14, size * 0.54)
  const words = small
    ? []
    : [
        { x: 96, y: 123 - left, name: 'Yes', percent: yes, size: letters(left) },
        { x: 284, y: 123 - right, name: 'No', percent: no, size: letters(right) },
      ]
  return (
    <svg
      className={small ? styles.small : styles.balance}
      viewBox="0 0 380 200"
      role="img"
      aria-label={`Yes ${yes}%, No ${no}%`}
      aria-hidden={small}
    >
      <g transform={`rotate(${(no - yes) * 0.14} 190 128)`}>
        <path className={styles.beam} d="M56 128H324" />
        <circle className={styles.yesWeight} cx={96} cy={123 - left} r={left} />
        <circle className={styles.noWeight} cx={284} cy={123 - right} r={right} />
        {words.map(({ x, y, name, percent, size }) => (
          <g key={name}>
            <text x={x} y={y - size * 0.3} fontSize={13}>
              {name}
            </text>
            <text x={x} y={y + size * 0.75} fontSize={size} fontWeight={680}>
              {percent}%
            </text>
          </g>
        ))}
      </g>
      <path className={styles.foot} d="M190 134l28 56h-56Z" />
    </svg>
  )
}
