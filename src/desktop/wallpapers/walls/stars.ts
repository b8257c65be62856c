// Stars that drift and twinkle; now and then one falls.

import { type Chance, type Moment, makeStar, type Sheet, scatter, twinkle, type WallKind } from '../wall.ts'

/**
 * Positions are fractions of the sheet's width and height, and speeds are fractions per second.
 * Age and life are in seconds.
 */
interface FallingStar {
  x: number
  y: number
  vx: number
  vy: number
  age: number
  life: number
}

/** How long the tail of a falling star is: it reaches back to where the star was this many seconds ago. */
const TAIL = 0.13

/**
 * The star starts in the upper part of the sky and falls to the left, since `vx` is negative. It
 * may leave the sheet before its life ends: from x 0.3 at speed -0.6, it passes the left edge
 * after 0.5 seconds.
 */
const startFalling = (chance: Chance): FallingStar => ({
  x: chance.between(0.3, 0.95),
  y: chance.between(0.02, 0.3),
  vx: -chance.between(0.4, 0.6),
  vy: chance.between(0.2, 0.32),
  age: 0,
  life: chance.between(0.7, 1.1),
})

function drawFalling({ pen, width, height, unit }: Sheet, { x, y, vx, vy, age, life }: FallingStar): void {
  const headX = x * width
  const headY = y * height
  // Subtracting the speed puts the tail behind the head: with x 0.6 and `vx` -0.5, the tail ends
  // at 0.665.
  const tailX = (x - vx * TAIL) * width
  const tailY = (y - vy * TAIL) * height
  const light = pen.createLinearGradient(headX, headY, tailX, tailY)
  // Fades the star in and out: 0 at birth, 1 at half its life, 0.707 at a quarter. The cap at 1
  // keeps the sine from going negative.
  light.addColorStop(0, `rgba(255,255,255,${Math.sin(Math.min(1, age / life) * Math.PI).toFixed(3)})`)
  light.addColorStop(1, 'rgba(255,255,255,0)')
  pen.strokeStyle = light
  pen.lineWidth = 1.7 * unit
  pen.lineCap = 'round'
  pen.beginPath()
  pen.moveTo(headX, headY)
  pen.lineTo(tailX, tailY)
  pen.stroke()
}

export const stars: WallKind = {
  stillAt: 3,
  prepare(chance) {
    const sky = scatter(160, () => ({
      x: chance.draw(),
      y: chance.draw(),
      depth: chance.between(0.3, 1),
      ...makeStar(chance, [0.5, 1.7]),
    }))
    let falling: FallingStar | null = null
    let due = chance.between(1.5, 4)

    const fall = (sheet: Sheet, { step, clock, still }: Moment) => {
      // A new star waits until the last one is gone, so there is at most one.
      if (!falling && clock > due && !still) falling = startFalling(chance)
      if (!falling) return
      falling.age += step
      falling.x += falling.vx * step
      falling.y += falling.vy * step
      if (falling.age < falling.life) return drawFalling(sheet, falling)
      falling = null
      // The pause counts from the end of this fall.
      due = clock + chance.between(4, 9)
    }

    return {
      draw(sheet, moment) {
        for (const star of sky) {
          star.x -= moment.step * 0.0035 * star.depth
          // Adding the full span, instead of setting a fixed x, keeps the distances between stars
          // of equal depth: -0.011 becomes 1.009, just beyond the right edge.
          if (star.x < -0.01) star.x += 1.02
          twinkle(sheet, star, star.x * sheet.width, star.y * sheet.height, moment.clock, 0.3)
        }
        // The falling star carries its opacity in its gradient, so the pen must be fully opaque
        // again first.
        sheet.pen.globalAlpha = 1
        fall(sheet, moment)
      },
    }
  },
}
