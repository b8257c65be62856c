// Shows a work in front of somebody who wears a headset, after they pointed at it and pressed. A headset can't show the
// usual dialog.
import { Mesh, MeshBasicMaterial, PlaneGeometry, Vector3 } from 'three'
import type { View3d } from '#games/world3d/view.ts'
import type { ExhibitTexture } from '../scene/pictures.ts'

const HIGH = 1.1
const AWAY = 1.4

export class ShownInHeadset {
  private panel: Mesh<PlaneGeometry, MeshBasicMaterial> | null = null

  constructor(private readonly view: View3d) {}

  /** Shows a work in place of the one shown before. With null, shows none. */
  show(work: ExhibitTexture | null): void {
    this.panel?.removeFromParent()
    this.panel?.geometry.dispose()
    this.panel?.material.dispose()
    this.panel = null
    if (!work) return
    const { camera, scene } = this.view
    const panel = new Mesh(
      new PlaneGeometry(HIGH * work.aspect, HIGH),
      new MeshBasicMaterial({ map: work.map, toneMapped: false, fog: false }),
    )
    const eyes = camera.getWorldPosition(new Vector3())
    const way = camera.getWorldDirection(new Vector3()).setY(0).normalize()
    panel.position.copy(eyes).addScaledVector(way, AWAY)
    panel.lookAt(eyes)
    scene.add(panel)
    this.panel = panel
  }

  /** Removes the work once the headset is taken off. */
  step(): void {
    if (this.panel && !this.view.headset.on) this.show(null)
  }
}
