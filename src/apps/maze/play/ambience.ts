// Plays the music and the sound of lava, and tells the stories of some districts.

import { MAX_HEALTH } from '#games/arms/carry.ts'
import { biomeKey, DISTRICT_LORE, isDarkDistrict } from '#games/draws/variety.ts'
import { playSound } from '#games/sound/effects.ts'
import { musicForPlace, playPlaceMusic } from '#games/sound/place-music.ts'
import type { Track } from '#games/sound/soundtrack.ts'
import { byHeight } from '../layout/by-height.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { MazeDistrict, PoolPlace } from '../layout/types.ts'
import type { MazePart, MazeWorld } from '../world.ts'

const MUSIC_EVERY = 2
const LAVA_EVERY = 1.9
/** The shortest time for which a piece of music plays. Special places and danger can change the music earlier. */
const TRACK_SECONDS = 90
const LAVA_HEARD = 25
const IN_DANGER = 0.1
const OWN_MUSIC = [0, 170]

export class Ambience implements MazePart {
  private readonly lava: ReadonlyMap<number, readonly PoolPlace[]>
  private time = 0
  private musicAt = 0
  private lavaAt = 0
  private track: Track | null = null
  private since = 0
  private told = -1
  /** Dark districts where the player has already read the hint about night vision. */
  private readonly dark = new Set<number>()

  /** `hasStories` is false if the land could not be read. The message about this must then stay on the screen. */
  constructor(
    private readonly world: MazeWorld,
    private readonly hasStories: boolean,
  ) {
    this.lava = byHeight(world.maze.pools.filter(({ kind }) => kind === 'lava'))
  }

  step(dt: number): void {
    this.time += dt
    const { player, maze, boosts } = this.world
    const { district } = maze.grid.at(toCell(player.x), toCell(player.z))
    if (this.hasStories && district && district.height !== this.told) {
      this.told = district.height
      const lore = DISTRICT_LORE[district.height]
      if (lore) this.world.say(lore, 6_500)
      else if (isDarkDistrict(district) && !boosts.has('goggles') && !this.dark.has(district.height)) {
        this.dark.add(district.height)
        this.world.say('It is dark in here. Night vision would show it.', 2_800)
      }
    }
    if (this.time >= this.lavaAt) this.rumble()
    if (this.time >= this.musicAt) this.choose(district)
  }

  /**
   * After a death or a change of run, don't tell the story of the district where the player starts. It could replace
   * the message about the death or the run.
   */
  restart(): void {
    const { player, maze } = this.world
    this.told = maze.grid.at(toCell(player.x), toCell(player.z)).district?.height ?? -1
  }

  /** Call this when another app may have played music, so that the maze starts its own again. */
  forget(): void {
    this.track = null
  }

  private rumble(): void {
    this.lavaAt = this.time + LAVA_EVERY
    const { player, inSight } = this.world
    let least = LAVA_HEARD
    for (const height of inSight)
      for (const { x, z } of this.lava.get(height) ?? [])
        least = Math.min(least, Math.hypot(x - player.x, z - player.z))
    if (least < LAVA_HEARD) playSound('lava', { volume: 0.1 + 0.55 * (1 - least / LAVA_HEARD) })
  }

  private choose(district: MazeDistrict | undefined): void {
    this.musicAt = this.time + MUSIC_EVERY
    const { kept, player } = this.world
    const isInDanger = player.dying === 0 && kept.carry.health <= IN_DANGER * MAX_HEALTH
    const place = district && musicForPlace(biomeKey(district) ?? '', district.height)
    const track = isInDanger ? 'spotted' : place
    if (!track || track === this.track) return
    const isUrgent = track === 'spotted' || this.track === 'spotted' || OWN_MUSIC.includes(district?.height ?? -1)
    if (this.track !== null && !isUrgent && this.time - this.since < TRACK_SECONDS) return
    this.track = track
    this.since = this.time
    playPlaceMusic(track)
  }
}
