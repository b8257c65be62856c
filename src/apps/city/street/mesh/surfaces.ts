// The materials of walls, roofs and ground: grey patterns that are laid over the colours.
import {
  DataArrayTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  type Material,
  RedFormat,
  RepeatWrapping,
  UnsignedByteType,
} from 'three'
import { cellHash } from '../../map/sprites/colours.ts'

const SIZE = 256
/** Units that a pattern covers. */
const COVERS = 4

/**
 * A random-looking number from 0 to 1 for each cell of a grid. The grid repeats, so that copies of a pattern fit
 * together.
 */
const cell = (x: number, y: number, many: number, seed: number) =>
  (cellHash(((x % many) + many) % many, ((y % many) + many) % many, seed) % 1000) / 1000

/** Soft patches, `many` along each side of the pattern. */
function cloud(u: number, v: number, many: number, seed: number): number {
  const x = u * many
  const y = v * many
  const a = Math.floor(x)
  const b = Math.floor(y)
  const ease = (t: number) => t * t * (3 - 2 * t)
  const s = ease(x - a)
  const t = ease(y - b)
  const row = (at: number) => cell(a, at, many, seed) * (1 - s) + cell(a + 1, at, many, seed) * s
  return row(b) * (1 - t) + row(b + 1) * t
}

const grit = (u: number, v: number, seed: number) => cell(Math.floor(u * SIZE), Math.floor(v * SIZE), SIZE, seed) - 0.5
const rest = (value: number) => value - Math.floor(value)

/** Rows of stones, each stone a little lighter or darker. `gap` is how much of a stone's place the joint takes. */
function courses(u: number, v: number, across: number, rows: number, gap: readonly [number, number], depth: number) {
  const row = Math.floor(v * rows)
  const x = u * across + (row % 2) / 2
  const s = rest(x)
  const t = rest(v * rows)
  if (s < gap[0] || t < gap[1]) return 1 - 1.6 * depth
  // The upper edge of each stone is lighter.
  return 1 + depth * (cell(Math.floor(x), row, across * rows, 5) - 0.5) * 1.4 + (t > 0.88 ? 0.5 * depth : 0)
}

/** How light a point is: 1 leaves the colour as it is. (u, v) runs from 0 to 1, v upwards. */
const PATTERNS = {
  plain: (u, v) => 0.94 + 0.12 * cloud(u, v, 5, 1) + 0.03 * grit(u, v, 2),
  brick: (u, v) => courses(u, v, 8, 16, [0.07, 0.14], 0.14) + 0.06 * grit(u, v, 3),
  boards(u, v) {
    const t = rest(v * 12)
    // Each board's lower edge throws a shadow on the next.
    const edge = t > 0.86 ? 0.74 : 0.95 + 0.09 * t
    return edge + 0.05 * (cloud(u, v * 6, 24, 4) - 0.5) + 0.03 * grit(u, v, 5)
  },
  panels(u, v) {
    const isJoint = rest(u * 2) < 0.012 || rest(v * 2) < 0.014
    return (isJoint ? 0.8 : 1) + 0.07 * (cloud(u, v, 6, 6) - 0.5) + 0.02 * grit(u, v, 7)
  },
  tiles: (u, v) => courses(u, v, 10, 10, [0.06, 0.2], 0.2) + 0.05 * grit(u, v, 8),
  lawn: (u, v) => 0.98 + 0.26 * (cloud(u, v, 7, 9) - 0.5) + 0.3 * (cloud(u, v, 46, 10) - 0.5) + 0.26 * grit(u, v, 11),
  slabs: (u, v) => courses(u, v, 4, 4, [0.03, 0.03], 0.1) + 0.06 * grit(u, v, 12),
  asphalt: (u, v) => 0.98 + 0.14 * (cloud(u, v, 5, 13) - 0.5) + 0.3 * grit(u, v, 14),
  earth: (u, v) => 0.98 + 0.3 * (cloud(u, v, 6, 15) - 0.5) + 0.2 * (cloud(u, v, 23, 16) - 0.5) + 0.2 * grit(u, v, 17),
  water: (u, v) => 0.96 + 0.16 * (cloud(u, v, 9, 18) - 0.5) + 0.14 * (cloud(u, v * 3, 21, 19) - 0.5),
  /**
   * `glass` and `window` have no pattern: the shader makes both reflect the sky, and draws a frame around each window.
   */
  glass: () => 1,
  window: () => 1,
} as const satisfies Readonly<Record<string, (u: number, v: number) => number>>

