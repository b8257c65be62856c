// One person in a 3D scene: the figure, what floats over its head, and the ring at its feet.
import { DoubleSide, Group, Mesh, MeshBasicMaterial, type RingGeometry, Sprite, SpriteMaterial } from 'three'
import { hashUtf16 } from '#common/seeded.ts'
import { chainPictureUrl } from '#people/pictures/references.ts'
import { BADGES } from '../pixels/sheets.ts'
import { spriteTexture } from '../pixels/sprite-texture.ts'
import { personLabel, type WorldPerson } from '../rooms/people.ts'
import { rankOf } from '../rooms/ranks.ts'
import { parseEmoteAnim } from './emote-anim.ts'
import { avatarFigure, type Doing, heroFigure, type Moment, type PersonFigure, type Place } from './figures.ts'
import type { NamePlace } from './names-apart.ts'
import { pictureOf } from './pictures.ts'
import { disposeSprite, healthBarSprite, type PictureSprite, textSprite } from './text-sprite.ts'

/** A person as the fights see them, at the place where they are shown now. Each frame updates the same record. */
export interface FightTarget {
  readonly id: string
  x: number
  y: number
  z: number
  tall: number
  fight: boolean
  hp: number
  down: boolean
  name: string | null
  number: number | null
}

const LABEL_HEIGHT = 2.05
const FAR_JUMP = 12
/** Beyond this distance from the camera, a label grows, so that it can still be read. */
const LABEL_REACH = 12
const MOST_GROWTH = 5
/**
 * Within this distance, a label shrinks. Otherwise, the name of somebody right in front of the player would cover the
 * view.
 */
const LABEL_NEAR = 3
/** The widest that a label may be, for each unit of distance. A phone held upright shows a little more than this. */
const WIDEST = 0.7
/** People nearer than this are hidden: everybody enters at the same spot, and would see the others from inside. */
const HIDDEN_WITHIN = 0.5
const EMOTE_SECONDS = 0.18
const EMOTE_HEIGHT = 0.8
const HALF_TURN = Math.PI
const TURN = 2 * Math.PI

const tallness: Readonly<Record<string, number>> = { down: 0.5, crouch: 1.4 }

export interface PersonOptions {
  readonly ring: RingGeometry
  /** The colour that tints heroes. */
  readonly shade: number
}

export class PersonView {
  readonly group = new Group()
  readonly target: FightTarget
  /** Where the player sees this person's name, for hiding names that overlap. */
  readonly name: NamePlace = { side: 0, up: 0, half: { side: 0, up: 0 }, away: 0, hidden: false }
  /** When the person was last in the room's list of people. */
  seen = 0
  private person: WorldPerson
  private readonly lookKey: string
  /** Null until `build` has made the figure. Building takes too long to do it in the constructor. */
  private figure: PersonFigure | null = null
  private readonly doing: Doing
  private readonly ring: Mesh<RingGeometry, MeshBasicMaterial>
  private face: HTMLImageElement | null = null
  /** Null until the next frame draws the label. News of a person may come faster than frames. */
  private label: PictureSprite | null = null
  private said: string | null = null
  private bubble: PictureSprite | null = null
  private bar: PictureSprite | null = null
  private emote: Sprite | null = null
  private barHp = -1
  private bubbleUntil = 0
  /** The label's scale. 0 means that everything over the head has to be placed again. */
  private grown = 0
  private emoteGrown = 0
  private ended = false

  /** `at` is the place of the person's earlier figure. Without it, the person appears where the room says. */
  constructor(
    person: WorldPerson,
    private readonly options: PersonOptions,
    at: Place & { yaw: number } = person,
  ) {
    const { id, look } = person
    this.person = person
    this.lookKey = JSON.stringify(look)
    this.target = {
      id,
      x: at.x,
      y: at.y,
      z: at.z,
      tall: 0,
      fight: false,
      hp: 100,
      down: false,
      name: null,
      number: null,
    }
    this.doing = { anim: 'stand', emoting: false, fight: false, weapon: '', x: at.x, z: at.z, yaw: at.yaw }
    const glow = new MeshBasicMaterial({ color: 0x6ee7a0, transparent: true, opacity: 0.85, side: DoubleSide })
    this.ring = new Mesh(options.ring, glow)
    this.ring.position.y = 0.03
    this.ring.visible = false
    const { group } = this
    group.name = 'person'
    group.userData.id = id
    group.position.set(at.x, at.y, at.z)
    group.rotation.y = at.yaw
    group.add(this.ring)
    this.take(person)
    void this.loadFace()
  }

