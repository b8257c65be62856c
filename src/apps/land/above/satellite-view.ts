// Draws the land from above on a WebGL canvas under the map.

import { messageOf } from '#common/errors.ts'
import type { DistrictStore } from '#games/land/district-store.ts'
import type { Camera, MapSize } from '../map/camera.ts'
import { CellTextures, type Mark, paletteTexels } from './cell-textures.ts'
import { COUNTRY_SIDE } from './country.ts'
import { GROUND_SHADER, GROUND_VERTEX } from './ground-shader.ts'

const SAMPLERS = ['cellTex', 'farTex', 'markTex', 'palTex', 'landTex'] as const
const UNIFORMS = ['uCenter', 'uCell', 'uSize', 'uTex', 'uR', 'uMarks'] as const
type Uniform = (typeof UNIFORMS)[number]

interface Shot {
  readonly camera: Camera
  readonly size: MapSize
  readonly ratio: number
  /** Whether to show in colour who holds the land and what is for sale. */
  readonly marks: boolean
}

export interface SatelliteView {
  /** Makes the textures large enough for this district. */
  size(height: number): void
  /** Tells how far the chain goes. Districts up to there that were not read yet are covered with clouds. */
  world(height: number): void
  put(store: DistrictStore, from: number, end: number): void
  marks(marks: readonly Mark[]): void
  draw(shot: Shot): void
}

function compile(gl: WebGLRenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)
  if (!shader) throw new Error('the shader did not compile')
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS))
    throw new Error(gl.getShaderInfoLog(shader) || 'the shader did not compile')
  return shader
}

function link(gl: WebGLRenderingContext): WebGLProgram {
  const program = gl.createProgram()
  gl.attachShader(program, compile(gl, gl.VERTEX_SHADER, GROUND_VERTEX))
  gl.attachShader(program, compile(gl, gl.FRAGMENT_SHADER, GROUND_SHADER))
  gl.linkProgram(program)
  if (!gl.getProgramParameter(program, gl.LINK_STATUS))
    throw new Error(gl.getProgramInfoLog(program) || 'the shader did not link')
  return program
}

/** Returns null if this device can't draw the land from above; the map then only has its grid. */
export function createSatelliteView(canvas: HTMLCanvasElement): SatelliteView | null {
  const gl = canvas.getContext('webgl', {
    antialias: false,
    alpha: false,
    depth: false,
    stencil: false,
    preserveDrawingBuffer: true,
  })
  if (!gl?.getExtension('OES_standard_derivatives')) return null
  try {
    return viewOn(gl, link(gl))
  } catch (error) {
    console.warn('[velmora] the view from above is not available here:', messageOf(error))
    return null
  }
}

function viewOn(gl: WebGLRenderingContext, program: WebGLProgram): SatelliteView {
  const land = new CellTextures()
  // biome-ignore lint/correctness/useHookAtTopLevel: this is a function of WebGL, not a React hook.
  gl.useProgram(program)
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 1, -1, -1, 1, -1, 1, 1, -1, 1, 1]), gl.STATIC_DRAW)
  const corner = gl.getAttribLocation(program, 'a')
  gl.enableVertexAttribArray(corner)
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0)
  const places = Object.fromEntries(UNIFORMS.map((name) => [name, gl.getUniformLocation(program, name)])) as Record<
    Uniform,
    WebGLUniformLocation | null
  >

  // Mipmaps are made for two textures only: the colours from far away and the marks.
  const isSmooth = (unit: number) => unit === 1 || unit === 2
  for (const [unit, name] of SAMPLERS.entries()) {
    gl.activeTexture(gl.TEXTURE0 + unit)
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture())
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE)
    const near = name === 'landTex' || isSmooth(unit) ? gl.LINEAR : gl.NEAREST
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, isSmooth(unit) ? gl.LINEAR_MIPMAP_LINEAR : near)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, near)
    gl.uniform1i(gl.getUniformLocation(program, name), unit)
  }
  const upload = (unit: number, wide: number, high: number, texels: Uint8Array) => {
    gl.activeTexture(gl.TEXTURE0 + unit)
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, wide, high, 0, gl.RGBA, gl.UNSIGNED_BYTE, texels)
    if (isSmooth(unit)) gl.generateMipmap(gl.TEXTURE_2D)
  }
  const uploadSquare = (unit: number, { buffer }: Uint32Array<ArrayBuffer>) =>
    upload(unit, land.side, land.side, new Uint8Array(buffer))
  upload(3, 32, 1, paletteTexels())

  let last = ''
  return {
    size: (height) => land.size(height),
    world: (height) => land.world(height),
    put: (store, from, end) => land.put(store, from, end),
    marks: (marks) => land.marks(marks),
    draw: ({ camera: { cx, cy, cell }, size, ratio, marks }) => {
      if (land.side === 0) return
      const wide = Math.max(1, Math.round(size.width * ratio))
      const high = Math.max(1, Math.round(size.height * ratio))
      const shot = [cx, cy, cell, wide, high, ratio, marks].join(' ')
      if (shot === last && !land.dirty.cells && !land.dirty.marks) return
      last = shot
      if (land.dirty.cells) {
        uploadSquare(0, land.cells)
        uploadSquare(1, land.far)
        const country = land.country.texels()
        if (country) upload(4, COUNTRY_SIDE, COUNTRY_SIDE, country)
      }
      if (land.dirty.marks) uploadSquare(2, land.marked)
      land.dirty = { cells: false, marks: false }
      if (gl.canvas.width !== wide) gl.canvas.width = wide
      if (gl.canvas.height !== high) gl.canvas.height = high
      gl.viewport(0, 0, wide, high)
      gl.uniform2f(places.uCenter, cx, cy)
      gl.uniform1f(places.uCell, cell * ratio)
      gl.uniform2f(places.uSize, wide, high)
      gl.uniform1f(places.uTex, land.side)
      gl.uniform1f(places.uR, land.middle)
      gl.uniform1f(places.uMarks, marks ? 1 : 0)
      gl.drawArrays(gl.TRIANGLES, 0, 6)
    },
  }
}
