// Calculates the layout of a label in a 3D scene: lines of text, with a round picture before them and a badge after
// them. Lengths are in pixels.

interface LabelStyle {
  /** The font's size. */
  readonly size: number
  readonly pad: number
  /** The widest that a line may be. */
  readonly maxW: number
  readonly hasPicture: boolean
  /** The badge's width divided by its height; null if there is no badge. */
  readonly badge: number | null
}

interface LabelLayout {
  readonly lines: readonly string[]
  readonly width: number
  readonly height: number
  /** How far from the left edge the text begins. */
  readonly text: number
  /** The diameter of the picture, 0 without one. */
  readonly picture: number
  readonly badge: { readonly x: number; readonly w: number; readonly h: number } | null
}

export const LINE_HEIGHT = 1.25

/** Breaks a text into lines. Strangers write these texts, so a word that is longer than a line is broken, too. */
function wrap(text: string, most: number, widthOf: (text: string) => number): string[] {
  const lines: string[] = []
  let line = ''
  const put = (word: string) => {
    const longer = line === '' ? word : `${line} ${word}`
    if (widthOf(longer) <= most) {
      line = longer
      return
    }
    if (line !== '') lines.push(line)
    line = ''
    for (const letter of word) {
      if (line !== '' && widthOf(line + letter) > most) {
        lines.push(line)
        line = ''
      }
      line += letter
    }
  }
  for (const word of text.split(/\s+/)) put(word)
  return [...lines, line]
}

export function layOutLabel(text: string, style: LabelStyle, widthOf: (text: string) => number): LabelLayout {
  const { size, pad, maxW, hasPicture, badge } = style
  const lines = wrap(text, maxW, widthOf)
  const height = lines.length * size * LINE_HEIGHT + 1.6 * pad
  const picture = hasPicture ? Math.round(height - 10) : 0
  const start = hasPicture ? 5 + picture + 0.6 * pad : pad
  const widest = Math.ceil(Math.max(...lines.map(widthOf)))
  const badgeSize = badge === null ? null : { x: start + widest + 0.5 * pad, w: (height - 8) * badge, h: height - 8 }
  return {
    lines,
    text: start,
    picture,
    badge: badgeSize,
    width: Math.ceil(widest + start + pad + (badgeSize ? badgeSize.w + 0.5 * pad : 0)),
    height: Math.ceil(height),
  }
}
