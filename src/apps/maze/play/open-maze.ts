// Puts an open maze together from its parts. The parts are moved in a fixed order; add new ones to `parts`.
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { loadCarry } from '#games/arms/carry.ts'
import type { BoostId } from '#games/arms/supplies.ts'
import { hudFaceFor, newFaceState } from '#games/first-person/bar/face.ts'
import type { Controls } from '#games/first-person/controls.ts'
import type { ArmsOverlay } from '#games/first-person/overlay.ts'
import type { Company } from '#games/rooms/frame/world.ts'
import { playSound } from '#games/sound/effects.ts'
import type { SoundName } from '#games/sound/sound-files.ts'
import type { View3d } from '#games/world3d/view.ts'
import { Figures } from '../foes/figures.ts'
import { Foes } from '../foes/foes.ts'
import type { KeyColor } from '../layout/types.ts'
import { SkullsAround } from '../others/skulls.ts'
import { Together } from '../others/together.ts'
import { Walkers } from '../others/walkers.ts'
import { Gallery } from '../others/walls/gallery.ts'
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
import { Eyes } from './eyes.ts'
import { Harm, type LastWords } from './harm.ts'
import { itemsOf, Taking } from './items.ts'
import type { LoadedMaze } from './load.ts'
import { Secrets } from './secrets.ts'
import { barOf, type HudState, Tally } from './status.ts'

const HEARD = 90
interface Surroundings {
  readonly view: View3d
  readonly controls: Controls
  readonly overlay: ArmsOverlay
  readonly shelf: Shelf
  readonly isCalm: boolean
  /** Whether the player walks as a 3D avatar. Foes nearby are then shown as 3D figures, too. */
  readonly hasFigures: boolean
  readonly say: (text: string, ms?: number) => void
  readonly switchBoard: () => void
  readonly lastWords: LastWords
  /** The other people who walk here as avatars; null if the maze is not shared. */
  readonly company: Company | null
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
  private readonly skulls: SkullsAround
  private readonly walkers: Walkers
  private readonly together: Together | null
  readonly eyes: Eyes
  private hasAsked = false
  private isOpen = true
  private face = 'face-rest'

