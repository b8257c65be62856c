// What covers the view in a fight: pain and its direction, blindness, hits, the tally, the news, and the seconds until
// the player gets up.
import './overlay.css'

export interface FightTally {
  readonly hp: number
  /** How often the player has knocked somebody out. */
  readonly kos: number
  /** How often the player was knocked out. */
  readonly downs: number
  /** Hits that the room accepted in this visit. */
  readonly hits: number
  readonly down: boolean
  /** Whether the room lets the player fight. */
  readonly fights: boolean
}

const FEED_LINES = 4
const FEED_SECONDS = 6

const element = (name: string, tag: 'div' | 'p' | 'b' | 'small' = 'div', text = ''): HTMLElement => {
  const made = document.createElement(tag)
  made.className = name
  made.textContent = text
  return made
}

/** How many knockouts the player made for each one suffered. 3 against 2 is 1.5, and 3 against none is 3. */
const ratio = ({ kos, downs }: FightTally): number => Math.round((kos / Math.max(1, downs)) * 100) / 100

export class FightOverlay {
  private readonly root = element('fight-layer')
  private readonly pain = element('fight-hurt')
  private readonly from = element('fight-from')
  private readonly white = element('fight-blind')
  private readonly hitMark = element('fight-mark', 'div', '✕')
  private readonly feed = element('fight-feed')
  private readonly tally = element('fight-tally')
  private readonly panel = element('fight-down')
  private readonly lines: { line: HTMLElement; until: number }[] = []
  /** How strongly pain covers the view, 0 to 1. */
  private hurt = 0
  /** How strongly blindness covers the view, 0 to 1. */
  private blind = 0
  private seconds = 0
  private markUntil = 0
  private readonly shown = { on: false, pain: '0', blind: '0', mark: false, by: null as string | null, left: -1 }

  constructor(host: HTMLElement) {
    const news = element('fight-news')
    this.feed.ariaLive = 'polite'
    this.tally.role = 'status'
    this.tally.ariaLabel = "This visit's fighting"
    this.panel.role = 'alert'
    for (const hidden of [this.from, this.hitMark, this.panel]) hidden.hidden = true
    for (const picture of [this.pain, this.white, this.hitMark]) picture.ariaHidden = 'true'
    this.pain.append(this.from)
    news.append(this.feed, this.tally)
    this.root.append(this.pain, this.white, this.hitMark, news, this.panel)
    host.append(this.root)
  }

  /** Adds to the pain, or raises it to at least this amount. */
  ache(amount: number, how: 'more' | 'least' = 'more'): void {
    this.hurt = Math.min(1, how === 'more' ? this.hurt + amount : Math.max(this.hurt, amount))
  }

  dazzle(least: number): void {
    this.blind = Math.min(1, Math.max(this.blind, least))
  }

  /** Shows in which direction the attacker is, in degrees to the right; null hides the mark. */
  pointTo(bearing: number | null): void {
    this.from.hidden = bearing === null
    if (bearing !== null) this.from.style.rotate = `${bearing}deg`
  }

  /** Shows for a moment that the player has hit somebody. */
  markHit(ms: number): void {
    this.markUntil = Math.max(this.markUntil, this.seconds + ms / 1000)
  }

  tell(text: string, own: boolean): void {
    const line = element(own ? 'is-own' : '', 'p', text)
    this.lines.push({ line, until: this.seconds + FEED_SECONDS })
    this.feed.append(line)
    if (this.lines.length > FEED_LINES) this.lines.shift()?.line.remove()
  }

  count(tally: FightTally): void {
    // The tally is hidden while there is nothing to count.
    this.tally.hidden = tally.kos + tally.downs + tally.hits === 0
    const counts = { KO: tally.kos, DOWN: tally.downs, 'K/D': ratio(tally), HITS: tally.hits }
    this.tally.replaceChildren(
      ...Object.entries(counts).map(([name, count]) => {
        const entry = element('', 'b')
        entry.append(element('', 'small', `${name} `), `${count}`)
        return entry
      }),
    )
  }

  /** Shows that the player is knocked out, and how many whole seconds are left until they get up. */
  fell(by: string | null, seconds: number): void {
    const { shown } = this
    if (shown.by === by && shown.left === seconds) return
    shown.by = by
    shown.left = seconds
    this.panel.hidden = false
    const back = seconds > 0 ? `Back on your feet in ${seconds}` : 'Getting up…'
    this.panel.replaceChildren(by ? `Knocked out by ${by}` : 'Knocked out', element('', 'small', back))
  }

  stands(): void {
    if (this.shown.left < 0) return
    this.shown.left = -1
    this.panel.hidden = true
  }

  frame(dt: number, on: boolean): void {
    const { shown } = this
    this.seconds += dt
    this.hurt = Math.max(0, this.hurt - 1.3 * dt)
    this.blind = Math.max(0, this.blind - 0.42 * dt)
    if (on !== shown.on) this.root.classList.toggle('is-on', on)
    shown.on = on
    this.fade(this.pain, 'pain', Math.min(0.85, this.hurt))
    this.fade(this.white, 'blind', Math.min(1, 1.15 * this.blind))
    const mark = this.seconds < this.markUntil
    if (mark !== shown.mark) this.hitMark.hidden = !mark
    shown.mark = mark
    while (this.lines[0] && this.lines[0].until <= this.seconds) this.lines.shift()?.line.remove()
  }

  dispose(): void {
    this.root.remove()
  }

  private fade(layer: HTMLElement, name: 'pain' | 'blind', opacity: number): void {
    if (opacity === 0 && this.shown[name] === '0') return
    const text = opacity > 0 ? opacity.toFixed(2) : '0'
    this.shown[name] = text
    layer.style.opacity = text
  }
}
