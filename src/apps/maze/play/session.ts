// Runs the maze on its screen: loads it, handles keys and mouse, pauses, saves and leaves.
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { Controls } from '#games/first-person/controls.ts'
import { ArmsOverlay } from '#games/first-person/overlay.ts'
import { spriteReady } from '#games/pixels/atlas.ts'
import type { Kit, World } from '#games/rooms/frame/world.ts'
import { preloadSounds, setSoundsOff, soundsOff, startSounds } from '#games/sound/effects.ts'
import { placeMusicOn, resumePlaceMusic, setPlaceMusicOn, stopPlaceMusic } from '#games/sound/place-music.ts'
import type { PicturePoint } from '#games/world3d/view.ts'
import { type MazeBoardData, readBoard } from '../runs/board.ts'
import { canSaveToChain } from '../runs/chain-saves.ts'
import { deviceShelf } from '../runs/storage.ts'
import { mazeWallet } from '../runs/wallet.ts'
import { endStart } from '../scene/pictures.ts'
import type { MazeBoardProps } from '../screen/board.tsx'
import { type PauseSnapshot, snapshotOf } from '../screen/snapshot.ts'
import { loadMaze } from './load.ts'
import { OpenMaze } from './open-maze.ts'
import type { HudState } from './status.ts'

const VIEW_KEY = 'quenrix.maze.view'
const HUD_MS = 200
const NOTE_MS = 1_800
const START_MS = 8_000
/** Escape releases the mouse, which opens the menu. Within this time, the same press must not close the menu again. */
const ESCAPE_MS = 300
/** How night vision looks. */
const NIGHT = 'sepia(.35) hue-rotate(55deg) saturate(1.6) brightness(1.1)'
/** The only keys that work in the maze while it is paused. */
const PAUSE_KEYS = new Set(['escape', 'p', 'm', 'n', 'v'])
const SOUNDS = [
  'step',
  'swing',
  'punch',
  'pistol',
  'pickup',
  'hurt',
  'door',
  'weapon',
  'growl',
  'pain',
  'death-foe',
  'rifle',
] as const

export interface ScreenState {
  /** The texts and numbers that are shown during play; null while the maze loads. */
  readonly hud: HudState | null
  readonly note: string | null
  /** The state of the run for the pause menu; null while the menu is closed. */
  readonly paused: PauseSnapshot | null
  /**
   * Set from the moment when "Save & exit" begins to write the run on chain, until the maze closes. The menu is hidden
   * then.
   */
  readonly leaving: 'writing' | 'done' | null
  /** Whether a player who has died is asked for last words. */
  readonly asksWords: boolean
  readonly board: MazeBoardProps | null
  readonly hasSound: boolean
  readonly hasMusic: boolean
  readonly isFromAbove: boolean
}

export const firstState = (): ScreenState => ({
  hud: null,
  note: null,
  paused: null,
  leaving: null,
  asksWords: false,
  board: null,
  hasSound: !soundsOff(),
  hasMusic: placeMusicOn(),
  isFromAbove: readStored(VIEW_KEY) === 'top',
})

interface Screen {
  readonly tell: (change: Partial<ScreenState>) => void
  readonly onLeave: () => void
  readonly hasFigures: boolean
}

export class MazeSession implements World {
  readonly controls: Controls
  private readonly overlay: ArmsOverlay
  private readonly stops: (() => void)[] = []
  private maze: OpenMaze | null = null
  private isOn = true
  private isPaused = false
  private isFromAbove = readStored(VIEW_KEY) === 'top'
  private tookMouse = false
  /** Whether the player has chosen "Save & exit". The menu can't be closed then. */
  private isLeaving = false
  private hasLeft = false
  private hasBoard = false
  private boardsAsked = 0
  private red: HTMLElement
  private told = ''
  private toldAt = 0
  private freedAt = Number.NEGATIVE_INFINITY
  private endNote = () => {}

