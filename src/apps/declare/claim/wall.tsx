import { backedShare } from '../claims.ts'
import styles from './claim.module.css'

/** Draws a claim's support as a stone wall. If half of the people back the claim, half of the wall stands. */
export function Wall({ backs, crushes }: { backs: number; crushes: number }) {
  const share = backedShare({ backs, crushes })
  return (
    <div className={styles.support}>
      <div role="img" aria-label={`backed by ${backs}, crushed by ${crushes}`} className={styles.wall}>
        {/* The wall's right end always looks broken. At full support, move that end out of sight. */}
        <i style={{ width: share === 100 ? 'calc(100% + 24px)' : `${share}%` }} />
      </div>
      <p aria-hidden="true">
        <b>Backed by {backs}</b> <span>crushed by {crushes}</span>
      </p>
    </div>
  )
}
