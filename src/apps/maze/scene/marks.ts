// Draws what a fight leaves behind: bullet holes, blood and bolts. Also draws the foes' glowing eyes.
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  CanvasTexture,
  ConeGeometry,
  CylinderGeometry,
  InstancedMesh,
  type Material,
  Matrix4,
  type Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Object3D,
  PlaneGeometry,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
} from 'three'
import { holeTexture } from '#games/fights/holes.ts'
import { spriteTexture } from '#games/pixels/sprite-texture.ts'
import { Pieces } from '#games/world3d/merge.ts'
import { belongings, type Track } from '#games/world3d/track.ts'
import type { MazeFoe } from '../foes/foe.ts'
import { frameTall } from '../foes/frames.ts'
import type { BloodStain, BulletHole, Latest, MazeBolt } from '../shots/fight.ts'
import type { MazePart, MazeWorld } from '../world.ts'

const HOLE = 0.45
/**
 * Room in the bolt mesh for bolts in flight, on top of the stuck ones.
 */
const FLYING = 16
/**
 * How many pairs of eyes can glow at the same time, and how far they are below the top of a foe's picture, as a share
 * of its height.
 */
const GLOWS = 8
const EYES_DOWN = 0.205
/**
 * A scale of zero shrinks an instance to a point, so its slot stays in the mesh but shows nothing.
 */
const GONE = new Matrix4().makeScale(0, 0, 0)
/**
 * Marks lie almost in the plane of a wall or floor. The polygon offset, with the negative factors
 * set below, pulls them towards the camera so that the two surfaces don't flicker.
 */
const DECAL = { transparent: true, depthWrite: false, polygonOffset: true } as const

/**
 * Holes and stains stay where they are, so `step` writes only the new ones into their meshes.
 * Bolts and eyes can move, so they are placed again in each step. All instances are posed with the
 * one shared `place`, so each method must set position, rotation and scale itself.
 */
export class Marks implements MazePart {
  private readonly own = belongings()
  private readonly place = new Object3D()
  private readonly holes: InstancedMesh
  private readonly stains: Record<BloodStain['sprite'], InstancedMesh>
  private readonly bolts: InstancedMesh
  private readonly glows: readonly Sprite[]
  private holesDrawn = 0
  private stainsDrawn = 0

  constructor(private readonly world: MazeWorld) {
    const { track } = this.own
    const { fight } = world
    const square = track(new PlaneGeometry())
    const hole = { map: holeTexture(), alphaTest: 0.1, polygonOffsetFactor: -4, polygonOffsetUnits: -4, ...DECAL }
    this.holes = this.many(square, track(new MeshBasicMaterial(hole)), fight.holes.most)
    const blood = () =>
      track(new MeshLambertMaterial({ color: 0xa8a8a8, alphaTest: 0.2, polygonOffsetFactor: -3, ...DECAL }))
    // Both meshes have room for all stains, because a stain uses the same slot number whichever
    // picture it has.
    const pool = () => this.many(square, blood(), fight.stains.most)
    this.stains = { 'blood-1': pool(), 'blood-2': pool() }
    const bolt = boltModel(track)
    this.bolts = this.many(bolt.geometry, bolt.material, fight.stuck.most + FLYING)
    const map = track(eyeGlow())
    this.glows = Array.from({ length: GLOWS }, () => {
      const glow = new Sprite(track(new SpriteMaterial({ map, depthWrite: false, blending: AdditiveBlending })))
      glow.visible = false
      world.scene.add(glow)
      return glow
    })
  }

  step(): void {
    const { holes, stains } = this.world.fight
    this.holesDrawn = this.lay(holes, this.holesDrawn, (hole, at) => this.drill(hole, at))
    // Wait until the pictures of the stains are loaded.
    const isThere = Object.entries(this.stains).every(([name, { material }]) => wear(material, name))
    // While a picture is missing, `stainsDrawn` stays as it is, so the stains made in the meantime
    // are drawn once both pictures are there.
    if (isThere) this.stainsDrawn = this.lay(stains, this.stainsDrawn, (stain, at) => this.spill(stain, at))
    this.stick()
    this.glow()
  }

