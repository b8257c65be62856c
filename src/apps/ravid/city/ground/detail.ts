// Adds details to the ground that can be seen from near by: paving stones, grass and grit. A shader draws them over the
// map of the ground.
import { Color, type DataTexture, type MeshLambertMaterial } from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { type Pen, parkMiller, pixelTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'
import { LOT_PITCH, LOT_SIZE, PLAZA_HALF, PLAZA_OUTER_R } from '../../layout/places.ts'
import { PAVEMENT } from './map.ts'

/** Shader code for long, low waves in the sand. */
export const DUNES = `
  float dunes(vec2 at) {
    vec2 bent = at + 14.0 * vec2(sin(at.y / 61.0), sin(at.x / 47.0));
    float wave = sin(bent.x / 17.0 + sin(bent.y / 39.0) * 1.6);
    return 1.0 + 0.07 * wave * abs(wave) + 0.03 * sin(bent.x / 5.3 + bent.y / 31.0);
  }`

/**
 * Paints paving stones, grass and grit into one texture, each in its own colour channel. They make the ground lighter
 * or darker; medium grey changes nothing.
 */
export async function detailTexture(track: Track, breathe: Breathe): Promise<DataTexture> {
  const next = parkMiller(5)
  const all = new Uint8Array(4 * SIZE * SIZE).fill(255)
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = SIZE
  // The pixels are read right after drawing, so keep the canvas out of the graphics card.
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  pen?.clearRect(0, 0, SIZE, SIZE)
  await breathe()
  for (const [channel, paint] of [paintSlabs, paintGrass, paintGrit].entries()) {
    if (!pen) break
    await paint(pen, next, breathe)
    await breathe()
    for (let row = 0; row < SIZE; row += ROWS) {
      const { data } = pen.getImageData(0, row, SIZE, ROWS)
      for (let y = 0; y < ROWS; y++) {
        // The texture begins with its lowest row.
        const first = 4 * SIZE * (SIZE - 1 - row - y) + channel
        for (let x = 0; x < 4 * SIZE; x += 4) all[first + x] = data[4 * SIZE * y + x] ?? 0
      }
      await breathe()
    }
  }
  const texture = track(pixelTexture(all, SIZE, { repeat: [1, 1], sharp: 8 }))
  // The texture contains factors instead of colours, so it must not be converted.
  texture.colorSpace = ''
  await breathe()
  return texture
}

const SIZE = 512
/** How many rows to read at a time. */
const ROWS = 128
type Surface = (pen: Pen, next: () => number, breathe: Breathe) => Promise<void>

async function grain(
  pen: Pen,
  next: () => number,
  breathe: Breathe,
  { many, long, depth }: { many: number; long: number; depth: number },
): Promise<void> {
  for (let speck = 0; speck < many; speck++) {
    const x = next() % SIZE
    const y = next() % SIZE
    pen.fillStyle = next() % 2 ? `rgb(255 255 255 / ${depth})` : `rgb(0 0 0 / ${depth})`
    pen.fillRect(x, y, 1 + (next() % 2), 1 + (next() % long))
    if (speck % 250 === 0) await breathe()
  }
}

function fill(pen: Pen, tone: string): void {
  pen.fillStyle = tone
  pen.fillRect(0, 0, SIZE, SIZE)
}

/** Paints courses of flat stones, each a little lighter or darker than the next. */
const paintSlabs: Surface = async (pen, next, breathe) => {
  fill(pen, '#808080')
  for (let row = 0; row < 8; row++)
    for (let column = -1; column < 4; column++) {
      const shade = 118 + (next() % 20)
      const x = column * 128 + (row % 2) * 64
      const y = row * 64
      pen.fillStyle = 'rgb(92 92 92)'
      pen.fillRect(x, y, 128, 64)
      pen.fillStyle = `rgb(${shade + 14} ${shade + 14} ${shade + 14})`
      pen.fillRect(x + 1.5, y + 1.5, 125, 61)
      pen.fillStyle = `rgb(${shade} ${shade} ${shade})`
      pen.fillRect(x + 3, y + 3, 123.5, 59.5)
    }
  await grain(pen, next, breathe, { many: 12_000, long: 3, depth: 0.05 })
}

const paintGrass: Surface = (pen, next, breathe) => {
  fill(pen, '#7c7c7c')
  return grain(pen, next, breathe, { many: 16_000, long: 16, depth: 0.13 })
}

const paintGrit: Surface = (pen, next, breathe) => {
  fill(pen, '#808080')
  return grain(pen, next, breathe, { many: 26_000, long: 2, depth: 0.11 })
}

interface SpotShader {
  uniforms?: Record<string, { value: unknown }>
  /** Code that comes before the shader's own function. */
  before: string
  /** The step of the shader after which `code` changes `diffuseColor`. */
  at: 'map_fragment' | 'color_fragment'
  code: string
}

/** Gives a material's shader the position on the ground as `vSpot`, and inserts code that uses it. */
export function withSpots(material: MeshLambertMaterial, { uniforms = {}, before, at, code }: SpotShader): void {
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, uniforms)
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', '#include <common>\nvarying vec2 vSpot;')
      .replace('#include <begin_vertex>', '#include <begin_vertex>\nvSpot = position.xz;')
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', `#include <common>\nvarying vec2 vSpot;\n${before}`)
      .replace(`#include <${at}>`, `#include <${at}>\n${code}`)
  }
  // Without this key, three.js could use this shader for another material that was changed by this function.
  material.customProgramCacheKey = () => before + code
}

