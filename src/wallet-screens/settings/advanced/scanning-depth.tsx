import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'

/** Sets how many unused addresses in a row end a search for addresses. */
export function ScanningDepth({ desk: { settings, save } }: { desk: Desk }) {
  const id = useId()
  const slider = useRef<HTMLInputElement>(null)
  const [gap, setGap] = useState(settings.gapLimit)

  // Save when the user lets go of the slider. That is the browser's own `change` event: React's `onChange` is called
  // for every step.
  const letGo = useEffectEvent(async () => {
    if (!(await save({ gapLimit: Number(slider.current?.value) }))) setGap(settings.gapLimit)
  })
  useEffect(() => {
    const input = slider.current
    const onChange = () => void letGo()
    input?.addEventListener('change', onChange)
    return () => input?.removeEventListener('change', onChange)
  }, [])
  return (
    <Block title="Scanning depth">
      <label htmlFor={id}>Stop after {gap} unused addresses in a row</label>
      <input
        ref={slider}
        id={id}
        type="range"
        min={5}
        max={100}
        step={5}
        value={gap}
        className={styles.slider}
        onChange={(event) => setGap(Number(event.target.value))}
      />
      <p className={styles.hint}>
        Higher finds addresses in wallets that left big gaps, but every step costs more requests. Twenty is the usual
        convention.
      </p>
    </Block>
  )
}
