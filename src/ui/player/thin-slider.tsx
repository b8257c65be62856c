import type { ComponentProps, CSSProperties } from 'react'
import styles from './thin-slider.module.css'

interface ThinSliderProps extends ComponentProps<'input'> {
  value: number
  max: number
  tone?: 'var(--bone)' | 'var(--copper)'
}

/** A slider for the volume, or for the place in a track: a line from 0 to `max`. */
export const ThinSlider = ({ value, max, tone = 'var(--bone)', ...rest }: ThinSliderProps) => (
  <input
    {...rest}
    type="range"
    className={styles.slider}
    min={0}
    max={max}
    value={value}
    style={{ '--tone': tone, '--part': `${max > 0 ? (100 * value) / max : 0}%` } as CSSProperties}
  />
)
