// The status bar of a shared world, shown while the player's hands are up.
import { type RefObject, useEffect, useRef, useState } from 'react'
import { every } from '#common/clock.ts'
import { faceGrin, faceOuch, hudFaceFor, newFaceState } from '../../first-person/bar/face.ts'
import { hudBarHeight } from '../../first-person/bar/layout.ts'
import { StatusBar } from '../../first-person/bar/status-bar.tsx'
import type { ArmsController, ArmsState } from '../../first-person/mount-arms.ts'
import { frameStep } from '../../world3d/step.ts'
import './arms-bar.css'
import type { FightLayer, TallyReason } from '../fight-layer.ts'
import type { FightTally } from './overlay.ts'

const LOOK_MS = 250
const MOST_LOOKS = 120
const WHOLE: FightTally = { hp: 100, kos: 0, downs: 0, hits: 0, down: false, fights: false }

interface ArmsBarProps {
  /** The element of the world's view. Its class "battle-on" and its `--bar` make room for the bar. */
  readonly root: RefObject<HTMLElement | null>
  readonly arms: ArmsState | null
  readonly armsRef: RefObject<ArmsController | null>
  /** Empty until the fight layer has been made, which may be after the bar. */
  readonly fightRef: RefObject<FightLayer | null>
  readonly on: boolean
}

export function ArmsBar({ root, arms, armsRef, fightRef, on }: ArmsBarProps) {
  const [size, setSize] = useState({ px: 60, w: 640 })
  const [tally, setTally] = useState(WHOLE)
  const [face, setFace] = useState('face-rest')
  const faceState = useRef(newFaceState())

  useEffect(() => {
    const element = root.current
    if (!element) return
    const measure = () => {
      const w = element.clientWidth || 640
      const px = hudBarHeight(w, element.clientHeight || 480)
      setSize((old) => (old.px === px && old.w === w ? old : { px, w }))
    }
    measure()
    const resizes = new ResizeObserver(measure)
    resizes.observe(element)
    return () => resizes.disconnect()
  }, [root])

  useEffect(() => {
    root.current?.style.setProperty('--bar', `${size.px}px`)
    root.current?.classList.toggle('battle-on', on)
  }, [root, size.px, on])

  // `armsRef` is already set when the arms report their first state.
  const isThere = arms !== null
  useEffect(() => {
    if (isThere) armsRef.current?.bar(on)
  }, [armsRef, isThere, on])

  useEffect(() => {
    const element = root
    const controller = armsRef
    return () => {
      element.current?.classList.remove('battle-on')
      controller.current?.bar(false)
    }
  }, [root, armsRef])

  useEffect(
    () =>
      findLayer(fightRef, (news, reason) => {
        setTally(news)
        if (reason === 'hurt') faceOuch(faceState.current)
        if (reason === 'ko') faceGrin(faceState.current)
      }),
    [fightRef],
  )

  const health = Math.max(0, Math.round(tally.hp))
  const dead = tally.down || tally.hp <= 0
  useEffect(() => {
    if (!on) return
    let last = performance.now()
    let frame = requestAnimationFrame(function step(time) {
      frame = requestAnimationFrame(step)
      setFace(hudFaceFor(faceState.current, frameStep((time - last) / 1000), { health, dead }))
      last = time
    })
    return () => cancelAnimationFrame(frame)
  }, [on, health, dead])

  if (!arms) return null
  const { weapon, ammo, ammoKind, max } = arms
  return (
    <div className={on ? 'arms-bar is-on' : 'arms-bar'}>
      <StatusBar
        state={{ health, armor: 0, weapon, ammo, ammoKind, max, face, boosts: [], key: null }}
        size={size.px}
        width={size.w}
        up={on}
        onWeapon={() => armsRef.current?.next(1)}
      />
    </div>
  )
}

/**
 * Waits up to half a minute for the fight layer. Then passes on its tally, and every change of it, until the returned
 * function is called.
 */
function findLayer(
  ref: RefObject<FightLayer | null>,
  hear: (tally: FightTally, reason: TallyReason) => void,
): () => void {
  let stop = () => {}
  const look = () => {
    const layer = ref.current
    if (!layer) return false
    hear(layer.status(), null)
    stop = layer.listen(hear)
    return true
  }
  if (look()) return () => stop()
  let looks = 0
  const stopLooking = every(LOOK_MS, () => {
    looks++
    if (look() || looks >= MOST_LOOKS) stopLooking()
  })
  return () => {
    stopLooking()
    stop()
  }
}
