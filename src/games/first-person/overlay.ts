// What covers a 3D view while the player is armed: the hands, the muzzle flash and the aim mark.
import { hudBarHeight } from './bar/layout.ts'
import { HandsView } from './hands/hands-view.ts'
import './overlay.css'

const FLASH_SECONDS = 0.07

function layer(host: HTMLElement, tag: 'canvas' | 'div', name: string): HTMLElement {
  const element = document.createElement(tag)
  element.className = name
  element.ariaHidden = 'true'
  host.append(element)
  return element
}

export class ArmsOverlay {
  readonly hands: HandsView
  private readonly canvas: HTMLElement
  private readonly flashLight: HTMLElement
  private readonly aim: HTMLElement
  private readonly resizes: ResizeObserver
  private flash = 0
  private aimShown: boolean | null = null
  private barShown = false
  private size = ''

  constructor(private readonly host: HTMLElement) {
    const canvas = layer(host, 'canvas', 'arms-hands') as HTMLCanvasElement
    this.canvas = canvas
    this.flashLight = layer(host, 'div', 'arms-flash')
    this.aim = layer(host, 'div', 'arms-aim')
    this.hands = new HandsView(canvas)
    this.resizes = new ResizeObserver(() => this.resize())
    this.resizes.observe(host)
    this.resize()
  }

  /** Tells the overlay whether a status bar is shown. Without one, the hands reach down to the view's edge. */
  bar(shown: boolean): void {
    this.barShown = shown
    this.resize()
  }

  private resize(): void {
    const width = this.host.clientWidth || 1
    const height = this.host.clientHeight || 1
    const size = `${width} ${height} ${this.barShown}`
    if (size === this.size) return
    this.size = size
    const bar = hudBarHeight(width, height)
    this.hands.resize(width, height, bar, Math.min(devicePixelRatio || 1, 2), this.barShown ? 0 : bar)
  }

  /** Lights up the view for a moment, in a colour such as "#ffd9a0". */
  flare(colour: string): void {
    this.flash = FLASH_SECONDS
    this.flashLight.style.background = `radial-gradient(ellipse at 50% 85%, ${colour}66, ${colour}22 45%, transparent 75%)`
  }

  frame(dt: number, aiming: boolean): void {
    this.flash = Math.max(0, this.flash - dt)
    const opacity = this.flash > 0 ? '1' : '0'
    if (this.flashLight.style.opacity !== opacity) this.flashLight.style.opacity = opacity
    if (aiming === this.aimShown) return
    this.aimShown = aiming
    this.aim.style.display = aiming ? '' : 'none'
  }

  dispose(): void {
    this.resizes.disconnect()
    for (const element of [this.canvas, this.flashLight, this.aim]) element.remove()
  }
}
