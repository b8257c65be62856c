// Shares the maze with other people: sends the player's movements, and shows the others.
import type { HandsView } from '#games/first-person/hands/hands-view.ts'
import type { Company } from '#games/rooms/frame/world.ts'
import { emoteAnim, personLabel, type WorldPose } from '#games/rooms/people.ts'
import { CELL_SIZE, GRID_CENTRE } from '../layout/ground/grid.ts'
import { facingOf } from '../top/names.ts'
import type { TopPerson } from '../top/state.ts'
import { EYES } from '../walk/place.ts'
import type { MazeWorld } from '../world.ts'

/** One unit of the shared room is this many units of the maze. */
export const ROOM_SCALE = 2.8
/** For how many seconds after the use of a weapon the others see the player's hands raised. */
const FIGHTS = 3
const WALKS = 1.5
const RUNS = 14
const JUMPS = 0.4

const toGrid = (at: number): number => (at * ROOM_SCALE) / CELL_SIZE + GRID_CENTRE

export class Together {
  private sinceUse = FIGHTS

  constructor(
    private readonly world: MazeWorld,
    private readonly company: Company,
    private readonly hands: Pick<HandsView, 'doing' | 'emoteAt'>,
  ) {}

  step(dt: number): void {
    this.sinceUse = this.hands.doing ? 0 : this.sinceUse + dt
    const { room } = this.company
    const { x, y, z, yaw } = this.world.player
    const here = { x: x / ROOM_SCALE, z: z / ROOM_SCALE, yaw }
    room.worldRef.current?.move({ ...here, y: (y - EYES) / ROOM_SCALE, ...this.pose() })
    room.worldRef.current?.listener(here)
    this.company.frame(dt)
  }

  seenFromAbove(): TopPerson[] {
    return this.company.room.lastPeople.current.map((person) => ({
      x: toGrid(person.x),
      z: toGrid(person.z),
      dir: facingOf(person.yaw),
      name: personLabel(person),
      isMoving: person.anim === 'walk' || person.anim === 'run',
    }))
  }

  private pose(): Pick<WorldPose, 'anim' | 'fight' | 'weapon'> {
    const { player, kept } = this.world
    const pace = Math.hypot(player.vx, player.vz)
    const onFoot = pace > RUNS ? 'run' : pace > WALKS ? 'walk' : 'stand'
    const { current } = kept.carry
    const anim = player.h > JUMPS ? 'jump' : player.isCrouching ? 'crouch' : onFoot
    return {
      anim: emoteAnim(anim, this.hands.emoteAt !== null),
      fight: this.sinceUse < FIGHTS,
      weapon: current === 'fists' ? '' : current,
    }
  }
}
