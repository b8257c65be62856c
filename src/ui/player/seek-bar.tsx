import { type ComponentProps, useState } from 'react'
import { formatPlayTime } from './play-time.ts'
import { seekTo } from './player.ts'

interface SeekBarProps extends ComponentProps<'input'> {
  time: number
  duration: number
}

/** Where in the track. While it has the focus it says the place that was chosen: each second's would be read over the song. */
export function SeekBar({ time, duration, ...look }: SeekBarProps) {
  const [chosen, setChosen] = useState<number | null>(null)
  return (
    <input
      {...look}
      type="range"
      aria-label="Where in the track"
      aria-valuetext={formatPlayTime(chosen ?? time)}
      min={0}
      max={Math.round(duration)}
      value={Math.round(Math.min(time, duration))}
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
