// Sparks that rise from a fire below and cool from yellow to red.

import { type Chance, disc, glow, scatter, type WallKind } from '../wall.ts'

/**
 * Starts just below the lower edge. Even the fastest and longest-lived one climbs only about 0.16
 * * 6.5 = 1.04, so it fades out near the top edge.
 */
const light = (chance: Chance) => ({
  x: 0.5 + 0.36 * chance.bell(),
  y: 1.02,
  vx: chance.between(-0.02, 0.02),
  vy: -chance.between(0.05, 0.16),
  life: chance.between(2.5, 6.5),
  age: 0,
  radius: chance.between(0.8, 2.4),
  phase: chance.between(0, 6.28),
})

export const ember: WallKind = {
  stillAt: 3,
  prepare(chance) {
    // The fire is already burning when it is first seen.
    const embers = scatter(120, () => {
      const one = light(chance)
      return { ...one, y: chance.between(0.2, 1.02), age: chance.between(0, one.life) }
    })
    return {
      draw({ pen, width, height, unit }, { step, clock }) {
        pen.globalCompositeOperation = 'lighter'
        glow(pen, {
          x: 0.5 * width,
          y: 1.1 * height,
          rx: 0.8 * width,
          ry: 0.55 * height,
          colour: '216,88,42',
          strength: 0.12 + 0.06 * Math.sin(0.8 * clock),
          reach: 0.8,
        })
        for (const one of embers) {
          one.age += step
          one.x += (one.vx + 0.014 * Math.sin(1.7 * clock + one.phase)) * step
          one.y += one.vy * step
          // A spent ember is reset in place, so there are always 120 and k stays between 0 and 1.
          // The check of y matters for the first embers, which may start as high as 0.2.
          if (one.age > one.life || one.y < -0.05) Object.assign(one, light(chance))
          const k = one.age / one.life
          pen.globalAlpha = Math.max(0, (1 - k) * (0.6 + 0.4 * Math.sin(9 * clock + one.phase)))
          // Goes from rgb(255,214,150) at k = 0 to rgb(255,104,50) at k = 1.
          pen.fillStyle = `rgb(255,${Math.round(214 - 110 * k)},${Math.round(150 - 100 * k)})`
          disc(pen, one.x * width, one.y * height, one.radius * unit)
          pen.globalAlpha *= 0.22
          disc(pen, one.x * width, one.y * height, 2.6 * one.radius * unit)
        }
        // The pen keeps its state between frames. Without this, the next glow would be as faint as
        // the last ember's halo.
        pen.globalAlpha = 1
        pen.globalCompositeOperation = 'source-over'
      },
    }
  },
}
