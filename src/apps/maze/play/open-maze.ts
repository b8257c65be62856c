// A loaded maze with everything that lives in it, moved on in one order. New pieces join `parts`.
import { groupDigits } from '#common/texts/numbers.ts'
import { loadCarry } from '#games/arms/carry.ts'
import type { BoostId } from '#games/arms/supplies.ts'
import { hudFaceFor, newFaceState } from '#games/first-person/bar/face.ts'
import type { Controls } from '#games/first-person/controls.ts'
import type { ArmsOverlay } from '#games/first-person/overlay.ts'
import { playSound } from '#games/sound/effects.ts'
import type { SoundName } from '#games/sound/sound-files.ts'
import type { View3d } from '#games/world3d/view.ts'
import { Figures } from '../foes/figures.ts'
import { Foes } from '../foes/foes.ts'
import type { KeyColor } from '../layout/types.ts'
import { ChainSaves, type MazeSave } from '../runs/chain-saves.ts'
import { Keeping } from '../runs/keeping.ts'
import { Reports } from '../runs/reports.ts'
import { loadLife, loadRun, type Shelf, storeBest } from '../runs/storage.ts'
import { Treasures } from '../runs/treasures.ts'
import { Marks } from '../scene/marks.ts'
import { MazeScene } from '../scene/maze-scene.ts'
import { propsOf } from '../scene/props.ts'
import { newFight } from '../shots/fight.ts'
import { Shots } from '../shots/shots.ts'
import { Ground } from '../walk/ground.ts'
import { newPlayer, Walk } from '../walk/walk.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import { Ambience } from './ambience.ts'
import { Arms } from './arms.ts'
import { Boosts } from './boosts.ts'
import { Codes } from './codes.ts'
import { DYING, Harm, type LastWords } from './harm.ts'
import { itemsOf, Taking } from './items.ts'
import type { LoadedMaze } from './load.ts'
import { Secrets } from './secrets.ts'
import { barOf, type HudState, Tally } from './status.ts'

const TURN = 1.9
const HEARD = 90
/** The eyes' place when the view shakes: pitch, yaw and roll. */
const SHAKEN = [0.03, 0.03, 0.0225] as const

interface Surroundings {
  readonly view: View3d
  readonly controls: Controls
  readonly overlay: ArmsOverlay
  readonly shelf: Shelf
  readonly isCalm: boolean
  /** The player is an avatar here, and foes are figures, too. */
  readonly hasFigures: boolean
  readonly say: (text: string, ms?: number) => void
  readonly lastWords: LastWords
}

export class OpenMaze {
  readonly world: MazeWorld
  readonly arms: Arms
  readonly keeping: Keeping
  private readonly tally: Tally
  private readonly codes: Codes
  private readonly walk: Walk
  private readonly ambience: Ambience
  private readonly scene: MazeScene
  private readonly harm: Harm
  private readonly foes: Foes
  private readonly shots: Shots
  private readonly parts: readonly MazePart[]
  readonly chain: ChainSaves
  private hasAsked = false
  private isOpen = true
  private face = 'face-rest'

  constructor(
    { maze, isWhole }: LoadedMaze,
    private readonly around: Surroundings,
  ) {
    const { view, shelf, overlay, say } = around
    const opened = { keys: new Map<number, KeyColor>(), switched: new Set<number>(), secrets: new Set<number>() }
    const ground = new Ground(maze, opened)
    const inSight = new Set<number>()
    const player = newPlayer()
    const world = {
      ...{ maze, ground, opened, inSight, player, say, isGod: false, isDreaming: false },
      ...{ fight: newFight(), hand: null, isFromAbove: false, chance: Math.random, endTold: Promise.resolve() },
      ...{ scene: view.scene, camera: view.camera },
      kept: { carry: loadCarry(shelf), run: loadRun(shelf), life: loadLife(shelf), isCarryNew: false },
      ...{ boosts: new Map<BoostId, number>(), face: newFaceState(), props: propsOf(maze), items: itemsOf(maze) },
      playAt: (name: SoundName, x: number, z: number, volume = 1, rate = 1) => hear(player, name, x, z, volume, rate),
      show: (...[name, x, y, z, tall, light, isMirrored, red, fade]: Parameters<MazeWorld['show']>) =>
        this.scene.billboards.show(name, x, y, z, tall, light, isMirrored, 0, 0, red, fade),
      hurt: (amount: number) => this.harm.hurt(amount),
    }
    this.world = world
    this.keeping = new Keeping(world, shelf, isWhole)
    this.scene = new MazeScene(view, world, ground)
    const reports = new Reports(world)
    const treasures = new Treasures(world, shelf)
    this.harm = new Harm(world, around.isCalm, around.lastWords, reports, () => this.restart())
    this.walk = new Walk(world, ground)
    this.shots = new Shots(world)
    this.foes = new Foes(world, !around.hasFigures)
    this.arms = new Arms(world, overlay, (weapon) => {
      if (weapon.flash) this.scene.lights.flare(weapon.flash)
      this.shots.fire(weapon)
    })
    this.ambience = new Ambience(world, isWhole)
    this.tally = new Tally(world)
    this.codes = new Codes(world, {
      god: () => {
        world.isGod = !world.isGod
        return world.isGod
      },
      ghost: () => {
        this.walk.mover.isGhost = !this.walk.mover.isGhost
        return this.walk.mover.isGhost
      },
    })
    this.parts = [
      this.walk,
      this.arms,
      new Taking(world, (weapon) => this.arms.equip(weapon)),
      new Boosts(world),
      new Secrets(world, (found) => void treasures.claim(found)),
      this.shots,
      this.foes,
      ...(around.hasFigures ? [new Figures(world)] : []),
      new Marks(world),
      this.ambience,
      this.harm,
      this.keeping,
      reports,
      treasures,
      this.tally,
    ]
    this.faceAhead()
    this.chain = new ChainSaves(this.keeping, world.kept, shelf, (save) => this.goOnWith(save))
  }

