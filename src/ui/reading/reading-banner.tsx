/*
 * Follows what the wallet is reading and shows it as a banner, either as a full frame or folded to
 * one line. The hook gathers the status from events and one question at the start; the banner
 * takes a status as a prop and does not subscribe itself. As long as the status is neither
 * finished nor failed, the banner also shows the clock and the progress.
 */
import { useEffect, useState } from 'react'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { ReadingStatus } from '#common/types/reading.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import styles from './reading.module.css'
import { Clock, PulsingDot, ReadingBar, ReadingFrame } from './reading-panel.tsx'
import { isActive, percentOf, readingDetail, readingTitle } from './reading-texts.ts'

const OPEN_KEY = 'reading.open'

/**
 * What the wallet is reading now or, for a moment, how the reading of a new wallet ended; null for neither, and for a
 * short refresh.
 */
export function useReadingStatus(): ReadingStatus | null {
  const [reading, setReading] = useState<ReadingStatus | null>(null)
  useEffect(() => {
    // Set by the first event and again on cleanup. The answer of `readingNow` can arrive after
    // either, and must then not replace a newer status or reach an unmounted component. Listening
    // starts before asking, so a change in between is not missed.
    let heard = false
    const stop = window.quenrix.onReading((status) => {
      heard = true
      setReading(status)
    })
    // If this fails, the next event brings the status.
    window.quenrix.wallet.readingNow().then(
      (status) => {
        if (status && !heard) setReading(status)
      },
      () => {},
    )
    return () => {
      heard = true
      stop()
    }
  }, [])
  return reading
}

interface ReadingBannerProps {
  reading: ReadingStatus | null | undefined
  /** Shows a single line that the user can unfold. The device remembers whether they did. */
  compact?: boolean
  className?: string
}

/** Shows what the wallet is reading from the chain and how far it has got, or how the reading of a new wallet ended. */
export function ReadingBanner({ reading, compact = false, className }: ReadingBannerProps) {
  // Read from storage once, when the banner mounts. Anything but '1' counts as folded.
  const [open, setOpen] = useState(() => readStored(OPEN_KEY) === '1')
  // Stands after `useState`, because React needs the same hooks to run in every render.
  if (!reading) return null

  const fold = (unfolded: boolean) => {
    setOpen(unfolded)
    writeStored(OPEN_KEY, unfolded ? '1' : '0')
  }
  const active = isActive(reading)
  // The filter drops unset flags and a missing `className`, which would otherwise end up as words
  // in the class attribute.
  const tone = [reading.finished && styles.done, reading.failed && styles.failed, className].filter(Boolean).join(' ')
  // Without `compact`, the stored choice has no effect, and the frame below gets no fold button.
  if (compact && !open) return <FoldedBanner reading={reading} className={tone} onOpen={() => fold(true)} />

  return (
    <ReadingFrame
      className={tone}
      mark={<Mark reading={reading} />}
      title={readingTitle(reading)}
      seconds={active ? reading.seconds : undefined}
      button={
        compact && (
          <IconButton label="Fold this to one line" title="Fold" onClick={() => fold(false)}>
            <Icon name="fold" size={18} />
          </IconButton>
        )
      }
      bar={active && <ReadingBar done={reading.done} total={reading.total} />}
      detail={readingDetail(reading)}
      hint={active && reading.kind === 'new' ? USABLE_MEANWHILE : undefined}
    />
  )
}

const USABLE_MEANWHILE =
  "You can use your wallet while this runs. Its balance shows now; its coins can be spent once they're read."

function FoldedBanner({
  reading,
  className,
  onOpen,
}: {
  reading: ReadingStatus
  className: string
  onOpen: () => void
}) {
  const active = isActive(reading)
  // 1 of 1000 shows as 1%, not 0%. While the total is 0 this is undefined, so the number is left
  // out.
  const percent = percentOf(reading.done, reading.total, 1)
  return (
    <div role="status" className={`${styles.banner} ${styles.folded} ${className}`}>
      <button type="button" title="Show what it is doing" className={styles.head} onClick={onOpen}>
        <Mark reading={reading} />
        <span className={styles.title}>{readingTitle(reading)}</span>
        {active && percent !== undefined && (
          <span className={styles.clock} aria-hidden="true">
            {percent}%
          </span>
        )}
        {active && <Clock seconds={reading.seconds} />}
        <span className={styles.caret} aria-hidden="true">
          <Icon name="open" size={16} />
        </span>
      </button>
      {active && <ProgressBar label="Reading" value={percent} />}
    </div>
  )
}

function Mark({ reading: { finished, failed } }: { reading: ReadingStatus }) {
  if (!finished && !failed) return <PulsingDot />
  return (
    <span className={styles.mark} aria-hidden="true">
      <Icon name={finished ? 'done' : 'warn'} size={16} />
    </span>
  )
}