  constructor(
    private readonly kit: Kit,
    private readonly screen: Screen,
  ) {
    const { root, view } = kit
    this.overlay = new ArmsOverlay(root)
    this.overlay.bar(true)
    // Hide the aim while there is nothing to aim at.
    this.overlay.frame(0, false)
    this.red = document.createElement('div')
    this.red.className = 'maze-hurt'
    root.append(this.red)
    this.controls = kit.controls({
      turn: 1.9,
      mouse: 0.0022,
      drag: 0.006,
      tilt: 1.35,
      stickPart: 0.5,
      keys: this.keys(),
      leaves: (key) => this.isPaused && !PAUSE_KEYS.has(key),
      use: () => this.maze?.arms.use(),
      hold: (on) => this.hold(on),
      next: (step) => (this.hasBoard ? this.turnBoard(step) : this.maze?.arms.next(step)),
      pick: (point) => this.useAt(point),
      onDrag: (dx, dy) => this.maze?.eyes.dragBy(dx, dy) ?? false,
      onInput: () => this.wake(),
    })
    this.listenToMouse(view.canvas)
    window.addEventListener('pagehide', this.save)
    window.addEventListener('keyup', this.letTab)
    window.addEventListener('blur', this.hideBoard)
    this.stops.push(later(START_MS, endStart))
    void spriteReady('door').then(endStart)
    void this.load()
  }

  frame(dt: number, time: number): void {
    const { maze } = this
    if (!maze) return
    // Pause while the leaderboard is open, because foes could attack unseen. In a headset, the leaderboard hides
    // nothing, and can only be closed during play.
    if (this.isPaused || (this.hasBoard && !this.kit.view.headset.on)) maze.wait(dt)
    else maze.step(dt)
    this.red.style.opacity = `${maze.world.player.hurt}`
    if (time - this.toldAt < HUD_MS) return
    this.toldAt = time
    this.mark(maze)
    this.wear(maze)
    const hud = maze.hud()
    const text = JSON.stringify(hud)
    if (text === this.told) return
    this.told = text
    this.screen.tell({ hud })
  }

  /**
   * Shows the effect of boosts: night vision turns the view green, and invisible players hardly see their own hands.
   */
  private wear({ world: { boosts } }: OpenMaze): void {
    const { root, view } = this.kit
    view.canvas.style.filter = boosts.has('goggles') ? NIGHT : ''
    root.classList.toggle('maze-unseen', boosts.has('invisible'))
  }

  /** Writes data attributes for tests: where the player is and looks, and how many draw calls the last frame took. */
  private mark({ world: { player } }: OpenMaze): void {
    const { root, view } = this.kit
    root.dataset.at = `${player.x.toFixed(1)},${player.z.toFixed(1)}`
    root.dataset.yaw = player.yaw.toFixed(2)
    root.dataset.calls = `${view.renderer.info.render.calls}`
  }

  /**
   * Saves and pauses while the maze is not visible. When it is visible again, the menu is shown, unless the player is
   * dying.
   */
  rest(on: boolean): void {
    if (on) {
      this.save()
      this.pause()
      stopPlaceMusic()
    } else if (this.maze) {
      this.maze.comeBack()
      // Another maze may have been played in the meantime, so update the menu.
      if (this.isPaused) this.screen.tell({ paused: snapshotOf(this.maze.world) })
    }
  }

  pause(): void {
    if (this.isPaused || !this.maze || this.maze.world.player.dying > 0) return
    this.isPaused = true
    this.hideBoard()
    this.controls.freeMouse()
    this.hold(false)
    // Remove the last message, because it would cover the menu's buttons.
    this.screen.tell({ paused: snapshotOf(this.maze.world), note: null })
  }

  resume(): void {
    if (!this.isPaused || this.isLeaving) return
    this.isPaused = false
    this.screen.tell({ paused: null })
    // Take the focus off the menu's button, or the space bar would press it again.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    this.lookOn()
  }

  /**
   * In first person, captures the mouse again if it was captured before. Right after Escape, the browser refuses; then
   * the next click does it.
   */
  private lookOn(): void {
    if (this.tookMouse && !this.isFromAbove) void this.controls.takeMouse()
  }

  use(): void {
    this.maze?.use()
  }

  emote(): void {
    this.overlay.hands.emote('emote-finger')
    this.maze?.taunt()
  }

  nextWeapon(): void {
    this.maze?.arms.next(1)
  }

  switchSound(): void {
    startSounds()
    setSoundsOff(!soundsOff())
    this.screen.tell({ hasSound: !soundsOff() })
    this.say(soundsOff() ? 'Sound off. M turns it back on.' : 'Sound on.')
  }

