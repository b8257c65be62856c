import { Fog, HemisphereLight, Mesh, MeshLambertMaterial, PlaneGeometry, type Scene } from 'three'

interface OpenAir {
  readonly sky: string
  readonly ground: string
  /** How far the player can see. */
  readonly far?: number
}

/** Adds daylight, haze in the distance, and level ground. That is enough for a small world. */
export function openAir(scene: Scene, { sky, ground, far = 90 }: OpenAir): void {
  scene.fog = new Fog(sky, far / 4, far)
  scene.background = scene.fog.color
  const floor = new Mesh(new PlaneGeometry(4 * far, 4 * far), new MeshLambertMaterial({ color: ground }))
  floor.rotation.x = -Math.PI / 2
  scene.add(new HemisphereLight('#fff4e4', '#8a78b0', 3), floor)
}
