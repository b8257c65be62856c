// Northern lights: three wide glows, and curtains of light that grow stronger and weaker.

import { glow, type WallKind } from '../wall.ts'

const CURTAINS = 52
const GREEN = '80,220,170'
const VIOLET = '122,110,240'
/**
 * How many times wider each curtain of light is than its share of the sky. Neighbours overlap, so that no stripes show
 * between them.
 */
const OVERLAP = 1.7
/** The size of the small picture on which the curtains are drawn. It is then enlarged. */
const ACROSS = 3 * CURTAINS
const DOWN = 80
/**
 * How many times too bright the curtains are on the small picture, because very faint colours would show steps. They
 * are made weaker again when the picture is enlarged.
 */
const BOOST = 4

/**
 * Paints the light of one curtain, which fades towards all sides. This is done once; afterwards, the picture is copied.
 */
function paintCurtain(colour: string): OffscreenCanvas {
  const curtain = new OffscreenCanvas(24, 160)
  const pen = curtain.getContext('2d')
  if (!pen) return curtain
  const fall = pen.createLinearGradient(0, 0, 0, curtain.height)
  fall.addColorStop(0, `rgba(${colour},0)`)
  fall.addColorStop(0.3, `rgb(${colour})`)
  fall.addColorStop(1, `rgba(${colour},0)`)
  pen.fillStyle = fall
  for (let x = 0; x < curtain.width; x++) {
    pen.globalAlpha = Math.sin(((x + 0.5) / curtain.width) * Math.PI) ** 2
    pen.fillRect(x, 0, 1, curtain.height)
  }
  return curtain
}

export const aurora: WallKind = {
  stillAt: 3,
  prepare() {
    const green = paintCurtain(GREEN)
    const violet = paintCurtain(VIOLET)

    const curtains = new OffscreenCanvas(ACROSS, DOWN)
    const fold = curtains.getContext('2d')
    if (fold) fold.globalCompositeOperation = 'lighter'

    const hangCurtains = (pen: OffscreenCanvasRenderingContext2D, clock: number) => {
      pen.clearRect(0, 0, ACROSS, DOWN)
      const column = ACROSS / CURTAINS
      for (let i = 0; i < CURTAINS; i++) {
        const u = i / CURTAINS
        const fold = 0.5 * Math.sin(9 * u + 0.35 * clock) + 0.3 * Math.sin(23 * u - 0.22 * clock)
        const breath = 0.5 + 0.5 * Math.sin(0.6 * clock + 0.7 * i + Math.sin(0.23 * clock + i))
        const strength = (0.035 + 0.06 * breath) * (0.6 + 0.4 * fold)
        if (strength <= 0.004) continue
        const top = DOWN * (0.05 + 0.07 * fold)
        const tall = DOWN * (0.34 + 0.16 * Math.sin(6 * u + 0.18 * clock))
        const share = 0.5 + 0.5 * Math.sin(5 * u + 0.1 * clock)
        const left = (i + 0.5 - OVERLAP / 2) * column
        pen.globalAlpha = BOOST * strength * (1 - share)
        pen.drawImage(green, left, top, OVERLAP * column, tall)
        pen.globalAlpha = BOOST * strength * share
        pen.drawImage(violet, left, top, OVERLAP * column, tall)
      }
    }

    return {
      draw({ pen, width, height }, { clock }) {
        const wave = (speed: number, phase: number) => Math.sin(clock * speed + phase)
        pen.globalCompositeOperation = 'lighter'
        glow(pen, {
          x: (0.28 + 0.11 * wave(0.11, 0)) * width,
          y: (0.18 + 0.05 * wave(0.14, 1)) * height,
          rx: 0.8 * width,
          ry: 0.5 * height,
          colour: GREEN,
          strength: 0.3 + 0.08 * wave(0.3, 2),
          reach: 0.62,
        })
        glow(pen, {
          x: (0.76 + 0.1 * wave(0.08, 2)) * width,
          y: (0.34 + 0.07 * wave(0.1, 3)) * height,
          rx: 0.7 * width,
          ry: 0.6 * height,
          colour: VIOLET,
          strength: 0.32 + 0.08 * wave(0.24, 4),
          reach: 0.66,
        })
        glow(pen, {
          x: (0.5 + 0.12 * wave(0.06, 4)) * width,
          y: 1.04 * height,
          rx: 0.9 * width,
          ry: 0.6 * height,
          colour: '40,120,160',
          strength: 0.32,
          reach: 0.72,
        })
        if (fold) {
          hangCurtains(fold, clock)
          pen.globalAlpha = 1 / BOOST
          pen.drawImage(curtains, 0, 0, width, height)
          pen.globalAlpha = 1
        }
        pen.globalCompositeOperation = 'source-over'
      },
    }
  },
}
