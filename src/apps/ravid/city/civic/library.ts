import { CylinderGeometry, SphereGeometry } from 'three'
import { TONES } from '#games/world3d/evening.ts'
import { placeAt } from '#games/world3d/merge.ts'
import { hsl, type Pen, SIGN_FONT } from '#games/world3d/painting.ts'
import { type CivicKit, tallWindow } from './kit.ts'
import { SHADED_STONE, STONE } from './surfaces.ts'

/** Builds the library, with six columns and a copper dome. */
export function library(kit: CivicKit): void {
  const windows = (pen: Pen, isGlow: boolean) => {
    for (const x of [56, 312]) tallWindow(pen, x, 120, 144, 280, 1, isGlow)
  }
  const blocks = (pen: Pen) => {
    pen.fillStyle = '#e4d3b5'
    pen.fillRect(0, 0, 512, 512)
    for (let course = 0; course < 16; course++)
      for (let place = -1; place < 4; place++) {
        const light = 0.78 + ((course * 7 + (place + 1) * 5) % 6) / 100
        pen.fillStyle = hsl(36, 0.34, light)
        pen.fillRect(place * 128 + (course % 2) * 64 + 1, course * 32 + 1, 126, 30)
      }
  }
  const stone = kit.wall(
    [512, 512],
    [2, 1],
    (pen) => {
      blocks(pen)
      windows(pen, false)
    },
    (pen) => {
      pen.fillRect(0, 0, 512, 512)
      windows(pen, true)
    },
  )
  kit
    .block(-9, 0, -7, 9, 8.4, 4.2, stone, { color: TONES.stoneDark })
    .block(-9.3, 8.4, -7.3, 9.3, 9, 4.5, STONE)
    .block(-9.2, 0, -7.2, 9.2, 1, 4.4, SHADED_STONE)
    .block(-7.4, 0, 4.2, 7.4, 1, 7, SHADED_STONE)
  for (const x of [-6.25, -3.75, -1.25, 1.25, 3.75, 6.25]) kit.column(x, 6.1, 1, 6.2, 0.4, STONE)
  kit
    .block(-7.6, 7.2, 4, 7.6, 8.6, 7.1, STONE)
    .pediment(-7.8, 7.8, 8.6, 2, 4, 3.1, STONE, { color: TONES.stoneDark })
    .panel(
      13.6,
      1.1,
      0,
      7.9,
      7.12,
      kit.sign('THE LIBRARY', { ground: '#f4e6cb', ink: '#24503c', font: SIGN_FONT }, [1024, 83]),
    )
    .steps(14.6, 7, 3, STONE)
    .doorway(2.4, 3.6, STONE, 4.2)
  const over = (y: number) => placeAt(0, y, -1.5)
  const copper = { color: '#6fae92', foot: 0.7 }
  kit.pieces
    .add(new CylinderGeometry(4, 4, 2, 24, 1, true), SHADED_STONE, over(10))
    .add(new SphereGeometry(4, 24, 10, 0, Math.PI * 2, 0, Math.PI / 2), copper, over(11))
    .add(new CylinderGeometry(0.5, 0.6, 1.2, 10), { color: '#ffd68c', glows: true }, over(15.4))
}
