// The deep sea: shafts of light from above, motes that sink through them, bubbles that rise.

import { type Sheet, scatter, TURN, type WallKind } from '../wall.ts'

const SHAFTS = 6
/** The size of the small picture on which the shafts of light are drawn. It is then enlarged. */
const ACROSS = 160
const DOWN = 60
/** How wide each layer of a shaft is. Layers of different widths give the shaft soft edges. */
const LAYERS = [1, 0.8, 0.6, 0.4, 0.2]
/**
 * How many times too bright the shafts are on the small picture, because very faint colours would show steps. They are
 * made weaker again when the picture is enlarged.
 */
const BOOST = 3.5

function drawShafts(pen: OffscreenCanvasRenderingContext2D, clock: number): void {
  pen.clearRect(0, 0, ACROSS, DOWN)
  for (let i = 0; i < SHAFTS; i++) {
    const top = (i + 0.5) / SHAFTS + 0.04 * Math.sin(0.25 * clock + 1.3 * i)
    const foot = top + 0.2 + 0.05 * Math.sin(0.2 * clock + 2 * i)
    const half = 0.05 + 0.02 * Math.sin(0.3 * clock + i)
    const strength = (0.085 + 0.03 * Math.sin(0.5 * clock + i)) * BOOST * (2 / LAYERS.length)
    const light = pen.createLinearGradient(0, 0, 0, 0.95 * DOWN)
    light.addColorStop(0, `rgba(140,230,255,${strength.toFixed(3)})`)
    light.addColorStop(1, 'rgba(140,230,255,0)')
    pen.fillStyle = light
    for (const layer of LAYERS) {
      pen.beginPath()
      pen.moveTo((top - half * layer) * ACROSS, 0)
      pen.lineTo((top + half * layer) * ACROSS, 0)
      pen.lineTo((foot + 2.4 * half * layer) * ACROSS, 0.95 * DOWN)
      pen.lineTo((foot - 2.4 * half * layer) * ACROSS, 0.95 * DOWN)
      pen.fill()
    }
  }
}

export const sea: WallKind = {
  stillAt: 3,
  prepare(chance) {
    const bubbles = scatter(44, () => ({
      x: chance.draw(),
      y: chance.between(0, 1.1),
      radius: chance.between(1.4, 6),
      speed: chance.between(0.025, 0.085),
      phase: chance.between(0, 6.28),
    }))
    const motes = scatter(70, () => ({
      x: chance.draw(),
      y: chance.draw(),
      speed: chance.between(0.004, 0.014),
      phase: chance.between(0, 6.28),
    }))

    const shafts = new OffscreenCanvas(ACROSS, DOWN)
    const light = shafts.getContext('2d')
    if (light) light.globalCompositeOperation = 'lighter'

    const drawLight = ({ pen, width, height }: Sheet, clock: number) => {
      if (!light) return
      drawShafts(light, clock)
      pen.globalCompositeOperation = 'lighter'
      pen.globalAlpha = 1 / BOOST
      pen.drawImage(shafts, 0, 0, width, height)
      pen.globalAlpha = 1
      pen.globalCompositeOperation = 'source-over'
    }

    const drawMotes = ({ pen, width, height, unit }: Sheet, step: number, clock: number) => {
      pen.fillStyle = 'rgba(200,240,255,0.28)'
      for (const mote of motes) {
        mote.y += mote.speed * step
        mote.x -= 0.004 * step
        if (mote.y > 1.02) [mote.x, mote.y] = [chance.draw(), -0.02]
        const x = mote.x + 0.004 * Math.sin(0.8 * clock + mote.phase)
        pen.fillRect(x * width, mote.y * height, 1.3 * unit, 1.3 * unit)
      }
    }

    const drawBubbles = ({ pen, width, height, unit }: Sheet, step: number, clock: number) => {
      pen.lineWidth = Math.max(1, 1.1 * unit)
      for (const bubble of bubbles) {
        bubble.y -= bubble.speed * step
        if (bubble.y < -0.03) [bubble.x, bubble.y] = [chance.draw(), 1.04]
        const x = (bubble.x + 0.006 * Math.sin(1.3 * clock + bubble.phase)) * width
        const radius = bubble.radius * unit
        pen.strokeStyle = `rgba(190,240,255,${(0.18 + 0.03 * bubble.radius).toFixed(3)})`
        pen.beginPath()
        pen.arc(x, bubble.y * height, radius, 0, TURN)
        pen.stroke()
        pen.strokeStyle = 'rgba(255,255,255,0.5)'
        pen.beginPath()
        pen.arc(x, bubble.y * height, 0.62 * radius, 3.6, 4.6)
        pen.stroke()
      }
    }

    return {
      draw(sheet, { step, clock }) {
        drawLight(sheet, clock)
        drawMotes(sheet, step, clock)
        drawBubbles(sheet, step, clock)
      },
    }
  },
}