  switchMusic(): void {
    setPlaceMusicOn(!placeMusicOn())
    this.screen.tell({ hasMusic: placeMusicOn() })
    this.say(placeMusicOn() ? 'Music on.' : 'Music off. N turns it back on.')
  }

  /** Switches between first person and the view from above. */
  switchView(): void {
    this.isFromAbove = !this.isFromAbove
    writeStored(VIEW_KEY, this.isFromAbove ? 'top' : 'first')
    this.see()
  }

  private see(): void {
    const { isFromAbove, controls, kit } = this
    if (isFromAbove) controls.freeMouse()
    kit.root.classList.toggle('maze-from-above', isFromAbove)
    this.maze?.eyes.seeFromAbove(isFromAbove)
    this.screen.tell({ isFromAbove })
  }

  /** In the view from above, uses the weapon on the place that was pressed. Returns false in first person. */
  private useAt({ x, y }: PicturePoint): boolean {
    const { clientWidth: width, clientHeight: height } = this.kit.view.canvas
    const isAimed = this.maze?.eyes.pointTo(((x + 1) / 2) * width, ((1 - y) / 2) * height) ?? false
    if (isAimed) this.maze?.arms.use()
    return isAimed
  }

  /**
   * Saves the run on the device and, if possible, on chain, and then leaves. Waits for the chain for a few seconds at
   * most.
   */
  saveAndExit(): void {
    this.isLeaving = true
    const { maze } = this
    const isSaved = maze?.keeping.save() ?? true
    const isWhole = maze?.keeping.isWhole ?? false
    if (!maze || !isSaved || !isWhole || !canSaveToChain()) {
      const saved = isWhole ? 'Saved. You start right here next time.' : 'Your place in the maze is kept.'
      this.say(isSaved ? saved : 'A fall cannot be saved.', 1_400)
      this.leaveIn(650)
      return
    }
    this.screen.tell({ leaving: 'writing' })
    this.say('Saved. Writing it to the chain…', 6_500)
    const stop = this.leaveIn(6_000)
    const goWith = (text: string, ms: number) => {
      stop()
      if (!this.isOn) return
      this.screen.tell({ leaving: 'done' })
      this.say(text, ms)
      this.leaveIn(ms)
    }
    maze.chain.write().then(
      () => goWith('Saved, and on the chain. You start right here next time, on any device.', 1_500),
      (error) => {
        const why = messageOf(error).replace(/\.$/, '')
        goWith(`Saved on this device. The chain save did not go through (${why}).`, 4_500)
      },
    )
  }

  private leaveIn(ms: number): () => void {
    const stop = later(ms, () => this.leave())
    this.stops.push(stop)
    return stop
  }

  leaveWords(words: string): void {
    this.maze?.leaveWords(words)
    this.lookOn()
  }

  /**
   * Opens or closes the leaderboard. The player's own results are shown immediately, those of others after the reader
   * has answered.
   */
  showBoard(isShown: boolean): void {
    const { maze } = this
    if (!maze || isShown === this.hasBoard) return
    this.hasBoard = isShown
    const tell = (data: MazeBoardData | null) => {
      const { run, life } = maze.world.kept
      this.screen.tell({ board: { data, run: { ...run }, life: { ...life } } })
    }
    if (!isShown) {
      this.screen.tell({ board: null })
      return
    }
    tell(null)
    const asked = ++this.boardsAsked
    readBoard().then(
      (data) => this.isOn && this.hasBoard && asked === this.boardsAsked && tell(data),
      // If the request fails, the leaderboard keeps showing "asking the reader…".
      () => {},
    )
  }

  /**
   * Scrolls the leaderboard when the mouse wheel turns. While the mouse is captured, there is no pointer to scroll
   * with.
   */
  private turnBoard(step: 1 | -1): void {
    this.kit.root.querySelector('[aria-label="The board"]')?.scrollBy({ top: 144 * step, behavior: 'smooth' })
  }

  switchBoard(): void {
    this.showBoard(!this.hasBoard)
  }

  end(): void {
    this.isOn = false
    window.removeEventListener('pagehide', this.save)
    window.removeEventListener('keyup', this.letTab)
    window.removeEventListener('blur', this.hideBoard)
    for (const stop of this.stops) stop()
    this.endNote()
    this.maze?.end()
    this.overlay.dispose()
    this.red.remove()
    stopPlaceMusic()
  }