export type Surface = keyof typeof PATTERNS
const NAMES = Object.keys(PATTERNS) as Surface[]
const NUMBERS = new Map(NAMES.map((name, at) => [name, at]))

export const surfaceNumber = (surface: Surface): number => NUMBERS.get(surface) ?? 0

export function surfaceTexture(): DataArrayTexture {
  const data = new Uint8Array(SIZE * SIZE * NAMES.length)
  let at = 0
  for (const name of NAMES) {
    const toneAt: (u: number, v: number) => number = PATTERNS[name]
    for (let y = 0; y < SIZE; y++)
      for (let x = 0; x < SIZE; x++) data[at++] = Math.max(0, Math.min(255, 128 * toneAt(x / SIZE, y / SIZE)))
  }
  const texture = new DataArrayTexture(data, SIZE, SIZE, NAMES.length)
  Object.assign(texture, { format: RedFormat, type: UnsignedByteType, magFilter: LinearFilter, anisotropy: 8 })
  Object.assign(texture, { minFilter: LinearMipmapLinearFilter, generateMipmaps: true })
  texture.wrapS = texture.wrapT = RepeatWrapping
  texture.needsUpdate = true
  return texture
}

const float = (value: number) => value.toFixed(4)

const isLayer = (surface: Surface) => `(layer == ${float(surfaceNumber(surface))})`

/** Draws a window: its frame, a bar down the middle, and a shadow at the top. */
const WINDOW = `
  vec2 soft = fwidth(vPart) + 0.0001;
  vec2 rim = smoothstep(vec2(0.11) - soft, vec2(0.11) + soft, min(vPart, 1.0 - vPart));
  float bar = smoothstep(0.03 - soft.x, 0.03 + soft.x, abs(vPart.x - 0.5));
  float pane = rim.x * rim.y * bar;
  diffuseColor.rgb *= 1.0 - 0.4 * smoothstep(0.7, 0.9, vPart.y);
  diffuseColor.rgb = mix(vec3(0.62, 0.58, 0.5), diffuseColor.rgb, pane);`

/** Glass and water reflect the sky and its clouds, most of all when seen at a flat angle. */
const MIRROR = `
  float flatly = abs(dot(normalize(vViewPosition), normalize(vNormal)));
  float clouds = smoothstep(0.44, 0.56, texture(surfaces, vec3(vLaid.x / 61.0, vLaid.y / 43.0, ${float(surfaceNumber('plain'))})).r);
  vec3 seen = mix(vec3(0.24, 0.37, 0.55), vec3(0.62, 0.72, 0.82), clouds);
  float share = ${isLayer('water')} ? 0.22 : 0.5;
  diffuseColor.rgb = mix(diffuseColor.rgb, seen, 0.1 + share * pow(1.0 - flatly, 2.0));`

/** Lays the patterns over a material's colours, aligned with each triangle. Walls get darker towards the ground. */
export function withSurfaces<Of extends Material>(material: Of, surfaces: DataArrayTexture, isLit = true): Of {
  material.onBeforeCompile = (shader) => {
    shader.uniforms.surfaces = { value: surfaces }
    const varyings = 'varying vec3 vLaid; varying vec2 vPart; varying float vFoot;'
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', `#include <common>\nattribute vec3 surface; ${varyings}`)
      .replace(
        '#include <begin_vertex>',
        `#include <begin_vertex>
        vec3 along = abs(normal.y) > 0.99 ? vec3(1.0, 0.0, 0.0) : normalize(vec3(normal.z, 0.0, -normal.x));
        vLaid = vec3(dot(position, along), dot(position, cross(normal, along)), surface.x);
        vPart = surface.yz;
        vFoot = abs(normal.y) < 0.5 ? max(position.y, 0.0) : 9.0;`,
      )
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', `#include <common>\nuniform mediump sampler2DArray surfaces; ${varyings}`)
      .replace(
        '#include <color_fragment>',
        `#include <color_fragment>
        float layer = floor(vLaid.z + 0.5);
        diffuseColor.rgb *= 2.0 * texture(surfaces, vec3(vLaid.xy / ${float(COVERS)}, layer)).r;
        diffuseColor.rgb *= mix(0.66, 1.0, smoothstep(0.0, 1.8, vFoot));
        ${isLit ? `if (${isLayer('glass')} || ${isLayer('window')} || ${isLayer('water')}) {${MIRROR}}` : ''}
        if (${isLayer('window')}) {${WINDOW}}`,
      )
  }
  material.customProgramCacheKey = () => `street ${isLit}`
  return material
}
