// The player and the foes as the Maze shows them from above. Their heads are big, so that you can tell them apart at 60
// pixels.
import { look } from '../../solid/model.ts'
import { add, WORLD } from '../../solid/place.ts'
import type { Drawing, Drawings } from '../drawing.ts'
import { body, CHARRED, cloth, type Dress, LOOKS, man, type Pose } from '../men/man.ts'
import { FALL, GUARD, POSES, STANCE, stride } from '../men/poses.ts'

const YOU: Dress = {
  wide: 0.92,
  tall: 0.96,
  skin: body('skin'),
  hair: look('orange', { gloss: 0.3, fill: 0.2 }),
  cut: 'helmet',
  beard: 'none',
  glasses: 'none',
  top: cloth('canvas'),
  seam: cloth('orange'),
  legs: cloth('boot', 0.4),
  boot: look('leather', { tone: -1.4, gloss: 0.3 }),
}
const SIDES = { down: 0, up: 180, left: -90, right: 90 }
const STRIKE: readonly Pose[] = [
  {
    ...STANCE,
    bend: [4, -30, 0],
    hands: [
      [-30, 126, 30],
      [46, 138, -16],
    ],
    roar: 0.4,
  },
  {
    ...STANCE,
    bend: [16, 30, 0],
    hands: [
      [-34, 112, 10],
      [4, 126, 72],
    ],
    roar: 1,
  },
  { ...STANCE, bend: [10, 14, 0], hands: GUARD, roar: 0.4 },
]
const breath = (i: number): Pose => ({
  ...STANCE,
  hip: [0, 83 - (i % 2), 0],
  hands: [
    [-42, 92 + 2 * Math.sin(i * 1.6), 16],
    [42, 92 + 2 * Math.sin(i * 1.6), 16],
  ],
  roar: 0,
})

/** How far a man raises his face, so that it shows from the front; the player's must show under his brim. */
const lift = (look: Dress) => (look.cut === 'helmet' ? 30 : 10)

function figure(look: Dress, turn: number, pose: Pose): Drawing {
  const { spin = 0, fallen = 0, coal, nod } = pose
  const dress = { ...look, ...(coal ? CHARRED : {}), head: 1.62 }
  const up = fallen ? 0 : lift(look) * Math.max(0.2, Math.cos((turn * Math.PI) / 180))
  const seen: Pose = { ...pose, nod: add(nod, [-up, 0, 0]) }
  const lies = fallen > 1
  const ground = WORLD.turn(34).turn(0, turn + spin, 0)
  return {
    w: lies ? 100 : 84,
    h: 88,
    at: [lies ? 50 : 42, lies ? 62 : 77],
    scale: 0.4,
    near: 300,
    build: (m) => man(m, ground.grow(look.tall), dress, seen),
  }
}

type Named = [name: string, drawing: Drawing]
/** An action from all four sides. */
const round = (who: string, look: Dress, action: string, poses: readonly Pose[]): Named[] =>
  Object.entries(SIDES).flatMap(([side, turn]) =>
    poses.map(
      (pose, i): Named => [`${who}-${action}-${side}${poses.length > 1 ? `-${i}` : ''}`, figure(look, turn, pose)],
    ),
  )
/** An action from the front alone. */
const row = (who: string, look: Dress, action: string, poses: readonly Pose[]) =>
  poses.map((pose, i): Named => [`${who}-${action}-${i}`, figure(look, 0, pose)])

const STEPS = [0, 0.25, 0.5, 0.75].map((t) => stride(t, { long: 26, roar: 0 }))
/** He lies still for two frames. */
const FALLING = [...FALL, ...FALL.slice(-1)]
const aflame = (pose: Pose): Pose => ({
  ...pose,
  fires: [
    [-30, 128, 34, 30],
    [28, 116, 36, 34],
    [2, 66, 38, 32],
    [0, 172, 20, 22],
  ],
})

const foe = (who: string, look: Dress): Named[] => [
  ...round(who, look, 'idle', [0, 1, 2, 3].map(breath)),
  ...round(who, look, 'walk', STEPS),
  ...round(who, look, 'attack', STRIKE),
  ...row(who, look, 'hurt', POSES.hit.slice(0, 4)),
  ...row(
    who,
    look,
    'blind',
    POSES.blind.filter((_, i) => i % 2 === 0),
  ),
  ...row(who, look, 'burn', [...POSES.torch, ...POSES.torch.slice(0, who === 'bald' ? 1 : 0)].map(aflame)),
  ...row(who, look, 'death', [...POSES.hit.slice(2, 3), ...FALLING]),
]

export const FIGURES: Drawings = Object.fromEntries([
  ...round('you', YOU, 'idle', [breath(0)]),
  ...round('you', YOU, 'walk', STEPS),
  ...round('you', YOU, 'attack', STRIKE),
  ...round('you', YOU, 'hit', POSES.hit.slice(1, 3)),
  ...row('you', YOU, 'fall', [...POSES.hit.slice(2, 4), ...FALLING]),
  ...Object.entries(LOOKS).flatMap(([who, look]) => foe(who, look)),
])
