// The player's hands and their weapon, drawn over a first-person view. The game says what to hold and when to use it.
import type { WeaponUse } from '../../arms/weapons.ts'
import { FOE_SPRITE_RECTS, SPRITE_ATLAS, spritePicture } from '../../pixels/atlas.ts'
import { type ActionFrame, type HandItem, handItems, MELEE_FRAMES, MUZZLE_FRAMES } from '../../pixels/hands.ts'
import { cutOut } from '../../pixels/sheet.ts'
import { type Act, type HandPlace, type HandsMoment, placeHand, progress, smoothStep } from './hand-motion.ts'

/** How long it takes to raise the hands all the way, or to lower them. */
const HANDS_RAISE_SECONDS = 0.17
const EMOTE_SECONDS = 1.4
const MUZZLE_SECONDS = 0.07
/** A punch that follows within this time comes from the other fist. */
const COMBO_SECONDS = 0.7

/** From when to when the weapon's second picture is shown: 0 is the start of the use, 1 the end. */
const HITTING: Readonly<Partial<Record<WeaponUse, readonly [number, number]>>> = {
  jab: [0.1, 0.75],
  swing: [0.2, 0.6],
  throw: [0, 0.55],
  saw: [0, Number.POSITIVE_INFINITY],
}

export class HandsView {
  private readonly pen: CanvasRenderingContext2D | null
  private weapon = 'fists'
  /** The weapon to take up once the hands are out of sight. */
  private next: string | null = null
  /** How far down the hands are: 0 is up, 1 is out of sight. */
  private down = 1
  private shown = false
  private act: Act | null = null
  private hand: 0 | 1 = 1
  private punchAt = Number.NEGATIVE_INFINITY
  /** Seconds of all frames so far. */
  private clock = 0
  private bob = 0
  private sway = 0
  private jitter = 0
  private revving = false
  private w = 0
  private h = 0
  private bar = 0
  private sink = 0
  private emoting: { sprite: string; t: number; dur: number } | null = null
  private flameFrom: number | null = null
  private flameLast = Number.NEGATIVE_INFINITY
  /** The picture sheets that the game has handed over, and the pictures that were cut out of them. */
  private image: CanvasImageSource | null = null
  private second: CanvasImageSource | null = null
  private readonly cuts = new Map<string, HTMLCanvasElement>()

  constructor(private readonly canvas: HTMLCanvasElement) {
    this.pen = canvas.getContext('2d')
  }

  /** Takes the sprites sheet from a game that has loaded it. Otherwise, the sheet loads when it is needed. */
  setImage(sheet: CanvasImageSource): void {
    this.image = sheet
    this.cuts.clear()
  }

  /** Takes the second sheet, too, which has the flamethrower and most thrown weapons. */
  setSecond(sheet: CanvasImageSource): void {
    this.second = sheet
    this.cuts.clear()
  }

  /**
   * All sizes are in the page's pixels. `bar` is the height of the status bar. The hands end at its upper edge, or
   * `sink` pixels lower.
   */
  resize(w: number, h: number, bar: number, pixelRatio: number, sink = 0): void {
    Object.assign(this, { w, h, bar, sink })
    this.canvas.width = Math.max(1, Math.round(w * pixelRatio))
    this.canvas.height = Math.max(1, Math.round(h * pixelRatio))
    this.pen?.setTransform(pixelRatio, 0, 0, pixelRatio, 0, 0)
  }

  show(on: boolean): void {
    this.shown = on
  }

  /** Changes the weapon without lowering the hands. */
  hold(weapon: string): void {
    this.weapon = weapon
    this.next = null
    loadPictures(weapon)
  }

  /** Lowers the hands and raises them with the weapon. */
  equip(weapon: string): void {
    if (weapon === this.weapon && this.next === null) return
    this.next = weapon
    this.act = null
    loadPictures(weapon)
  }

  /** Shows a picture of the atlas in place of the hands. */
  emote(sprite: string, seconds = EMOTE_SECONDS): void {
    if (!(sprite in SPRITE_ATLAS) || this.emoting) return
    this.emoting = { sprite, t: 0, dur: seconds }
    this.act = null
  }