  private readonly save = () => void this.maze?.keeping.save()
  private readonly hideBoard = () => this.showBoard(false)
  private readonly letTab = ({ key }: KeyboardEvent) => key === 'Tab' && this.hideBoard()

  private readonly say = (text: string, ms = NOTE_MS) => {
    this.endNote()
    this.screen.tell({ note: text })
    this.endNote = later(ms, () => this.screen.tell({ note: null }))
  }

  private async load(): Promise<void> {
    const loaded = await loadMaze(() => this.isOn)
    if (!loaded || !this.isOn) return
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches
    const { kit, controls, overlay, say } = this
    const lastWords = { ask: (isOpen: boolean) => this.askWords(isOpen) }
    this.maze = new OpenMaze(loaded, {
      view: kit.view,
      controls,
      overlay,
      shelf: deviceShelf,
      isCalm,
      say,
      lastWords,
      hasFigures: this.screen.hasFigures,
      switchBoard: () => this.switchBoard(),
      company: kit.company,
    })
    this.see()
    // Keep this message on the screen until another one replaces it, or the menu opens.
    if (loaded.note) this.screen.tell({ note: loaded.note })
  }

  /**
   * Opens or closes the box for last words. Returns whether the player can type some. Without a wallet that signs runs,
   * the player leaves no skull and so no words.
   */
  private askWords(isOpen: boolean): boolean {
    const asksWords = isOpen && mazeWallet().signMazeRun !== undefined
    if (asksWords) this.controls.freeMouse()
    this.screen.tell({ asksWords })
    return asksWords
  }

  private wake(): void {
    startSounds()
    resumePlaceMusic()
    preloadSounds(SOUNDS)
  }

  private hold(on: boolean): void {
    this.maze?.arms.hold(on && !this.isPaused)
  }

  private keys(): Record<string, () => void> {
    const slots = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((slot) => [slot, () => this.maze?.arms.slot(slot)])
    const letters = [...'abcdefghijklmnopqrstuvwxyz'].map((letter) => [letter, () => this.type(letter)])
    return {
      ...Object.fromEntries([...slots, ...letters]),
      escape: () => this.escape(),
      tab: () => this.showBoard(true),
    }
  }

  /** Performs the action of a letter's key, except from the third letter of a cheat code on. */
  private type(letter: string): void {
    if (!this.isPaused && this.maze?.type(letter)) return
    if (letter === 'm') this.switchSound()
    if (letter === 'n') this.switchMusic()
    if (letter === 'v') this.switchView()
    if (letter === 'p') this.switchPause()
    if (letter === 'e') this.use()
    if (letter === 'f') this.emote()
    if (letter === 'q') this.leave()
  }

  private escape(): void {
    if (performance.now() - this.freedAt >= ESCAPE_MS) this.switchPause()
  }

  private switchPause(): void {
    if (this.isPaused) this.resume()
    else this.pause()
  }

  /** Tells the page that the player leaves, but only once. */
  private leave(): void {
    if (this.hasLeft) return
    this.hasLeft = true
    this.screen.onLeave()
  }

  /**
   * Opens the menu when the browser releases the captured mouse, for example after Escape. Also tells the view from
   * above where the mouse points.
   */
  private listenToMouse(canvas: HTMLCanvasElement): void {
    let had = false
    const change = () => {
      const has = document.pointerLockElement === canvas
      this.tookMouse ||= has
      // In the view from above, the maze itself releases the mouse.
      if (had && !has && !this.isFromAbove) {
        this.freedAt = performance.now()
        this.pause()
      }
      had = has
    }
    // Only a mouse points by moving; a finger points where it taps.
    const point = ({ pointerType, offsetX, offsetY }: PointerEvent) => {
      if (pointerType === 'mouse') this.maze?.eyes.pointTo(offsetX, offsetY)
    }
    document.addEventListener('pointerlockchange', change)
    canvas.addEventListener('pointermove', point)
    this.stops.push(
      () => document.removeEventListener('pointerlockchange', change),
      () => canvas.removeEventListener('pointermove', point),
    )
  }
}
