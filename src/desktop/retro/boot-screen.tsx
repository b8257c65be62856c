import { useEffect, useState } from 'react'
import { later, now } from '#common/clock.ts'
import styles from './boot-screen.module.css'
import { RetroBar } from './retro-bar.tsx'
import { StatusLine } from './status-line.tsx'
import { RETRO_BOOT_LINES } from './texts.ts'
import type { RetroStats } from './use-retro-stats.ts'
import { VykHead } from './vyk-head.tsx'

const LINE_MS = 170
const HOLD_MS = 1400
const FADE_MS = 320
/** How long to ignore keys at first: the key that switched the mode on may still be down. */
const KEYS_FROM_MS = 400

interface BootScreenProps {
  stats: RetroStats
  onGone: () => void
}

/** Shows the old computer starting, line by line. After a moment it fades; a press or a key ends it sooner. */
export function BootScreen({ stats, onGone }: BootScreenProps) {
  const [shown, setShown] = useState(0)
  const [isFading, setFading] = useState(false)
  const isFull = shown === RETRO_BOOT_LINES.length

  useEffect(() => {
    if (isFading) return later(FADE_MS, onGone)
    return isFull ? later(HOLD_MS, () => setFading(true)) : later(LINE_MS, () => setShown(shown + 1))
  }, [shown, isFull, isFading, onGone])

  useEffect(() => {
    const began = now()
    // Keeps every key from the app behind this screen, even the one that ends it.
    const onKey = (event: KeyboardEvent) => {
      event.preventDefault()
      event.stopPropagation()
      if (now() - began >= KEYS_FROM_MS) setFading(true)
    }
    window.addEventListener('keydown', onKey, true)
    return () => window.removeEventListener('keydown', onKey, true)
  }, [])

  return (
    <div
      role="status"
      aria-label="Drummet SV"
      className={isFading ? `${styles.screen} ${styles.fading}` : styles.screen}
      onPointerDown={() => setFading(true)}
    >
      <StatusLine stats={stats} />
      <div className={styles.window} data-retro="front">
        <RetroBar title="Drummet SV" code="3A6A68" />
        <VykHead className={styles.head} />
        {RETRO_BOOT_LINES.slice(0, shown).map(({ text, mark = 'plain' }, line) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change places
          <p key={line} className={styles[mark]}>
            <span>{text}</span>
            {mark === 'ok' && (
              <>
                <i aria-hidden="true">{DOTS}</i>
                <b>OK</b>
              </>
            )}
            {mark === 'prompt' && <Cursor />}
          </p>
        ))}
        {!isFull && (
          <p>
            <Cursor />
          </p>
        )}
      </div>
    </div>
  )
}

const DOTS = '.'.repeat(40)

const Cursor = () => <i aria-hidden="true" className={styles.cursor} data-retro="blink" />
