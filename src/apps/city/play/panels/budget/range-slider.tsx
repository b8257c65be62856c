import { useEffect, useEffectEvent, useRef } from 'react'
import styles from './range-slider.module.css'

interface RangeSliderProps {
  label: string
  value: number
  max: number
  step?: number
  disabled?: boolean
  /** The colour of the slider's filled part. */
  tone?: string
  /** Called each time the slider moves. */
  onDraft: (value: number) => void
  /** Called when the slider is let go, or moved with a key. Can be called twice for one drag. */
  onCommit: (value: number) => void
}

export function RangeSlider({ label, value, max, step = 1, disabled, tone, onDraft, onCommit }: RangeSliderProps) {
  const track = useRef<HTMLInputElement>(null)
  const commit = useEffectEvent(() => onCommit(Number(track.current?.value)))
  useEffect(() => {
    const input = track.current
    if (!input) return
    const over = new AbortController()
    const listen = () => commit()
    // Commit at the end of every drag, also if it is cut off. Browsers send no `change` if a drag ends where it began.
    for (const end of ['change', 'pointerup', 'pointercancel']) input.addEventListener(end, listen, over)
    return () => over.abort()
  }, [])
  return (
    <input
      ref={track}
      type="range"
      className={styles.range}
      aria-label={label}
      value={value}
      max={max}
      step={step}
      disabled={disabled}
      min={0}
      style={{ '--part': value / max, '--tone': tone } as object}
      onChange={(event) => onDraft(Number(event.target.value))}
    />
  )
}