  /**
   * Disposing of an instanced mesh frees only its instance data. The tracked geometries, materials
   * and textures are freed through `own`.
   */
  end(): void {
    for (const mesh of [this.holes, ...Object.values(this.stains), this.bolts]) {
      mesh.removeFromParent()
      mesh.dispose()
    }
    for (const glow of this.glows) glow.removeFromParent()
    this.own.free()
  }

  private many(geometry: BufferGeometry, material: Material | Material[], most: number): InstancedMesh {
    const mesh = new InstancedMesh(geometry, material, most)
    for (let at = 0; at < most; at++) mesh.setMatrixAt(at, GONE)
    // Instances are spread over the maze and change later, so culling by bounds worked out earlier
    // could hide visible marks.
    mesh.frustumCulled = false
    // Draw nothing until there is a mark.
    mesh.count = 0
    this.world.scene.add(mesh)
    return mesh
  }

  /** Draws the marks that were added since the last call. Returns the total number of marks so far. */
  private lay<Mark>(
    { items, made, most }: Latest<Mark>,
    drawn: number,
    draw: (mark: Mark, at: number) => void,
  ): number {
    // Slots are reused in a ring, and marks that were already overwritten are skipped. With `most`
    // 100, `drawn` 100 and `made` 250, this draws marks 150 to 249, in slots 50 to 99 and then 0
    // to 49.
    for (let next = Math.max(drawn, made - most); next < made; next++) {
      const mark = items[next % most]
      if (mark) draw(mark, next % most)
    }
    return made
  }

  private put(mesh: InstancedMesh, at: number): void {
    this.place.updateMatrix()
    mesh.setMatrixAt(at, this.place.matrix)
    // The count only grows here, so that writing a low slot again doesn't hide the higher ones.
    mesh.count = Math.max(mesh.count, at + 1)
    mesh.instanceMatrix.needsUpdate = true
  }

  private drill({ x, y, z, normal, turn }: BulletHole, at: number): void {
    const { place } = this
    place.position.set(x + normal.x * 0.03, y + normal.y * 0.03, z + normal.z * 0.03)
    // This turns the front of the square, its +z side, along the wall's normal. It replaces the
    // whole rotation, so the turn around the normal must come after it.
    place.lookAt(place.position.x + normal.x, place.position.y + normal.y, place.position.z + normal.z)
    place.rotateZ(turn)
    place.scale.setScalar(HOLE)
    this.put(this.holes, at)
  }

  private spill({ x, y, z, size, sprite, turn }: BloodStain, at: number): void {
    const { place } = this
    place.position.set(x, y + 0.04, z)
    // The square is first turned in its own plane and then laid flat, facing up.
    place.rotation.set(-Math.PI / 2, 0, turn)
    place.scale.set(size * (spriteTexture(sprite)?.ratio ?? 1), size, 1)
    for (const [name, mesh] of Object.entries(this.stains)) {
      if (name === sprite) this.put(mesh, at)
      else {
        // The slot may still hold an older stain with the other picture, which would otherwise
        // stay on the floor.
        mesh.setMatrixAt(at, GONE)
        mesh.instanceMatrix.needsUpdate = true
      }
    }
  }

  private stick(): void {
    const { stuck, flying } = this.world.fight
    // The check of `count` lets one more call through after the last bolt is gone, which sets the
    // count to 0.
    if (stuck.made === 0 && flying.length === 0 && this.bolts.count === 0) return
    let count = 0
    const show = ({ x, y, z, v, foe }: MazeBolt) => {
      if (count === stuck.most + FLYING) return
      const { place } = this
      // The position of a bolt with a foe is relative to that foe, so the bolt moves along with
      // it.
      place.position.set(x + (foe?.x ?? 0), y + (foe?.floor ?? 0), z + (foe?.z ?? 0))
      place.lookAt(place.position.x + v.x, place.position.y + v.y, place.position.z + v.z)
      place.scale.setScalar(1)
      this.put(this.bolts, count++)
    }
    // Stuck bolts go first, so if the mesh is full, bolts in flight are the ones left out.
    for (const bolt of stuck.items) show(bolt)
    for (const bolt of flying) show(bolt)
    // `put` never lowers the count, so this hides the slots left over from a step with more bolts.
    this.bolts.count = count
  }

