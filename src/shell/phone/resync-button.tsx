import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { Icon } from '#ui/icon.tsx'
import styles from './open-shell.module.css'

const RESYNC_DONE_MS = 3_000

interface ResyncButtonProps {
  syncing: boolean
  /** Whether the last reading or task failed, or something could not be read. */
  isDoubtful: boolean
  onPress: () => void
}

/** Reads the wallet again, and then says for a moment that the wallet is up to date, unless something failed. */
export function ResyncButton({ syncing, isDoubtful, onPress }: ResyncButtonProps) {
  const [done, setDone] = useState(false)
  const wasSyncing = useRef(false)
  useEffect(() => {
    if (syncing) {
      wasSyncing.current = true
      setDone(false)
      return
    }
    if (!wasSyncing.current) return
    wasSyncing.current = false
    setDone(true)
    return later(RESYNC_DONE_MS, () => setDone(false))
  }, [syncing])
  const isDone = done && !isDoubtful
  return (
    <button
      type="button"
      aria-label="Resync"
      aria-busy={syncing}
      aria-disabled={syncing}
      title="Resync: the wallet read again, and Twetch put back in step"
      className={styles.resync}
      onClick={syncing ? undefined : onPress}
    >
      <Icon name={isDone ? 'done' : 'resync'} size={20} />
      <span>{syncing ? 'Resyncing…' : isDone ? 'Up to date' : 'Resync'}</span>
    </button>
  )
}
