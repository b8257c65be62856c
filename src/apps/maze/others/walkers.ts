// Shows the faces of other people in the maze, and tells them where the player is.

import { listOf, number, orNull, type Read, record, text, words } from '#common/shape.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import { PersonName } from '#people/person-name.ts'
import { askReader, jsonPost, readerAnswer } from '#reader/answer.ts'
import { CELL_SIZE, GRID_CENTRE, toCell } from '../layout/ground/grid.ts'
import { mazeWallet } from '../runs/wallet.ts'
import { facingToward } from '../top/names.ts'
import type { TopPerson } from '../top/state.ts'
import { EYES } from '../walk/place.ts'
import type { MazeWorld } from '../world.ts'
import { faceOf } from './faces.ts'

const EVERY = 1.5
/** How many people are shown at most. Anybody can make up people, and too many of them would fill the maze. */
const MOST = 40
const TALL = 4.2
/** The distance at which a face stops growing when somebody comes nearer. Otherwise, it would hide the room. */
const NEAR = 9
/** How quickly a face moves to the person's new place, per second. */
const FOLLOWS = 3
/** A person counts as standing still if their face is this near to their new place. */
const ARRIVED = 0.5

const Person = record({ addr: words, x: number, z: number, pfp: orNull(text) })
const People = record({ people: listOf(Person) })
const Profile = record({ profile: orNull(record({ name: orNull(PersonName), pfp: orNull(text) })) })

interface Walker extends Read<typeof Person> {
  /** Where the person's face is drawn. It follows the person's real place. */
  sx: number
  sz: number
}

interface Identity {
  readonly addr: string
  readonly name: string | null
  readonly pfp: string | null
}

/**
 * Returns the identity of the wallet; null if there is none, or if it can't be read. The player then sees no faces of
 * others, and others don't see the player's.
 */
async function readIdentity(): Promise<Identity | null> {
  const known = await mazeWallet()
    .identityAddress?.()
    .catch(() => null)
  if (!known) return null
  const { address: addr } = known
  const { profile } = await askReader(`/api/profile-addr/${addr}`, Profile, { first: true }).catch(() => ({
    profile: null,
  }))
  return { addr, name: profile?.name || null, pfp: profile?.pfp || null }
}

export class Walkers {
  private since = EVERY
  private isAsking = false
  private readonly me = readIdentity()
  private walkers: Walker[] = []

  /** Set `seesOthers` to false if other people are already shown as avatars. */
  constructor(
    private readonly world: MazeWorld,
    private readonly seesOthers: boolean,
  ) {}

  get count(): number {
    return this.walkers.length
  }

  /** Tells the others where the player is. Call this in every frame, also while the menu is open. */
  tell(dt: number): void {
    this.since += dt
    if (this.since < EVERY || this.isAsking) return
    this.since = 0
    this.isAsking = true
    void this.meet().finally(() => {
      this.isAsking = false
    })
  }

  step(dt: number): void {
    const { maze, ground, inSight, player } = this.world
    const part = Math.min(1, FOLLOWS * dt)
    for (const walker of this.walkers) {
      walker.sx += (walker.x - walker.sx) * part
      walker.sz += (walker.z - walker.sz) * part
      const { sx, sz, pfp, addr } = walker
      const { district } = maze.grid.at(toCell(sx), toCell(sz))
      if (!district || !inSight.has(district.height)) continue
      const tall = TALL * Math.min(1, Math.hypot(sx - player.x, sz - player.z) / NEAR)
      this.world.showPainted(faceOf(pfp, addr), sx, ground.floorAt(sx, sz) + EYES - tall / 2, sz, tall)
    }
  }

  seenFromAbove(): TopPerson[] {
    return this.walkers.map(({ addr, x, z, sx, sz }) => ({
      x: sx / CELL_SIZE + GRID_CENTRE,
      z: sz / CELL_SIZE + GRID_CENTRE,
      dir: facingToward(x - sx, z - sz),
      name: shortAddress(addr),
      isMoving: Math.hypot(x - sx, z - sz) > ARRIVED,
    }))
  }

  private async meet(): Promise<void> {
    const me = await this.me
    if (!me) return
    const { x, z, yaw } = this.world.player
    try {
      await readerAnswer('/api/presence/maze', { ...jsonPost({ ...me, x, z, yaw }), first: true })
      if (!this.seesOthers) return
      const { people } = await askReader('/api/presence/maze', People, { first: true })
      this.show(people.filter(({ addr }) => addr !== me.addr))
    } catch {
      // Try again with the next report.
    }
  }

  private show(people: readonly Read<typeof Person>[]): void {
    const { player } = this.world
    const away = ({ x, z }: { x: number; z: number }) => Math.hypot(x - player.x, z - player.z)
    const nearest = [...people].sort((a, b) => away(a) - away(b)).slice(0, MOST)
    this.walkers = nearest.map((person) => {
      const before = this.walkers.find(({ addr }) => addr === person.addr)
      // Somebody who moved far appears at the new place, instead of flying there through walls.
      const isNear = before && Math.hypot(before.sx - person.x, before.sz - person.z) < 60
      return { ...person, sx: isNear ? before.sx : person.x, sz: isNear ? before.sz : person.z }
    })
  }
}
