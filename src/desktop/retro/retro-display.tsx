import { useCallback, useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { announce } from '#common/events.ts'
import { topWindow } from '../windows/window-list.ts'
import { BootScreen } from './boot-screen.tsx'
import { isRetroModeOn, onRetroMode } from './mode.ts'
import styles from './retro-display.module.css'
import { StatusLine } from './status-line.tsx'
import { loadText, MEMORY_HEAD, memoryText, type RetroWindow, TABLE_HEAD, windowLines } from './texts.ts'
import { type RetroStats, useRetroStats } from './use-retro-stats.ts'

interface RetroDisplayProps {
  wins: readonly RetroWindow[]
  /** Whether this is the phone's layout, which has no room for the table of windows. */
  phone?: boolean
  /**
   * Whether the desktop is in sight. While a screen of the wallet hides it, nothing is drawn, but keys and presses are
   * counted.
   */
  shown?: boolean
}

/** Draws the text-mode display on top of the desktop. While the mode is off, it draws nothing. */
export function RetroDisplay(props: RetroDisplayProps) {
  const [isOn, setOn] = useState(isRetroModeOn)
  const [isBooting, setBooting] = useState(false)

  useEffect(
    () =>
      onRetroMode((on) => {
        setOn(on)
        setBooting(on)
      }),
    [],
  )
  const endBoot = useCallback(() => setBooting(false), [])

  return isOn ? <Overlay {...props} isBooting={isBooting} onBooted={endBoot} /> : null
}

interface OverlayProps extends RetroDisplayProps {
  isBooting: boolean
  onBooted: () => void
}

function Overlay({ wins, phone = false, shown = true, isBooting, onBooted }: OverlayProps) {
  const stats = useRetroStats(shown)
  if (!shown) return null
  // A window in full size, such as the terminal, covers the place of the table.
  const hasRoom = !topWindow(wins)?.max
  return (
    <>
      <SixteenColours />
      {/* In the page's body, so that these lines also cover the shell's own header. */}
      {createPortal(
        <section>
          <StatusLine stats={stats} />
          {isBooting && <BootScreen stats={stats} onGone={onBooted} />}
        </section>,
        document.body,
      )}
      {!phone && (
        <>
          {hasRoom && <WindowTable wins={wins} stats={stats} />}
          <button
            type="button"
            title="Terminal"
            className={styles.term}
            data-retro="blink"
            onClick={() => announce('quenrix:open-terminal')}
          >
            Term
          </button>
        </>
      )}
    </>
  )
}

function WindowTable({ wins, stats }: { wins: readonly RetroWindow[]; stats: RetroStats }) {
  const lines = windowLines(wins, { width: window.innerWidth, height: window.innerHeight })
  return (
    <pre aria-hidden="true" className={styles.table}>
      {`${TABLE_HEAD}\n${loadText(stats)}\n`}
      <span className={styles.windows}>{lines.map((line) => `${line}\n`)}</span>
      {`${MEMORY_HEAD}\n`}
      <span className={styles.memory}>{memoryText(stats, wins.length)}</span>
    </pre>
  )
}

/** A filter for pictures, used by the mode's styles. It sets every colour channel to none, two thirds or all. */
const SixteenColours = () => (
  <svg aria-hidden="true" width="0" height="0" className={styles.filter}>
    <filter id="retro-sixteen-colours" colorInterpolationFilters="sRGB">
      <feComponentTransfer>
        <feFuncR type="discrete" tableValues="0 0.667 1" />
        <feFuncG type="discrete" tableValues="0 0.667 1" />
        <feFuncB type="discrete" tableValues="0 0.667 1" />
      </feComponentTransfer>
    </filter>
  </svg>
)
