// An open maze for tests, without a screen. It records the messages and sounds.
import { PerspectiveCamera, Scene } from 'three'
import { newCarry } from '#games/arms/carry.ts'
import { newFaceState } from '#games/first-person/bar/face.ts'
import type { Maze } from './layout/types.ts'
import { itemsOf } from './play/items.ts'
import { newLife, newRun } from './runs/run.ts'
import { propsOf } from './scene/props.ts'
import { newFight } from './shots/fight.ts'
import { Ground } from './walk/ground.ts'
import { newPlayer } from './walk/walk.ts'
import type { MazeWorld } from './world.ts'

/**
 * `opened` in the world stays typed as in `MazeWorld`, but `ground` and `inSight` are narrowed
 * here: tests get the real `Ground` class and a `Set` they can change, for example to put a
 * district out of sight.
 */
export interface TestWorld extends MazeWorld {
  readonly ground: Ground
  readonly inSight: Set<number>
  readonly said: string[]
  readonly heard: string[]
  /** The names of the sprites that were shown. Other pictures are recorded as "painted". */
  readonly shown: string[]
}

export function testWorld(maze: Maze): TestWorld {
  // Built before the world, because the ground and the world must be given the same object. The
  // maps and sets start empty: no keys, no switches used, nothing found or gone.
  const opened = { keys: new Map(), switched: new Set<number>(), secrets: new Set<number>(), gone: new Set<string>() }
  const said: string[] = []
  const heard: string[] = []
  const shown: string[] = []
  const player = newPlayer()
  return {
    maze,
    opened,
    player,
    said,
    heard,
    shown,
    isGod: false,
    skulls: new Map(),
    hangings: new Map(),
    fight: newFight(),
    hand: null,
    isFromAbove: false,
    // Each roll gives 0.5, so a test has the same outcome every time. A test that needs another
    // roll replaces this.
    chance: () => 0.5,
    endTold: Promise.resolve(),
    scene: new Scene(),
    camera: new PerspectiveCamera(),
    ground: new Ground(maze, opened),
    kept: { carry: newCarry(), run: newRun(), life: newLife(), isCarryNew: false },
    boosts: new Map(),
    face: newFaceState(),
    props: propsOf(maze),
    items: itemsOf(maze),
    inSight: new Set(maze.rooms.keys()),
    say: (text) => said.push(text),
    playAt: (name) => heard.push(name),
    show: (sprite) => shown.push(sprite),
    showPainted: () => shown.push('painted'),
    // Reads the world through `this`, so call it as `world.hurt(5)` and don't pass it around on
    // its own. Health may drop below 0 here.
    hurt(amount) {
      this.kept.carry.health -= amount
    },
  }
}
