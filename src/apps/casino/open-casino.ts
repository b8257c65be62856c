// An open casino: where the player is, and what each frame, key and press does there. It stays open when the wallet
// switches to another identity. What belongs to one identity is in `house` and `copies`.
import { every } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { type ChainTip, openChainTip } from './chips/chain-tip.ts'
import { type ChipCopies, chipCopies } from './chips/copies.ts'
import { openTables, payOwed } from './chips/owed.ts'
import type { Pen } from './draw/base/pen.ts'
import type { PlayArea } from './draw/games/view.ts'
import { loadHandsAtlas } from './draw/people/hands.ts'
import { loadManAtlas } from './draw/people/men.ts'
import { FloorRoom } from './floor/floor-room.ts'
import { Hall } from './floor/hall.ts'
import { type FloorThing, floorByNumber } from './floor/records.ts'
import type { Stroke } from './game.ts'
import { GAMES } from './games.ts'
import { SECOND_TAP_MS } from './hand/second-tap.ts'
import { Music } from './house/music.ts'
import { Notice } from './house/notice.ts'
import { OpenHouse } from './house/open-house.ts'
import { formatDollars } from './rules/money.ts'
import type { Place } from './screen/overlay.ts'
import { Street } from './show/street.ts'
import { Title } from './show/title.ts'
import { casinoSoundsOn } from './sound/mixer.ts'

const POLL_MS = 1000
const COPY_MS = 60_000
const ARCADE = 7
/**
 * How far the player's chips are from the right end of the strip above the picture, in pixels of the page. Won chips
 * fly there.
 */
const CHIPS_FROM_RIGHT = 118

/** What things can be used for, besides opening a game. */
const ACTS = new Set(['sit', 'piano', 'exit', 'elevator', 'cage'])

export class OpenCasino {
  place: Place = 'title'
  private wentAt = Number.NEGATIVE_INFINITY
  private pianoAt = Number.NEGATIVE_INFINITY
  house: OpenHouse
  readonly room: FloorRoom
  readonly hall: Hall
  readonly notice: Notice
  readonly music = new Music()
  /** How many of the page's pixels one pixel of the picture is wide. `screen/frames.ts` sets this. */
  scale = 2
  /**
   * False while the casino is out of sight. The regular reading of blocks pauses then, so that the player misses no
   * race or draw.
   */
  isShown = true
  private area: PlayArea = { w: 320, h: 210, top: 0, bottom: 210 }
  private readonly title = new Title()
  private street: Street | null = null
  private readonly chain: ChainTip
  private copies: ChipCopies
  private tables: string | null = null
  /** Whether it is known who plays: an identity of the wallet, or a guest. */
  private isMet = false
  private asked = 0
  private readonly ending = new AbortController()
  private readonly stops: readonly (() => void)[]

  constructor() {
    loadManAtlas()
    loadHandsAtlas()
    const tell = (text: string) => this.notice.say(text)
    this.notice = new Notice(this.now)
    this.room = new FloorRoom(this.now, tell)
    this.hall = new Hall({
      room: this.room,
      canUse: ({ use }) => use !== undefined && (ACTS.has(use.game) || this.house.has(use.game)),
      activate: (thing) => this.activate(thing),
      refuse: this.notice.refuse,
      sound: (name) => this.house.sound(name),
      arrived: () => {
        this.room.join(this.hall.floor.n)
        this.music.play(this.song())
      },
    })
    this.chain = openChainTip({
      now: this.now,
      tell,
      shout: (text) => this.room.shout(text),
      sound: (name) => this.house.sound(name),
      identity: () => (this.isMet ? this.house.identity : null),
      arrived: (tip) => this.house.keep(() => this.house.play?.view.block?.(tip)),
    })
    this.house = this.open('guest')
    this.copies = chipCopies('guest')
    this.room.join(this.hall.floor.n)
    this.stops = [
      listen('quenrix:signer', () => void this.meet()),
      every(POLL_MS, () => this.pollChain()),
      every(COPY_MS, () => void this.keepCopies()),
    ]
    void openTables(this.ending.signal).then((name) => {
      this.tables = name
      void payOwed(this.house.identity)
    })
    void this.meet()
  }

  readonly now = (): number => performance.now()