  get id(): string {
    return this.target.id
  }

  /** The picture or the move that the figure shows now. Empty until the figure is built. */
  get shown(): string {
    return this.figure?.shown ?? ''
  }

  /** Builds the person's figure. Returns false if there is one already. */
  build(): boolean {
    if (this.figure) return false
    const { id, options } = this
    const { look } = this.person
    this.figure = look ? avatarFigure(look) : heroFigure(id, options.shade, hashUtf16(id) % 1000)
    this.group.add(this.figure.object)
    return true
  }

  get emoting(): boolean {
    return this.doing.emoting
  }

  /** Whether this figure still has the look that the person has chosen. */
  wears({ look }: WorldPerson): boolean {
    return look === this.person.look || JSON.stringify(look) === this.lookKey
  }

  /** Takes the room's newest record of the person. */
  update(person: WorldPerson): void {
    const before = this.person
    this.take(person)
    const { position } = this.group
    if (Math.hypot(person.x - position.x, person.z - position.z) > FAR_JUMP) position.set(person.x, person.y, person.z)
    if (person.pfp !== before.pfp) {
      this.face = null
      this.relabel()
      void this.loadFace()
    } else if (person.name !== before.name || person.number !== before.number || person.level !== before.level)
      this.relabel()
  }

  say(text: string, now: number): void {
    this.said = text
    this.bubbleUntil = now + 6000 + 60 * text.length
  }

  talking(on: boolean): void {
    this.ring.visible = on
  }

  hurt(hp: number, weapon: string, now: number): void {
    this.target.hp = hp
    this.figure?.hurt(now, weapon)
  }

  act(kind: string, now: number): void {
    this.figure?.act(now, kind)
  }

  /** Call this once a frame. No new objects are made here unless something has changed. */
  tick(moment: Moment): void {
    this.moveOn(moment)
    this.figure?.pose(this.doing, moment)
    const label = this.label ?? this.makeLabel()
    if (this.said !== null) this.makeBubble(this.said)
    if (moment.camera) this.growLabel(label, moment.camera)
    label.visible = !this.name.hidden
    this.showHealth(label)
    if (this.bubble && moment.now > this.bubbleUntil) {
      disposeSprite(this.bubble)
      this.bubble = null
    }
    if (this.ring.visible) this.ring.scale.setScalar(1 + 0.08 * Math.sin(moment.now / 120))
    this.showEmote(moment, this.bubble ?? label)
  }

  dispose(): void {
    this.ended = true
    for (const sprite of [this.label, this.bubble, this.bar]) disposeSprite(sprite)
    this.dropEmote()
    this.figure?.dispose()
    this.ring.material.dispose()
    this.group.removeFromParent()
  }

  private take(person: WorldPerson): void {
    const { doing, target } = this
    const [anim, emoting] = parseEmoteAnim(person.anim)
    this.person = person
    doing.anim = anim
    doing.emoting = emoting
    doing.fight = person.fight
    doing.weapon = person.weapon
    target.tall = tallness[anim] ?? 1.72
    target.down = anim === 'down'
    target.fight = person.fight
    target.hp = person.hp
    target.name = person.name
    target.number = person.number
  }

  private moveOn({ dt }: Moment): void {
    const part = 1 - Math.exp(-10 * dt)
    const { group, person, doing, target } = this
    const { position, rotation } = group
    const high = doing.anim === 'jump' ? Math.max(0, person.y) : person.y
    position.x += (person.x - position.x) * part
    position.y += (high - position.y) * part
    position.z += (person.z - position.z) * part
    // Turn the shorter way round.
    const turn = ((((person.yaw - rotation.y + HALF_TURN) % TURN) + TURN) % TURN) - HALF_TURN
    // Skip a turn that is too small to see, to save the 3D engine some work.
    if (Math.abs(turn) > 0.0001) rotation.y += turn * part
    target.x = doing.x = position.x
    target.y = position.y
    target.z = doing.z = position.z
    doing.yaw = rotation.y
  }

