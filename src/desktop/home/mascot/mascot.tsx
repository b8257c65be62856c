import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { wantsLessMotion } from '#ui/less-motion.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { playUiSound } from '#ui/sounds/ui-sounds.ts'
import styles from './mascot.module.css'
import { type Doing, inRange, SPEED, somewhere, wander } from './wander.ts'

interface DeskMascotProps {
  url: string
  name?: string
  /** The width of the desktop. */
  width: number
}

const FIRST_X = 320
const JUMP = { translate: ['0 0', '0 -46px', '0 0', '0 -10px', '0 0'], offset: [0, 0.35, 0.7, 0.85, 1] }

/**
 * The mascot of the wide desktop, a picture that the user chose. It walks to and fro on the taskbar, and jumps when it
 * is tapped.
 */
export default function DeskMascot({ url, name, width }: DeskMascotProps) {
  const [at, setAt] = useState({ x: FIRST_X, seconds: 0, left: false })
  const [doing, setDoing] = useState<Doing>('stands')
  const [broken, setBroken] = useState('')
  const button = useRef<HTMLButtonElement>(null)
  const x = inRange(at.x, width)

  const walk = useEffectEvent((): number => {
    const target = somewhere(width)
    const seconds = Math.max(0.5, Math.abs(target - x) / SPEED)
    setAt({ x: target, seconds, left: target < x })
    return seconds
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another picture, the walk starts again
  useEffect(() => {
    if (wantsLessMotion()) return
    const stop = wander(() => walk(), setDoing)
    return () => {
      stop()
      setDoing('stands')
    }
  }, [url])

  if (broken === url) return null
  const jump = () => {
    playUiSound('vyk')
    if (wantsLessMotion()) return
    for (const animation of button.current?.getAnimations() ?? [])
      if (!(animation instanceof CSSTransition)) animation.cancel()
    button.current?.animate(JUMP, { duration: 620, easing: 'ease-out' })
  }
  return (
    <div
      className={styles.walk}
      // If the desktop gets narrower, the mascot is moved aside immediately, without walking.
      style={{ transform: `translateX(${x}px)`, transitionDuration: x === at.x ? `${at.seconds}s` : '0s' }}
    >
      <button
        ref={button}
        type="button"
        title={name || 'yours, from the chain'}
        aria-label={`${name || 'your vyk'}, on the taskbar`}
        data-doing={doing}
        className={styles.mascot}
        onClick={jump}
      >
        <StrangersPicture
          src={url}
          alt=""
          draggable={false}
          referrerPolicy="no-referrer"
          data-left={at.left || undefined}
          onError={() => setBroken(url)}
        />
      </button>
    </div>
  )
}
