import { CylinderGeometry, MeshBasicMaterial, SphereGeometry } from 'three'
import { now } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { placeAt } from '#games/world3d/merge.ts'
import { blankTexture, hsl, type Pen, SIGN_FONT } from '#games/world3d/painting.ts'
import { type CivicKit, tallWindow } from './kit.ts'
import { SHADED_STONE, SLATE, STONE } from './surfaces.ts'

/** The city hall: brick, a portico, and a tower whose clock shows the local time. */
export function hall(kit: CivicKit): void {
  const windows = (pen: Pen, isGlow: boolean) => {
    for (const x of [64, 320]) tallWindow(pen, x, 150, 128, 250, 2, isGlow)
  }
  const brick = kit.wall(
    [512, 512],
    [2, 1],
    (pen) => {
      pen.fillStyle = '#c9a78c'
      pen.fillRect(0, 0, 512, 512)
      for (let course = 0; course < 32; course++)
        for (let place = -1; place < 9; place++) {
          const hue = 10 + ((7 * course + 13 * (place + 1)) % 9)
          pen.fillStyle = hsl(hue, 0.48, (38 + ((5 * course + 3 * (place + 1)) % 9)) / 100)
          pen.fillRect(place * 57 + (course % 2) * 28, course * 16, 54, 13)
        }
      windows(pen, false)
    },
    (pen) => {
      pen.fillRect(0, 0, 512, 512)
      windows(pen, true)
    },
  )
  kit
    .block(-9, 0, -7, 9, 9, 4.4, brick, SLATE)
    .block(-9.25, 8.9, -7.25, 9.25, 9.5, 4.65, STONE)
    .block(-9.2, 0, -7.2, 9.2, 0.7, 4.6, SHADED_STONE)
    .block(-5.2, 0, 4.4, 5.2, 0.7, 7, SHADED_STONE)
  for (const x of [-4.2, -1.4, 1.4, 4.2]) kit.column(x, 6.1, 0.7, 6, 0.42, STONE)
  kit
    .block(-5.4, 6.7, 4.2, 5.4, 7.9, 7.1, STONE)
    .pediment(-5.6, 5.6, 7.9, 2.2, 4.2, 2.9, STONE, SLATE)
    .panel(
      9.6,
      1,
      0,
      7.3,
      7.12,
      kit.sign('CITY HALL', { ground: '#f4e6cb', ink: '#7c2a2a', font: SIGN_FONT }, [1024, 107]),
    )
    .steps(10.4, 7, 2, STONE)
    .doorway(2.2, 3.4, STONE, 4.4)
  tower(kit)
  kit.frame = clock(kit)
}

function tower(kit: CivicKit): void {
  const plainBrick = { color: '#a4604c', foot: 0.85 }
  kit
    .block(-2, 9.5, -3, 2, 16, 1, plainBrick)
    .block(-2.12, 11.9, -3.12, 2.12, 12.15, 1.12, STONE)
    .block(-2.25, 16, -3.25, 2.25, 16.5, 1.25, STONE)
  const roof = new CylinderGeometry(0, 3.1, 3.6, 4, 1, true).rotateY(Math.PI / 4)
  kit.pieces.add(roof, { ...SLATE, foot: 1.2 }, placeAt(0, 18.3, -1))
  kit.pieces.add(new SphereGeometry(0.28, 8, 6), { color: TONES.gold, glows: true }, placeAt(0, 20.2, -1))
}

/** The clock on the tower: four faces with one picture, which is painted again when the minute changes. */
function clock(kit: CivicKit): () => void {
  const face = kit.track(blankTexture(256, 256))
  const pen = face.image.getContext('2d')
  const material = kit.track(new MeshBasicMaterial({ map: face, transparent: true }))
  for (let side = 0; side < 4; side++) {
    const turn = (side * Math.PI) / 2
    kit.panel(2.8, 2.8, 2.03 * Math.sin(turn), 14.1, -1 + 2.03 * Math.cos(turn), material, turn)
  }
  let shown = -1
  const frame = () => {
    const time = new Date(now())
    const hours = time.getHours()
    const minutes = time.getMinutes()
    if (hours * 60 + minutes === shown) return
    shown = hours * 60 + minutes
    if (pen) paintClockFace(pen, hours, minutes)
    face.needsUpdate = true
  }
  frame()
  return frame
}

function paintClockFace(pen: Pen, hours: number, minutes: number): void {
  pen.clearRect(0, 0, 256, 256)
  pen.fillStyle = '#fff2d2'
  pen.strokeStyle = TONES.ink
  pen.lineWidth = 8
  pen.lineCap = 'round'
  pen.beginPath()
  pen.arc(128, 128, 120, 0, Math.PI * 2)
  pen.fill()
  pen.stroke()
  const hand = (turn: number, from: number, to: number, width: number) => {
    const angle = turn * Math.PI * 2
    pen.lineWidth = width
    pen.beginPath()
    pen.moveTo(128 + Math.sin(angle) * from * 120, 128 - Math.cos(angle) * from * 120)
    pen.lineTo(128 + Math.sin(angle) * to * 120, 128 - Math.cos(angle) * to * 120)
    pen.stroke()
  }
  for (let tick = 0; tick < 12; tick++) hand(tick / 12, 0.78, 0.92, tick % 3 ? 4 : 8)
  hand(((hours % 12) + minutes / 60) / 12, 0, 0.5, 10)
  hand(minutes / 60, 0, 0.78, 6)
}
