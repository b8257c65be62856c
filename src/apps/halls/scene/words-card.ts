// Draws the card that hangs in a frame when a work has words but no picture.

import { dateFormat } from '#common/texts/date-format.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { type Pen, UI_FONT, wrapLines } from '#games/world3d/painting.ts'
import type { HallsItem } from '../exhibits/exhibit.ts'

export const CARD_WIDTH = 640
export const CARD_HEIGHT = 560
const MARGIN = 28
const LINES_MAX = 10
const AUTHOR_MAX = 32

const day = dateFormat({ year: 'numeric', month: 'short', day: 'numeric' })

/** Returns the author's number as text, for example "#1,204"; an empty text if it is unknown. */
export const numberText = ({ number }: HallsItem): string =>
  number === undefined ? '' : `#${typeof number === 'number' ? groupDigits(number) : number}`

/** Where a work comes from, and its day: "Hexrel /b/ · Mar 5, 2024". */
export const originText = ({ from, when }: HallsItem): string =>
  [from, when === undefined ? '' : day.format(when)].filter(Boolean).join(' · ')

export function paintWordsCard(pen: Pen, item: HallsItem): void {
  const write = (text: string, x: number, y: number, font: string, color: string) => {
    pen.font = `${font} ${UI_FONT}`
    pen.fillStyle = color
    pen.fillText(text, x, y)
  }
  pen.fillStyle = '#f3eefb'
  pen.fillRect(0, 0, CARD_WIDTH, CARD_HEIGHT)
  pen.fillStyle = '#5b3fa0'
  pen.fillRect(0, 0, CARD_WIDTH, 74)
  pen.textBaseline = 'middle'
  write((item.author ?? 'someone').slice(0, AUTHOR_MAX), MARGIN, 38, '600 30px', '#ffffff')
  pen.textAlign = 'right'
  write(numberText(item), CARD_WIDTH - MARGIN, 38, '500 26px', '#ffffff')
  pen.textAlign = 'left'
  pen.textBaseline = 'top'
  pen.font = `400 31px ${UI_FONT}`
  const lines = wrapLines(pen, item.text ?? '', CARD_WIDTH - 2 * MARGIN, LINES_MAX)
  for (const [row, line] of (lines.length ? lines : ['(no words)']).entries())
    write(line, MARGIN, 102 + 40 * row, '400 31px', '#241c33')
  pen.textBaseline = 'alphabetic'
  write(originText(item), MARGIN, CARD_HEIGHT - 26, '400 22px', '#7a6a96')
}
