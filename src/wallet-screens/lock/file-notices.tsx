import { useEffect, useState } from 'react'
import { NOT_LOADED } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { isServed, startAgain } from '#ui/frame/start-again.ts'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './lock.module.css'

interface FileNoticesProps {
  errorTitle: string
  error: string | null
  /** What happened to the wallet file when a save was interrupted. Not shown while there is an error. */
  mended: string | null
}

/** Shows an error, or else that the wallet file was repaired. */
export function FileNotices({ errorTitle, error, mended }: FileNoticesProps) {
  if (error)
    return (
      <>
        <ErrorLine title={errorTitle} text={error} />
        {error === NOT_LOADED && <StartAgain />}
      </>
    )
  if (!mended) return null
  return (
    <Notice tone="warn" title="Your wallet file was mended.">
      {mended}
    </Notice>
  )
}

/** Offers to start the app again. The user only loses what they typed, since no wallet is open. */
function StartAgain() {
  const start = useAction(startAgain)
  const [isOffered, setIsOffered] = useState(false)
  useEffect(() => void isServed().then(setIsOffered), [])
  if (!isOffered) return null
  return (
    <>
      <Button wide busy={start.busy} onClick={start.run}>
        Start Quenrix again
      </Button>
      <p className={styles.hint}>What you typed here is not kept.</p>
    </>
  )
}

/** Says that the keys are only on this device, and what to do if the password is forgotten. */
export const KeysNote = () => (
  <p>
    Quenrix stores your keys encrypted on this device only. Nothing is uploaded, and there is no account to recover. If
    you forget this password, import your recovery phrases again.
  </p>
)