  /** One frame of play. */
  step(dt: number): void {
    const { player, kept, boosts, isGod, face } = this.world
    const { controls } = this.around
    player.yaw = controls.look.yaw
    player.pitch = controls.look.pitch
    this.askChain()
    this.steer(dt)
    this.scene.step(dt)
    for (const part of this.parts) part.step(dt)
    this.scene.send()
    this.faceAhead()
    this.face = hudFaceFor(face, dt, {
      ...{ health: kept.carry.health, dead: player.dying > 0 },
      god: isGod || boosts.has('invincible'),
    })
    this.look()
  }

  /** One frame of a pause: a finger that wanders over the view turns nobody. */
  wait(): void {
    this.faceAhead()
  }

  hud(): HudState {
    return { place: this.tally.place, tally: `${this.tally}`, bar: barOf(this.world, this.face) }
  }

  /** Presses what is before the player. */
  use(): void {
    if (!this.shots.detonate() && !this.walk.use()) this.around.say('Nothing to use here.', 1_200)
  }

  /** Foes who hear of it are enraged. */
  taunt(): void {
    if (this.world.player.dying === 0) this.foes.taunt()
  }

  /** Whether the letter belongs to a code, and does nothing else. */
  type(letter: string): boolean {
    return this.codes.type(letter)
  }

  leaveWords(words: string): void {
    this.harm.leave(words)
  }

  /** A place in a maze without its land is none to compare with. */
  private askChain(): void {
    if (this.hasAsked || this.world.isDreaming || !this.keeping.isWhole) return
    this.hasAsked = true
    // What nobody answers is asked again before the next save on chain.
    this.chain.hear().catch(() => {})
  }

  /** It may come late: the device keeps it then, too. */
  private goOnWith(save: MazeSave): void {
    if (this.world.player.dying > 0) this.harm.endRun()
    this.keeping.takeOver(save)
    if (!this.isOpen) return
    this.restart()
    this.around.say(`Your save from the chain: district ${groupDigits(this.world.kept.run.district)}.`, 3_500)
  }

  /** Another maze may have been played meanwhile. */
  comeBack(): void {
    this.ambience.forget()
    if (this.keeping.catchUp()) this.restart()
  }

  end(): void {
    this.isOpen = false
    // A death is never lost by leaving.
    if (this.world.player.dying > 0) this.harm.endRun()
    this.keeping.save()
    storeBest(this.around.shelf, this.tally.marks)
    for (const part of this.parts) part.end?.()
    this.scene.end()
  }

  private restart(): void {
    for (const part of this.parts) part.restart?.()
    this.scene.jump()
    this.faceAhead()
  }

  /** What keys and fingers want, as a way through the world. The thumb that walks also turns. */
  private steer(dt: number): void {
    const { controls } = this.around
    const { player } = this.world
    const { ahead, side, run, crouch, jump } = controls.wish(dt)
    const aside = side - controls.stick.x
    if (player.dying === 0) player.yaw = controls.look.yaw - controls.stick.x * TURN * dt
    const [sin, cos] = [Math.sin(player.yaw), Math.cos(player.yaw)]
    Object.assign(this.walk.wish, {
      ...{ x: aside * cos - ahead * sin, z: -aside * sin - ahead * cos },
      ...{ run, crouch, jump },
    })
  }

  /** The controls turn on from where the player looks now. */
  private faceAhead(): void {
    const { yaw, pitch } = this.world.player
    Object.assign(this.around.controls.look, { yaw, pitch })
  }

  private look(): void {
    const { rig, camera } = this.around.view
    const { player } = this.world
    const shake = player.shake * player.shake
    const off = (part: 0 | 1 | 2) => (Math.random() * 2 - 1) * SHAKEN[part] * shake
    const fallen = player.dying > 0 ? Math.min(0.5, (DYING - player.dying) * 0.8) : 0
    rig.position.set(player.x, player.y, player.z)
    camera.rotation.set(player.pitch + player.recoil + off(0), player.yaw + off(1), fallen + off(2))
  }
}

/** Quieter from afar, and from its own side. */
function hear(
  { x: px, z: pz, yaw }: MazeWorld['player'],
  name: SoundName,
  x: number,
  z: number,
  volume: number,
  rate: number,
): void {
  const [dx, dz] = [x - px, z - pz]
  const away = Math.hypot(dx, dz)
  if (away > HEARD) return
  const pan = away < 1 ? 0 : (0.8 * (dx * Math.cos(yaw) - dz * Math.sin(yaw))) / away
  playSound(name, { volume: volume / (1 + away / 30), pan, rate: rate * (0.96 + 0.08 * Math.random()) })
}
