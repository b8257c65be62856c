import styles from './machine.module.css'

const LAMPS = 20
const FULL = 15

const lampOf = (speed: number) => Math.min(LAMPS, Math.round((speed / FULL) * LAMPS))

/** Shows the speed with twenty lamps. The best speed of this visit stays marked. */
export function SpeedMeter({ speed, best }: { speed: number; best: number }) {
  const lit = lampOf(speed)
  const peak = lampOf(best)
  return (
    <div>
      <div
        className={styles.lamps}
        role="img"
        aria-label={`${speed.toFixed(1)} clicks a second; the best this time ${best.toFixed(1)}`}
      >
        {Array.from({ length: LAMPS }, (_, i) => (
          <i
            // biome-ignore lint/suspicious/noArrayIndexKey: the lamps never change places.
            key={i}
            data-heat={i > 16 ? 'hot' : i > 11 ? 'warm' : undefined}
            data-on={i < lit || undefined}
            data-peak={(i === peak - 1 && peak > lit) || undefined}
          />
        ))}
      </div>
      <small className={styles.speeds} aria-hidden="true">
        <span>{speed.toFixed(1)} a second</span>
        {best > 0 && <span>best {best.toFixed(1)}</span>}
      </small>
    </div>
  )
}
