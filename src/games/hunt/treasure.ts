// How a prize shines: a cut gem, and a soft beam of light that is seen from afar.
import {
  AdditiveBlending,
  CanvasTexture,
  DataTexture,
  DoubleSide,
  IcosahedronGeometry,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  SRGBColorSpace,
} from 'three'
import { forAll } from '../world3d/track.ts'

/** How bright the facets are, one after the other. */
const TONES = [255, 150, 215, 110, 240, 180, 130]

/** Gives each facet one of the `TONES`; otherwise the glowing gem would be a flat yellow spot. */
export function gemShape(): IcosahedronGeometry {
  const gem = new IcosahedronGeometry(0.42)
  const tones = gem.getAttribute('uv')
  for (let corner = 0; corner < tones.count; corner++)
    tones.setXY(corner, ((Math.floor(corner / 3) % TONES.length) + 0.5) / TONES.length, 0.5)
  return gem
}

let facets: DataTexture | undefined

export function gemSurface(): MeshStandardMaterial {
  if (!facets) {
    facets = forAll(new DataTexture(new Uint8Array(TONES.flatMap((tone) => [tone, tone, tone, 255])), TONES.length, 1))
    facets.colorSpace = SRGBColorSpace
    facets.needsUpdate = true
  }
  return new MeshStandardMaterial({
    color: '#ffd36a',
    emissive: '#ffb020',
    emissiveIntensity: 0.9,
    map: facets,
    emissiveMap: facets,
    roughness: 0.25,
    metalness: 0.3,
    flatShading: true,
  })
}

/** The beam is flat, so keep it turned towards the player. */
export const beamShape = (): PlaneGeometry => new PlaneGeometry(0.7, 36)

let soft: CanvasTexture | undefined

/** The picture of the beam, brightest in its middle and near the ground. */
function softBeam(): CanvasTexture {
  if (soft) return soft
  const canvas = document.createElement('canvas')
  canvas.width = 32
  canvas.height = 64
  const pen = canvas.getContext('2d')
  if (pen) {
    const across = pen.createLinearGradient(0, 0, 32, 0)
    for (const [at, light] of [0, 0.12, 0.5, 1, 0.5, 0.12, 0].entries())
      across.addColorStop(at / 6, `rgb(255 255 255 / ${light})`)
    pen.fillStyle = across
    pen.fillRect(0, 0, 32, 64)
    const up = pen.createLinearGradient(0, 0, 0, 64)
    up.addColorStop(0, 'rgb(0 0 0 / 0%)')
    up.addColorStop(0.7, 'rgb(0 0 0 / 100%)')
    pen.globalCompositeOperation = 'destination-in'
    pen.fillStyle = up
    pen.fillRect(0, 0, 32, 64)
  }
  soft = forAll(new CanvasTexture(canvas))
  return soft
}

export const beamLight = (): MeshBasicMaterial =>
  new MeshBasicMaterial({
    map: softBeam(),
    color: '#ffd36a',
    transparent: true,
    depthWrite: false,
    blending: AdditiveBlending,
    side: DoubleSide,
  })
