// The speech bubble over the janitor's head.
import { type Camera, CanvasTexture, Sprite, SpriteMaterial, SRGBColorSpace } from 'three'
import { type Pen, wrapLines } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

const SECONDS = 6.5
const WIDTH = 768
const HEIGHT = 256
const LINES = 4
const LINE = 44
/** The size of the bubble, in units of about a metre. */
const WIDE = 2.4
const HIGH = 0.8
const OVER_HEAD = 1.9
/** The distance from which the bubble has its full size. */
const FAR = 3.2
/** The largest share of the screen's width that the bubble may fill. */
const ROOM = 0.92

function paint(pen: Pen, text: string): void {
  pen.clearRect(0, 0, WIDTH, HEIGHT)
  pen.font = '500 34px "Inter Variable", system-ui, sans-serif'
  const lines = wrapLines(pen, text, 700, LINES)
  const high = 40 + LINE * lines.length
  const top = (HEIGHT - high) / 2
  pen.beginPath()
  pen.roundRect(8, top, 752, high, 22)
  pen.fillStyle = 'rgb(20 16 30 / 0.88)'
  pen.fill()
  pen.strokeStyle = 'rgb(169 132 232 / 0.9)'
  pen.lineWidth = 3
  pen.stroke()
  pen.fillStyle = '#ebe5f4'
  pen.textAlign = 'center'
  lines.forEach((line, at) => {
    pen.fillText(line, WIDTH / 2, top + 42 + LINE * at)
  })
}

export class Bubble {
  readonly sprite: Sprite
  private readonly canvas = Object.assign(document.createElement('canvas'), { width: WIDTH, height: HEIGHT })
  private readonly map = new CanvasTexture(this.canvas)
  private left = 0
  private size = 1

  constructor(track: Track) {
    track(this.map).colorSpace = SRGBColorSpace
    this.sprite = new Sprite(
      track(new SpriteMaterial({ map: this.map, transparent: true, depthWrite: false, fog: false })),
    )
    this.sprite.visible = false
    this.sprite.onBeforeRender = (_renderer, _scene, camera) => this.fit(camera)
  }

  say(text: string): void {
    const pen = this.canvas.getContext('2d')
    if (pen) paint(pen, text)
    this.map.needsUpdate = true
    this.left = SECONDS
  }

  step(dt: number, x: number, z: number): void {
    this.left = Math.max(0, this.left - dt)
    this.sprite.visible = this.left > 0
    this.sprite.position.set(x, OVER_HEAD + (HIGH / 2) * this.size, z)
    this.sprite.scale.set(WIDE * this.size, HIGH * this.size, 1)
    this.sprite.material.opacity = Math.min(1, 2 * this.left, 4 * (SECONDS - this.left))
  }

  /** Shrinks the bubble when the player is close, so that all of it fits on the screen. */
  private fit({ matrixWorld, projectionMatrix }: Camera): void {
    const { x, z } = this.sprite.position
    const away = Math.hypot(x - (matrixWorld.elements[12] ?? 0), z - (matrixWorld.elements[14] ?? 0))
    const seen = (2 * away) / (projectionMatrix.elements[0] ?? 1)
    this.size = Math.min(1, away / FAR, (ROOM * seen) / WIDE)
  }
}
