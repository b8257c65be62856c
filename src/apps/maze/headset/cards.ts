// Paints the texts for people with a headset: a card in front of their eyes, and a panel on the left wrist.
import { MAX_HEALTH } from '#games/arms/carry.ts'
import { weaponById } from '#games/arms/weapons.ts'
import type { MazeKept } from '../world.ts'

type Pen = CanvasRenderingContext2D

function paintOn(width: number, height: number, paint: (pen: Pen) => void): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const pen = canvas.getContext('2d')
  if (pen) paint(pen)
  return canvas
}

function write(pen: Pen, words: string, x: number, y: number, color: string, font: string): void {
  pen.fillStyle = color
  pen.font = `${font} sans-serif`
  pen.fillText(words, x, y)
}

const CONTROLS = [
  'Left stick: walk; all the way forward to run',
  'Right stick: turn',
  'Right trigger: shoot   ·   Left trigger: jump',
  'A: use, or jump   ·   B: next weapon',
  'X: duck   ·   Y: boards',
  'Either grip: change weapon',
]

/** Paints the card that explains the controls. It is shown when somebody has put the headset on. */
export const paintControls = (): HTMLCanvasElement =>
  paintOn(900, 520, (pen) => {
    pen.fillStyle = 'rgba(18,14,26,0.92)'
    pen.beginPath()
    pen.roundRect(0, 0, 900, 520, 36)
    pen.fill()
    write(pen, 'Controls', 44, 72, '#a984e8', 'bold 46px')
    for (const [at, line] of CONTROLS.entries()) write(pen, line, 44, 140 + 62 * at, '#ebe5f4', '32px')
  })

/** Returns what the panel on the wrist shows: health, weapon and ammunition. */
export function wristOf({ carry }: Pick<MazeKept, 'carry'>) {
  const percent = Math.max(0, Math.round((100 * carry.health) / MAX_HEALTH))
  const { name, ammo } = weaponById(carry.current)
  return { percent, isLow: percent <= 25, weapon: name, rounds: ammo && (carry.ammo[ammo] ?? 0) }
}

export const WRIST = { width: 256, height: 128 }

export function paintWrist(pen: Pen, { percent, isLow, weapon, rounds }: ReturnType<typeof wristOf>): void {
  pen.clearRect(0, 0, WRIST.width, WRIST.height)
  pen.fillStyle = 'rgba(12, 10, 14, .85)'
  pen.fillRect(0, 0, WRIST.width, WRIST.height)
  write(pen, `${percent}%`, 14, 52, isLow ? '#ff4a3a' : '#f2e8d8', 'bold 44px')
  write(pen, weapon, 14, 96, '#d9c9a8', 'bold 26px')
  if (rounds === null) return
  pen.textAlign = 'right'
  write(pen, `${rounds}`, 242, 52, '#f0b232', 'bold 34px')
  pen.textAlign = 'left'
}

export const paintReticle = (): HTMLCanvasElement =>
  paintOn(64, 64, (pen) => {
    pen.strokeStyle = pen.fillStyle = '#ff4a3a'
    pen.lineWidth = 6
    pen.beginPath()
    pen.arc(32, 32, 22, 0, 2 * Math.PI)
    pen.stroke()
    pen.beginPath()
    pen.arc(32, 32, 6, 0, 2 * Math.PI)
    pen.fill()
  })

/**
 * Paints a mask that makes the weapon's grip fade out where the hand holds it. In a weapon's picture, the muzzle is on
 * the left.
 */
export const paintGripFade = (): HTMLCanvasElement =>
  paintOn(64, 4, (pen) => {
    const fade = pen.createLinearGradient(0, 0, 64, 0)
    fade.addColorStop(0, '#fff')
    fade.addColorStop(0.7, '#fff')
    fade.addColorStop(1, '#000')
    pen.fillStyle = fade
    pen.fillRect(0, 0, 64, 4)
  })