  use(use: WeaponUse, seconds: number, kick = 0): void {
    if (use === 'punch') {
      this.hand = this.clock - this.punchAt < COMBO_SECONDS && this.hand === 1 ? 0 : 1
      this.punchAt = this.clock
    }
    this.act = { use, t: 0, dur: Math.max(0.12, seconds), kick, hand: this.hand }
  }

  /** The use in progress, and how much of it is over, 0 to 1; null while there is none. */
  get doing(): { use: WeaponUse; k: number } | null {
    return this.act && { use: this.act.use, k: progress(this.act) }
  }

  /** How much of the emote is over, 0 to 1; null while there is none. */
  get emoteAt(): number | null {
    return this.emoting && progress(this.emoting)
  }

  /** Whether the hands are occupied, so that no use of a weapon can begin. */
  get busy(): boolean {
    return this.emoting !== null || this.next !== null || this.down > 0.05 || this.act?.use === 'throw'
  }

  /** Whether to show the weapon's second picture now, in which it hits. */
  acting(sprite: string): boolean {
    if (!(sprite in MELEE_FRAMES)) return false
    // A running saw flickers between its two pictures.
    if (this.revving) return Math.floor(18 * this.clock) % 3 !== 0
    const [from, to] = (this.act && HITTING[this.act.use]) ?? [1, 0]
    const part = this.act ? progress(this.act) : 0
    return part >= from && part < to
  }

  /**
   * Call this once a frame. `speed` is 1 for a normal walk. `revving` is whether a saw or a flamethrower is running.
   */
  frame(dt: number, speed: number, crouch: boolean, revving: boolean): void {
    this.clock += dt
    if (!this.pen) return
    this.step(dt, speed, revving)
    this.pen.clearRect(0, 0, this.w, this.h)
    if (this.w <= 0 || this.h <= 0) return
    this.pen.imageSmoothingEnabled = false
    const { w, sink, bob, sway, jitter, act } = this
    this.draw(this.pen, { w, tall: Math.max(1, this.h - this.bar), sink, bob, sway, crouch, jitter, act })
  }

  private step(dt: number, speed: number, revving: boolean): void {
    this.emoting = stepped(this.emoting, dt)
    const target = this.shown && this.next === null && !this.emoting ? 0 : 1
    if (this.next !== null && this.down === 1) {
      this.weapon = this.next
      this.next = null
    }
    const way = dt / HANDS_RAISE_SECONDS
    this.down = target > this.down ? Math.min(target, this.down + way) : Math.max(target, this.down - way)
    this.act = stepped(this.act, dt)
    this.sway += (Math.min(1.4, speed) - this.sway) * Math.min(1, 8 * dt)
    this.bob += dt * (6.5 + 3 * this.sway)
    this.jitter = revving ? (this.jitter + 60 * dt) % 1000 : 0
    this.revving = revving
    if (!revving) this.flameFrom = null
    else if (this.weapon === 'flamethrower') {
      this.flameFrom ??= this.clock
      this.flameLast = this.clock
    }
  }

  private draw(pen: CanvasRenderingContext2D, moment: HandsMoment): void {
    const items = handItems(this.weapon)
    const widest = items.length > 1 ? 0.48 : this.h > this.w ? 0.72 : 0.86
    if (this.down < 1) {
      items.forEach((item, index) => {
        const isPunching = this.act?.use === 'punch' && this.act.hand === index
        if (!item.hidden || isPunching) this.drawItem(pen, item, index, this.down, widest, moment)
      })
    }
    if (!this.emoting || !this.shown) return
    const at = progress(this.emoting)
    const risen = at < 0.2 ? smoothStep(at / 0.2) : 1 - smoothStep((at - 0.8) / 0.2)
    const item = { sprite: this.emoting.sprite, x: 0.6, top: 0.3, bottom: 1.1 }
    this.drawItem(pen, item, 0, 1 - risen, widest, moment)
  }

