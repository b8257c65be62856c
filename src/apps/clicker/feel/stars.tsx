/*
 * Draws a canvas of drifting stars whose speed follows a prop. React only opens and closes the
 * field and passes the speed on; the stars themselves live outside React's state. The frame loop
 * starts when a speed above 0 is asked for, eases towards it, and ends itself once the stars have
 * slowed to a halt.
 */
import { useEffect, useRef } from 'react'
import { wantsLessMotion } from '#ui/less-motion.ts'
import styles from './stars.module.css'

const COUNT = 80

/** A field of stars that streams faster the faster you click. It is only drawn while it moves or when resized. */
function openField(canvas: HTMLCanvasElement) {
  const pen = canvas.getContext('2d')
  const stars = Array.from({ length: COUNT }, () => ({
    x: Math.random(),
    y: Math.random(),
    near: 0.25 + 0.75 * Math.random(),
  }))
  let speed = 0
  let wanted = 0
  // 0 means that no loop is running. `flyAt` and the resize observer both rely on this, so that
  // there are never two loops at once.
  let frame = 0

  function draw() {
    const { clientWidth, clientHeight } = canvas
    if (!pen || clientWidth === 0) return
    const sharp = Math.min(2, devicePixelRatio)
    const width = Math.round(clientWidth * sharp)
    const height = Math.round(clientHeight * sharp)
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    pen.setTransform(sharp, 0, 0, sharp, 0, 0)
    pen.clearRect(0, 0, clientWidth, clientHeight)
    pen.fillStyle = '#fff'
    for (const star of stars) {
      star.x -= speed * star.near * 0.0019
      if (star.x < 0) Object.assign(star, { x: star.x + 1, y: Math.random() })
      // A star turns from a dot into a streak once this passes 2: at speed 5 and `near` 0.5 it is
      // 2.25, at speed 4 only 1.8.
      const long = Math.min(14, 0.9 * speed * star.near)
      const side = star.near > 0.72 ? 2 : 1
      pen.globalAlpha = long > 2 ? 0.12 + 0.3 * star.near : 0.22 + 0.6 * star.near
      pen.fillRect(star.x * clientWidth, star.y * clientHeight, long > 2 ? long : side, long > 2 ? 1 : side)
    }
  }

  function run() {
    // Closes 7% of the gap in each frame: from 0 towards 10, the speed goes 0.7, then 1.35. It
    // would never quite reach 0 by itself, so the next lines cut it off at 0.05.
    speed += 0.07 * (wanted - speed)
    const isMoving = wanted > 0 || speed > 0.05
    if (!isMoving) speed = 0
    draw()
    frame = isMoving ? requestAnimationFrame(run) : 0
  }

  const size = new ResizeObserver(() => {
    if (frame === 0) draw()
  })
  size.observe(canvas)
  return {
    flyAt(asked: number) {
      wanted = wantsLessMotion() ? 0 : asked
      if (wanted > 0 && frame === 0) frame = requestAnimationFrame(run)
    },
    end() {
      size.disconnect()
      cancelAnimationFrame(frame)
    },
  }
}

export function Stars({ speed }: { speed: number }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const field = useRef<ReturnType<typeof openField> | null>(null)
  useEffect(() => {
    if (!canvas.current) return
    const opened = openField(canvas.current)
    field.current = opened
    return () => opened.end()
  }, [])
  // Effects run in the order they are written, so the field is already open when this first runs.
  useEffect(() => field.current?.flyAt(speed), [speed])
  return <canvas ref={canvas} className={styles.stars} />
}
