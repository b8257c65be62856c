import { backedShare } from '../claims.ts'
import styles from './claim.module.css'

/** How much of a claim still stands: an arcade that crumbles from the right. */
export function Wall({ backs, crushes }: { backs: number; crushes: number }) {
  const share = backedShare({ backs, crushes })
  return (
    <div className={styles.support}>
      <div role="img" aria-label={`backed by ${backs}, crushed by ${crushes}`} className={styles.wall}>
        {/* If nobody has crushed the claim, the wall runs past the edge, so that no stone is missing. */}
        <i style={{ width: share === 100 ? 'calc(100% + 24px)' : `${share}%` }} />
      </div>
      <p aria-hidden="true">
        <b>Backed by {backs}</b> <span>crushed by {crushes}</span>
      </p>
    </div>
  )
}
