/*
 * Plays the start-up animation on a canvas while the checks run beside it, then fades out and
 * reports to its owner. One effect drives it all: a frame loop turns the clock into seconds, draws
 * that moment and asks the timing rules whether the show is over, while each check result goes
 * into React state and appears as a line. A key, a click or the timing rules lead to the same
 * `end`, which starts the fade once; `onDone` follows when the fade has run.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { playBootSound } from './boot-sound.ts'
import styles from './boot-splash.module.css'
import { type Check, checkLine, runChecks } from './checks.ts'
import { openPicture } from './picture.ts'
import { type BootMode, isDrawn, isOver, STILL_SECONDS } from './timing.ts'

const FADE_MS = 260

interface BootSplashProps {
  mode: BootMode
  /** Called once, at the end of the fade-out. */
  onDone: (openTerminal: boolean) => void
}

/** The start-up animation: a black hole, and lines that say whether the network and the wallet's key are ready. */
export function BootSplash({ mode, onDone }: BootSplashProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [checks, setChecks] = useState<Check[]>([])
  const [leaving, setLeaving] = useState(false)
  // An effect event sees the latest `onDone` without being a dependency, so a new callback from
  // the parent doesn't restart the animation.
  const done = useEffectEvent(() => onDone(mode === 'terminal'))

  useEffect(() => {
    const still = matchMedia('(prefers-reduced-motion: reduce)').matches
    const draw = canvas.current ? openPicture(canvas.current, still) : () => {}
    let checked = false
    let closed = false
    let stopFading: (() => void) | null = null
    const end = () => {
      // `end` can be called by a key, a click and every later frame; just the first call starts
      // the fade.
      if (stopFading) return
      setLeaving(true)
      stopFading = later(FADE_MS, done)
    }

    if (!still) playBootSound()
    runChecks((check) => {
      // A later result replaces the line with the same key, as when HOST goes from running to
      // answered. Results that arrive after the cleanup are dropped, since the checks themselves
      // can't be stopped.
      if (!closed) setChecks((all) => [...all.filter(({ key }) => key !== check.key), check])
    }).then(() => {
      checked = true
    })

    let began: number | null = null
    let frame = requestAnimationFrame(function next(time) {
      began ??= time
      // With reduced motion the time stands still, so the loop goes on just to notice when
      // `checked` changes or the window gets another size.
      const seconds = still ? STILL_SECONDS : (time - began) / 1000
      draw(seconds)
      if (isOver(mode, seconds, checked)) end()
      if (!stopFading || !isDrawn(mode, seconds)) frame = requestAnimationFrame(next)
    })
    window.addEventListener('keydown', end)
    window.addEventListener('pointerdown', end)
    return () => {
      closed = true
      cancelAnimationFrame(frame)
      window.removeEventListener('keydown', end)
      window.removeEventListener('pointerdown', end)
      // Stops a fade that is still running, so that `onDone` isn't called after the component is
      // gone.
      stopFading?.()
    }
  }, [mode])

  const shown = mode === 'quick' ? checks.filter(({ key }) => key === 'HOST' || key === 'KEY') : checks
  return (
    <main className={leaving ? `${styles.splash} ${styles.leaving}` : styles.splash}>
      <canvas ref={canvas} />
      <div role="status" aria-label="Starting up" className={styles.checks}>
        {shown.map((check) => (
          <p key={check.key} className={check.ok === false ? styles.failed : undefined}>
            {checkLine(check)}
          </p>
        ))}
        {mode === 'terminal' && <p>{'type  help  to see what it answers to.'}</p>}
        <p className={styles.skip}>any key to skip</p>
      </div>
    </main>
  )
}
