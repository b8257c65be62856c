// How each weapon acts in a fight. Lengths are in world units, about metres; times in seconds.

export type WeaponBehaviour =
  /** Hits up to `targets` people in front of the player, or very close to them on any side. */
  | { kind: 'melee'; reach: number; targets: number; sound: 'punch' | 'slash' }
  /**
   * `spread` is how far a shot may stray from the aim, as a share of the distance. For a cone, it is half the cone's
   * angle, in radians.
   */
  | { kind: 'cone' | 'shot' | 'pellets'; reach: number; spread: number }
  /** Flies in an arc. `fuse` counts from the throw; with 0, the charge goes off as it lands. A spear just sticks. */
  | {
      kind: 'thrown'
      speed: number
      up: number
      fall: number
      fuse: number
      radius?: number
      ends: 'stick' | 'boom' | 'fire' | 'flash'
    }
  | { kind: 'launched'; reach: number; speed: number; up: number; fall: number; radius: number }
  /** Lies on the floor until `fuse` is over, somebody comes within `trigger`, or the next use (if `remote`). */
  | {
      kind: 'laid'
      radius: number
      at: 'ahead' | 'feet'
      fuse?: number
      arm?: number
      trigger?: number
      remote?: true
    }

export const WEAPON_BEHAVIOUR: Readonly<Record<string, WeaponBehaviour>> = {
  fists: { kind: 'melee', reach: 2.2, targets: 1, sound: 'punch' },
  knife: { kind: 'melee', reach: 2.3, targets: 1, sound: 'slash' },
  dagger: { kind: 'melee', reach: 2.3, targets: 1, sound: 'slash' },
  sword: { kind: 'melee', reach: 2.8, targets: 2, sound: 'slash' },
  'spiked-bat': { kind: 'melee', reach: 2.6, targets: 2, sound: 'punch' },
  axe: { kind: 'melee', reach: 2.6, targets: 2, sound: 'slash' },
  chainsaw: { kind: 'melee', reach: 2.4, targets: 2, sound: 'slash' },
  flamethrower: { kind: 'cone', reach: 9, spread: 0.28 },
  pistol: { kind: 'shot', reach: 80, spread: 0.004 },
  shotgun: { kind: 'pellets', reach: 30, spread: 0.055 },
  smg: { kind: 'shot', reach: 70, spread: 0.02 },
  rifle: { kind: 'shot', reach: 140, spread: 0.01 },
  sniper: { kind: 'shot', reach: 320, spread: 0 },
  minigun: { kind: 'shot', reach: 100, spread: 0.035 },
  crossbow: { kind: 'shot', reach: 120, spread: 0 },
  laser: { kind: 'shot', reach: 160, spread: 0 },
  spear: { kind: 'thrown', speed: 24, up: 0.12, fall: 9.8, fuse: 0, ends: 'stick' },
  grenade: { kind: 'thrown', speed: 17, up: 0.3, fall: 9.8, fuse: 1.6, radius: 6, ends: 'boom' },
  molotov: { kind: 'thrown', speed: 16, up: 0.3, fall: 9.8, fuse: 0, radius: 3.5, ends: 'fire' },
  flashbang: { kind: 'thrown', speed: 17, up: 0.3, fall: 9.8, fuse: 1.2, radius: 14, ends: 'flash' },
  launcher: { kind: 'launched', reach: 130, speed: 32, up: 0.06, fall: 5, radius: 6 },
  rpg: { kind: 'launched', reach: 170, speed: 45, up: 0, fall: 0, radius: 7 },
  timebomb: { kind: 'laid', at: 'ahead', fuse: 5, radius: 7 },
  proxmine: { kind: 'laid', at: 'feet', arm: 1.5, trigger: 2, radius: 6 },
  landmine: { kind: 'laid', at: 'feet', arm: 1.5, trigger: 1.2, radius: 5 },
  remotemine: { kind: 'laid', at: 'feet', remote: true, radius: 7 },
}
