// Settings for the 3D screens. They are not part of the look, and have their own place in the storage.
import { useState } from 'react'
import { fpsShown, setFpsShown } from '#games/world3d/frame-rate.ts'
import { type GfxChoice, gfxChoice, gfxLevel, setGfxChoice } from '#games/world3d/quality.ts'
import { Choices } from '#ui/controls/choices.tsx'
import styles from './personalize.module.css'

const LEVELS: Readonly<Record<GfxChoice, string>> = { auto: 'Auto', low: 'Low', medium: 'Medium', high: 'High' }

export function GraphicsRows() {
  const [choice, setChoice] = useState(gfxChoice)
  const [counted, setCounted] = useState(fpsShown)
  const about =
    choice === 'auto'
      ? `Auto starts sharp and steps down if a 3D screen draws slowly on this machine. Now: ${gfxLevel()}.`
      : 'For the Maze, the Arena, the Ravid, rur Idezo and Viv Evizu.'
  return (
    <>
      <div className={styles.row}>
        <span>3D graphics</span>
        <Choices
          label="how sharp the 3D screens are drawn"
          options={LEVELS}
          value={choice}
          onChange={(next) => {
            setGfxChoice(next)
            setChoice(next)
          }}
        />
      </div>
      <p className={styles.hint}>{about} It takes hold the next time one opens.</p>
      <div className={styles.row}>
        <span>Pictures a second</span>
        <Choices
          label="a count of pictures a second in the corner of a 3D screen"
          options={{ shown: 'Shown', hidden: 'Hidden' }}
          value={counted ? 'shown' : 'hidden'}
          onChange={(next) => {
            setFpsShown(next === 'shown')
            setCounted(next === 'shown')
          }}
        />
      </div>
    </>
  )
}
