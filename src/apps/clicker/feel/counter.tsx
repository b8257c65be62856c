/*
 * Draws a number that rolls towards each new value in animation frames and swells briefly when it
 * grows.
 */
import { useEffect, useRef, useState } from 'react'
import { wantsLessMotion } from '#ui/less-motion.ts'
import { countText } from '../rules/words.ts'

/**
 * Shows a number. If it changes by more than 3, counts up or down to the new one, unless the user wants less motion.
 */
export function Counter({ value, className }: { value: number; className?: string }) {
  const [shown, show] = useState(value)
  // Holds the number on screen outside React's state, so that a change in the middle of a count
  // goes on from there and does not jump.
  const at = useRef(value)
  const number = useRef<HTMLElement>(null)
  useEffect(() => {
    const from = at.current
    const change = value - from
    const set = (next: number) => {
      at.current = next
      show(next)
    }
    if (change > 0 && !wantsLessMotion())
      number.current?.animate([{ scale: 1.1 }, { scale: 1 }], { duration: 130, easing: 'ease-out' })
    if (wantsLessMotion() || Math.abs(change) <= 3) return set(value)
    const start = performance.now()
    // A change of 100 takes 290 ms; from 920 on, it is 700 ms.
    const long = Math.min(700, 240 + Math.abs(change) * 0.5)
    const step = (time: number) => {
      // A frame's time can lie slightly before `start`, so the part is kept from going below 0.
      const p = Math.min(1, Math.max(0, (time - start) / long))
      set(Math.round(from + change * (1 - (1 - p) ** 3)))
      if (p < 1) frame = requestAnimationFrame(step)
    }
    let frame = requestAnimationFrame(step)
    return () => cancelAnimationFrame(frame)
  }, [value])
  return (
    <b ref={number} className={className}>
      {countText(shown)}
    </b>
  )
}
