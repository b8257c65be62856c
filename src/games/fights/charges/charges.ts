// What thrown and laid charges look like. Charges of the same kind share one shape, and all charges share their
// materials.
import { type BufferGeometry, Group, Mesh, MeshBasicMaterial, MeshLambertMaterial, SphereGeometry } from 'three'
import { chargeModel } from '../../avatars/held/charges.ts'
import { merge, solid } from '../../avatars/solids/solids.ts'
import { forAll } from '../../world3d/track.ts'

const SOLID = forAll(new MeshLambertMaterial({ vertexColors: true }))
const SHINING = forAll(new MeshBasicMaterial({ vertexColors: true }))
const LIGHT = forAll(new MeshBasicMaterial({ color: '#ff2a2a' }))
for (const material of [SOLID, SHINING, LIGHT]) material.userData.shared = true
const BULB = forAll(new SphereGeometry(0.035, 10, 8))

interface Model {
  readonly solid: BufferGeometry
  readonly shining: BufferGeometry | null
  readonly top: number
}

const QUARTER = Math.PI / 2

/** The shapes of weapons that fly point first. The point is at +z. */
const MISSILES: Readonly<Record<string, () => { parts: BufferGeometry[]; glowing: BufferGeometry[] }>> = {
  spear: () => ({
    parts: [
      solid('rod', '#8a6a44', [0, 0, 0], [0.03, 1.6, 0.03], [QUARTER, 0, 0]),
      solid('cone', '#c9ced6', [0, 0, 0.92], [0.045, 0.24, 0.02], [QUARTER, 0, 0]),
    ],
    glowing: [],
  }),
  rpg: () => ({
    parts: [
      solid('rod', '#3a3a34', [0, 0, 0], [0.07, 0.5, 0.07], [QUARTER, 0, 0]),
      solid('cone', '#5a7a3a', [0, 0, 0.38], [0.1, 0.3, 0.1], [QUARTER, 0, 0]),
    ],
    glowing: [solid('ball', '#ffa24a', [0, 0, -0.35], [0.12, 0.12, 0.22])],
  }),
  launcher: () => ({
    parts: [solid('ball', '#3a3a34', [0, 0, 0], [0.08, 0.08, 0.12])],
    glowing: [solid('ball', '#ffa24a', [0, 0, -0.16], [0.05, 0.05, 0.1])],
  }),
}

const models = new Map<string, Model>()

function modelOf(weapon: string, form: 'flying' | 'laid'): Model {
  const name = `${form} ${weapon}`
  const known = models.get(name)
  if (known) return known
  const charge = chargeModel(weapon, form)
  const missile = form === 'flying' && Object.hasOwn(MISSILES, weapon) ? MISSILES[weapon]?.() : undefined
  // Other players can send any text as a weapon's name. A model for each unknown name could fill the device's memory.
  if (!charge && !missile) return modelOf(OTHERWISE[form], form)
  const glowing = missile?.glowing ?? charge?.glowing.map(({ part }) => part) ?? []
  const body = forAll(merge(missile?.parts ?? charge?.parts ?? []))
  const shining = glowing.length > 0 ? forAll(merge(glowing)) : null
  if (form === 'flying' && !missile) for (const one of [body, shining]) one?.scale(IN_FLIGHT, IN_FLIGHT, IN_FLIGHT)
  body.computeBoundingBox()
  const model = { solid: body, shining, top: body.boundingBox?.max.y ?? 0 }
  models.set(name, model)
  return model
}
/** How much larger a charge is in the air than in the hand, so that people see what comes at them. */
const IN_FLIGHT = 1.7
const OTHERWISE = { laid: 'proxmine', flying: 'grenade' } as const

function objectOf({ solid: body, shining }: Model): Group {
  const group = new Group()
  group.add(new Mesh(body, SOLID))
  if (shining) group.add(new Mesh(shining, SHINING))
  return group
}

/** Returns the model of a charge in the air. Without a model of its own, a weapon looks like a grenade. */
export const flyingCharge = (weapon: string): Group => objectOf(modelOf(weapon, 'flying'))

export interface LaidObject {
  readonly object: Group
  /** The small light, which blinks on the player's own charges. */
  readonly light: Mesh
}

/**
 * Returns the model of a laid charge, which stands on the ground. Without a model of its own, a weapon looks like a
 * proximity mine.
 */
export function laidCharge(weapon: string): LaidObject {
  const model = modelOf(weapon, 'laid')
  const object = objectOf(model)
  const light = new Mesh(BULB, LIGHT)
  light.position.y = model.top + 0.03
  object.add(light)
  return { object, light }
}
