// Draws doors, which open upwards, and the platforms of lifts.
import {
  BoxGeometry,
  DynamicDrawUsage,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshLambertMaterial,
  type Scene,
} from 'three'
import { spriteReady } from '#games/pixels/atlas.ts'
import { spriteTexture } from '#games/pixels/sprite-texture.ts'
import { type Belongings, belongings } from '#games/world3d/track.ts'
import { CELL_SIZE, WALL_HEIGHT } from '../layout/ground/grid.ts'
import type { DoorPlace, RisePlace } from '../layout/types.ts'
import type { Ground } from '../walk/ground.ts'
import type { Surfaces } from './surfaces.ts'

const MOST = 48
const THICK = 0.6
/** How far a door moves up when it opens, as a share of its height. */
const RISES = 0.95
/** The platform of a lift. It stands out of the floor a little. */
const PLATFORM = { wide: 9.4, thick: 0.4, proud: 0.12 }
const GAIN = 1.6

/** The picture and the colour for each kind of door. */
const LOOKS = {
  door: ['door', '#ffffff'],
  gate: ['gate', '#ffffff'],
  bars: ['door-bars', '#ffffff'],
  red: ['door-skull-red', '#ffffff'],
  blue: ['door-skull', '#9cc0ff'],
  yellow: ['door-skull', '#ffe39a'],
} as const
type Look = keyof typeof LOOKS

const lookOf = ({ lock, gated, style }: DoorPlace): Look => lock?.color ?? (gated ? 'bars' : style)

export class Movers {
  private readonly own: Belongings = belongings()
  private readonly doors = new Map<Look, InstancedMesh>()
  private readonly platforms: InstancedMesh
  private readonly place = new Matrix4()
  private readonly turned = new Matrix4().makeRotationY(Math.PI / 2)

  constructor(scene: Scene, surfaces: Surfaces) {
    const door = this.own.track(new BoxGeometry(CELL_SIZE, WALL_HEIGHT, THICK))
    const make = (shape: BoxGeometry, material: Material) => {
      const mesh = this.own.track(new InstancedMesh(shape, material, MOST))
      mesh.instanceMatrix.setUsage(DynamicDrawUsage)
      mesh.frustumCulled = false
      mesh.count = 0
      scene.add(mesh)
      return mesh
    }
    for (const look of Object.keys(LOOKS) as Look[]) {
      const [sprite, tint] = LOOKS[look]
      const material = this.own.track(new MeshLambertMaterial({ alphaTest: 0.5, side: 2 }))
      material.color.set(tint).multiplyScalar(GAIN)
      // Without its picture, a door would be a white wall.
      material.visible = false
      void spriteReady(sprite).then(() => {
        material.map = spriteTexture(sprite)?.map ?? null
        material.visible = material.map !== null
        material.needsUpdate = true
      })
      this.doors.set(look, make(door, material))
    }
    const plate = this.own.track(new BoxGeometry(PLATFORM.wide, PLATFORM.thick, PLATFORM.wide))
    // The material multiplies the picture by a colour at each corner, so make these colours white.
    plate.setAttribute('color', plate.getAttribute('normal').clone())
    plate.getAttribute('color').array.fill(1)
    this.platforms = make(plate, surfaces.lit('floor-metal', false, 0))
  }

  clear(): void {
    for (const mesh of this.doors.values()) mesh.count = 0
    this.platforms.count = 0
  }

  door(door: DoorPlace, ground: Ground): void {
    const mesh = this.doors.get(lookOf(door))
    if (!mesh || mesh.count === MOST) return
    const y = door.lift + WALL_HEIGHT * (0.5 + RISES * ground.doorAt(door.key))
    if (door.across) this.place.identity()
    else this.place.copy(this.turned)
    mesh.setMatrixAt(mesh.count++, this.place.setPosition(door.x, y, door.z))
  }

  lift(rise: RisePlace, ground: Ground): void {
    const mesh = this.platforms
    if (mesh.count === MOST) return
    const y = ground.liftOf(rise).y + PLATFORM.proud - PLATFORM.thick / 2
    mesh.setMatrixAt(mesh.count++, this.place.identity().setPosition(rise.cx, y, rise.cz))
  }

  send(): void {
    for (const mesh of [...this.doors.values(), this.platforms]) {
      mesh.instanceMatrix.needsUpdate = true
      mesh.visible = mesh.count > 0
    }
  }

  end(): void {
    this.own.free()
  }
}