/** A number as the shader wants it, always with a decimal point. */
const float = (value: number) => value.toFixed(3)

/**
 * Adds paving stones, grass, kerbs and road markings to the ground's material. `bare` is the middle of the empty lot,
 * which has no grass.
 */
export function addDetail(
  material: MeshLambertMaterial,
  edge: number,
  bare: readonly [number, number],
  detail: DataTexture,
): void {
  withSpots(material, {
    uniforms: {
      detail: { value: detail },
      edge: { value: edge },
      bare: { value: bare },
      kerb: { value: new Color(TONES.kerb) },
      paint: { value: new Color(TONES.line) },
    },
    before: `uniform sampler2D detail; uniform float edge; uniform vec2 bare; uniform vec3 kerb, paint;${DUNES}`,
    at: 'map_fragment',
    code: `
      vec2 fromLot = abs(mod(vSpot, ${float(LOT_PITCH)}) - ${float(LOT_PITCH / 2)});
      float side = max(fromLot.x, fromLot.y);
      float far = max(abs(vSpot.x), abs(vSpot.y));
      float soft = fwidth(side) + 0.001;
      float isLot = step(far, edge) * step(${float(PLAZA_HALF)}, far);
      float isInner = isLot * step(side, ${float(LOT_SIZE / 2 - PAVEMENT)});
      float isGrass = isInner * step(13.5, distance(vSpot, bare));
      float isStone = max(step(far, ${float(PLAZA_HALF)}) * step(${float(PLAZA_OUTER_R + 4.5)}, length(vSpot)), isLot * step(side, 11.0) - isInner);
      float slab = texture2D(detail, vSpot / 4.0).r;
      float blade = texture2D(detail, vSpot / 3.0).g;
      float grit = texture2D(detail, vSpot / 4.0).b * 0.6 + texture2D(detail, vSpot / 23.0).b * 0.4;
      diffuseColor.rgb *= 2.0 * mix(mix(grit, blade, isGrass), slab, isStone);
      float line = 1.0 - smoothstep(0.16, 0.16 + soft, abs(side - 11.0));
      line = max(line * isLot, 1.0 - smoothstep(0.3, 0.3 + soft, abs(far - ${float(PLAZA_HALF)})));
      float bed = (1.0 - smoothstep(0.07, 0.07 + soft, abs(side - ${float(LOT_SIZE / 2 - PAVEMENT)}))) * isLot;
      diffuseColor.rgb = mix(diffuseColor.rgb, kerb * (0.35 + diffuseColor.rgb), line * 0.8);
      diffuseColor.rgb *= 1.0 - 0.35 * bed;
      // The middle line of a road: three units painted, three left bare.
      vec2 middle = abs(mod(vSpot + ${float(LOT_PITCH / 2)}, ${float(LOT_PITCH)}) - ${float(LOT_PITCH / 2)});
      vec2 dash = step(3.0, mod(vSpot.yx + edge, 6.0));
      vec2 stripe = (1.0 - smoothstep(0.11, 0.11 + soft, middle)) * dash * min(1.0, 0.22 / soft);
      float isRoad = isLot * step(11.0, side);
      diffuseColor.rgb = mix(diffuseColor.rgb, paint * (0.3 + 1.4 * diffuseColor.rgb), max(stripe.x, stripe.y) * isRoad);
      diffuseColor.rgb *= mix(dunes(vSpot), 1.0, step(far, edge));`,
  })
}

/** Lays slabs over a flat surface that is not part of the ground's map, such as the path to the arena. */
export function paved(material: MeshLambertMaterial, detail: DataTexture): MeshLambertMaterial {
  withSpots(material, {
    uniforms: { detail: { value: detail } },
    before: 'uniform sampler2D detail;',
    at: 'color_fragment',
    code: 'diffuseColor.rgb *= 2.0 * texture2D(detail, vSpot / 4.0).r;',
  })
  return material
}
