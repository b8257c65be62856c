// The fog and the light in the maze: the light of the district, the player's lamp, the nearest torches, and the last
// explosion or fire.
import { AmbientLight, Color, Fog, type PerspectiveCamera, PointLight, type Scene } from 'three'
import { districtLighting, isDarkDistrict } from '#games/draws/variety.ts'
import type { MazeDistrict, TorchPlace } from '../layout/types.ts'
import type { Fight } from '../shots/fight.ts'
import { biomeLook, DEFAULT_LOOK, fogOf } from './look.ts'

const HEAD = { color: DEFAULT_LOOK.light, strength: 1.1, reach: 60, far: 90, dark: 40 }
const TORCH = { color: '#ff9a4a', strength: 45, reach: 40, count: 4, seen: 80 }
/** How far a torch's light is from the torch. Nearer to the wall, the light would make a white spot there. */
const TORCH_OUT = { aside: 2, up: 0.8 }
const FLASH = { seconds: 0.07, strength: 80 }
/**
 * The light of an explosion or a fire. It replaces a torch's light, because an extra light would slow down every frame.
 */
const BLAST = { color: '#ffa050', strength: 400, reach: 50, seconds: 0.35 }
const FOG_TONE = 0.35
const DARK = { fog: '#050407', near: 5, far: 45, bright: 0.16 }
const BRIGHT = { plain: 0.5, goggles: 1.4 }
/** With night vision, people see this many times farther through the fog. */
const CLEARER = 2.5

export class Lights {
  readonly ambient = new AmbientLight('#ffffff', BRIGHT.plain)
  /** The player's lamp. Its light hardly fades over the first half of its reach. */
  readonly head = new PointLight(HEAD.color, HEAD.strength, HEAD.reach, 0)
  private readonly torches = Array.from({ length: TORCH.count }, () => new PointLight(TORCH.color, 0, TORCH.reach))
  private readonly fog = new Fog(DEFAULT_LOOK.fog, 45, 355)
  private readonly near: { torch: TorchPlace; away: number }[] = []
  private readonly flashColor = new Color()
  private readonly torchColor = new Color(TORCH.color)
  private flash = 0
  private shimmer = 0
  private time = 0
  /** The colour of the player's lamp in this district, while no shot changes it. */
  readonly base = new Color(HEAD.color)

  constructor(
    scene: Scene,
    private readonly camera: PerspectiveCamera,
  ) {
    camera.add(this.head)
    scene.add(this.ambient, ...this.torches)
    scene.fog = this.fog
    scene.background = this.fog.color
    this.fog.color.set(DEFAULT_LOOK.fog).multiplyScalar(FOG_TONE)
  }

  /** How far the player can see, in units. */
  get reach(): number {
    return this.fog.far
  }

  /** Call this when the player enters a district, or when night vision begins or ends. */
  enter(district: MazeDistrict, hasGoggles: boolean): void {
    const look = biomeLook(district)
    const { near, far } = fogOf(look)
    const lighting = districtLighting(district)
    const clear = hasGoggles ? CLEARER : 1
    const isDark = isDarkDistrict(district) && !hasGoggles
    this.fog.near = isDark ? DARK.near : near * clear
    this.fog.far = isDark ? DARK.far : far * clear
    if (isDark) this.fog.color.set(DARK.fog)
    else this.fog.color.set(look.fog).multiplyScalar(FOG_TONE)
    this.camera.far = this.fog.far + 20
    this.camera.updateProjectionMatrix()

    this.ambient.color.set(lighting?.ambient ?? '#ffffff')
    const bright = isDark ? DARK.bright : (lighting?.bright ?? BRIGHT.plain)
    this.ambient.intensity = hasGoggles ? BRIGHT.goggles : bright
    this.torchColor.set(lighting?.torch ?? TORCH.color)
    this.base.set(lighting?.light ?? look.light)
    this.head.color.copy(this.base)
    this.head.distance = isDark ? HEAD.dark : look.height > 12 ? HEAD.far : HEAD.reach
    this.shimmer = lighting?.shimmer ?? 0
  }

  /** Makes the player's lamp flash for a moment, in the colour of a shot. */
  flare(color: string): void {
    this.flash = FLASH.seconds
    this.flashColor.set(color)
  }

  step(
    dt: number,
    x: number,
    z: number,
    inSight: ReadonlySet<number>,
    torchesOf: (height: number) => readonly TorchPlace[],
    { torchesOut, flash }: Pick<Fight, 'torchesOut' | 'flash'>,
  ) {
    this.time += dt
    const { time, near } = this
    this.stepHead(dt)
    near.length = 0
    for (const height of inSight) {
      for (const torch of torchesOf(height)) {
        const away = Math.hypot(torch.x - x, torch.z - z)
        if (!torch.out && !torchesOut.has(torch) && away < TORCH.seen) near.push({ torch, away })
      }
    }
    near.sort((a, b) => a.away - b.away)
    for (const [i, light] of this.torches.entries()) {
      const torch = near[i]?.torch
      light.intensity = 0
      light.distance = TORCH.reach
      light.color.copy(this.torchColor)
      if (i === TORCH.count - 1 && flash.left > 0) {
        light.position.set(flash.x, flash.y, flash.z)
        light.color.set(BLAST.color)
        light.distance = BLAST.reach
        light.intensity = (BLAST.strength * flash.left) / BLAST.seconds
        continue
      }
      if (!torch) continue
      light.position.set(
        torch.x - torch.dx * TORCH_OUT.aside,
        torch.lift + 5.6 + TORCH_OUT.up,
        torch.z - torch.dy * TORCH_OUT.aside,
      )
      light.intensity = TORCH.strength * (0.82 + 0.12 * Math.sin(13 * time + 1.7 * i) + 0.06 * Math.random())
    }
  }

  private stepHead(dt: number): void {
    const { head, base, time } = this
    this.flash = Math.max(0, this.flash - dt)
    const part = this.flash / FLASH.seconds
    const shimmers = this.shimmer > 0 && part === 0
    head.intensity = HEAD.strength + FLASH.strength * part
    if (shimmers) head.intensity *= 1 + 0.2 * Math.sin(1.9 * time) * Math.sin(0.7 * time + 1)
    // Let a flash fade with the distance, or it would turn the whole room white.
    head.decay = part > 0 ? 2 : 0
    head.color.lerpColors(base, this.flashColor, part)
  }
}