  private drawItem(
    pen: CanvasRenderingContext2D,
    item: HandItem,
    index: number,
    lowered: number,
    widest: number,
    moment: HandsMoment,
  ): void {
    const rect = SPRITE_ATLAS[item.sprite]
    const frame = this.frameOf(item.sprite)
    const picture = this.pictureOf(frame.sprite)
    if (!rect || !picture) return
    const place = placeHand(item, index, rect, lowered, widest, moment)
    const scale = place.w / rect.w
    const left = -place.w / 2 - frame.x * scale
    // The picture turns about a point a little above its lower edge, in the hand.
    const top = -0.88 * place.h - frame.y * scale
    const width = picture.width * scale
    const height = picture.height * scale
    pen.save()
    pen.translate(place.x, place.y - 0.12 * place.h)
    pen.rotate(place.angle)
    if (item.flip) pen.scale(-1, 1)
    pen.drawImage(picture, left, top, width, height)
    const bottom = top + height
    const reach = reachOf(place, width, moment)
    // Stretch the lowest rows of the sleeve, so that no gap shows below it.
    if (!(item.sprite in FOE_SPRITE_RECTS) && reach > bottom) {
      const from = bottom - 2 * scale
      pen.drawImage(picture, 0, picture.height - 6, picture.width, 4, left, from, width, reach - from)
    }
    pen.restore()
  }

  private pictureOf(sprite: string): HTMLCanvasElement | null {
    const sheet = sprite in FOE_SPRITE_RECTS ? this.second : this.image
    const rect = SPRITE_ATLAS[sprite]
    if (!sheet || !rect) return spritePicture(sprite)
    const picture = this.cuts.get(sprite) ?? cutOut(sheet, rect)
    this.cuts.set(sprite, picture)
    return picture
  }

  /**
   * Returns the picture of the weapon to draw now. `x` and `y` are where the corner of the weapon's resting picture
   * lies in the returned picture.
   */
  private frameOf(sprite: string): ActionFrame {
    const muzzle = this.act?.use === 'shoot' && this.act.t < MUZZLE_SECONDS ? MUZZLE_FRAMES[sprite] : undefined
    if (muzzle) return muzzle
    const blow = this.acting(sprite) ? MELEE_FRAMES[sprite] : undefined
    if (blow) return blow
    if (!(sprite in FOE_SPRITE_RECTS)) return { sprite, x: 0, y: 0 }
    const number = sprite === 'fp-flamer-1' ? this.flameFrame() : this.throwFrame()
    return { sprite: sprite.replace(/\d+$/, String(number)), x: 0, y: 0 }
  }

  /** The flamethrower catches fire, burns, and smokes at the end. */
  private flameFrame(): number {
    if (this.flameFrom === null) return this.clock - this.flameLast < 0.6 ? 8 : 1
    const running = this.clock - this.flameFrom
    return running < 0.1 ? 3 : running < 0.2 ? 4 : 5 + (Math.floor(12 * running) % 3)
  }

  private throwFrame(): number {
    return this.act?.use === 'throw' ? 2 + Math.min(6, Math.floor(7 * progress(this.act))) : 1
  }
}

/** Moves a use or an emote on by a frame; returns null once it is over. */
function stepped<Timed extends { t: number; dur: number }>(timed: Timed | null, dt: number): Timed | null {
  if (!timed) return null
  timed.t += dt
  return timed.t < timed.dur ? timed : null
}

/** How far down a turned picture has to be stretched so that no gap shows below it. */
const reachOf = ({ y, h, angle }: HandPlace, width: number, { tall, sink }: HandsMoment): number =>
  (tall + sink + 2 - (y - 0.12 * h)) / Math.max(0.3, Math.cos(angle)) + (Math.abs(Math.tan(angle)) * width) / 2

/** Asks for the weapon's pictures ahead of time, so that their sheets can load while the hands are down. */
function loadPictures(weapon: string): void {
  for (const { sprite } of handItems(weapon)) spritePicture(sprite)
}
