// A small world: a yard, a key to find, and a gate that the key opens. Apart from `fakeFacade`, it only uses what
// src/games/README.md describes.
import { useState } from 'react'
import { BoxGeometry, Mesh, MeshStandardMaterial, TorusGeometry } from 'three'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { joinStagePeople } from '../people/people.testing.ts'
import { openAir } from '../world3d/open-air.ts'
import { raiseWalls } from '../world3d/walls.ts'
import { WorldScreen } from './world-screen.tsx'

fakeFacade()

/**
 * Each row holds two opposite corners as x, z, x, z. The rows that end at x -1.5 and begin at x
 * 1.5 leave a gap 3 wide between z -14 and -13, which the gate, 3 wide and centred on x 0 and z
 * -13.5, fills. Move them together.
 */
const YARD = [
  [-10, -14, -9, 6],
  [9, -14, 10, 6],
  [-10, 5, 10, 6],
  [-10, -14, -1.5, -13],
  [1.5, -14, 10, -13],
  [-4, -6, -3, 2],
  [3, -9, 7, -8],
] as const

export function LostKey() {
  const [step, setStep] = useState<'search' | 'found' | 'open'>('search')
  return (
    <WorldScreen
      room="yard"
      join={joinStagePeople}
      title="The yard"
      line={{ search: 'There must be a key', found: 'Now to the gate', open: 'The gate is open' }[step]}
      hint={{
        keys: 'W A S D to walk · click the key',
        touch: 'The left side walks, the right side looks · tap the key',
      }}
      build={({ view, walk }) => {
        openAir(view.scene, { sky: '#c9b3d8', ground: '#a08a70' })
        const yard = raiseWalls(YARD, { color: '#b0886c' })
        const iron = new MeshStandardMaterial({ color: '#ffcf5a' })
        const key = new Mesh(new TorusGeometry(0.2, 0.06), iron).translateX(5).translateY(0.9).translateZ(-11)
        const gate = new Mesh(new BoxGeometry(3, 2.6, 0.2), iron).translateY(1.3).translateZ(-13.5)
        view.scene.add(yard.model, key, gate)
        // A plain variable is enough, because `build` runs only once and `pick` keeps reading this
        // same one. The `step` seen from in here would stay at `search`.
        let has = false
        const player = walk({
          start: { x: 0, z: 3 },
          speed: 4,
          ...yard,
          pick(point) {
            // The walls are in the list so that one can be what is met; it is neither key nor
            // gate, so `pick` then returns false.
            const met = view.pick(point, [yard.model, key, gate], 6)?.object
            if (met === key) {
              has = true
              key.visible = false
              setStep('found')
            }
            if (met === gate && has) setStep('open')
            if (met === gate && has) gate.removeFromParent()
            return met === key || met === gate
          },
        })
        return {
          frame(dt, time) {
            player.step(dt, time)
            // One radian per second at any frame rate, so a full turn takes about 6.3 seconds.
            key.rotation.y += dt
          },
        }
      }}
    />
  )
}
