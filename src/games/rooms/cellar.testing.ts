// A cellar with a few things in it. Test pages (`*.stage.tsx`) use it to show hands, people and fights.
import {
  BackSide,
  BoxGeometry,
  CanvasTexture,
  Fog,
  Mesh,
  MeshLambertMaterial,
  NearestFilter,
  PointLight,
  RepeatWrapping,
  type Scene,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  TextureLoader,
} from 'three'
import type { Spot, Surface } from '../fights/world.ts'
import { spriteReady } from '../pixels/atlas.ts'
import { HUD_STONE_URL } from '../pixels/sheets.ts'

const WIDE = 14
const TALL = 4.5
const DEEP = 40

/** For each thing: the picture's name, its place (x and z), and its height. */
const THINGS: readonly (readonly [string, number, number, number])[] = [
  ['e-beard-walk-1', 2.2, -9, 1.85],
  ['e-bald-aim-3', -2.6, -13, 1.85],
  ['e-gray-walk-2', 0.6, -19, 1.8],
  ['barrel-red', -5, -7, 1.2],
  ['crate', 4.9, -12, 1.1],
  ['torch-stand', -6.4, -11, 2],
  ['torch-stand', 6.4, -11, 2],
  ['boost-speed', -1.6, -5, 0.5],
]

function walls(): Mesh {
  const stone = (across: number, up: number) => {
    const texture = new TextureLoader().load(HUD_STONE_URL)
    texture.wrapS = texture.wrapT = RepeatWrapping
    texture.repeat.set(across / 2.5, up / 2.5)
    texture.magFilter = NearestFilter
    texture.colorSpace = SRGBColorSpace
    return new MeshLambertMaterial({ map: texture, side: BackSide })
  }
  const side = stone(DEEP, TALL)
  const flat = stone(WIDE, DEEP)
  const end = stone(WIDE, TALL)
  const room = new Mesh(new BoxGeometry(WIDE, TALL, DEEP), [side, side, flat, flat, end, end])
  room.position.set(0, TALL / 2, -DEEP / 2 + 6)
  return room
}

async function stand(scene: Scene, [name, x, z, tall]: (typeof THINGS)[number]): Promise<void> {
  const picture = await spriteReady(name)
  if (!picture) return
  const map = new CanvasTexture(picture)
  map.magFilter = NearestFilter
  map.colorSpace = SRGBColorSpace
  const sprite = new Sprite(new SpriteMaterial({ map, alphaTest: 0.5 }))
  sprite.center.set(0.5, 0)
  sprite.scale.set((tall * picture.width) / picture.height, tall, 1)
  sprite.position.set(x, 0, z)
  scene.add(sprite)
}

/** For each axis, where the cellar begins and ends. On the y axis, these are the floor and the ceiling. */
const SIDES = [
  ['x', -WIDE / 2, WIDE / 2],
  ['y', 0, TALL],
  ['z', 6 - DEEP, 6],
] as const

/** What the kit needs for a player in the cellar: kit.walk({ start, speed, ...CELLAR }). */
export const CELLAR = {
  surface(from: Spot, direction: Spot): Surface {
    let t = Number.POSITIVE_INFINITY
    let n = { x: 0, y: 0, z: 0 }
    for (const [axis, low, high] of SIDES) {
      const speed = direction[axis]
      const away = ((speed > 0 ? high : low) - from[axis]) / speed
      if (speed === 0 || away >= t) continue
      t = away
      n = { x: 0, y: 0, z: 0, [axis]: -Math.sign(speed) }
    }
    return { t, n }
  },
  move: (x: number, z: number, dx: number, dz: number) => ({
    x: Math.max(-6.4, Math.min(6.4, x + dx)),
    z: Math.max(6.4 - DEEP, Math.min(5.4, z + dz)),
  }),
}

export function furnishCellar(scene: Scene): void {
  scene.fog = new Fog('#15101f', 8, 34)
  scene.add(walls())
  for (const [x, z] of [
    [-5.5, -11],
    [5.5, -11],
    [0, 0],
  ] as const) {
    const light = new PointLight('#ffcf9a', 45, 26, 1.6)
    light.position.set(x, 2.4, z)
    scene.add(light)
  }
  for (const thing of THINGS) void stand(scene, thing)
}
