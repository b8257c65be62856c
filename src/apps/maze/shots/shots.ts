// Everything that flies, lies and smokes after a weapon was used, moved on in each frame.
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

  /** With remote mines in hand, the use key sets them off; returns false if there is nothing to set off. */
  detonate(): boolean {
    return this.world.kept.carry.current === 'remotemine' && detonateRemotes(this.world)
  }
}
