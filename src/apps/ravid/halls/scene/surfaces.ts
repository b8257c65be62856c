// The materials of a hall, in the colour of the app's house.
import { AdditiveBlending, MeshBasicMaterial, MeshLambertMaterial } from 'three'
import { mulberry32 } from '#common/seeded.ts'
import { hsl, type Painter, paintedTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

export type HallSurfaces = ReturnType<typeof hallSurfaces>

/** `hue` is the house's hue, in degrees. */
export function hallSurfaces(hue: number, track: Track) {
  const painted = (width: number, height: number, painter: Painter) =>
    track(paintedTexture(width, height, painter, { repeat: [1, 1], sharp: 8 }))
  const floor = painted(512, 512, (pen) => {
    pen.fillStyle = '#b89a7c'
    pen.fillRect(0, 0, 512, 512)
    for (let row = 0; row < 4; row++)
      for (let col = 0; col < 4; col++) {
        const t = ((col * 7 + row * 13) % 5) * 4
        pen.fillStyle = `rgb(${178 + t} ${150 + t} ${122 + t})`
        pen.fillRect(128 * col + 3, 128 * row + 3, 122, 122)
        // The tile's upper and left edges catch the light.
        pen.fillStyle = 'rgb(255 244 224 / 0.16)'
        pen.fillRect(128 * col + 3, 128 * row + 3, 122, 2)
        pen.fillRect(128 * col + 3, 128 * row + 3, 2, 122)
      }
  })
  const wall = painted(256, 512, (pen, width, height) => {
    pen.fillStyle = hsl(hue, 0.26, 0.64)
    pen.fillRect(0, 0, width, height)
    const unit = mulberry32(9)
    for (let speck = 0; speck < 900; speck++) {
      pen.fillStyle = `rgb(60 40 40 / ${unit() * 0.05})`
      pen.fillRect(unit() * width, unit() * height, 2, 2)
    }
    pen.fillStyle = 'rgb(40 24 30 / 0.12)'
    for (let seam = 0; seam < width; seam += 64) pen.fillRect(seam, 0, 2, height - 80)
    pen.fillStyle = hsl(hue, 0.34, 0.3)
    pen.fillRect(0, height - 44, width, 44)
    pen.fillStyle = hsl(hue, 0.3, 0.78)
    pen.fillRect(0, height - 88, width, 7)
    // The wooden panels at the bottom of the wall.
    pen.fillStyle = 'rgb(40 24 34 / 0.14)'
    pen.fillRect(0, height - 81, width, 37)
  })
  const panel = painted(256, 256, (pen) => {
    pen.fillStyle = '#3a3040'
    pen.fillRect(0, 0, 256, 256)
    pen.strokeStyle = 'rgb(0 0 0 / 0.25)'
    pen.strokeRect(0, 0, 256, 128)
    const halo = pen.createRadialGradient(128, 128, 20, 128, 128, 120)
    halo.addColorStop(0, 'rgb(255 214 160 / 0.5)')
    halo.addColorStop(1, 'rgb(255 190 150 / 0)')
    pen.fillStyle = halo
    pen.fillRect(0, 0, 256, 256)
    pen.fillStyle = '#fff1d6'
    pen.fillRect(0.3 * 256, 0.42 * 256, 0.4 * 256, 0.16 * 256)
  })
  const light = painted(128, 192, (pen, width, height) => {
    const glow = pen.createRadialGradient(width / 2, 0.45 * height, 4, width / 2, 0.45 * height, 0.7 * height)
    glow.addColorStop(0, hsl(hue, 0.85, 0.92))
    glow.addColorStop(0.55, hsl(hue, 0.7, 0.7))
    glow.addColorStop(1, hsl(hue, 0.55, 0.42))
    pen.fillStyle = glow
    pen.fillRect(0, 0, width, height)
  })
  const pool = track(
    paintedTexture(128, 128, (pen) => {
      const soft = pen.createRadialGradient(64, 64, 0, 64, 64, 64)
      soft.addColorStop(0, 'rgb(255 255 255 / 0.8)')
      soft.addColorStop(0.5, 'rgb(255 255 255 / 0.26)')
      soft.addColorStop(1, 'rgb(255 255 255 / 0)')
      pen.fillStyle = soft
      pen.fillRect(0, 0, 128, 128)
    }),
  )
  return {
    floor: track(new MeshLambertMaterial({ map: floor, vertexColors: true })),
    wall: track(new MeshLambertMaterial({ map: wall, vertexColors: true })),
    ceiling: track(
      new MeshLambertMaterial({ map: panel, emissiveMap: panel, emissive: 0xffffff, emissiveIntensity: 0.55 }),
    ),
    frame: track(new MeshLambertMaterial({ vertexColors: true })),
    runner: track(
      new MeshLambertMaterial({
        vertexColors: true,
        // The carpet is drawn slightly nearer to the camera than the floor. Otherwise, the two would flicker from a
        // distance.
        polygonOffset: true,
        polygonOffsetFactor: -1,
        polygonOffsetUnits: -4,
      }),
    ),
    door: track(new MeshBasicMaterial({ map: light })),
    wash: track(
      new MeshBasicMaterial({
        map: pool,
        vertexColors: true,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
      }),
    ),
  }
}