  private growLabel(label: PictureSprite, camera: Place): void {
    const { position } = this.group
    // Don't use `Math.hypot` here, because each number that it returns may be a new object.
    const away = Math.sqrt((position.x - camera.x) ** 2 + (position.z - camera.z) ** 2)
    this.group.visible = away > HIDDEN_WITHIN
    const growth = Math.min(
      MOST_GROWTH,
      Math.max(Math.min(1, away / LABEL_NEAR, (WIDEST * away) / label.wide), away / LABEL_REACH),
    )
    this.placeName(label, camera, Math.max(away, 0.5))
    if (Math.abs(growth - this.grown) <= 0.02) return
    this.grown = growth
    const { bubble } = this
    label.scale.set(label.wide * growth, label.high * growth, 1)
    label.position.y = LABEL_HEIGHT + (label.high * (growth - 1)) / 2
    if (!bubble) return
    bubble.scale.set(bubble.wide * growth, bubble.high * growth, 1)
    bubble.position.y = 2.15 + label.high * growth + (bubble.high * growth) / 2 + 0.1
  }

  private placeName({ position: { y }, scale }: PictureSprite, camera: Place, away: number): void {
    const { name, group } = this
    name.away = away
    name.side = Math.atan2(group.position.x - camera.x, group.position.z - camera.z)
    name.up = (group.position.y + y - camera.y) / away
    name.half.side = scale.x / 2 / away
    name.half.up = scale.y / 2 / away
  }

  private showHealth(label: PictureSprite): void {
    const { fight, hp } = this.target
    const wanted = fight ? Math.round(hp) : -1
    if (wanted !== this.barHp) {
      disposeSprite(this.bar)
      this.bar = fight ? healthBarSprite(wanted) : null
      this.barHp = wanted
      if (this.bar) this.group.add(this.bar)
    }
    const { bar } = this
    if (!bar) return
    const size = Math.min(1, this.grown)
    bar.scale.set(bar.wide * size, bar.high * size, 1)
    bar.position.y = label.position.y - label.scale.y / 2 - 0.08 * size
  }

  private showEmote({ dt }: Moment, below: PictureSprite): void {
    const { emoting } = this.doing
    if (!emoting && !this.emote) return
    const picture = spriteTexture('emote-finger')
    if (emoting && !this.emote && picture) {
      this.emote = new Sprite(new SpriteMaterial({ map: picture.map, transparent: true, depthWrite: false }))
      this.emote.renderOrder = 11
      this.group.add(this.emote)
    }
    if (!this.emote || !picture) return
    const step = dt / EMOTE_SECONDS
    this.emoteGrown = Math.min(1, Math.max(0, this.emoteGrown + (emoting ? step : -step)))
    const k = this.emoteGrown
    if (k === 0 && !emoting) {
      this.dropEmote()
      return
    }
    const high = EMOTE_HEIGHT * Math.max(1, this.grown) * k * k * (3 - 2 * k)
    this.emote.scale.set(high * picture.ratio, high, 1)
    this.emote.position.y = below.position.y + below.scale.y / 2 + 0.06 + high / 2
  }

  /** Frees the emote, but not its picture, which everybody shares. */
  private dropEmote(): void {
    this.emote?.material.dispose()
    this.emote?.removeFromParent()
    this.emote = null
  }

  private relabel(): void {
    disposeSprite(this.label)
    this.label = null
  }

  private makeBubble(text: string): void {
    disposeSprite(this.bubble)
    this.bubble = textSprite(text, { size: 30, maxW: 520, bg: 'rgb(250 247 255 / 94%)', fg: '#1d1526' })
    this.bubble.position.y = 2.45 + this.bubble.high / 2
    this.said = null
    this.grown = 0
    this.group.add(this.bubble)
  }

  private makeLabel(): PictureSprite {
    const label = textSprite(personLabel(this.person), { size: 34, pic: this.face, badge: this.badge() })
    label.position.y = LABEL_HEIGHT
    this.group.add(label)
    this.label = label
    this.grown = 0
    return label
  }

  /**
   * Returns null if the person has no rank, or while the sheet of badges is loading. The label is drawn again once the
   * sheet has loaded.
   */
  private badge(): HTMLCanvasElement | null {
    const { level } = this.person
    if (level === null) return null
    const { badge } = rankOf(level)
    const picture = BADGES.picture(badge)
    if (!picture)
      void BADGES.ready(badge).then((loaded) => {
        if (loaded && !this.ended) this.relabel()
      })
    return picture
  }

  private async loadFace(): Promise<void> {
    const { pfp } = this.person
    const address = chainPictureUrl(pfp)
    const face = address && (await pictureOf(address))
    if (!face || this.ended || this.person.pfp !== pfp) return
    this.face = face
    this.relabel()
  }
}
