// The light, the sky and the colours of the city, where it is always evening: the sun is low in the west, and the
// shadows are violet. Use the colours from the table here, because they were chosen to go together.
import {
  AmbientLight,
  BackSide,
  Color,
  CylinderGeometry,
  DirectionalLight,
  Float32BufferAttribute,
  Fog,
  Group,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  RepeatWrapping,
  type Scene,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
} from 'three'
import type { Breathe } from '#common/clock.ts'
import { blankTexture, type Pen, paintedTexture, parkMiller } from './painting.ts'
import type { Track } from './track.ts'

export const TONES = {
  sand: '#f2c89c',
  sandLight: '#ffe2bd',
  sandDark: '#cf9a76',
  asphalt: '#6b5a72',
  road: '#78657c',
  line: '#e8cfae',
  kerb: '#e6d0b4',
  pavement: '#c9b19b',
  grass: '#93a35a',
  grassDark: '#66794a',
  plaza: '#f6e2c4',
  joint: '#c4a68a',
  stone: '#fff0d8',
  stoneDark: '#cdb39b',
  gold: '#f3b95a',
  trunk: '#7d5741',
  frond: '#86a854',
  frondTip: '#c9c46a',
  water: '#2b7f9c',
  wood: '#8c5f3f',
  iron: '#3a3044',
  lamp: '#ffd08a',
  ink: '#2a1d30',
} as const

/** Where the sunlight comes from. Painted shadows have to point away from it. */
export const SUN = [-320, 110, -110] as const

const HORIZON = new Color().setHSL(22 / 360, 0.75, 0.62)
const MIDDLE = new Color().setHSL(268 / 360, 0.35, 0.3)
const ZENITH = new Color().setHSL(238 / 360, 0.55, 0.12)

export function lightScene(scene: Scene): void {
  scene.fog = new Fog(0xc58c72, 190, 760)
  const sun = new DirectionalLight(0xffcf9e, 1.3)
  sun.position.set(...SUN)
  scene.add(new HemisphereLight(0xffe4c8, 0x51476a, 1.15), sun, new AmbientLight(0xffffff, 0.32))
}

/**
 * Makes the haze begin further away when the eye is further away. Seen from above, haze that begins at 190 would hide
 * half of a large city.
 */
export function hazeFrom(scene: Scene, distance: number): void {
  if (scene.fog instanceof Fog) Object.assign(scene.fog, { near: Math.max(190, 0.85 * distance), far: 760 + distance })
}

/** The sky as a dome. Its colour changes from warm to violet just above the roofs. */
export function skyDome(radius: number, track: Track): Mesh {
  const sphere = track(new SphereGeometry(radius, 32, 48))
  const position = sphere.getAttribute('position')
  const tones: number[] = []
  const tone = new Color()
  for (let at = 0; at < position.count; at++) {
    const up = position.getY(at) / radius
    if (up <= 0.18) tone.lerpColors(HORIZON, MIDDLE, Math.max(0, (up + 0.05) / 0.23))
    else tone.lerpColors(MIDDLE, ZENITH, Math.min(1, (up - 0.18) / 0.6))
    tones.push(tone.r, tone.g, tone.b)
  }
  sphere.setAttribute('color', new Float32BufferAttribute(tones, 3))
  const material = track(new MeshBasicMaterial({ vertexColors: true, side: BackSide, fog: false, depthWrite: false }))
  const dome = new Mesh(sphere, material)
  dome.renderOrder = -2
  return dome
}

/**
 * The colour of the sky for shaders, such as that of water. `up` is the y of the direction to look in, a vector of
 * length 1.
 */
export const SKY_IN_SHADER = `
  vec3 skyAt(float up) {
    vec3 horizon = ${vec3(HORIZON)}; vec3 middle = ${vec3(MIDDLE)}; vec3 zenith = ${vec3(ZENITH)};
    return up <= 0.18 ? mix(horizon, middle, max(0.0, (up + 0.05) / 0.23)) : mix(middle, zenith, min(1.0, (up - 0.18) / 0.6));
  }`

function vec3({ r, g, b }: Color): string {
  return `vec3(${[r, g, b].map((part) => part.toFixed(4)).join(', ')})`
}

/** The sky with its sun and clouds. */
export async function skyAndSun(track: Track, breathe: Breathe): Promise<Group> {
  const group = new Group().add(skyDome(900, track))
  await breathe()
  const glow = paintedTexture(256, 256, (pen, size) => {
    const half = size / 2
    const light = pen.createRadialGradient(half, half, 0, half, half, half)
    light.addColorStop(0, 'rgb(255 246 214)')
    light.addColorStop(0.3, 'rgb(255 232 178)')
    light.addColorStop(0.32, 'rgb(255 190 120 / 0.8)')
    light.addColorStop(0.42, 'rgb(255 160 96 / 0.5)')
    light.addColorStop(0.7, 'rgb(255 140 96 / 0.16)')
    light.addColorStop(1, 'rgb(255 130 96 / 0)')
    pen.fillStyle = light
    pen.fillRect(0, 0, size, size)
  })
  await breathe()
  const sun = new Sprite(track(new SpriteMaterial({ map: track(glow), fog: false, depthWrite: false })))
  sun.position.set(-780, 80, -240)
  sun.scale.set(190, 190, 1)
  sun.renderOrder = -1
  return group.add(sun, await clouds(track, breathe))
}

/** Thin clouds low over the horizon, lit from below. They don't move. */
async function clouds(track: Track, breathe: Breathe): Promise<Mesh> {
  const strip = track(blankTexture(2048, 256))
  strip.wrapS = RepeatWrapping
  const pen = strip.image.getContext('2d')
  // The browser finds memory for a canvas when it is first used, which takes long.
  pen?.clearRect(0, 0, 2048, 256)
  await breathe()
  const next = parkMiller(23)
  const unit = () => (next() % 10000) / 10000
  for (let bank = 0; pen && bank < 26; bank++) {
    paintBank(pen, unit)
    await breathe()
  }
  const band = track(new CylinderGeometry(860, 860, 330, 48, 1, true))
  const look = { map: strip, transparent: true, side: BackSide, fog: false, depthWrite: false }
  const mesh = new Mesh(band, track(new MeshBasicMaterial(look)))
  mesh.position.y = 190
  mesh.renderOrder = -1
  return mesh
}

function paintBank(pen: Pen, unit: () => number): void {
  const { width, height } = pen.canvas
  const x = unit() * width
  const y = 40 + unit() ** 0.7 * 170
  const long = 90 + unit() * 260
  const low = y / height
  const lit = `rgb(255 ${Math.round(178 + 30 * low)} ${Math.round(168 - 30 * low)} / 0.3)`
  for (let streak = 0; streak < 16; streak++) {
    const sx = x + (unit() - 0.5) * long
    const sy = y + (unit() - 0.5) * 20
    const rx = long * (0.14 + unit() * 0.3)
    const ry = 2 + unit() * 5
    // The ends of the strip meet, so paint a cloud that crosses one end at the other end, too.
    for (const shift of [-width, 0, width]) {
      if (sx + shift + rx < 0 || sx + shift - rx > width) continue
      pen.save()
      pen.translate(sx + shift, sy)
      pen.scale(rx, ry)
      const puff = pen.createRadialGradient(0, 0.25, 0, 0, 0, 1)
      puff.addColorStop(0, lit)
      puff.addColorStop(1, 'rgb(214 132 160 / 0)')
      pen.fillStyle = puff
      pen.fillRect(-1, -1, 2, 2)
      pen.restore()
    }
  }
}
