// The waiting picture: the vyk floats while a light circles it. Draw it again with:
// node scripts/run.mjs art/vyk-loader.ts
import { writeFileSync } from 'node:fs'
import { VYK_PALETTE, VYK_SPRITE } from '#ui/vyk/vyk-sprite.ts'
import { encodeGif, type Frame } from './gif.ts'

const WIDTH = 21
// Shown 84 pixels high, so each of these rows takes six.
const HEIGHT = 14
const FRAMES = 28
const FRAME_MS = 60
const TAIL = 9

// The light's violets, from its head to the end of its tail. One of them also outlines the black ears against a dark
// page.
const GLOW = { s: '#efe6ff', t: '#c1a6f2', u: '#a984e8', v: '#7d5fb5', w: '#54407c', x: '#3a2d57' }
const OUTLINE = 'w'

type Grid = string[][]

function put(grid: Grid, x: number, y: number, letter: string): void {
  const row = grid[y]
  if (row && x >= 0 && x < WIDTH) row[x] = letter
}

function drawHead(grid: Grid, top: number, blinks: boolean): void {
  const left = 6
  const cells = VYK_SPRITE.flatMap((row, y) => [...row].map((letter, x) => ({ x: left + x, y: top + y, letter })))
  const solid = cells.filter(({ letter }) => letter !== ' ')
  for (const { x, y } of solid) for (const [dx, dy] of SIDES) put(grid, x + dx, y + dy, OUTLINE)
  for (const { x, y, letter } of solid) put(grid, x, y, blinks && letter === 'e' ? 'd' : letter)
}

const SIDES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const

/** Draws the part of the light that is behind the head, or the part in front of it. */
function drawLight(grid: Grid, turn: number, inFront: boolean): void {
  const letters = Object.keys(GLOW)
  for (let i = TAIL; i >= 0; i--) {
    const angle = 2 * Math.PI * (turn - i * 0.028)
    if (Math.sin(angle) > 0 !== inFront) continue
    const letter = letters[Math.floor((i / (TAIL + 1)) * letters.length)] ?? ' '
    put(grid, Math.round(10 + 9.6 * Math.cos(angle)), Math.round(9 + 4.2 * Math.sin(angle)), letter)
  }
}

function drawFrame(i: number): Frame {
  const grid: Grid = Array.from({ length: HEIGHT }, () => Array(WIDTH).fill(' '))
  const turn = i / FRAMES
  drawLight(grid, turn, false)
  drawHead(grid, Math.round(2 + Math.sin(2 * Math.PI * turn)), i === 9 || i === 10)
  drawLight(grid, turn, true)
  return grid.map((row) => row.join(''))
}

const palette = { ...VYK_PALETTE, ...GLOW }
const frames = Array.from({ length: FRAMES }, (_, i) => drawFrame(i))
writeFileSync('public/brand/vyk-loader.gif', encodeGif(frames, palette, FRAME_MS))
writeFileSync('public/brand/vyk-still.gif', encodeGif(frames.slice(3, 4), palette, FRAME_MS))
