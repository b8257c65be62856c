// The floor on which the player walks: their figure, the elevator, the things within reach, and the picture of it all.
import type { Pen } from '../draw/base/pen.ts'
import { floorBackground } from '../draw/floors/background.ts'
import { drawFloor } from '../draw/floors/floor.ts'
import type { FloorScene } from '../draw/floors/scene.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { Facing } from '../draw/people/men.ts'
import { cameraAt } from './camera.ts'
import type { FloorRoom } from './floor-room.ts'
import {
  findPath,
  isSameTile,
  standingTile,
  type Tile,
  tappedThing,
  tileAfterRide,
  tileTowards,
  usableSpotAt,
  type WalkGrid,
  walkGrid,
} from './map.ts'
import { type CasinoFloor, type FloorThing, floorByNumber } from './records.ts'
import { Elevator } from './ride.ts'
import { type Keys, Walker } from './walker.ts'

/** What a floor needs from the casino. */
interface Around {
  readonly room: FloorRoom
  /** Whether using this thing does anything. */
  canUse(thing: FloorThing): boolean
  activate(thing: FloorThing): void
  refuse(why: string): void
  sound(name: 'step' | 'ding'): void
  /** Called when the player has come to a floor, before the elevator's doors open. */
  arrived(): void
}

const WALK_KEYS: Readonly<Record<string, Facing>> = {
  arrowup: 'up',
  w: 'up',
  arrowdown: 'down',
  s: 'down',
  arrowleft: 'left',
  a: 'left',
  arrowright: 'right',
  d: 'right',
}

export class Hall {
  floor: CasinoFloor = floorByNumber(1)
  /**
   * The thing that the player can use from where they stand. Null if there is none, and while they sit or walk to a
   * tapped place.
   */
  atHand: FloorThing | null = null
  /** If the spot of a thing was taken: the thing, and the tile from which the player used it instead. */
  private beside: { readonly thing: FloorThing; readonly tile: Tile } | null = null
  keys: Keys = new Set()
  readonly walker: Walker
  readonly elevator: Elevator
  private grid: WalkGrid = walkGrid(this.floor)
  private readonly around: Around

  constructor(around: Around) {
    this.around = around
    this.walker = new Walker(() => around.sound('step'))
    this.elevator = new Elevator(
      (floor) => this.enter(floor),
      () => around.sound('ding'),
    )
  }

  get isRiding(): boolean {
    return this.elevator.to !== null
  }

  /** The tile that the player stands on, such as "14,15"; empty while they walk or ride the elevator. */
  get at(): string {
    const { walker } = this
    return this.isRiding || walker.moving || walker.path.length ? '' : walker.tile().join()
  }

  /** Call this only while the player is on the floor: at a game, the figure keeps its place. */
  walk(seconds: number): void {
    if (this.isRiding) return
    const { walker, around } = this
    walker.step(seconds, this.keys, this.grid)
    // Offer nothing that the player only walks past: its button would appear under the thumb that taps the floor.
    const isPassing = walker.seat !== null || walker.path.length > 0
    const near = isPassing ? null : this.usableHere()
    this.atHand = near && around.canUse(near) && !this.isTaken(near) ? near : null
    if (walker.path.length || !walker.after) return
    const { after } = walker
    walker.after = null
    if (isSameTile(after.spot, walker.tile())) this.begin(after)
  }

  private usableHere(): FloorThing | null {
    const { beside, floor, walker } = this
    const tile = walker.tile()
    return beside && isSameTile(beside.tile, tile) ? beside.thing : usableSpotAt(floor, tile)
  }

  isTaken(thing: FloorThing): boolean {
    return thing.sitter !== undefined || (!thing.use?.many && this.around.room.company.isAt(thing))
  }

  /**
   * Moves the player to a free tile if somebody else already uses this thing from the player's tile. If two came at the
   * same time, the one whose id sorts later moves. Does nothing at a thing that only one person can use.
   */
  stepAside(thing: FloorThing, isArriving: boolean): void {
    const { walker, floor, grid } = this
    const { company, me } = this.around.room
    if (!thing.use?.many || !company.hasTaken(walker.tile(), isArriving ? undefined : (me ?? ''))) return
    const tile = standingTile(floor, grid, thing, (one) => company.hasTaken(one))
    if (!tile) return
    walker.place(tile, 'up')
    this.beside = { thing, tile }
  }

  private begin(thing: FloorThing): void {
    this.walker.facing = 'up'
    this.around.activate(thing)
  }

  sitDown(seat: FloorThing): void {
    if (!seat.spot) return
    this.walker.place(seat.spot, seat.kind === 'couch' ? 'down' : 'up')
    this.walker.seat = seat
    this.atHand = null
    this.around.sound('step')
  }

  /** Notes that a key is down or up again. Returns whether the key is one for walking. */
  hold(key: string, isDown: boolean): boolean {
    const way = WALK_KEYS[key.toLowerCase()]
    if (!way) return false
    const keys = new Set(this.keys)
    if (isDown) keys.add(way)
    else keys.delete(way)
    this.keys = keys
    return true
  }

  /** Makes the player stop, and forget what they were walking to. */
  stop(): void {
    this.keys = new Set()
    this.walker.stop()
  }

  /** Puts the player on this floor, in front of the elevator. */
  enter(floor: number): void {
    this.floor = floorByNumber(floor)
    this.grid = walkGrid(this.floor)
    this.beside = null
    this.walker.place(tileAfterRide(this.floor, this.grid, Math.random()), 'down')
    this.atHand = null
    this.around.arrived()
  }

  tap(x: number, y: number, area: PlayArea): void {
    if (this.isRiding) return
    const { walker, around, floor } = this
    const { cx, cy } = cameraAt(area, walker)
    const tile: Tile = [Math.floor((x + cx) / 16), Math.floor((y + cy) / 16)]
    const thing = tappedThing(floor, tile)
    if (thing && this.isTaken(thing)) {
      const isSeat = thing.kind === 'couch' || thing.kind === 'stool'
      around.refuse(isSeat ? 'Someone is sitting there.' : 'Someone is playing that one.')
      return
    }
    const after = thing?.spot && around.canUse(thing) ? thing : null
    const goal = after?.spot ?? tile
    if (isSameTile(goal, walker.tile())) {
      if (after) this.begin(after)
      return
    }
    const path = findPath(this.grid, walker.tile(), tileTowards(this.grid, walker.tile(), goal))
    if (path) Object.assign(walker, { path, after })
  }

  draw(ctx: Pen, area: PlayArea, now: number, outside: Partial<FloorScene>, showsAtHand: boolean): void {
    const { floor, walker, elevator } = this
    const { room } = this.around
    const me = {
      id: 'me',
      look: 0,
      x: walker.x,
      y: walker.y,
      facing: walker.facing,
      step: walker.stride.step,
      frame: walker.stride.frame,
      seated: walker.seat !== null,
    }
    drawFloor(ctx, {
      floor,
      background: floorBackground(floor),
      w: area.w,
      h: area.h,
      ...cameraAt(area, walker),
      top: area.top,
      now,
      people: [me, ...room.company.people()],
      said: room.speech(),
      goal: walker.path.at(-1),
      atHand: showsAtHand && !this.isRiding ? (this.atHand ?? undefined) : undefined,
      doorsOpen: elevator.open,
      fade: elevator.fade,
      ...outside,
    })
  }
}
