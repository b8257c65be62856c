// Keys, pickups and weapons as the Maze shows them from above: the models of the first-person view, drawn small.
import { type Build, look } from '../../solid/model.ts'
import { WORLD } from '../../solid/place.ts'
import { ball, bone, both } from '../../solid/shapes.ts'
import type { Drawing, Drawings } from '../drawing.ts'
import { BLACK, ORANGE, RED, STEEL, WHITE } from '../materials.ts'
import { key } from '../pickups/gear.ts'
import { PICTURES as PICKUPS } from '../pickups.ts'
import { PICTURES as BLADES, chainsaw } from '../weapons/blades.ts'
import { PICTURES as GUNS } from '../weapons/gun-frames.ts'
import { PICTURES as THROWN } from '../weapons/thrown.ts'
import { flamer, spear } from '../weapons/thrown-models.ts'

const thing = (w: number, h: number, build: Build): Drawing => ({ w, h, scale: 0.6, near: 200, fit: true, build })

/** A picture of another sheet, made to fill a small rectangle. */
function small(from: Drawings, name: string, w: number, h: number): Drawing {
  const drawing = from[name]
  if (!drawing) throw new Error(`There is no picture "${name}".`)
  const scale = drawing.scale * Math.min(w / drawing.w, h / drawing.h)
  return { ...drawing, w, h, fit: true, scale }
}
/** The business end points up and left. */
const UP = WORLD.turn(0, 0, -38).turn(8).turn(0, 66, 0)

/** By their numbers in the game. */
const WEAPONS: readonly Drawing[] = [
  small(GUNS, 'pistol', 48, 50),
  small(GUNS, 'shotgun', 50, 60),
  { ...thing(60, 56, (m) => flamer(m, UP)), scale: 1 },
  { ...thing(56, 58, (m) => spear(m, WORLD.turn(0, 24, 42))), scale: 1 },
  small(BLADES, 'knife', 48, 52),
  small(BLADES, 'sword', 56, 60),
  small(BLADES, 'axe', 52, 56),
  small(BLADES, 'dagger', 42, 46),
  small(BLADES, 'spiked-bat', 50, 56),
  { ...thing(60, 54, (m) => chainsaw(m, UP)), scale: 1 },
  small(GUNS, 'rifle', 58, 60),
  small(GUNS, 'crossbow', 58, 54),
  small(THROWN, 'grenade', 30, 42),
  small(THROWN, 'molotov', 28, 50),
  small(THROWN, 'icon-flashbang', 30, 44),
  small(THROWN, 'icon-proxmine', 44, 36),
  small(THROWN, 'icon-remotemine', 42, 40),
  small(THROWN, 'icon-timebomb', 38, 44),
  small(THROWN, 'icon-landmine', 46, 28),
  small(GUNS, 'rpg', 58, 54),
  small(GUNS, 'minigun', 60, 56),
  small(GUNS, 'launcher', 60, 50),
  small(GUNS, 'laser', 46, 60),
]
const heart: Build = (m) =>
  m.add(
    RED,
    both((s) => [ball(WORLD, [s * 16, 12, 0], 20, 20, 16), bone(WORLD, [s * 14, 6, 0], [0, -28, 0], 16, 5)]),
    { melt: 6 },
  )
const skullKey: Build = (m) => {
  key(STEEL)(m)
  const p = WORLD.turn(0, 20, -38).move(0, 40, 6)
  m.add(WHITE, [ball(p, [0, 2, 0], 14, 13, 9), ball(p, [0, -10, 1], 8, 6, 7)], { melt: 3 })
  m.add(
    BLACK,
    both((s) => ball(p, [s * 5, 1, 8], 3.6, 3.6, 3)),
  )
}
const KEYS = {
  red: key(RED),
  blue: key(look('blue', { gloss: 0.3 })),
  yellow: key(look('yellow', { gloss: 0.3 })),
  green: key(look('green', { gloss: 0.4 })),
  white: key(WHITE),
  x: key(ORANGE),
  skull: skullKey,
}
const PACKS: Readonly<Record<string, readonly [from: string, w: number, h: number]>> = {
  ammo: ['ammo-box', 46, 38],
  armor: ['armor', 42, 44],
  arrows: ['ammo-bolts', 44, 42],
  coin: ['egg-coin', 34, 34],
  fuel: ['ammo-fuel', 36, 44],
  medkit: ['medkit', 48, 42],
  rocket: ['ammo-rockets', 40, 48],
  shells: ['ammo-shells', 46, 40],
}

export const THINGS: Drawings = Object.fromEntries([
  ...Object.entries(KEYS).map(([name, build]) => [`key-${name}`, thing(32, 38, build)] as const),
  ['pk-heart', thing(38, 36, heart)] as const,
  ...Object.entries(PACKS).map(([name, [from, w, h]]) => [`pk-${name}`, small(PICKUPS, from, w, h)] as const),
  ...WEAPONS.map((drawing, i) => [`wp-${i}`, drawing] as const),
])