  private open(identity: string): OpenHouse {
    this.room.forgetListeners()
    return new OpenHouse(identity, GAMES, {
      now: this.now,
      scale: () => this.scale,
      tell: this.notice.say,
      room: this.room,
      chain: this.chain,
      tables: () => this.tables,
      copy: () => void this.copies.save(),
      left: () => this.go('floor'),
    })
  }

  /** Asks the wallet who plays. If that has changed, all games start again, with the new player's chips. */
  private async meet(): Promise<void> {
    const asked = ++this.asked
    const identity = await window.quenrix.wallet.identityAddress().then(
      ({ address }) => address,
      () => 'guest',
    )
    if (this.ending.signal.aborted || asked !== this.asked) return
    if (identity !== this.house.identity) this.become(identity)
    this.isMet = true
    // Blocks that came while the casino was closed may have decided open slips.
    void this.chain.poll()
  }

  private become(identity: string): void {
    const { house, room } = this
    house.close()
    void this.copies.save()
    // Do this before `open`, which makes a bank. The bank at once gives the chips of open payments, but not while the
    // network's copy still has to be read: that copy may already include these chips.
    this.copies = chipCopies(identity)
    this.house = this.open(identity)
    // Join the room again, so that it knows the new identity. This is not needed if the player has only just come and
    // the room does not know them yet.
    if (house.identity !== 'guest' || room.me !== null) room.join(this.hall.floor.n)
    if (this.tables !== null) void payOwed(identity)
    void this.keepCopies()
  }

  private async keepCopies(): Promise<void> {
    const { copies } = this
    const news = await copies.keepUp()
    if (news && copies === this.copies) this.notice.say(news)
  }

  private pollChain(): void {
    const { house, chain, isMet, isShown } = this
    if (isShown && isMet && chain.isDue(house.play?.view.block !== undefined)) void chain.poll()
  }

  close(): void {
    for (const stop of this.stops) stop()
    // Close the tables first, because the copy has to include what they give back.
    this.house.close()
    // A reading of the chain may still be running. This keeps it from paying slips, because the player would not hear
    // of that. The next opening pays them.
    this.isMet = false
    void this.copies.save()
    this.room.close()
    this.music.stop()
    this.ending.abort()
  }

  /**
   * Whether the player has only just come to this place. The screen then ignores taps, because a tap may be the second
   * half of a double tap.
   */
  get isJustThere(): boolean {
    return this.now() - this.wentAt < SECOND_TAP_MS
  }

  private go(place: Place): void {
    this.place = place
    this.wentAt = this.now()
    this.hall.stop()
    this.music.play(this.song())
  }

  private song() {
    if (this.place === 'title' || this.place === 'outside') return 'show'
    return this.hall.floor.n === ARCADE ? 'arcade' : 'lounge'
  }

  /**
   * Whether the elevator stops at this floor: only if there is something to do there besides the ATM and the elevator.
   */
  isOpen(floor: number): boolean {
    return floorByNumber(floor).things.some(
      ({ use, kind }) =>
        use && kind !== 'atm' && kind !== 'elevator' && (ACTS.has(use.game) || this.house.has(use.game)),
    )
  }

  activate(thing: FloorThing): void {
    const { hall, house, room, notice } = this
    const game = thing.use?.game
    if (!game) return
    this.music.start(this.song())
    const why = game === 'elevator' || game === 'exit' ? house.stay() : null
    if (why || hall.isTaken(thing)) {
      notice.refuse(why ?? 'Someone is there already.')
      return
    }
    notice.allow()
    hall.stop()
    if (game === 'sit') hall.sitDown(thing)
    else if (game === 'piano') this.playPiano()
    else if (game === 'exit') this.walkOut()
    else if (game === 'elevator' || game === 'cage') this.go(game)
    else if (house.has(game)) {
      hall.stepAside(thing, true)
      house.sitAt(thing, this.area)
      this.go('game')
    }
    room.report(hall.walker, this.place === 'game')
  }

  private playPiano(): void {
    this.pianoAt = this.now()
    this.house.sound('piano')
    if (!casinoSoundsOn()) this.notice.say('Sounds are off. The bell above turns them on.')
  }

  private walkOut(): void {
    this.street = new Street(this.now(), formatDollars(this.house.chips()), this.house.identity === 'guest')
    this.house.sound('doors')
    this.go('outside')
    void this.copies.save()
  }

