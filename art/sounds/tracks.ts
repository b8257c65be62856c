// The compositions, one file each.
// One motif runs through all: fifth, root, second (A D E in D), asked at dawn, sunken in the sea, burnt in the fire.
import type { Composition } from './score.ts'
import { canopy } from './tracks/canopy.ts'
import { descent } from './tracks/descent.ts'
import { dust } from './tracks/dust.ts'
import { frostbite } from './tracks/frostbite.ts'
import { genesis } from './tracks/genesis.ts'
import { magma } from './tracks/magma.ts'
import { monument } from './tracks/monument.ts'
import { spotted } from './tracks/spotted.ts'
import { summit } from './tracks/summit.ts'
import { theDeep } from './tracks/the-deep.ts'

export const tracks: Readonly<Record<string, Composition>> = {
  genesis,
  descent,
  'the-deep': theDeep,
  frostbite,
  canopy,
  dust,
  magma,
  summit,
  monument,
  spotted,
}
