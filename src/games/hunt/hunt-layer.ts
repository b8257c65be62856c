// Shows hidden prizes that have come into sight: a gem in a beam of light, with its clue. A player who walks into the
// gem claims the prize.
import { Group, Mesh, type MeshBasicMaterial, type MeshStandardMaterial, type Object3D } from 'three'
import { contentUrl } from '#people/pictures/references.ts'
import { pictureOf } from '../people/pictures.ts'
import { disposeSprite, type PictureSprite, pictureSprite, textSprite } from '../people/text-sprite.ts'
import type { HuntFound, HuntPrize } from '../rooms/events.ts'
import { personLabel } from '../rooms/people.ts'
import type { WorldRoom } from '../rooms/world-room.ts'
import { frameStep } from '../world3d/step.ts'
import './hunt.css'
import { beamLight, beamShape, gemShape, gemSurface } from './treasure.ts'

const CLAIM_REACH = 2.1
const CLAIM_RETRY_MS = 1500
/** After an accepted claim, how long to wait for the news of who found the prize before claiming it again. */
const FOUND_MS = 10_000
const NOTE_SECONDS = 6.5
const PICTURE_HIGH = 0.9

interface HuntWorld {
  readonly scene: Object3D
  me(): { readonly x: number; readonly y: number; readonly z: number }
}

interface Shown {
  readonly group: Group
  readonly gem: Mesh
  readonly beam: Mesh
  readonly light: MeshBasicMaterial
  readonly shine: MeshStandardMaterial
  readonly x: number
  readonly z: number
  readonly clue: PictureSprite
  picture: PictureSprite | null
  /** Whether a claim is on its way. */
  claiming: boolean
  /** When the next claim may follow, in seconds on the layer's own clock. */
  pausedUntil: number
}

/** Makes the wallet read the address that has got the prize. Otherwise, the prize would only show up later. */
async function lookForPrize(): Promise<void> {
  const { address } = await window.quenrix.wallet.identityAddress()
  await window.quenrix.wallet.refresh(undefined, { delivered: address })
}

export const createHuntLayer = (root: HTMLElement, world: HuntWorld, room: () => WorldRoom | null): HuntLayer =>
  new HuntLayer(root, world, room)

export class HuntLayer {
  private readonly gemShape = gemShape()
  private readonly beamShape = beamShape()
  private readonly note = document.createElement('p')
  private readonly prizes = new Map<string, Shown>()
  /** The prizes as a list, which each frame goes through. */
  private all: readonly [string, Shown][] = []
  private readonly time = { now: 0, noteUntil: 0 }
  private ended = false

  constructor(
    private readonly root: HTMLElement,
    private readonly world: HuntWorld,
    private readonly room: () => WorldRoom | null,
  ) {
    this.note.className = 'hunt-note'
    this.note.role = 'status'
    const place = root.querySelector('[data-notes]') ?? root
    place.append(this.note)
    root.dataset.prizes = '0'
  }

  get count(): number {
    return this.prizes.size
  }

  prize({ id, x, y, z, clue, picture }: HuntPrize): void {
    if (this.ended || this.prizes.has(id)) return
    const shown = this.stand({ x, y: Math.max(0, y), z }, clue)
    this.prizes.set(id, shown)
    this.changed()
    this.say(`A prize is near: “${clue}”`, false)
    const address = picture && contentUrl(picture)
    if (address) void this.hang(id, shown, address)
  }

  /** Call this when somebody has found a prize. `myId` is the player's own id. */
  found({ prize, by, name, number, clue }: HuntFound, myId: string | null): void {
    this.take(prize)
    const isMine = by !== null && by === myId
    if (isMine) this.say('You found it! It is on its way to your wallet…', true)
    else this.say(`${personLabel({ id: by, name, number })} found the prize: “${clue}”`, false)
  }

  prized(): void {
    this.say('The prize is in your wallet now, in your Library.', true)
    // If this fails, the wallet finds the prize later by itself.
    lookForPrize().catch(() => {})
  }

  /** Call this when the player has left the room. */
  left(): void {
    for (const id of [...this.prizes.keys()]) this.take(id)
  }

