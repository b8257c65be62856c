import { useState } from 'react'
import { formatPlayTime } from './play-time.ts'
import { seekTo } from './player.ts'
import { ThinSlider } from './thin-slider.tsx'

interface SeekBarProps {
  time: number
  duration: number
  of?: 'track' | 'video'
  tone?: 'var(--copper)'
}

/**
 * The slider for the place in a track. While the slider has the focus, screen readers are told the place that the user
 * chose, and not the current one: they would read that out again and again, over the song.
 */
export function SeekBar({ time, duration, of = 'track', ...look }: SeekBarProps) {
  const [chosen, setChosen] = useState<number | null>(null)
  return (
    <ThinSlider
      {...look}
      aria-label={`Where in the ${of}`}
      aria-valuetext={formatPlayTime(chosen ?? time)}
      step="any"
      max={duration}
      value={Math.min(time, duration)}
      disabled={duration <= 0}
      onFocus={() => setChosen(time)}
      onBlur={() => setChosen(null)}
      onChange={({ target }) => {
        setChosen(Number(target.value))
        seekTo(Number(target.value))
      }}
    />
  )
}
