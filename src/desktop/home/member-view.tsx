import { useSyncExternalStore } from 'react'
import { onViewAsMember, setViewAsMember, viewingAsMember } from '#reader/view-as-member.ts'
import styles from './member-view.module.css'

/** Reminds a founder that they see the network as its members do. A press ends this view. */
export function MemberViewBadge() {
  const isOn = useSyncExternalStore(onViewAsMember, viewingAsMember)
  if (!isOn) return null
  return (
    <button
      type="button"
      title="You are seeing what members see: the founders' powers are set aside. Press to see your own again."
      className={styles.badge}
      onClick={() => setViewAsMember(false)}
    >
      👁 Member view
    </button>
  )
}
