// Paints the textures that the houses of all apps share: a wall with windows, the light in some of the windows, and the
// door.
import type { Breathe } from '#common/clock.ts'
import { type Pen, parkMiller } from '#games/world3d/painting.ts'

const WINDOWS = Array.from({ length: 16 }, (_, at) => [at % 4, Math.floor(at / 4)] as const)

/** Paints a light wall with four storeys of dark windows. `size` is the width of the square picture, in pixels. */
export async function paintFacade(pen: Pen, size: number, breathe: Breathe): Promise<void> {
  pen.scale(size / 512, size / 512)
  const next = parkMiller(3)
  pen.fillStyle = '#f4f1ee'
  pen.fillRect(0, 0, 512, 512)
  for (let speck = 0; speck < 5000; speck++) {
    pen.fillStyle = next() % 2 ? 'rgb(255 255 255 / 0.16)' : 'rgb(96 64 80 / 0.05)'
    pen.fillRect(next() % 512, next() % 512, 2 + (next() % 7), 1)
    if (speck % 250 === 0) await breathe()
  }
  for (let storey = 0; storey < 4; storey++) {
    pen.fillStyle = 'rgb(70 44 72 / 0.2)'
    pen.fillRect(0, storey * 128 + 120, 512, 4)
    pen.fillStyle = 'rgb(255 255 255 / 0.5)'
    pen.fillRect(0, storey * 128 + 117, 512, 3)
  }
  for (const [column, storey] of WINDOWS) {
    const x = column * 128 + 22
    const y = storey * 128 + 24
    // Each window has a frame, glass that reflects the evening sky, shadows at the top and the left, two bars, and a
    // sill.
    pen.fillStyle = '#fffaf0'
    pen.fillRect(x - 5, y - 5, 94, 88)
    const glass = pen.createLinearGradient(0, y, 0, y + 78)
    glass.addColorStop(0, '#574a78')
    glass.addColorStop(0.62, '#7d6288')
    glass.addColorStop(1, '#b07f80')
    pen.fillStyle = glass
    pen.fillRect(x, y, 84, 78)
    pen.fillStyle = 'rgb(255 255 255 / 0.22)'
    pen.fillRect(x, y, 84, 3)
    pen.fillStyle = 'rgb(24 14 40 / 0.5)'
    pen.fillRect(x, y, 84, 7)
    pen.fillRect(x, y, 5, 78)
    pen.fillStyle = '#efe5d6'
    pen.fillRect(x + 40, y, 4, 78)
    pen.fillRect(x, y + 26, 84, 3)
    pen.fillStyle = 'rgb(70 44 72 / 0.28)'
    pen.fillRect(x - 8, y + 88, 100, 5)
    pen.fillStyle = '#fff8ea'
    pen.fillRect(x - 9, y + 81, 102, 7)
  }
}

const blot = (pen: Pen, x: number, y: number, rx: number, ry: number, turn = 0) => {
  pen.beginPath()
  pen.ellipse(x, y, rx, ry, turn, 0, Math.PI * 2)
  pen.fill()
}

function plant(pen: Pen): void {
  pen.fillRect(12, 58, 14, 12)
  for (let leaf = -2; leaf < 3; leaf++) blot(pen, 19 + leaf * 5, 48 - (2 - Math.abs(leaf)) * 4, 3, 11, leaf * 0.4)
}

function curtains(pen: Pen): void {
  pen.fillRect(0, 0, 18, 70)
  pen.fillRect(58, 0, 18, 70)
}

const blind = (pen: Pen): void => pen.fillRect(0, 0, 76, 20)

function lamp(pen: Pen): void {
  pen.fillRect(55, 0, 1.5, 24)
  pen.beginPath()
  pen.arc(56, 34, 10, Math.PI, 0)
  pen.fill()
}

/** Paints a cat. It sits in only one window of the whole texture. */
function cat(pen: Pen): void {
  blot(pen, 58, 60, 8, 12)
  blot(pen, 58, 45, 6, 5.5)
  pen.beginPath()
  for (const [x, y] of [
    [52.5, 44],
    [53, 35],
    [58, 41],
    [63, 35],
    [63.5, 44],
  ] as const)
    pen.lineTo(x, y)
  pen.fill()
}

/** What people see behind lit windows, as shadows. */
const HOMES = [curtains, lamp, plant, blind, curtains, plant, blind, lamp, cat]

/** Paints the light in some of the windows that `paintFacade` paints, with the shadows of what is inside. */
export function paintLights(pen: Pen, size: number): void {
  pen.scale(size / 512, size / 512)
  pen.fillStyle = '#000'
  pen.fillRect(0, 0, 512, 512)
  const next = parkMiller(5)
  for (const [column, storey] of WINDOWS) {
    const draw = next()
    if (draw % 5 < 2) continue
    const x = column * 128 + 26
    const y = storey * 128 + 28
    const [bright, deep] =
      draw % 7 === 0 ? ['#9fc4e8', '#46658f'] : draw % 3 === 0 ? ['#fff0d0', '#c99a62'] : ['#ffc570', '#b8662c']
    const room = pen.createRadialGradient(x + 38, y + 16, 4, x + 38, y + 30, 62)
    room.addColorStop(0, bright)
    room.addColorStop(1, deep)
    pen.fillStyle = room
    pen.fillRect(x, y, 76, 70)
    pen.fillStyle = 'rgb(40 18 30 / 0.72)'
    const home = HOMES[(column * 5 + storey * 3) % HOMES.length]
    pen.save()
    pen.translate(x, y)
    home?.(pen)
    pen.restore()
    pen.fillStyle = '#000'
    pen.fillRect(x + 36, y, 4, 70)
    pen.fillRect(x, y + 22, 76, 3)
  }
}

/** Paints a double door that is lit from behind. The numbers below are for a door of 128 by 160 pixels. */
export function paintDoor(pen: Pen, size: number): void {
  pen.scale(size / 128, size / 128)
  pen.fillStyle = '#3b2430'
  pen.fillRect(0, 0, 128, 160)
  const glow = pen.createRadialGradient(64, 70, 6, 64, 80, 100)
  glow.addColorStop(0, '#ffe9b8')
  glow.addColorStop(0.5, '#ffc170')
  glow.addColorStop(1, '#d9803c')
  pen.fillStyle = glow
  pen.fillRect(8, 8, 112, 26)
  for (const x of [8, 66]) {
    pen.fillStyle = '#6b3f32'
    pen.fillRect(x, 40, 54, 120)
    pen.fillStyle = glow
    pen.fillRect(x + 9, 50, 36, 66)
    pen.fillStyle = '#532e28'
    pen.fillRect(x + 9, 124, 36, 26)
    pen.fillStyle = '#6b3f32'
    pen.fillRect(x + 25, 50, 4, 66)
    pen.fillRect(x + 9, 80, 36, 4)
  }
  pen.fillStyle = '#ffdf9a'
  pen.fillRect(55, 96, 4, 16)
  pen.fillRect(69, 96, 4, 16)
}
