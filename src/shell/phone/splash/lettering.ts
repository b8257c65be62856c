// Draws the texts of the start-up animation: the title on coloured bands, a line that is typed below it, and a line
// that moves across the screen.
import { addLight, type Scene } from './scene.ts'

const TITLE = 'QUENRIX OS'
const TAGLINE = ['BSV is a black hole.', 'Quenrix is the event horizon.'] as const
const GREETZ =
  'greetz to every vyk on the chain  *  gm  *  21e8  *  few understand  *  the void stares back  *  numbers go up  *  stay dank  *  '

const fontOf = (weight: number, size: number): string =>
  `${weight} ${size}px "IBM Plex Mono", "JetBrains Mono Variable", monospace`

/**
 * The baseline of the title. The bands and the tagline are placed from it too, so a change here
 * moves all three.
 */
const titleLine = ({ y, radius, small }: Scene): number => y + radius * (small ? 2.6 : 2.5)

/** Draws the title in letters that move up and down. Each has a red shadow on its left and a blue one on its right. */
export function drawTitle(pen: CanvasRenderingContext2D, scene: Scene, seconds: number, glitch: boolean): void {
  // Goes from 0 at 0.75 s to 1 at 1.2 s, the moment the tagline starts. At 0.975 s it is 0.5, and
  // five of the ten letters are drawn.
  const shown = Math.min(1, Math.max(0, (seconds - 0.75) / 0.45))
  if (shown === 0) return
  const { width, dpr, small } = scene
  const size = Math.round(Math.min(width * (small ? 0.12 : 0.085), 84 * dpr))
  const line = titleLine(scene)
  drawBands(pen, scene, seconds, shown, size)

  pen.font = fontOf(800, size)
  // The canvas keeps its settings between calls, and `drawTagline` leaves the alignment at centre,
  // so it is set again here. The font must be set before `measureText`, which measures with the
  // current one.
  pen.textAlign = 'left'
  const advance = 1.02 * pen.measureText('W').width
  const left = (width - advance * TITLE.length) / 2
  const apart = dpr * (glitch ? 6 : 2.2)
  // The 10 is the length of `TITLE`, space included; change them together.
  for (let i = 0; i < Math.ceil(10 * shown); i++) {
    const letter = TITLE.charAt(i)
    const x = left + i * advance
    const y = line - Math.sin(4.2 * seconds + 0.62 * i) * 0.07 * size
    addLight(pen, () => {
      pen.fillStyle = 'rgba(255,40,110,0.85)'
      pen.fillText(letter, x - apart, y)
      pen.fillStyle = 'rgba(0,229,255,0.85)'
      pen.fillText(letter, x + apart, y)
    })
    // Plain paint over the middle hides the two colours there, so they show just at the sides of
    // the letter.
    pen.fillStyle = '#f6f0ff'
    pen.fillText(letter, x, y)
  }
}

function drawBands(pen: CanvasRenderingContext2D, scene: Scene, seconds: number, shown: number, size: number): void {
  const height = Math.max(3, Math.round(0.11 * size))
  for (let i = 0; i < 9; i++) {
    const top = titleLine(scene) - 0.62 * size + i * 1.15 * height + Math.sin(3.1 * seconds + 0.7 * i) * 1.3 * height
    // Each band is 22 degrees further round the colour wheel than the one above it, and all turn
    // by 70 degrees a second.
    const hue = (70 * seconds + 22 * i) % 360
    const edge = `hsla(${hue},90%,20%,${0.55 * shown})`
    const colours = pen.createLinearGradient(0, top, 0, top + height)
    colours.addColorStop(0, edge)
    colours.addColorStop(0.5, `hsla(${hue},100%,62%,${0.85 * shown})`)
    colours.addColorStop(1, edge)
    pen.fillStyle = colours
    pen.fillRect(0, top, scene.width, height)
  }
}

/** Draws the tagline as if it were being typed, on two lines if one would be too long. */
export function drawTagline(pen: CanvasRenderingContext2D, scene: Scene, seconds: number): void {
  // Typing starts at 1.2 s with 46 characters a second, so the 50 characters of the whole text are
  // there after about 2.3 s.
  const typed = Math.floor((seconds - 1.2) * 46)
  if (typed <= 0) return
  const { width, x, radius, dpr, small } = scene
  const size = Math.round(Math.min(width * (small ? 0.036 : 0.017), 18 * dpr) + 2)
  pen.font = fontOf(500, size)
  pen.textAlign = 'center'
  pen.fillStyle = '#c9b3f5'
  const whole = TAGLINE.join(' ')
  // Measures the whole text, not the typed part, so that the layout doesn't jump from one line to
  // two while typing.
  const lines = pen.measureText(whole).width > 0.92 * width ? TAGLINE : [whole]
  const cursor = typed < whole.length && Math.floor(8 * seconds) % 2 === 1 ? '_' : ''
  // The keystrokes not yet spent. On two lines, 25 typed characters fill the first line with 20,
  // the break takes one, and the second line shows the remaining four, "Quen", with the cursor.
  let left = typed
  let y = titleLine(scene) + radius * (small ? 1.25 : 1.15)
  for (const line of lines) {
    if (left <= 0) return
    const isLast = left <= line.length || line === lines.at(-1)
    pen.fillText(line.slice(0, left) + (isLast ? cursor : ''), x, y)
    // The break between the lines takes a keystroke, too.
    left -= line.length + 1
    y += 1.45 * size
  }
}

export function drawScroller(pen: CanvasRenderingContext2D, scene: Scene, seconds: number): void {
  if (seconds < 0.5) return
  const { width, height, dpr, small } = scene
  const size = Math.round(Math.min(width * (small ? 0.04 : 0.016), 17 * dpr) + 2)
  pen.font = fontOf(700, size)
  pen.textAlign = 'left'
  const advance = pen.measureText('M').width
  // The text enters at the right edge at 0.5 s and moves 150 page pixels a second. The remainder
  // starts it again after it has travelled its own length plus the width, when its last letter has
  // left on the left.
  const left = width - (((seconds - 0.5) * 150 * dpr) % (GREETZ.length * advance + width))
  const line = height - (small ? 150 : 120) * dpr
  for (let i = 0; i < GREETZ.length; i++) {
    const x = left + i * advance
    // Skips letters outside the window; the margin of one letter keeps one that is half gone at
    // the left.
    if (x < -advance || x > width) continue
    pen.fillStyle = `hsl(${(9 * i + 120 * seconds) % 360},95%,68%)`
    pen.fillText(GREETZ.charAt(i), x, line - Math.sin(5 * seconds + 0.35 * i) * 0.45 * size)
  }
}
