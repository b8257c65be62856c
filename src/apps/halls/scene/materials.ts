// The materials of walls, floors and frames. They are painted once and used everywhere in the halls.
import { AdditiveBlending, DoubleSide, MeshBasicMaterial, MeshLambertMaterial, type Texture } from 'three'
import { type Painter, paintedTexture, parkMiller } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

const paintWall: Painter = (pen, width, height) => {
  const low = height * 0.7
  pen.fillStyle = '#5d4a82'
  pen.fillRect(0, 0, width, low)
  for (let band = 0; band < width; band += 32) {
    pen.fillStyle = band % 64 ? 'rgb(0 0 0 / 0.05)' : 'rgb(255 255 255 / 0.035)'
    pen.fillRect(band, 0, 32, low)
  }
  pen.fillStyle = '#4a3a68'
  pen.fillRect(0, low, width, height - low)
  // Draws the wooden panels on the lower part of a wall.
  pen.lineWidth = 2
  for (const panel of [0, 128]) {
    pen.strokeStyle = 'rgb(0 0 0 / 0.22)'
    pen.strokeRect(panel + 13, low + 17, 102, 92)
    pen.strokeStyle = 'rgb(255 255 255 / 0.07)'
    pen.strokeRect(panel + 15, low + 19, 102, 92)
  }
  pen.fillStyle = '#a58fd0'
  pen.fillRect(0, height * 0.695, width, 6)
  pen.fillStyle = '#251c35'
  pen.fillRect(0, height - 22, width, 22)
  pen.fillStyle = 'rgb(255 255 255 / 0.06)'
  pen.fillRect(0, height - 22, width, 2)
}

const paintFloor: Painter = (pen, width, height) => {
  pen.fillStyle = '#211a2e'
  pen.fillRect(0, 0, width, height)
  const next = parkMiller(7)
  for (let speck = 0; speck < 2600; speck++) {
    const x = next()
    const y = next()
    pen.fillStyle = y % 3 ? 'rgb(255 255 255 / 0.025)' : 'rgb(0 0 0 / 0.08)'
    pen.fillRect(x % width, y % height, 2, 2)
  }
  pen.strokeStyle = 'rgb(169 132 232 / 0.07)'
  pen.lineWidth = 2
  pen.strokeRect(1, 1, width - 2, height - 2)
}

const paintCeiling: Painter = (pen, width, height) => {
  pen.fillStyle = '#4b4066'
  pen.fillRect(0, 0, width, height)
  pen.fillStyle = '#3a3052'
  // The picture repeats, and one line lies on the seam between two copies. So each copy draws half of that line.
  for (const line of [-2, width / 2 - 2, width - 2]) {
    pen.fillRect(line, 0, 4, height)
    pen.fillRect(0, line, width, 4)
  }
}

/** Paints a soft spot of light, used on the wall around a picture and on the floor below a ceiling panel. */
const paintPool: Painter = (pen, width, height) => {
  const soft = pen.createRadialGradient(64, 52, 0, 64, 62, 62)
  soft.addColorStop(0, 'rgb(255 255 255 / 0.9)')
  soft.addColorStop(0.5, 'rgb(255 255 255 / 0.24)')
  soft.addColorStop(1, 'rgb(255 255 255 / 0)')
  pen.fillStyle = soft
  pen.fillRect(0, 0, width, height)
}

export type HallsMaterials = ReturnType<typeof makeHallsMaterials>

export function makeHallsMaterials(track: Track) {
  const painted = (width: number, height: number, painter: Painter): Texture =>
    track(paintedTexture(width, height, painter, { repeat: [1, 1], sharp: 8 }))
  const lit = (map: Texture) => track(new MeshLambertMaterial({ map, vertexColors: true }))
  const wash = {
    map: track(paintedTexture(128, 128, paintPool)),
    vertexColors: true,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
  }
  return {
    floor: lit(painted(256, 256, paintFloor)),
    ceiling: lit(painted(256, 256, paintCeiling)),
    wall: lit(painted(256, 512, paintWall)),
    light: track(new MeshBasicMaterial({ color: 0xf3ecff })),
    frame: track(new MeshLambertMaterial({ color: 0xa8743f, vertexColors: true, side: DoubleSide })),
    /** The dark back of a frame, visible wherever no picture covers it. */
    blank: track(new MeshLambertMaterial({ color: 0x1a1426 })),
    wash: track(new MeshBasicMaterial(wash)),
  }
}
