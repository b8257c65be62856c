// Saves the run on the device while it is played, so that the next visit continues where this one ended.

import { unixNow } from '#common/clock.ts'
import { loadCarry, saveCarry } from '#games/arms/carry.ts'
import { toCell } from '../layout/ground/grid.ts'
import { MAZE_LAYOUT } from '../layout/rules/district.ts'
import { firstLook, standAt } from '../walk/place.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import type { MazeSave } from './chain-saves.ts'
import { placeOf } from './place.ts'
import type { MazeRun } from './run.ts'
import { loadLife, loadRun, type Shelf, storeLife, storeRun, storeThings } from './storage.ts'

const RUN_EVERY = 3
const CARRY_EVERY = 1
/**
 * The largest number of taken, killed and broken things to save. A save must be small enough to be written on chain.
 */
const GONE_MOST = 500

export class Keeping implements MazePart {
  private sinceRun = 0
  private sinceCarry = 0
  /** The time of the last save on the device that this maze knows about. */
  private savedAt: number

  /**
   * `isWhole` is false if the land could not be read. Nothing is saved then, so that the saved run stays as it was.
   * `onOther` is called when this maze continues a run that another open maze has saved, for example in a second tab.
   */
  constructor(
    private readonly world: MazeWorld,
    private readonly shelf: Shelf,
    readonly isWhole: boolean,
    private readonly onOther: () => void,
  ) {
    this.savedAt = world.kept.run.savedAt
    this.open()
  }

  step(dt: number): void {
    const { kept, player, maze } = this.world
    const { run, life } = kept
    this.sinceRun += dt
    this.sinceCarry += dt
    const { district } = maze.grid.at(toCell(player.x), toCell(player.z))
    if (district) {
      run.district = district.height
      run.furthest = Math.max(run.furthest, district.height)
    }
    if (player.dying > 0) return
    if (this.isWhole && kept.isCarryNew && this.sinceCarry >= CARRY_EVERY) {
      if (this.catchUp()) return
      this.keepCarry()
    }
    if (this.sinceRun < RUN_EVERY) return
    run.seconds += this.sinceRun
    life.seconds += this.sinceRun
    this.save()
  }

  /**
   * Saves the run. If another maze on this device has saved a newer one, that run is continued instead. Returns false
   * if the player is dying, because nothing can be saved then.
   */
  save(): boolean {
    const { player, kept } = this.world
    this.sinceRun = 0
    if (player.dying > 0) return false
    if (!this.isWhole || this.catchUp()) return true
    const { run, life } = kept
    // Each save needs a later time than the one before, because open mazes compare these times to find the newest run.
    Object.assign(run, {
      x: player.x,
      z: player.z,
      yaw: player.yaw,
      savedAt: Math.max(this.savedAt + 1, unixNow()),
      layout: MAZE_LAYOUT,
    })
    run.keys = [...this.world.opened.keys]
    run.switched = [...this.world.opened.switched]
    run.secrets = [...this.world.opened.secrets]
    run.gone = [...this.world.opened.gone].slice(-GONE_MOST)
    this.savedAt = run.savedAt
    this.keepCarry()
    storeRun(this.shelf, run)
    storeLife(this.shelf, life)
    return true
  }

  restart(): void {
    this.save()
  }

  /** If another maze on this device has saved a newer run, continues that run. Returns whether this was the case. */
  catchUp(): boolean {
    const stored = loadRun(this.shelf)
    if (stored.savedAt <= this.savedAt) return false
    this.take(stored)
    this.onOther()
    return true
  }

  /**
   * Continues a run that was saved on chain. If another maze on this device has saved a run in the meantime, continues
   * that one instead.
   */
  takeOver({ run, carry, life = this.world.kept.life }: MazeSave): void {
    if (this.catchUp()) return
    const { kept } = this.world
    storeThings(this.shelf, carry)
    Object.assign(kept, { run, life, carry: loadCarry(this.shelf) })
    this.open()
    this.save()
  }

  /** Continues another run from the place where it was saved. */
  private take(run: MazeRun): void {
    const { kept } = this.world
    kept.run = run
    kept.carry = loadCarry(this.shelf)
    kept.life = loadLife(this.shelf)
    this.savedAt = run.savedAt
    this.open()
  }

  /**
   * Restores the state of the maze from the run: the player's place, keys, switches, secret places, and things that are
   * gone.
   */
  private open(): void {
    const { opened, kept, props } = this.world
    const { keys, switched, secrets, gone } = kept.run
    for (const some of Object.values(opened)) some.clear()
    for (const [height, color] of keys) opened.keys.set(height, color)
    for (const height of switched) opened.switched.add(height)
    for (const key of secrets) opened.secrets.add(key)
    for (const id of gone) {
      opened.gone.add(id)
      const prop = props.get(Number(id))
      if (prop) prop.gone = true
    }
    this.place()
  }

  private place(): void {
    const { player, maze, kept } = this.world
    const { x, z } = placeOf(maze, kept.run)
    player.yaw = x === 0 && z === 0 ? firstLook(this.world) : kept.run.yaw
    standAt(this.world, x, z)
    player.isNew = true
  }

  private keepCarry(): void {
    this.sinceCarry = 0
    this.world.kept.isCarryNew = false
    saveCarry(this.shelf, this.world.kept.carry)
  }
}