  backIn(): void {
    this.hall.walker.place([14, 16], 'up')
    this.go('floor')
  }

  ride(floor: number): void {
    this.go('floor')
    if (floor === this.hall.floor.n) return
    this.hall.elevator.ride(floor)
    this.house.sound('doors')
  }

  /** Uses the thing within reach. The thing's button, the space bar and Enter do this. */
  actHere(): void {
    const { atHand, isRiding } = this.hall
    if (atHand && !isRiding) this.activate(atHand)
  }

  /** Presses a key below the picture. `label` is what the key said when the player pressed it. */
  pressKey(at: number, label: string): void {
    const { house } = this
    house.keep(() => house.play?.pressKey(at, label))
  }

  /** Forgets which keys are held down. Call this when the picture may not hear any more that a key is let go. */
  letGo(): void {
    this.hall.keys = new Set()
  }

  /** Call this when the mouse has left the picture. */
  rest(): void {
    if (this.place === 'game') this.house.hand.rest(this.area.w, this.area.bottom)
  }

  /**
   * Joins the floor's room when the casino comes into sight, and leaves it when the casino goes out of sight. A player
   * who sits at a game, or whose hand at the shared table is still being played, stays in the room.
   */
  beInSight(isInSight: boolean): void {
    if (isInSight && this.room.room === null) this.room.join(this.hall.floor.n)
    if (!isInSight && this.place !== 'game' && this.house.stay() === null) this.room.close()
  }

  /**
   * Plays the song for the place where the player is. Call this whenever it may have become possible to play sound, for
   * example when the casino comes into sight again.
   */
  hear(): void {
    this.music.play(this.song())
  }

  /** Takes the player from a game, the cage, the elevator or the street back to the floor. */
  leave(): void {
    if (this.place === 'game') this.house.leave()
    else if (this.place === 'outside') this.backIn()
    else if (this.place !== 'title') this.go('floor')
  }

  frame(pen: Pen, area: PlayArea, seconds: number, now: number): void {
    this.area = area
    const { place, hall, house, room } = this
    if (place === 'floor') hall.walk(seconds)
    hall.elevator.step(seconds)
    pen.imageSmoothingEnabled = false
    if (place === 'title') {
      this.title.draw(pen, area, now, this.music.isStarted)
      if (this.title.isOver(now)) this.go('floor')
    } else if (place === 'outside') this.street?.draw(pen, area, now)
    else if (place === 'game') {
      if (house.play) hall.stepAside(house.play.thing, false)
      house.keep(() => house.play?.frame(pen, area, now, seconds, area.w - CHIPS_FROM_RIGHT / this.scale))
    } else hall.draw(pen, area, now, { ...house.outside(now), pianoAt: this.pianoAt }, place === 'floor')
    if (!hall.isRiding) room.report(hall.walker, place === 'game')
    room.company.step(seconds)
  }

  /**
   * A press on the title leads into the casino. If no music has started yet, the first press only starts the music, and
   * the second one leads in.
   */
  private begin(): void {
    if (!this.music.isStarted) this.music.start('show')
    else if (this.title.leave(this.now())) this.house.sound('ding')
  }

  stroke(stroke: Stroke, isBack: boolean): void {
    const isDown = stroke.kind === 'down'
    // Browsers allow sound only once a finger's first press has ended, so try again when it lifts.
    if (stroke.kind === 'up') this.hear()
    if (this.place === 'title') {
      if (isDown) this.begin()
      return
    }
    if (isDown && this.place !== 'outside') this.music.start(this.song())
    if (this.place === 'game') this.house.keep(() => this.house.play?.stroke(stroke, isBack))
    else if (isDown && this.place === 'outside') this.street?.hurry(this.now())
    else if (isDown && this.place === 'floor') this.hall.tap(stroke.x, stroke.y, this.area)
  }

  /** Returns whether the key does anything at this place. */
  key(name: string, isDown: boolean): boolean {
    const isPress = name === ' ' || name === 'Enter'
    if (this.place === 'title') {
      if (isDown && isPress) this.begin()
      return isPress
    }
    this.music.start(this.song())
    if (isDown && name === 'Escape' && this.place !== 'floor') {
      this.leave()
      return true
    }
    if (this.place !== 'floor') return false
    if (isPress && isDown) this.actHere()
    return this.hall.hold(name, isDown) || isPress
  }
}
