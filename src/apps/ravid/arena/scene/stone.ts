// The painted textures of the arena's walls.

import type { MeshLambertMaterial, MeshLambertMaterialParameters } from 'three'
import { mulberry32 } from '#common/seeded.ts'
import type { Painter } from '#games/world3d/painting.ts'

/** Six courses of bricks in slightly different tones. */
export function stone(seed: number, hue: number, light: number): Painter {
  return (pen, width, height) => {
    const next = mulberry32(seed)
    pen.fillStyle = `hsl(${hue} 16% ${55 * light}%)`
    pen.fillRect(0, 0, width, height)
    const course = height / 6
    for (let row = 0; row < 6; row++) {
      // The widths of the four bricks in a row. A brick that begins left of the texture is painted on the right as
      // well, so that the texture can repeat.
      const bricks = Array.from({ length: 4 }, () => 1.2 + 0.9 * next())
      const unit = width / bricks.reduce((sum, long) => sum + long, 0)
      let x = row % 2 ? -0.6 * course : 0
      for (const brick of bricks) {
        const long = brick * unit
        const y = row * course
        const tone = `hsl(${hue - 4 + 8 * next()} ${14 + 8 * next()}% ${100 * light * (0.85 + 0.25 * next())}%)`
        for (const left of x < 0 ? [x, x + width] : [x]) {
          pen.fillStyle = tone
          pen.fillRect(left + 2, y + 2, long - 4, course - 4)
          pen.fillStyle = 'rgb(255 240 214 / 0.16)'
          pen.fillRect(left + 2, y + 2, long - 4, 2)
        }
        for (let speck = 0; speck < 40; speck++) {
          pen.fillStyle = `rgb(0 0 0 / ${0.08 * next()})`
          pen.fillRect(x + next() * long, y + next() * course, 2, 2)
        }
        x += long
      }
    }
  }
}

/** Creates a material with a painted texture. `repeat` says how often the texture repeats in each direction. */
export type PaintedStone = (
  size: readonly [number, number],
  repeat: readonly [number, number],
  painter: Painter,
  more?: MeshLambertMaterialParameters,
) => MeshLambertMaterial
