import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { every } from '#common/clock.ts'
import { isStoreForbidden, readStored, writeStored } from '#common/storage/storage.ts'
import { Button } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import { CreateForm } from './create-form.tsx'
import type { FormProps } from './form-props.ts'
import styles from './lock.module.css'
import { OpenForm } from './open-form.tsx'
import { readWalletFile } from './wallet-file.ts'
import { PixelWordmark } from './wordmark.tsx'

/** How often to check whether the wallet is still open in another tab. */
const LOOK_AGAIN_MS = 3_000

/** The storage key for what the user has just done to the wallet file. The page may load again after that. */
const CHANGE_KEY = 'quenrix.lock.change'
const RESTORED = 'restored'
const LEFT = 'left'
const noteChange = (change: string | null) => writeStored(CHANGE_KEY, change, 'session')

interface LockScreenProps extends Pick<FormProps, 'onUnlocked'> {
  /** Called when the lock screen is visible. The next screen can then be loaded in the background. */
  onShown?(): void
}

/** The only screen while no wallet is open. Opens the wallet on this device, or creates the first one. */
export function LockScreen({ onUnlocked, onShown }: LockScreenProps) {
  const { data: file, again, reading } = useRead('the wallet file', readWalletFile)
  const [change, setChange] = useState(() => readStored(CHANGE_KEY, 'session'))
  const shown = file !== undefined
  const isElsewhere = Boolean(file?.elsewhere)

  useEffect(() => {
    if (shown) onShown?.()
  }, [shown, onShown])

  const look = useEffectEvent(again)
  useEffect(() => (isElsewhere ? every(LOOK_AGAIN_MS, look) : undefined), [isElsewhere])

  // On an insecure page, browsers don't offer the encryption that a wallet needs.
  if (globalThis.isSecureContext === false)
    return (
      <Card>
        <div className={styles.page}>
          <Notice tone="warn" title="This address is not secure, so no wallet can be kept here.">
            Open Quenrix at an address that begins with https, or on the device that serves it.
          </Notice>
        </div>
      </Card>
    )
  if (!file) return <main className={styles.screen} />
  // The browser stores nothing for this page, so don't offer to start over.
  if (file.trouble && isStoreForbidden())
    return (
      <Card>
        <div className={styles.page}>
          <Notice tone="warn" title="This browser does not let Quenrix keep a wallet.">
            Allow cookies and site data for this address, then load the page again.
          </Notice>
        </div>
      </Card>
    )
  if (file.elsewhere) {
    return (
      <Card>
        <div className={styles.page}>
          <Notice tone="warn">{file.elsewhere}</Notice>
          <Button kind="main" wide busy={reading} onClick={again}>
            Try again
          </Button>
        </div>
      </Card>
    )
  }
  const lookAgain = (isRestored: boolean) => {
    const made = isRestored ? RESTORED : file.exists ? LEFT : null
    noteChange(made)
    setChange(made)
    again()
  }
  const Form = file.exists ? OpenForm : CreateForm
  return (
    <Card>
      <Form
        file={file}
        restored={change === RESTORED}
        startedOver={change === LEFT && !file.exists}
        onFileChange={lookAgain}
        onUnlocked={(...opened) => {
          noteChange(null)
          onUnlocked(...opened)
        }}
      />
    </Card>
  )
}

const Card = ({ children }: { children: ReactNode }) => (
  <main className={styles.screen}>
    <div className={styles.card}>
      <h1 className={styles.wordmark}>
        <PixelWordmark cell={6} />
      </h1>
      {children}
    </div>
  </main>
)