  constructor(
    { maze, isWhole }: LoadedMaze,
    private readonly around: Surroundings,
  ) {
    const { view, shelf, overlay, say } = around
    const opened = {
      keys: new Map<number, KeyColor>(),
      switched: new Set<number>(),
      secrets: new Set<number>(),
      gone: new Set<string>(),
    }
    const ground = new Ground(maze, opened)
    const inSight = new Set<number>()
    const player = newPlayer()
    const world = {
      maze,
      ground,
      opened,
      inSight,
      player,
      say,
      isGod: false,
      fight: newFight(),
      skulls: new Map(),
      hangings: new Map(),
      hand: null,
      isFromAbove: false,
      chance: Math.random,
      endTold: Promise.resolve(),
      scene: view.scene,
      camera: view.camera,
      kept: { carry: loadCarry(shelf), run: loadRun(shelf), life: loadLife(shelf), isCarryNew: false },
      boosts: new Map<BoostId, number>(),
      face: newFaceState(),
      props: propsOf(maze),
      items: itemsOf(maze),
      playAt: (name: SoundName, x: number, z: number, volume = 1, rate = 1) => hear(player, name, x, z, volume, rate),
      show: (...[name, x, y, z, tall, light, isMirrored, red, fade]: Parameters<MazeWorld['show']>) =>
        this.scene.billboards.show(name, x, y, z, tall, light, isMirrored, 0, 0, red, fade),
      showPainted: (...[picture, x, y, z, tall, light, ax, az]: Parameters<MazeWorld['showPainted']>) =>
        this.scene.showPainted(picture, x, y, z, tall, light, false, ax, az),
      hurt: (amount: number) => this.harm.hurt(amount),
    }
    this.world = world
    this.keeping = new Keeping(world, shelf, isWhole, () => {
      if (this.isOpen) this.restart()
    })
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
    const { company } = around
    this.skulls = new SkullsAround(world)
    this.walkers = new Walkers(world, company === null)
    this.together = company && new Together(world, company, overlay.hands)
    this.eyes = new Eyes(world, around, () => (this.together ?? this.walkers).seenFromAbove(), {
      hold: (on) => this.arms.hold(on),
      next: (step) => this.arms.next(step),
      jump: () => void around.controls.press('jump'),
      duck: () => void around.controls.press('crouch'),
      board: around.switchBoard,
      press: () => this.shots.detonate() || this.walk.use(),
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
      this.skulls,
      this.walkers,
      new Gallery(world),
      this.ambience,
      this.harm,
      this.keeping,
      reports,
      treasures,
      this.tally,
    ]
    this.eyes.faceAhead()
    this.chain = new ChainSaves(this.keeping, world.kept, shelf, (save) => this.goOnWith(save))
  }

  /** Moves everything by one frame. */
  step(dt: number): void {
    const { player, kept, boosts, isGod, face } = this.world
    const { controls } = this.around
    player.yaw = controls.look.yaw
    player.pitch = controls.look.pitch
    this.askChain()
    this.walkers.tell(dt)
    this.eyes.steer(dt, this.walk.wish)
    this.scene.step(dt)
    for (const part of this.parts) part.step(dt)
    this.scene.send()
    this.together?.step(dt)
    this.eyes.faceAhead()
    this.face = hudFaceFor(face, dt, {
      health: kept.carry.health,
      dead: player.dying > 0,
      god: isGod || boosts.has('invincible'),
    })
    this.eyes.look(dt)
  }

  /** Call this instead of `step` while the game is paused. Other people can still see the player. */
  wait(dt: number): void {
    this.walkers.tell(dt)
    this.together?.step(dt)
    this.eyes.faceAhead()
    this.eyes.look(0)
  }

  hud(): HudState {
    const others = this.around.company?.room.lastPeople.current.length ?? this.walkers.count
    return {
      place: this.tally.place,
      bar: barOf(this.world, this.face),
      skull: this.skulls.near,
      tally: `${this.tally}${others > 0 ? ` · ${counted(others, 'other')}` : ''}`,
    }
  }

  /**
   * Sets off remote mines if the player holds some and has placed some. Otherwise, pulls the switch in front of the
   * player.
   */
  use(): void {
    this.eyes.use()
    if (!this.shots.detonate() && !this.walk.use()) this.around.say('Nothing to use here.', 1_200)
  }

  /** Taunts the foes, and enrages those who notice. */
  taunt(): void {
    if (this.world.player.dying === 0) this.foes.taunt()
  }

  /**
   * Call this when a letter is typed. Returns true from the third letter of a cheat code on. The usual action of the
   * letter's key must then be left out.
   */
  type(letter: string): boolean {
    return this.codes.type(letter)
  }

  leaveWords(words: string): void {
    this.harm.leave(words)
  }

  /**
   * Asks once whether there is a newer save on chain. Does not ask if the land could not be read: this maze then lacks
   * the saved places.
   */
  private askChain(): void {
    if (this.hasAsked || !this.keeping.isWhole) return
    this.hasAsked = true
    // If this fails, the chain is asked again before the next save is written to it.
    this.chain.hear().catch(() => {})
  }

  /** Continues the run of a save from the chain. If the maze is closed by now, the run is only stored on the device. */
  private goOnWith(save: MazeSave): void {
    if (this.world.player.dying > 0) this.harm.endRun()
    this.keeping.takeOver(save)
    if (!this.isOpen) return
    this.restart()
    this.around.say(`Your save from the chain: district ${groupDigits(this.world.kept.run.district)}.`, 3_500)
  }

  /** Call this when the maze is shown again. If another maze was played in the meantime, its run is continued. */
  comeBack(): void {
    this.ambience.forget()
    this.keeping.catchUp()
  }

  end(): void {
    this.isOpen = false
    // A player who is dying can't escape death by leaving.
    if (this.world.player.dying > 0) this.harm.endRun()
    this.keeping.save()
    storeBest(this.around.shelf, this.tally.marks)
    for (const part of this.parts) part.end?.()
    this.eyes.end()
    this.scene.end()
  }

  private restart(): void {
    for (const part of this.parts) part.restart?.()
    this.scene.jump()
    this.eyes.faceAhead()
  }
}

/** Plays a sound in the direction of its source. It is quieter from a distance. */
function hear(
  { x: px, z: pz, yaw }: MazeWorld['player'],
  name: SoundName,
  x: number,
  z: number,
  volume: number,
  rate: number,
): void {
  const dx = x - px
  const dz = z - pz
  const away = Math.hypot(dx, dz)
  if (away > HEARD) return
  const pan = away < 1 ? 0 : (0.8 * (dx * Math.cos(yaw) - dz * Math.sin(yaw))) / away
  playSound(name, { volume: volume / (1 + away / 30), pan, rate: rate * (0.96 + 0.08 * Math.random()) })
}
