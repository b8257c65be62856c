import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { every, later, now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { Button } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './notes.module.css'
import { findUpdate, type Update, type UpdatePlatform } from './update.ts'

const EVERY_MS = 30 * 60_000
const APART_MS = 5 * 60_000
const START_MS = 300
const NEEDS_PERMISSION = 'allow installing from Quenrix, then tap Download again'

interface UpdateCheckProps {
  /** The running version. */
  current: string
  platform: UpdatePlatform
}

/**
 * Tells the user about a newer version, and starts to install it. If there is no package for the phone, offers the
 * website instead.
 */
export default function UpdateCheck({ current, platform }: UpdateCheckProps) {
  const [update, setUpdate] = useState<Update | null>(null)
  const [putOff, setPutOff] = useState(false)
  const [status, setStatus] = useState<{ text: string; again: boolean } | null>(null)
  const offered = useRef(new Set<string>())
  const installing = useRef(false)

  const install = async (address: string) => {
    if (installing.current) return
    installing.current = true
    setStatus({ text: 'downloading…', again: false })
    try {
      const answer = await window.quenrix.app.installUpdate(address, (percent) =>
        setStatus({
          text: percent < 100 ? `downloading ${Math.floor(percent)}%` : 'opening the installer…',
          again: false,
        }),
      )
      setStatus(answer?.needsPermission ? { text: NEEDS_PERMISSION, again: true } : null)
    } catch (error) {
      setStatus({ text: messageOf(error), again: false })
    } finally {
      installing.current = false
    }
  }

  const take = useEffectEvent((found: Update | null) => {
    setUpdate(found)
    if (!found) return
    setPutOff(false)
    // Clears an earlier failure, so that the user can try again.
    if (!installing.current) setStatus((old) => (old?.again ? old : null))
    if (offered.current.has(found.version)) return
    offered.current.add(found.version)
    const { download } = found
    if (download) later(START_MS, () => void install(download))
  })

  useEffect(() => {
    if (!current || current === '0.0.0') return
    const life = new AbortController()
    const { signal } = life
    let running = false
    let began = Number.NEGATIVE_INFINITY
    const check = async () => {
      if (running || now() - began < APART_MS) return
      running = true
      began = now()
      const found = await findUpdate(current, platform, signal).catch(() => undefined)
      running = false
      if (found !== undefined && !signal.aborted) take(found)
    }
    const look = () => void check()
    look()
    const stop = every(EVERY_MS, look)
    window.addEventListener('focus', look, { signal })
    window.addEventListener('online', look, { signal })
    document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && look(), { signal })
    return () => {
      stop()
      life.abort()
    }
  }, [current, platform])

  if (!update || putOff) return null
  const { download } = update
  return (
    <Notice>
      Quenrix <b>{update.version}</b> is out. You have {current}.
      <div className={styles.buttons}>
        {download ? (
          <Button kind="main" disabled={status !== null && !status.again} onClick={() => install(download)}>
            <span aria-live="polite">{status?.text ?? 'Download and install'}</span>
          </Button>
        ) : (
          <Button kind="main" onClick={() => openExternalUrl(hosts.productSite)}>
            Open the web site
          </Button>
        )}
        <Button onClick={() => setPutOff(true)}>later</Button>
      </div>
    </Notice>
  )
}
