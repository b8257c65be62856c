// The foes of the games. Each frame combines a look, a mood and a pose.
import { WORLD } from '../../solid/place.ts'
import type { Drawing, Drawings } from '../drawing.ts'
import { barrel } from '../dungeon-models.ts'
import { body, CHARRED, type Dress, LOOKS, man, type Pose } from './man.ts'
import { POSES, stride } from './poses.ts'

const RED_FACED: Partial<Dress> = { skin: body('flush'), eyes: 'glare' }
const TORN = { torn: true, wounds: true }
/** What each mood changes in a look. */
const MOODS: Readonly<Record<string, Partial<Dress>>> = {
  rage: RED_FACED,
  torn: TORN,
  mad: { ...TORN, eyes: 'glare' },
  cry: { eyes: 'tears' },
  b: { wounds: true },
}
/** How many frames of each action a look has. */
const FRAMES: Readonly<Record<string, Partial<Record<keyof typeof POSES, number>>>> = {
  beard: { walk: 4, fight: 4, aim: 6, fire: 2, hit: 8, throw: 8, burn: 8, blind: 8, torch: 8 },
  'beard-rage': { walk: 4, fight: 4, aim: 6, fire: 2, hit: 8, throw: 8 },
  gray: { walk: 4, fight: 4, aim: 2, fire: 2, hit: 8, throw: 8, burn: 8, blind: 8, torch: 8 },
  'gray-cry': { walk: 4, fight: 4, aim: 6, fire: 2, hit: 8, throw: 8, torch: 8 },
  'gray-b': { hit: 8 },
  bald: { walk: 4, fight: 4, aim: 5, fire: 3, hit: 8, throw: 8, burn: 8, blind: 8, torch: 8 },
  'bald-rage': { walk: 4, fight: 4, aim: 6, fire: 2, hit: 8, throw: 8 },
  'bald-torn': { walk: 4, fight: 4, aim: 6, fire: 2, hit: 8 },
  'bald-mad': { throw: 8 },
}

/** The barrel that the bearded one has thrown. */
const FLYING: Drawing = {
  w: 320,
  h: 360,
  at: [160, 300],
  trim: true,
  scale: 1.1,
  near: 260,
  build: (m) => barrel(m, WORLD.move(0, 40, 0).turn(0, 0, 64).move(0, -38, 0).grow(0.72)),
}

function frame(look: Dress, pose: Pose, mirrored: boolean): Drawing {
  const { spin = 0, fallen = 0, coal } = pose
  const dress = { ...look, ...(coal ? CHARRED : {}) }
  // The lower he lies, the more the eye looks down on him.
  const ground = WORLD.turn(4 + 5 * fallen).turn(0, mirrored ? -spin : spin)
  return {
    w: 320,
    h: 360,
    at: [160, 300],
    trim: true,
    scale: 1.1,
    eye: 700,
    near: 260,
    build: (m) => man(m, ground.grow(dress.tall), dress, pose),
  }
}

const isWho = (name: string): name is keyof typeof LOOKS => name in LOOKS

/** The frames of one action. A look with fewer frames for aiming leaves out some steps. */
function framesOf(name: string, action: keyof typeof POSES, count: number): [string, Drawing][] {
  const [who = '', mood = ''] = name.split('-')
  if (!isWho(who)) throw new Error(`There is no foe "${who}".`)
  const look: Dress = { ...LOOKS[who], ...MOODS[mood] }
  const poses: readonly Pose[] = POSES[action]
  return Array.from({ length: count }, (_, i) => {
    const step = action === 'aim' && count < 6 ? Math.round((i * 5) / (count - 1)) : i
    const pose = poses[step]
    if (!pose) throw new Error(`There is no step ${step} of "${action}".`)
    const thrown = who === 'beard' && action === 'throw' && i === 4
    return [`e-${name}-${action}-${i + 1}`, thrown ? FLYING : frame(look, pose, mood === 'b')]
  })
}

const FOES = Object.fromEntries(
  Object.entries(FRAMES).flatMap(([name, actions]) =>
    Object.entries(actions).flatMap(([action, count]) => framesOf(name, action as keyof typeof POSES, count)),
  ),
)
export const PICTURES: Drawings = {
  ...FOES,
  // Other programs rely on the size of this frame.
  'e-beard-walk-1': { ...frame(LOOKS.beard, stride(0), false), w: 124, h: 200, at: [62, 195], trim: false },
}
