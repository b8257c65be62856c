// How people hold weapons and other things. The angles were found by trial, so that the left hand reaches the weapon in
// both kinds of body.
import { type Stance, stance } from './joint-values.ts'

export type WeaponClass =
  'fists' | 'one' | 'long' | 'hip' | 'shoulder' | 'saw' | 'spear' | 'blade' | 'big' | 'toss' | 'lay'

const WEAPON_CLASSES: Readonly<Record<string, WeaponClass>> = {
  pistol: 'one',
  laser: 'one',
  shotgun: 'long',
  smg: 'long',
  rifle: 'long',
  sniper: 'long',
  crossbow: 'long',
  minigun: 'hip',
  flamethrower: 'hip',
  launcher: 'hip',
  rpg: 'shoulder',
  chainsaw: 'saw',
  spear: 'spear',
  knife: 'blade',
  dagger: 'blade',
  sword: 'big',
  'spiked-bat': 'big',
  axe: 'big',
  grenade: 'toss',
  molotov: 'toss',
  flashbang: 'toss',
  landmine: 'lay',
  proxmine: 'lay',
  remotemine: 'lay',
  timebomb: 'lay',
}
export const weaponClass = (id: string): WeaponClass =>
  Object.hasOwn(WEAPON_CLASSES, id) ? (WEAPON_CLASSES[id] ?? 'fists') : 'fists'

const TOSS = stance({ armRX: -0.95, elbowR: -1.45, armRZ: -0.1, armLX: -0.6, elbowL: -0.8, armLZ: 0.1 })

export const STANCES: Readonly<Record<WeaponClass, Stance>> = {
  one: stance({ armRX: -1.52, elbowR: -0.05, armRZ: 0.27, armLX: -1.28, elbowL: -0.33, armLZ: -0.34, chestY: -0.26 }),
  long: stance({
    armRX: -1.17,
    elbowR: -0.34,
    armRZ: 0.75,
    armLX: -1.42,
    elbowL: -0.07,
    armLZ: 0.26,
    chestY: -0.69,
    headX: 0.06,
  }),
  hip: stance({
    armRX: -1.23,
    elbowR: -0.29,
    armRZ: 0.79,
    armLX: -1.4,
    elbowL: -0.25,
    armLZ: 0.32,
    chestX: 0.05,
    chestY: -0.74,
  }),
  shoulder: stance({
    armRX: -1.03,
    elbowR: -0.48,
    armRZ: 0.65,
    armLX: -1.39,
    elbowL: -0.13,
    armLZ: 0.08,
    chestY: -0.55,
    headX: 0.05,
  }),
  saw: stance({
    armRX: -0.78,
    elbowR: -0.78,
    armRZ: 0.37,
    armLX: -1.22,
    elbowL: -0.45,
    armLZ: -0.36,
    chestX: 0.12,
    chestY: -0.25,
  }),
  spear: stance({ armRX: 0.6, elbowR: -2.06, armRZ: -0.9, armLX: -0.82, elbowL: -0.79, armLZ: -0.4, chestY: -0.6 }),
  blade: stance({
    armRX: -1,
    elbowR: -1.3,
    armRZ: -0.1,
    armLX: -0.95,
    elbowL: -1.6,
    armLZ: 0.25,
    chestY: -0.15,
    chestX: 0.06,
  }),
  big: stance({ armRX: -2.25, elbowR: -1.15, armRZ: -0.42, armLX: -1, elbowL: -1.6, armLZ: 0.22, chestY: -0.22 }),
  toss: TOSS,
  lay: TOSS,
  fists: stance({ armRX: -1.15, elbowR: -1.95, armRZ: -0.22, armLX: -1.15, elbowL: -1.95, armLZ: 0.22, chestX: 0.08 }),
}

/** How the legs stand in a fight, unless the person walks, runs or crouches. */
export const PLANTED = stance({ thighLX: -0.2, thighRX: 0.12, kneeL: 0.2, kneeR: 0.03 })

interface PropAct {
  stance: Stance
  /** What the hand holds in that stance. */
  holds: string
}
const PROP_ACTS: Readonly<Record<string, PropAct>> = {
  '@drink': { stance: stance({ armRX: -0.55, elbowR: -1.35, armRZ: -0.08 }), holds: '@drink' },
  '@sip': { stance: stance({ armRX: -1.05, elbowR: -2.35, armRZ: 0.32, headX: -0.28 }), holds: '@sip' },
  '@push': {
    stance: stance({
      armLX: -0.95,
      armRX: -0.95,
      elbowL: -0.35,
      elbowR: -0.35,
      armLZ: 0.12,
      armRZ: -0.12,
      chestX: 0.14,
    }),
    holds: '',
  },
  '@carry': {
    stance: stance({
      armLX: -0.95,
      armRX: -0.95,
      elbowL: -1.05,
      elbowR: -1.05,
      armLZ: -0.08,
      armRZ: 0.08,
      chestX: -0.04,
    }),
    holds: '',
  },
}
export const propAct = (id: string): PropAct | null => (Object.hasOwn(PROP_ACTS, id) ? (PROP_ACTS[id] ?? null) : null)
