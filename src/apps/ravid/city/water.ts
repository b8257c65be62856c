// Builds the ring of water around the monument.
import { type CanvasTexture, Mesh, MeshBasicMaterial, RingGeometry } from 'three'
import type { Breathe } from '#common/clock.ts'
import { SKY_IN_SHADER, SUN, TONES } from '#games/world3d/evening.ts'
import { lying } from '#games/world3d/merge.ts'
import { paintedTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'
import { PLAZA_INNER_R, PLAZA_OUTER_R } from '../layout/places.ts'

/** Builds the water. Its waves reflect the evening sky. */
export async function ringOfWater(track: Track, breathe: Breathe): Promise<{ mesh: Mesh; tick(time: number): void }> {
  const material = track(new MeshBasicMaterial({ color: TONES.water, transparent: true, opacity: 0.94 }))
  const uniforms = { waves: { value: track(await waveNormals(breathe)) }, glow: { value: 1 }, drift: { value: 0 } }
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, uniforms)
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', '#include <common>\nvarying vec3 vSpot;')
      .replace('#include <begin_vertex>', '#include <begin_vertex>\nvSpot = (modelMatrix * vec4(position, 1.0)).xyz;')
    shader.fragmentShader = shader.fragmentShader
      .replace(
        '#include <common>',
        `#include <common>\nvarying vec3 vSpot; uniform sampler2D waves; uniform float glow, drift;${SKY_IN_SHADER}`,
      )
      .replace(
        '#include <map_fragment>',
        `vec2 slope = texture2D(waves, vSpot.xz / 7.0 + drift).xy + texture2D(waves, vSpot.zx / 4.3 - drift * 1.7).xy - 1.0;
        vec3 eye = normalize(vSpot - cameraPosition);
        vec3 back = reflect(eye, normalize(vec3(slope.x, 3.4, slope.y)));
        float clear = pow(1.0 - max(0.0, -eye.y), 3.0);
        vec3 sun = normalize(vec3(${SUN.map((part) => part.toFixed(1)).join(', ')}));
        float spark = pow(max(0.0, dot(back, sun)), 260.0);
        float rim = smoothstep(9.0, 10.5, length(vSpot.xz)) + smoothstep(5.6, 4.5, length(vSpot.xz));
        diffuseColor.rgb = mix(diffuseColor.rgb * (0.85 + 0.3 * slope.x + 0.6 * rim), skyAt(0.07 + max(0.0, back.y)), 0.08 + 0.5 * clear) * glow;
        diffuseColor.rgb += vec3(1.0, 0.66, 0.36) * spark;`,
      )
  }
  const mesh = new Mesh(track(lying(new RingGeometry(PLAZA_INNER_R, PLAZA_OUTER_R, 72))), material)
  mesh.position.y = 0.06
  return {
    mesh,
    tick(time) {
      uniforms.glow.value = 0.85 + 0.15 * Math.sin(time / 900)
      uniforms.drift.value = (time / 60000) % 1
    },
  }
}

const WAVES = 128

/** Paints the slopes of small waves into a texture that repeats without visible edges. */
async function waveNormals(breathe: Breathe): Promise<CanvasTexture> {
  // The slopes of each wave along its direction. Every wave repeats after `WAVES` pixels, whatever its direction.
  const waves = Array.from({ length: 26 }, (_, wave) => {
    const a = ((wave * 7) % 19) - 9
    const b = ((wave * 11) % 17) - 8
    const high = (0.72 / (3 + Math.hypot(a, b)) / Math.hypot(a, b, 1)) * 127
    const slopes = Float32Array.from(
      { length: WAVES },
      (_, at) => high * Math.cos((at / WAVES) * Math.PI * 2 + wave * 2.4),
    )
    return { a, b, slopes }
  })
  const picture = new ImageData(WAVES, WAVES)
  for (let y = 0; y < WAVES; y++) {
    for (let x = 0; x < WAVES; x++) {
      const at = (y * WAVES + x) * 4
      let dx = 128
      let dy = 128
      for (const { a, b, slopes } of waves) {
        const slope = slopes[(a * x + b * y) & (WAVES - 1)] ?? 0
        dx += slope * a
        dy += slope * b
      }
      picture.data[at] = dx
      picture.data[at + 1] = dy
      picture.data[at + 3] = 255
    }
    await breathe()
  }
  const texture = paintedTexture(WAVES, WAVES, (pen) => pen.putImageData(picture, 0, 0), { repeat: [1, 1] })
  texture.colorSpace = ''
  return texture
}
