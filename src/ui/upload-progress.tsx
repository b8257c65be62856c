import { type ReactNode, useEffect, useReducer, useSyncExternalStore } from 'react'
import { every, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { uploadNow } from '#common/files/large-upload.ts'
import { ProgressBar } from './spinner.tsx'
import styles from './upload-progress.module.css'

const follow = (changed: () => void) => listen('quenrix:uploading', changed)

/**
 * Shows how long a large upload has taken so far and, if the device can tell, how much of it has been sent. While there
 * is no large upload, it shows `before`.
 */
export function UploadProgress({ before = null }: { before?: ReactNode }) {
  const upload = useSyncExternalStore(follow, uploadNow)
  const [, tick] = useReducer((ticks: number) => ticks + 1, 0)
  const isOn = upload !== null
  useEffect(() => (isOn ? every(1_000, tick) : undefined), [isOn])
  if (!upload) return before
  const { share, since } = upload
  const percent = share === null ? undefined : Math.floor(share * 100)
  return (
    <div className={styles.upload}>
      <ProgressBar label="Going up" value={percent} />
      <small>{uploadText(share, Math.floor((now() - since) / 1_000))}</small>
    </div>
  )
}

/** "42 % has gone up · 1:05". */
function uploadText(share: number | null, seconds: number): string {
  const time = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
  if (share === null) return `On its way for ${time}. This device can't tell how much has gone.`
  return share < 1
    ? `${Math.floor(share * 100)} % has gone up · ${time}`
    : `All of it has gone up. Waiting for the answer · ${time}`
}
