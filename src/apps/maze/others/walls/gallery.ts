// Hangs pictures in the first rooms: the flag of somebody who owns land there, notes written on the land, memes,
// things for sale, and an ad. The network is asked about a district when the player first sees it.

import { isDarkDistrict } from '#games/draws/variety.ts'
import { pictureOf } from '#games/people/pictures.ts'
import { priceText } from '#people/market/texts.ts'
import { chainPictureUrl } from '#people/pictures/references.ts'
import { GRID_SIZE, toWorld } from '../../layout/ground/grid.ts'
import type { MazeDistrict, MazeRoom, WallSpot } from '../../layout/types.ts'
import { paintBanner, paintChalkboard, paintFramedPicture, paintNote } from '../../scene/painted.ts'
import { alongWall, HUNG_OUT } from '../../scene/things.ts'
import type { MazePart, MazeWorld } from '../../world.ts'
import type { Hanging } from './hanging.ts'
import { adImage, memesHeldBy, messagesOf, newestListings, newestMemes, parcelsOf } from './network.ts'
import { paintSigil } from './sigil.ts'

/** How many of the first districts show the flag of a landowner, and how many show notes. */
const OWNED = 24
const WRITTEN = 16
/**
 * The most parcels of one district that get a note or a sign.
 */
const NOTES = 24
const MEMES = 24
const AD_EVERY = 4
const MEME_EVERY = 3
const TALLEST = 6.4
/**
 * Pictures farther away than this are neither painted nor shown.
 */
const NEAR = 120
const LIGHT = 0.9
const DIMMED = 0.25

const isAtEdge = ({ x0, y0, x1, y1 }: MazeRoom): boolean =>
  x0 < 1 || y0 < 1 || x1 >= GRID_SIZE - 1 || y1 >= GRID_SIZE - 1

/** Returns a function that asks when it is first called, and keeps the answer for later calls. */
function once<Value>(ask: () => Promise<Value>): () => Promise<Value> {
  let asked: Promise<Value> | null = null
  return () => {
    // Keeps the promise, not its result, so calls made while the request is still running share it
    // too.
    asked ??= ask()
    return asked
  }
}

export class Gallery implements MazePart {
  /**
   * Maps a district's height to its position in the list of districts. That position decides what
   * may hang there, and districts that are not in the map are not asked about. With the present
   * numbers it holds up to 72 districts, the larger of 24 and 24 * 3.
   */
  private readonly order: ReadonlyMap<number, number>
  private readonly asked = new Set<number>()
  private readonly owners = new Set<string>()
  private readonly memes = once(newestMemes)
  private readonly listings = once(newestListings)
  private readonly ad = once(adImage)
  /**
   * The end of the queue of districts: each new one is chained to it and starts when the one
   * before is done.
   */
  private last: Promise<void> = Promise.resolve()
  private isOpen = true

  constructor(private readonly world: MazeWorld) {
    const first = world.maze.districts.slice(0, Math.max(OWNED, MEMES * MEME_EVERY))
    this.order = new Map(first.map(({ height }, at) => [height, at]))
  }

  step(): void {
    const { inSight, hangings, player, boosts } = this.world
    let isPainting = false
    for (const height of inSight) {
      if (this.order.has(height) && !this.asked.has(height)) this.ask(height)
      const hung = hangings.get(height)
      if (!hung) continue
      const isDark = isDarkDistrict(this.districtOf(height)) && !boosts.has('goggles')
      for (const hanging of hung) {
        const { gx, gy } = hanging.spot
        if (Math.hypot(toWorld(gx) - player.x, toWorld(gy) - player.z) > NEAR) continue
        // Paint only one picture in each frame. Otherwise, a wall full of notes would stop the game for a moment.
        if (hanging.paint && !isPainting) {
          isPainting = true
          paint(hanging)
        }
        this.show(hanging, isDark ? DIMMED : LIGHT)
      }
    }
  }

  end(): void {
    this.isOpen = false
  }

  private districtOf(height: number): MazeDistrict {
    return this.world.maze.rooms.get(height)?.d ?? { height }
  }

