// A hand of blackjack on the half-moon table.

import type { Card } from '../../rules/cards.ts'
import { fillPixels, type Pen } from '../base/pen.ts'
import { drawCentredText, drawOutlinedText, textWidth } from '../base/text.ts'
import { drawAmountStack } from '../felt/chips.ts'
import { CARD_H, CARD_W, cardSprite } from '../things/cards.ts'
import { drawBlackjackFelt, type HalfMoon } from './half-moon.ts'
import type { PlayArea } from './view.ts'

/** Draws overlapping cards, each with a shadow; null is a card face down. Returns the left edge. */
export function drawCardRow(ctx: Pen, cards: readonly (Card | null)[], centreX: number, top: number, spacing = 14) {
  const left = Math.round(centreX - ((cards.length - 1) * spacing + CARD_W) / 2)
  for (const [i, card] of cards.entries()) {
    const x = left + i * spacing
    fillPixels(ctx, 'rgba(0,0,0,.32)', x + 1, top + 2, CARD_W, CARD_H)
    ctx.drawImage(cardSprite(card?.rank, card?.suit), x, top)
  }
  return left
}

/** Words on a dark band. */
function banded(ctx: Pen, text: string, cx: number, y: number, colour: string) {
  const wide = textWidth(text) + 6
  fillPixels(ctx, 'rgba(12,8,16,.62)', Math.round(cx - wide / 2), y - 2, wide, 9)
  drawCentredText(ctx, text, cx, y, colour)
}

export interface BlackjackPicture {
  readonly dealer: readonly (Card | null)[]
  /** The text over the dealer's cards, such as "SHOWS 10" or "HAS 19". */
  readonly dealerSays: string
  readonly hands: readonly {
    readonly cards: readonly Card[]
    readonly total: string
    readonly lost?: boolean
    readonly bet: number
  }[]
  /** The index of the hand that is being played now. */
  readonly at?: number
  /** Dollars in the circle before the deal. */
  readonly bet?: number
  readonly msg?: string
  readonly won?: boolean
  readonly sub: string
  readonly counts: ReadonlyMap<number, number>
}

export function drawBlackjackTable(ctx: Pen, { w, h, top, bottom }: PlayArea, state: BlackjackPicture): HalfMoon {
  const layout = drawBlackjackFelt(ctx, w, h, top, bottom, [...state.counts.keys()], state.sub)
  const { dealerY, handY, circle } = layout
  drawCentredText(ctx, `DEALER ${state.dealerSays}`.trim(), w / 2, top + 1, '#ffe7a0')
  if (state.dealer.length) drawCardRow(ctx, state.dealer, w / 2, dealerY)
  for (const [i, { cards, total, lost, bet }] of state.hands.entries()) {
    const cx = state.hands.length > 1 ? Math.round((w * (i + 1)) / (state.hands.length + 1)) : Math.round(w / 2)
    const left = drawCardRow(ctx, cards, cx, handY, 12)
    banded(ctx, total, cx, handY + CARD_H + 2, lost ? '#ff9a8a' : '#ffffff')
    if (state.hands.length > 1) {
      if (i === state.at) fillPixels(ctx, '#f0c040', left, handY - 3, (cards.length - 1) * 12 + CARD_W, 1)
      drawAmountStack(ctx, bet, left - 9, handY + CARD_H)
    } else drawAmountStack(ctx, bet, circle.cx, circle.cy + 3)
  }
  if (!state.hands.length) {
    const { bet = 0 } = state
    drawAmountStack(ctx, bet, circle.cx, circle.cy + 3)
    banded(ctx, bet ? `BET $${bet}` : 'PUT YOUR BET IN THE CIRCLE', circle.cx, circle.cy - 22, '#ffe7a0')
  }
  if (state.msg) {
    const scale = textWidth(state.msg, 2) + 12 < w ? 2 : 1
    const wide = textWidth(state.msg, scale) + 12
    const y = Math.round((dealerY + CARD_H + handY) / 2 - 3 * scale)
    fillPixels(ctx, 'rgba(12,8,16,.82)', Math.round((w - wide) / 2), y - 4, wide, 5 * scale + 8)
    drawOutlinedText(
      ctx,
      state.msg,
      Math.round((w - wide) / 2) + 6,
      y,
      state.won ? '#f0c040' : '#ffffff',
      scale,
      '#141018',
    )
  }
  return layout
}