  frame(seconds: number): void {
    if (this.ended) return
    const dt = frameStep(seconds)
    const { time, all } = this
    time.now += dt
    if (!this.note.hidden && time.now >= time.noteUntil) this.note.hidden = true
    if (all.length === 0) return
    const me = this.world.me()
    for (const [id, shown] of all) {
      const { gem, beam, light } = shown
      gem.rotation.y += 1.4 * dt
      gem.position.y = 1.15 + 0.12 * Math.sin((1000 * time.now) / 420)
      beam.rotation.y = Math.atan2(me.x - shown.x, me.z - shown.z)
      light.opacity = 0.5 + 0.2 * Math.sin((1000 * time.now) / 300)
      const isFree = !shown.claiming && time.now >= shown.pausedUntil
      if (isFree && Math.hypot(me.x - shown.x, me.z - shown.z) <= CLAIM_REACH) void this.claim(id, shown)
    }
  }

  dispose(): void {
    this.left()
    this.ended = true
    this.gemShape.dispose()
    this.beamShape.dispose()
    this.note.remove()
  }

  private async claim(id: string, shown: Shown): Promise<void> {
    const room = this.room()
    if (!room) return
    shown.claiming = true
    const refusal = await room.claim(id)
    shown.claiming = false
    if (this.prizes.get(id) !== shown) return
    shown.pausedUntil = this.time.now + (refusal === null ? FOUND_MS : CLAIM_RETRY_MS) / 1000
    if (refusal === null) return
    if (/first/i.test(refusal)) {
      this.take(id)
      this.say('Someone reached it first.', false)
    } else if (/sign in/i.test(refusal)) this.say(refusal, false)
  }

  private stand(place: { x: number; y: number; z: number }, clue: string): Shown {
    const shine = gemSurface()
    const light = beamLight()
    const gem = new Mesh(this.gemShape, shine)
    gem.position.y = 1.15
    const beam = new Mesh(this.beamShape, light)
    beam.position.y = 18
    const short = clue.length > 90 ? `${clue.slice(0, 88)}…` : clue
    const words = textSprite(short, { size: 30, maxW: 620, bg: 'rgb(58 34 6 / 88%)', fg: '#fff1cf' })
    words.position.y = 2.1
    const group = new Group()
    group.name = 'prize'
    group.position.set(place.x, place.y, place.z)
    group.add(gem, beam, words)
    this.world.scene.add(group)
    return {
      group,
      gem,
      beam,
      light,
      shine,
      x: place.x,
      z: place.z,
      clue: words,
      picture: null,
      claiming: false,
      pausedUntil: 0,
    }
  }

  /** Hangs the prize's picture above the clue, once it has loaded. */
  private async hang(id: string, shown: Shown, address: string): Promise<void> {
    const image = await pictureOf(address)
    if (!image?.naturalWidth || this.ended || this.prizes.get(id) !== shown) return
    const ratio = image.naturalWidth / image.naturalHeight
    const [w, h] = ratio > 1 ? [512, Math.ceil(512 / ratio)] : [Math.ceil(512 * ratio), 512]
    const picture = pictureSprite(w, h, PICTURE_HIGH * ratio, (pen) => pen.drawImage(image, 0, 0, w, h))
    picture.position.y = shown.clue.position.y + shown.clue.high / 2 + 0.08 + PICTURE_HIGH / 2
    shown.picture = picture
    shown.group.add(picture)
  }

  private take(id: string): void {
    const shown = this.prizes.get(id)
    if (!shown) return
    this.prizes.delete(id)
    this.changed()
    disposeSprite(shown.clue)
    disposeSprite(shown.picture)
    shown.shine.dispose()
    shown.light.dispose()
    shown.group.removeFromParent()
  }

  private changed(): void {
    this.all = [...this.prizes]
    this.root.dataset.prizes = `${this.prizes.size}`
  }

  private say(text: string, own: boolean): void {
    this.note.textContent = text
    this.note.classList.toggle('is-own', own)
    this.note.hidden = false
    this.time.noteUntil = this.time.now + NOTE_SECONDS
  }
}
