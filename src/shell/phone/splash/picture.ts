// Draws the start-up show, frame by frame.
import { drawHole, drawVyk } from './hole.ts'
import { drawScroller, drawTagline, drawTitle } from './lettering.ts'
import { drawParticles, scatter } from './particles.ts'
import { addLight, type Scene, sceneOf } from './scene.ts'

const GLITCH_SECONDS = 0.09
const LONGEST_STEP_SECONDS = 0.05

/**
 * Returns a function that draws the picture as it is `seconds` after the start. The window may change its size between
 * two frames.
 */
export function openPicture(canvas: HTMLCanvasElement, still: boolean): (seconds: number) => void {
  const pen = canvas.getContext('2d')
  const trail = document.createElement('canvas')
  const trailPen = trail.getContext('2d')
  if (!pen || !trailPen) return () => {}

  let scene = sceneOf(0, 0, 1)
  let particles = scatter(scene)
  let last = 0
  let nextGlitch = 0.6
  let glitchUntil = 0

  const fitWindow = () => {
    const fit = sceneOf(window.innerWidth, window.innerHeight, window.devicePixelRatio)
    if (fit.width === scene.width && fit.height === scene.height) return
    scene = fit
    particles = still ? [] : scatter(scene)
    for (const layer of [canvas, trail]) Object.assign(layer, { width: scene.width, height: scene.height })
  }

  return (seconds) => {
    fitWindow()
    const step = Math.min(LONGEST_STEP_SECONDS, seconds - last)
    last = seconds
    if (!still && seconds >= nextGlitch) {
      glitchUntil = seconds + GLITCH_SECONDS
      nextGlitch = seconds + 0.7 + 1.1 * Math.random()
    }
    const glitch = seconds < glitchUntil

    trailPen.fillStyle = still ? '#040309' : 'rgba(4,3,9,0.24)'
    trailPen.fillRect(0, 0, scene.width, scene.height)
    addLight(trailPen, () => drawParticles(trailPen, scene, particles, step))
    pen.drawImage(trail, 0, 0)
    drawHole(pen, scene, seconds)
    drawVyk(pen, scene, seconds, glitch)
    drawTitle(pen, scene, seconds, glitch)
    drawTagline(pen, scene, seconds)
    drawScroller(pen, scene, seconds)
    if (glitch) tear(pen, canvas, scene)
  }
}

/** Moves three strips of the picture to the side, like a fault on an old screen. */
function tear(pen: CanvasRenderingContext2D, canvas: HTMLCanvasElement, { width, height, dpr }: Scene): void {
  for (let i = 0; i < 3; i++) {
    const top = Math.random() * height
    const tall = (4 + 18 * Math.random()) * dpr
    const aside = (2 * Math.random() - 1) * 20 * dpr
    pen.drawImage(canvas, 0, top, width, tall, aside, top, width, tall)
  }
}
