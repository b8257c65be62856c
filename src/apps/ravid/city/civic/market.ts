import { type BufferGeometry, Matrix4, PlaneGeometry, SphereGeometry } from 'three'
import { TONES } from '#games/world3d/evening.ts'
import { placeAt } from '#games/world3d/merge.ts'
import { SIGN_FONT } from '#games/world3d/painting.ts'
import type { CivicKit } from './kit.ts'
import { STONE } from './surfaces.ts'

const GOODS = ['#c8473a', '#e6a23c', '#6f9a4a', '#4a7fb5', '#f1e2c4', '#8a5aa8']

/** A gabled hall with shop windows, an awning, and crates in front of it. */
export function market(kit: CivicKit): void {
  const siding = kit.wall([256, 256], [4.5, 2], (pen) => {
    pen.fillStyle = '#e9dcc0'
    pen.fillRect(0, 0, 256, 256)
    for (let board = 0; board < 16; board++) {
      pen.fillStyle = 'rgb(90 70 60 / 0.35)'
      pen.fillRect(0, board * 16 + 13, 256, 3)
      pen.fillStyle = 'rgb(255 255 255 / 0.5)'
      pen.fillRect(0, board * 16, 256, 2)
    }
  })
  const green = { color: '#3f7a58' }
  const goods = kit.unlit(512, 256, (pen) => {
    const light = pen.createLinearGradient(0, 0, 0, 256)
    light.addColorStop(0, '#ffdc9a')
    light.addColorStop(1, '#c98346')
    pen.fillStyle = light
    pen.fillRect(0, 0, 512, 256)
    for (let shelf = 0; shelf < 3; shelf++) {
      const floor = 80 * (shelf + 1)
      for (let good = 0; good < 18; good++) {
        const wide = 18 + ((13 * good + shelf) % 10)
        const high = 30 + ((7 * good + 3 * shelf) % 30)
        pen.fillStyle = GOODS[(7 * shelf + 5 * good) % 6] ?? ''
        pen.fillRect(8 + 28 * good, floor - high, wide, high)
        pen.fillStyle = 'rgb(255 255 255 / 0.28)'
        pen.fillRect(8 + 28 * good, floor - high, 4, high)
      }
      pen.fillStyle = '#6d4530'
      pen.fillRect(0, floor, 512, 8)
    }
  })
  kit
    .block(-9, 0, -7, 9, 6.4, 3.8, siding, green)
    .block(-9, 0, 3.5, 9, 9, 3.8, siding, STONE)
    .block(-9.15, 8.9, 3.4, 9.15, 9.3, 3.9, STONE)
    .panel(
      13.5,
      1.9,
      0,
      7.6,
      3.83,
      kit.sign('THE MARKET', { ground: '#2f6a4b', ink: '#fff2d2', font: SIGN_FONT, border: '#e9cf8c' }, [1024, 144]),
    )
    .pediment(-9.3, 9.3, 6.4, 2.2, -7, 10.5, green, green)
    .panel(5, 2.6, -4.6, 2.3, 3.84, goods)
    .panel(5, 2.6, 4.6, 2.3, 3.84, goods)
    .doorway(2.2, 3, { color: TONES.stone }, 3.8)
    .block(-9, 0, 3.8, 9, 0.3, 7, { color: '#a77650' })
  awning(kit)
  for (const x of [-8.2, -3.5, 3.5, 8.2]) kit.block(x - 0.09, 0, 6.41, x + 0.09, 3.4, 6.59, { color: TONES.wood })
  for (const [x, color, radius, many] of [
    [-7.6, '#c9402f', 0.16, 8],
    [-6, '#ee9a33', 0.15, 8],
    [5.2, '#e8872c', 0.3, 2],
  ] as const) {
    kit.block(x, 0.3, 4.2, x + 1.3, 1.1, 5.1, { color: '#b98253', foot: 0.7 })
    for (let k = 0; k < many; k++) {
      const across = x + 0.3 + (k % 4) * 0.25 + (many === 2 ? 0.4 * k : 0)
      const place = placeAt(across, 1.1 + 0.8 * radius, 4.45 + Math.floor(k / 4) * 0.35)
      kit.pieces.add(new SphereGeometry(radius, 8, 6), { color, foot: 0.75 }, place)
    }
  }
}

/** The awning: 48 stripes from the wall down to the poles. */
function awning(kit: CivicKit): void {
  const cream = '#f7ead0'
  const green = '#3f8a5e'
  const wide = 17 / 48
  const slope = Math.atan2(0.8, 2.7)
  for (let stripe = 0; stripe < 48; stripe++) {
    const color = stripe % 2 ? green : cream
    const piece = (geometry: BufferGeometry, y: number, z: number, tilt: number) => {
      const place = new Matrix4().makeRotationX(tilt).setPosition(-8.5 + (stripe + 0.5) * wide, y, z)
      kit.pieces.add(geometry, { color }, place)
    }
    piece(new PlaneGeometry(wide, Math.hypot(2.7, 0.8)), 3.8, 5.15, slope - Math.PI / 2)
    piece(new PlaneGeometry(wide, Math.hypot(2.7, 0.8)), 3.78, 5.15, slope + Math.PI / 2)
    piece(new PlaneGeometry(wide, 0.35), 3.25, 6.5, 0)
  }
}
