// The sound effects that first-person games share, and which of them each weapon makes. art/sounds/make.ts makes the
// files.
import hit from './short/hit.mp3?inline'
import pickup from './short/pickup.mp3?inline'
import swing from './short/swing.mp3?inline'

const SOUNDS = [
  'booster',
  'chainsaw',
  'crate',
  'crossbow',
  'death',
  'death-foe',
  'door',
  'explosion',
  'fall',
  'fire',
  'growl',
  'hit',
  'hurt',
  'key',
  'land',
  'laser',
  'launcher',
  'lava',
  'lift',
  'locked',
  'pain',
  'pickup',
  'pistol',
  'punch',
  'rifle',
  'rocket',
  'secret',
  'shotgun',
  'slash',
  'sniper',
  'splash',
  'step',
  'swing',
  'switch',
  'teleport',
  'throw',
  'voice-burn',
  'voice-dontcare',
  'voice-pissoff',
  'voice-sorry',
  'wade',
  'weapon',
] as const

export type SoundName = (typeof SOUNDS)[number]

/**
 * Where each effect is loaded from. Three short effects are part of the script itself, so that they never wait for a
 * file.
 */
export const SOUND_FILES = {
  ...(Object.fromEntries(SOUNDS.map((name) => [name, `./maze/sounds/${name}.mp3`])) as Record<SoundName, string>),
  hit,
  pickup,
  swing,
}

/** What a weapon's use sounds like, by the weapon's id. */
export const WEAPON_SOUNDS: Readonly<Record<string, SoundName>> = {
  fists: 'swing',
  knife: 'slash',
  dagger: 'slash',
  sword: 'slash',
  axe: 'slash',
  'spiked-bat': 'swing',
  chainsaw: 'chainsaw',
  pistol: 'pistol',
  shotgun: 'shotgun',
  smg: 'rifle',
  rifle: 'rifle',
  sniper: 'sniper',
  minigun: 'rifle',
  crossbow: 'crossbow',
  grenade: 'throw',
  molotov: 'throw',
  launcher: 'launcher',
  rpg: 'rocket',
  laser: 'laser',
  flamethrower: 'fire',
  spear: 'throw',
  flashbang: 'throw',
  timebomb: 'throw',
  proxmine: 'throw',
  landmine: 'throw',
  remotemine: 'throw',
}

/** The playing speed of a weapon's sound, by the weapon's id. Weapons that are not listed have 1, the normal speed. */
export const WEAPON_SOUND_RATES: Readonly<Record<string, number>> = {
  smg: 1.12,
  minigun: 1.25,
  dagger: 1.15,
  axe: 0.85,
}
