// The signs of houses, gates and the arena. They are tiles on shared pages, and each page is one texture and one mesh.
import { type Group, MeshBasicMaterial } from 'three'
import type { Breathe } from '#common/clock.ts'
import { fitText, hsl, type Pen, pixelTexture, UI_FONT } from '#games/world3d/painting.ts'
import { addMesh, type Corners, Quads, type Uv } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisGate, OasisLayout } from '../layout/layout.ts'
import { type LoadPicture, type Picture, paintGlyph, pictureOfGlyph } from './glyphs.ts'

const TILE_W = 256
const TILE_H = 64
const COLUMNS = 4
const ROWS = 16
const GLYPH = 40
const GAP = 8
const PER_PAGE = COLUMNS * ROWS
/** If there are more signs than this, all signs are painted with half the resolution. */
const FINE_UP_TO = 128

interface Sign {
  id: string
  glyph: string
  name: string
  hue: number
  at: readonly [x: number, y: number, z: number]
  facing: readonly [nx: number, nz: number]
  width: number
}

export const gateHue = ({ to }: OasisGate): number => ({ maze: 352, halls: 268, map: 42 })[to] ?? 176

export function signsOf(layout: OasisLayout): Sign[] {
  const signs: Sign[] = []
  for (const { app, civic, lot, cx, cz, w, d, h, hue, door } of layout.buildings) {
    if (civic) continue
    const facing = [door.nx, door.nz] as const
    const plain = { id: app.id, glyph: app.glyph, name: app.name, hue, facing }
    if (lot) {
      signs.push({ ...plain, at: [cx + door.nx * 0.2, 3.4, cz + door.nz * 0.2], width: 6 })
      continue
    }
    const width = Math.min((door.nx ? d : w) - 2, 8.5)
    const top = h > 24 ? 0.8 * h : h
    signs.push({ ...plain, at: [door.x, Math.min(top - 1.4, 3.5 + width / 8), door.z], width })
  }
  for (const gate of layout.gates) {
    const { x, z, nx, nz, label } = gate
    const sign = { id: gate.to, glyph: '⛩', width: 7.2 }
    const at = (side: number) => [x + nx * side, 9.9, z + nz * side] as const
    signs.push({ ...sign, name: label.slice(3), hue: gateHue(gate), at: at(0.85), facing: [nx, nz] })
    signs.push({ ...sign, id: 'oasis', name: 'The Ravid', hue: 268, at: at(-0.85), facing: [-nx, -nz] })
  }
  const { door } = layout.arena
  signs.push({
    id: 'arena',
    glyph: '⚔',
    name: 'The Arena',
    hue: 276,
    at: [door.x + door.nx * 0.32, 9.6, door.z + door.nz * 0.32],
    facing: [door.nx, door.nz],
    width: 10,
  })
  return signs
}

/** Adds the signs to the group. The apps' pictures are painted onto the signs once they are loaded. */
export async function addSigns(
  group: Group,
  signs: readonly Sign[],
  loadPicture: LoadPicture,
  track: Track,
  breathe: Breathe,
): Promise<void> {
  const fine = signs.length > FINE_UP_TO ? 1 : 2
  const wide = TILE_W * fine
  const high = TILE_H * fine
  const line = COLUMNS * wide
  // All signs are painted on a canvas of one row. Browsers stop for too long to find memory for a canvas of a whole
  // page.
  const easel = document.createElement('canvas')
  easel.width = line
  easel.height = high
  const pen = easel.getContext('2d', { willReadFrequently: true })
  pen?.scale(fine, fine)
  for (let first = 0; first < signs.length; first += PER_PAGE) {
    const here = signs.slice(first, first + PER_PAGE)
    // Make the page only as high as its signs need.
    const rows = Math.ceil(here.length / COLUMNS)
    const pixels = new Uint8Array(4 * line * rows * high)
    const page = track(pixelTexture(pixels, line, { sharp: 8 }))
    const quads = new Quads()
    for (const [k, sign] of here.entries()) {
      const column = k % COLUMNS
      const row = Math.floor(k / COLUMNS)
      const paint = (picture: Picture | null) => {
        if (!pen) return
        pen.save()
        pen.translate(column * TILE_W, 0)
        paintSign(pen, sign, picture)
        pen.restore()
        const { data } = pen.getImageData(column * wide, 0, wide, high)
        // The page begins with its lowest row.
        const low = (rows - row) * high - 1
        for (let y = 0; y < high; y++)
          pixels.set(data.subarray(4 * wide * y, 4 * wide * (y + 1)), 4 * (line * (low - y) + column * wide))
      }
      paint(null)
      const address = pictureOfGlyph(sign.glyph)
      if (address)
        void loadPicture(address).then((picture) => {
          if (!picture) return
          paint(picture)
          page.needsUpdate = true
        })
      addBoard(quads, sign, [column / COLUMNS, 1 - (row + 1) / rows, (column + 1) / COLUMNS, 1 - row / rows])
      await breathe()
    }
    addMesh(group, quads, track(new MeshBasicMaterial({ map: page })), track)
  }
}

function addBoard(
  quads: Quads,
  { at, facing, width }: Sign,
  [u0, v0, u1, v1]: readonly [number, number, number, number],
) {
  const [x, y, z] = at
  const [nx, nz] = facing
  const corners: Corners<Uv> = [
    [u0, v0],
    [u1, v0],
    [u1, v1],
    [u0, v1],
  ]
  quads.board([x + nx * 0.07, y, z + nz * 0.07], facing, width, width / 4, corners)
}

function paintSign(pen: Pen, { id, glyph, name, hue }: Sign, picture: Picture | null): void {
  pen.fillStyle = hsl(hue, 0.42, 0.16)
  pen.fillRect(0, 0, TILE_W, TILE_H)
  pen.strokeStyle = hsl(hue, 0.7, 0.62)
  pen.lineWidth = 3
  pen.strokeRect(1.5, 1.5, TILE_W - 3, TILE_H - 3)
  pen.fillStyle = '#fff6e2'
  pen.textAlign = 'left'
  pen.textBaseline = 'middle'
  fitText(pen, name, 186, 700, UI_FONT, 30, 14)
  // Put the icon and the name in the middle of the sign. On an upright phone, only this part is visible from the door.
  const left = (TILE_W - GLYPH - GAP - pen.measureText(name).width) / 2
  pen.fillText(name, left + GLYPH + GAP, 33)
  paintGlyph(pen, { id, glyph }, [left + GLYPH / 2, 32, GLYPH], picture)
}
