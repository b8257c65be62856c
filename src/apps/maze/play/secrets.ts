// Secret places behind walls that people can walk through. Players with night vision see these walls glow.
import { AdditiveBlending, DoubleSide, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three'
import { belongings } from '#games/world3d/track.ts'
import { byHeight } from '../layout/by-height.ts'
import { cellKey, toCell } from '../layout/ground/grid.ts'
import type { SecretPlace } from '../layout/types.ts'
import type { MazePart, MazeWorld } from '../world.ts'

/** The person whose things are hidden in the secret places. */
const MONUMENT = 'Hal Finney'
/** The distance of the glow from the middle of the wall's cell. */
const GLOW_OUT = 5.06

export class Secrets implements MazePart {
  private readonly alcoves: ReadonlyMap<number, SecretPlace>
  private readonly near: ReadonlyMap<number, readonly SecretPlace[]>
  private readonly own = belongings()
  private readonly glow = this.own.track(
    new MeshBasicMaterial({
      color: 0xb4ffb0,
      opacity: 0.3,
      transparent: true,
      blending: AdditiveBlending,
      depthWrite: false,
      side: DoubleSide,
    }),
  )
  private readonly sheet = this.own.track(new PlaneGeometry(9.6, 8.64))
  private readonly glows = new Map<SecretPlace, Mesh>()
  private time = 0

  /** `onTreasure` is called when the player finds a secret place, so that its treasure can be claimed. */
  constructor(
    private readonly world: MazeWorld,
    private readonly onTreasure: (found: { district: number; egg: string }) => void,
  ) {
    this.alcoves = new Map(world.maze.secrets.map((secret) => [secret.key, secret]))
    this.near = byHeight(world.maze.secrets)
  }

  step(dt: number): void {
    this.time += dt
    const { player, opened } = this.world
    const found = this.alcoves.get(cellKey(toCell(player.x), toCell(player.z)))
    if (found && !opened.secrets.has(found.key)) {
      opened.secrets.add(found.key)
      this.world.playAt('secret', player.x, player.z)
      this.world.say(`A secret! Something of ${MONUMENT}'s was hidden behind that wall.`, 3_500)
      this.onTreasure({ district: found.height, egg: found.egg })
    }
    this.shine()
  }

  end(): void {
    this.own.free()
  }

  private shine(): void {
    const { boosts, inSight, scene } = this.world
    const shines = boosts.has('goggles')
    for (const mesh of this.glows.values()) mesh.visible = shines
    if (!shines) return
    this.glow.opacity = 0.2 + 0.14 * Math.sin(this.time / 0.18)
    for (const height of inSight) {
      for (const secret of this.near.get(height) ?? []) {
        if (this.glows.has(secret)) continue
        const { x, z, lift, dx, dy } = secret
        const mesh = new Mesh(this.sheet, this.glow)
        // Put the glow on the side of the wall that faces the room.
        mesh.position.set(x + dx * (10 + GLOW_OUT), lift + 4.5, z + dy * (10 + GLOW_OUT))
        mesh.rotation.y = Math.atan2(dx, dy)
        this.glows.set(secret, mesh)
        scene.add(mesh)
      }
    }
  }
}
