// When a record is written on the network, a beam of light rises from the house of its app. Twelve beams are made once
// and used in turn.
import {
  AdditiveBlending,
  Color,
  CylinderGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
} from 'three'
import type { Track } from '#games/world3d/track.ts'
import type { OasisLayout } from '../layout/layout.ts'
import type { Moving } from './moving.ts'

const BEAMS = 12
const LASTS_MS = 2800

export interface Beams extends Moving {
  /**
   * Starts a beam above an app's house; returns false if the app has no house. `time` is in milliseconds, on the same
   * clock as in `tick`.
   */
  pulse(appId: string, time: number): boolean
}

export function beams(layout: OasisLayout, track: Track): Beams {
  const homes = new Map(layout.buildings.filter(({ lot }) => !lot).map((building) => [building.app.id, building]))
  const shape = track(beam())
  const beams = Array.from({ length: BEAMS }, () => {
    const material = track(
      new MeshBasicMaterial({
        vertexColors: true,
        transparent: true,
        side: DoubleSide,
        blending: AdditiveBlending,
        depthWrite: false,
        fog: false,
        forceSinglePass: true,
      }),
    )
    const mesh = new Mesh(shape, material)
    mesh.visible = false
    return { mesh, material, start: 0 }
  })
  let turn = 0
  return {
    group: new Group().add(...beams.map(({ mesh }) => mesh)),
    pulse(appId, time) {
      const home = homes.get(appId)
      const next = beams[turn % BEAMS]
      if (!home || !next) return false
      turn++
      next.start = time
      next.mesh.position.set(home.cx, home.h, home.cz)
      next.material.color = new Color().setHSL(home.hue / 360, 0.85, 0.62)
      next.mesh.visible = true
      return true
    },
    tick(time) {
      for (const { mesh, material, start } of beams) {
        if (!mesh.visible) continue
        const part = (time - start) / LASTS_MS
        mesh.visible = part < 1
        const radius = 1.6 * (1 - 0.6 * part)
        mesh.scale.set(radius, 14 + 70 * part, radius)
        material.opacity = 0.7 * (1 - part)
      }
    },
  }
}

/** Builds a beam that is one unit high, begins at height 0 and fades toward the top. */
function beam(): CylinderGeometry {
  const shape = new CylinderGeometry(1, 1, 1, 16, 3, true)
  shape.translate(0, 0.5, 0)
  const position = shape.getAttribute('position')
  const tones = Array.from({ length: position.count }, (_, at) => {
    const light = (1 - position.getY(at)) ** 1.4
    return [light, light, light]
  })
  shape.setAttribute('color', new Float32BufferAttribute(tones.flat(), 3))
  return shape
}
