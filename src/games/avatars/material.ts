// How people are drawn: soft steps of light, shadows that lean to violet, a pale rim, a ring of shine on the hair, and
// an ink line round everything. A number in each point tells cloth, hair and face apart, so that a whole body is drawn
// at once.
import {
  BackSide,
  BufferAttribute,
  type BufferGeometry,
  DataTexture,
  DoubleSide,
  LinearFilter,
  MathUtils,
  MeshBasicMaterial,
  MeshToonMaterial,
  RedFormat,
  type Texture,
  Vector4,
  type WebGLRenderer,
} from 'three'
import { forAll } from '../world3d/track.ts'

export const SURFACES = { cloth: 0, hair: 1, face: 2 } as const
export type Surface = keyof typeof SURFACES

export function markSurface(part: BufferGeometry, surface: Surface): void {
  const marks = new Uint8Array(part.getAttribute('position').count).fill(SURFACES[surface])
  part.setAttribute('surface', new BufferAttribute(marks, 1))
}

/** How bright a surface is, by its angle to the lamp: four tones with soft borders. */
function lightSteps(): DataTexture {
  const tones = new Uint8Array(256)
  const step = (at: number, edge: number, soft: number) => MathUtils.smoothstep(at / 255, edge - soft, edge + soft)
  for (let at = 0; at < tones.length; at++)
    tones[at] = 255 * (0.1 + 0.42 * step(at, 0.5, 0.07) + 0.36 * step(at, 0.72, 0.09) + 0.12 * step(at, 0.93, 0.05))
  const texture = new DataTexture(tones, tones.length, 1, RedFormat)
  texture.minFilter = texture.magFilter = LinearFilter
  texture.needsUpdate = true
  return texture
}
const STEPS = lightSteps()

const PICTURES = /* glsl */ `
  float isHair = step(0.5, vSurface) * (1.0 - step(1.5, vSurface));
  vec3 face = texture2D(map, vMapUv, -1.0).rgb; // sharper than it should be: from afar eyes would be a blur
  vec3 strands = texture2D(hairPicture, vMapUv).rgb;
  float drawn = step(1.5, vSurface) * smoothstep(0.02, 0.2, distance(face, vColor.rgb)); // features, not skin
  diffuseColor.rgb *= vSurface > 1.5 ? face : vColor.rgb * mix(vec3(1.0), strands, isHair);
`
const ONLY_BODY_FLASHES = /* glsl */ `
  totalEmissiveRadiance *= (1.0 - isHair) * (1.0 - drawn);
`
const HOUSE_LIGHT = /* glsl */ `
  float own = max(0.02, dot(diffuseColor.rgb, vec3(0.33)));
  float direct = dot(reflectedLight.directDiffuse, vec3(0.33)) / own;
  float lit = smoothstep(0.0, 0.4, direct + dot(reflectedLight.indirectDiffuse, vec3(0.33)) / own); // nothing shines at night
  float dark = 1.0 - smoothstep(0.05, 0.75, direct);
  float ring = dot(normal, normalize(vec3(-0.35, 0.75, 0.55)));
  float shine = isHair * smoothstep(0.8, 0.88, ring) * (1.0 - smoothstep(0.93, 0.98, ring));
  outgoingLight += lit * shine * (0.035 + 0.5 * diffuseColor.rgb);
  outgoingLight *= 1.0 + 0.5 * drawn * smoothstep(0.5, 0.9, min(diffuseColor.r, min(diffuseColor.g, diffuseColor.b))); // eyes are seen from across the street
  outgoingLight *= mix(vec3(1.0), vec3(0.93, 0.79, 1.04), dark);
  float edge = 1.0 - clamp(dot(normal, normalize(vViewPosition)), 0.0, 1.0);
  float rim = smoothstep(0.55, 0.8, edge) * smoothstep(0.2, 0.7, dot(normal, vec3(0.83, 0.36, -0.42)));
  outgoingLight += lit * rim * (0.10 + 0.42 * diffuseColor.rgb) * vec3(1.0, 0.86, 0.78);
  float black = 1.0 - smoothstep(0.0, 0.06, dot(diffuseColor.rgb, vec3(0.33))); // black cloth still has folds
  outgoingLight += lit * black * (1.0 - dark) * vec3(0.030, 0.024, 0.045);
`

interface BodyMaterial {
  material: MeshToonMaterial
  setHairPicture(picture: Texture): void
}

/**
 * Each person needs a material of their own, for their face and for the flash when they are hurt. All these materials
 * share one shader.
 */
export function bodyMaterial(face: Texture): BodyMaterial {
  const hairPicture: { value: Texture | null } = { value: null }
  const material = new MeshToonMaterial({ gradientMap: STEPS, vertexColors: true, map: face, side: DoubleSide })
  material.onBeforeCompile = (shader) => {
    shader.uniforms.hairPicture = hairPicture
    shader.vertexShader = `attribute float surface;\nvarying float vSurface;\n${shader.vertexShader.replace(
      '#include <uv_vertex>',
      '#include <uv_vertex>\nvSurface = surface;',
    )}`
    shader.fragmentShader = `uniform sampler2D hairPicture;\nvarying float vSurface;\n${shader.fragmentShader
      .replace('#include <map_fragment>', '')
      .replace('#include <color_fragment>', PICTURES)
      .replace('#include <emissivemap_fragment>', ONLY_BODY_FLASHES)
      .replace('#include <opaque_fragment>', `${HOUSE_LIGHT}\n#include <opaque_fragment>`)}`
  }
  material.customProgramCacheKey = () => 'avatar'
  return {
    material,
    setHairPicture: (picture) => {
      hairPicture.value = picture
    },
  }
}

const LINE_PIXELS = 1.5
/** The widest that the ink line may be on a body. Without this limit, people who are far away would be all ink. */
const LINE_METRES = 0.009

const lineWidth = { value: 0 }
const viewport = new Vector4()

/** Fits the ink line to the screen. Called before each draw. */
export function fitInk(renderer: WebGLRenderer): void {
  lineWidth.value = (2 * LINE_PIXELS * renderer.getPixelRatio()) / renderer.getCurrentViewport(viewport).w
}

/** Draws the ink line: the back faces of a body, pushed outward so that only their rim shows. */
export const INK = forAll(new MeshBasicMaterial({ color: '#1c1024', side: BackSide }))
INK.onBeforeCompile = (shader) => {
  shader.uniforms.lineWidth = lineWidth
  shader.vertexShader = `uniform float lineWidth;\n${shader.vertexShader.replace(
    '#include <project_vertex>',
    `#include <project_vertex>
    gl_Position = projectionMatrix * (mvPosition - vec4(0.0, 0.0, 0.025, 0.0)); // a nose or a button gets no line
    vec2 away = -(projectionMatrix * vec4(transformedNormal, 0.0)).xy; // the normals of back faces point the other way
    vec2 square = vec2(projectionMatrix[0][0] / projectionMatrix[1][1], 1.0);
    gl_Position.xy += normalize(away + 1e-5) * square * min(lineWidth * gl_Position.w, ${LINE_METRES} * projectionMatrix[1][1]);`,
  )}`
}
INK.customProgramCacheKey = () => 'avatar-ink'