  private glow(): void {
    const { fight, player } = this.world
    // If more foes have glowing eyes, the first ones in the list get the sprites, not the nearest.
    const burning = fight.foes.filter(({ eyesGlow }) => eyesGlow).slice(0, GLOWS)
    for (const [at, sprite] of this.glows.entries()) {
      const foe = burning[at]
      sprite.visible = foe !== undefined
      if (foe) shine(sprite, foe, player)
    }
  }
}

/** Puts the glow of the eyes in front of a foe's face. */
function shine(sprite: Sprite, { x, z, floor, frame, flare, t }: MazeFoe, player: { x: number; z: number }): void {
  // A flare makes the glow larger and less transparent: at 0.5, the strength is 1 + 2.2 * 0.5 =
  // 2.1.
  const strength = flare > 0 ? 1 + 2.2 * flare : 1
  // If the player is exactly at the foe's place, 1 avoids a division by zero, and the glow isn't
  // moved forward.
  const away = Math.hypot(player.x - x, player.z - z) || 1
  const dx = ((player.x - x) / away) * 0.3
  const dz = ((player.z - z) / away) * 0.3
  sprite.position.set(x + dx, floor + frameTall(frame) * (1 - EYES_DOWN), z + dz)
  sprite.scale.set(1.15 * strength, 0.5 * strength, 1)
  sprite.material.opacity = Math.min(1, (0.45 + 0.2 * Math.sin(5 * t)) * strength)
}

/** Gives a material the picture of a sprite; returns false while it loads. */
function wear(material: Material | Material[], name: string): boolean {
  if (!(material instanceof MeshLambertMaterial)) return false
  if (material.map) return true
  // While there is no picture, the map stays null and the next step asks again. Once it is there,
  // the material needs an update, because its shader was chosen without a map.
  material.map = spriteTexture(name)?.map ?? null
  material.needsUpdate = material.map !== null
  return material.map !== null
}

/** Two red lights next to each other. */
function eyeGlow(): CanvasTexture {
  const canvas = document.createElement('canvas')
  canvas.width = 128
  canvas.height = 64
  const pen = canvas.getContext('2d')
  for (const x of [40, 88]) {
    const light = pen?.createRadialGradient(x, 32, 0, x, 32, 30)
    if (!pen || !light) continue
    light.addColorStop(0, 'rgb(255 235 200 / 95%)')
    light.addColorStop(0.25, 'rgb(255 70 30 / 80%)')
    light.addColorStop(1, 'rgb(255 0 0 / 0%)')
    pen.fillStyle = light
    // Each light fills the whole canvas, but it is fully transparent beyond its radius of 30, so
    // the second one keeps the first.
    pen.fillRect(0, 0, 128, 64)
  }
  const texture = new CanvasTexture(canvas)
  texture.colorSpace = SRGBColorSpace
  return texture
}

/** The model of a bolt, which points along +z. */
function boltModel(track: Track): Mesh {
  // Cylinders and cones stand along y in three.js; this quarter turn points them along +z.
  const ahead = new Matrix4().makeRotationX(Math.PI / 2)
  const at = (z: number) => new Matrix4().makeTranslation(0, 0, z)
  // The shaft ends at z = 0.85 and the tip begins at 1 - 0.16 = 0.84, so there is no gap. The tip
  // is turned first and then moved, because the matrix on the right applies first. The two thin
  // boxes cross at the tail.
  const [model] = new Pieces(track)
    .add(new CylinderGeometry(0.07, 0.07, 1.7, 6), { color: '#d9b27a' }, ahead)
    .add(new ConeGeometry(0.1, 0.32, 6), { color: '#e2e4ea' }, at(1).multiply(ahead))
    .add(new BoxGeometry(0.02, 0.2, 0.34), { color: '#f2ead8' }, at(-0.7))
    .add(new BoxGeometry(0.2, 0.02, 0.34), { color: '#f2ead8' }, at(-0.7))
    .group().children
  return model as Mesh
}
