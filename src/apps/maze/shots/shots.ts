// Fires weapons, and updates what they leave in the maze: missiles, bolts, mines, fires and smoke.
import type { Weapon } from '#games/arms/weapons.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import { stepBolts } from './bolts.ts'
import { stepFuses } from './bursts.ts'
import { detonateRemotes, stepCharges, stepMissiles } from './missiles.ts'
import { stepPuffs } from './puffs.ts'
import { fireWeapon } from './shoot.ts'

export class Shots implements MazePart {
  constructor(private readonly world: MazeWorld) {}

  fire(weapon: Weapon): void {
    fireWeapon(this.world, weapon)
  }

  step(dt: number): void {
    const { world } = this
    const { flash } = world.fight
    flash.left = Math.max(0, flash.left - dt)
    stepCharges(world, dt)
    stepMissiles(world, dt)
    stepFuses(world, dt)
    stepPuffs(world, dt)
    stepBolts(world, dt)
  }

  /** If the player holds remote mines, sets off all that have landed. Returns false if nothing explodes. */
  detonate(): boolean {
    return this.world.kept.carry.current === 'remotemine' && detonateRemotes(this.world)
  }
}