  private show({ spot, picture, wide, high }: Hanging, light: number): void {
    if (!picture) return
    const { gx, gy, dx, dy } = spot
    // The height follows from the width and the picture's proportions: a picture of 200 by 100
    // pixels hung 5 wide is 2.5 tall. At 6 wide, one twice as high as wide would be 12 tall, so it
    // is cut down to 6.4.
    const tall = Math.min(TALLEST, (wide * picture.height) / picture.width)
    const y = this.world.maze.grid.at(gx, gy).lift + high - tall / 2
    const { ax, az } = alongWall(spot)
    this.world.showPainted(picture, toWorld(gx) + dx * HUNG_OUT, y, toWorld(gy) + dy * HUNG_OUT, tall, light, ax, az)
  }

  /**
   * Asks about one district at a time, so that a player who runs through ten rooms doesn't cause ten requests at once.
   */
  private ask(height: number): void {
    // Marked before the answer arrives, because `step` comes by again in the next frame and would
    // otherwise queue the same district again.
    this.asked.add(height)
    const room = this.world.maze.rooms.get(height)
    const at = this.order.get(height)
    if (!room || at === undefined) return
    // Checks `isOpen` when the district's turn comes, so districts still waiting after `end` cause
    // no requests.
    this.last = this.last.then(() => (this.isOpen ? this.fill(room, at) : undefined))
  }

  private async fill(room: MazeRoom, at: number): Promise<void> {
    const { d } = room
    const walls = this.world.maze.wallsLeft(room)
    const hung: Hanging[] = []
    // Registered while still empty, so that `step` can paint and show each picture as soon as it
    // is added, while later requests are still running.
    this.world.hangings.set(d.height, hung)
    const hang = (wide: number, high: number, paint: NonNullable<Hanging['paint']>) => {
      // Each picture takes the next free spot, so the order of the calls below decides what gets a
      // place. When the walls are full, the rest is left out.
      const spot: WallSpot | undefined = walls.shift()
      if (spot) hung.push({ spot, wide, high, paint, picture: null })
    }
    const frame = (image: string, wide: number, high: number) => {
      const url = chainPictureUrl(image)
      if (url) hang(wide, high, async () => framed(await pictureOf(url)))
    }
    // The parcels serve both the flag and the notes. As WRITTEN is smaller than OWNED, the
    // districts with notes have them too.
    const parcels = at < OWNED ? await parcelsOf(d.height) : []
    if (!isAtEdge(room)) {
      const { owner_addr, founder } = parcels.find((parcel) => parcel.owner_addr || parcel.founder) ?? {}
      const owner = owner_addr ?? founder
      if (owner) {
        hang(2.2, 5.2, () => paintBanner(owner))
        // The flag hangs in each of an owner's districts that gets here, but their memes and goods
        // only in the first one.
        if (!this.owners.has(owner)) {
          this.owners.add(owner)
          for (const image of (await memesHeldBy(owner)).slice(0, 2)) frame(image, 5.8, 4.4)
          const ware = (await this.listings()).find(({ seller_addr }) => seller_addr === owner)
          if (ware) hang(5, 4.2, () => paintChalkboard(ware.title, priceText(ware)))
        }
        const ad = at % AD_EVERY === 0 && (await this.ad())
        if (ad) frame(ad, 6.2, 5.2)
      }
      if (at % MEME_EVERY === 1) {
        // Positions 1, 4 and 7 get memes 0, 1 and 2, so no meme is used twice. The last position
        // that can get one is 70, with meme 23.
        const meme = (await this.memes())[(at - 1) / MEME_EVERY]
        if (meme && at < MEMES * MEME_EVERY) frame(meme, 6, 4.4)
      }
    }
    // `parcels` counts only if `txCount` is missing; a `txCount` of 0 already means that there are
    // no notes.
    if (at >= WRITTEN || !(d.txCount ?? d.parcels ?? 0)) return
    const txids = parcels.flatMap(({ txid }) => txid ?? []).slice(0, NOTES)
    const messages = await messagesOf(txids)
    for (const txid of txids) {
      const message = messages.get(txid)
      if (message) hang(5, 4.2, () => paintNote(message.text, txid))
      else hang(3, 3.4, () => paintSigil(txid))
    }
  }
}

const framed = (picture: HTMLImageElement | null): HTMLCanvasElement | null => picture && paintFramedPicture(picture)

function paint(hanging: Hanging): void {
  const made = hanging.paint?.()
  // Cleared at once, also while a promise is still pending, so that `step` doesn't start the same
  // picture again.
  hanging.paint = null
  const put = (picture: HTMLCanvasElement | null) => {
    hanging.picture = picture
  }
  if (made instanceof Promise) void made.then(put)
  else put(made ?? null)
}
