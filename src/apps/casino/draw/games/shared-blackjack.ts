// Draws the blackjack table that everybody on the floor can share. It has five seats.

import type { Card } from '../../rules/cards.ts'
import { fillPixels, outline, type Pen } from '../base/pen.ts'
import { drawCentredText, drawOutlinedText, fittedText, textWidth } from '../base/text.ts'
import { drawAmountStack } from '../felt/chips.ts'
import { CARD_H, CARD_W, cardSprite } from '../things/cards.ts'
import { drawCardRow } from './blackjack.ts'
import { drawBlackjackFelt, type HalfMoon, seatCircle } from './half-moon.ts'
import type { PlayArea } from './view.ts'

/** How far each seat is from the middle of the table, as a share of its width. The first seat is on the far right. */
export const SHARED_SEAT_PLACES = [0.36, 0.18, 0, -0.18, -0.36] as const
const GOLD = '#f0c040'
const CREAM = '#efe6cc'
const PINK = '#ff9a8a'
const GREEN = '#a8e6a0'
export type Tone = 'good' | 'bad' | 'plain'
const TONES: Readonly<Record<Tone, string>> = { good: GOLD, bad: PINK, plain: '#ffffff' }

export interface SharedSeatPicture {
  readonly name: string
  readonly isMe: boolean
  readonly isLeaving?: boolean
  readonly hasTurn?: boolean
  /** Empty before the deal. There are two hands after a split. */
  readonly hands: readonly { readonly cards: readonly Card[]; readonly bet: number; readonly isPlayed?: boolean }[]
  /** The text below the cards, such as "17", "BUST" or "WIN". */
  readonly label?: readonly [text: string, tone: Tone]
  /** Dollars in the circle before the deal. */
  readonly bet?: number
  /** Whether the table has accepted the player's own bet. Never true at other seats. */
  readonly isIn?: boolean
}
export interface SharedTablePicture {
  readonly dealer: readonly (Card | null)[]
  readonly dealerSays: string
  readonly status: string
  readonly isMyTurn: boolean
  readonly check?: readonly [text: string, isFair: boolean]
  readonly seats: readonly (SharedSeatPicture | null)[]
  readonly msg?: string
  readonly won?: boolean
  readonly sub: string
  readonly counts: ReadonlyMap<number, number>
}

function band(ctx: Pen, text: string, cx: number, y: number, colour: string, scale = 1) {
  const wide = textWidth(text, scale) + 6
  fillPixels(ctx, 'rgba(12,8,16,.66)', Math.round(cx - wide / 2), y - 2, wide, 5 * scale + 4)
  drawCentredText(ctx, text, cx, y, colour, scale)
}

/** Draws a hand. Its cards lie closer together if the seat is too narrow for them. */
function spread(ctx: Pen, cards: readonly Card[], cx: number, top: number, room: number, isPlayed: boolean) {
  const spacing = Math.max(3, Math.min(12, Math.floor((room - 2 - CARD_W) / Math.max(1, cards.length - 1))))
  const left = drawCardRow(ctx, cards, cx, top, spacing)
  if (isPlayed)
    outline(ctx, GOLD, { x: left - 2, y: top - 2, w: (cards.length - 1) * spacing + CARD_W + 4, h: CARD_H + 4 })
}

function seat(ctx: Pen, cx: number, cy: number, room: number, one: SharedSeatPicture) {
  const { name, isMe, isLeaving, hasTurn, hands, label, bet = 0, isIn } = one
  const top = cy - 21 - CARD_H
  const [first, second] = hands
  if (first && second) {
    const both = [
      { hand: first, x: cx - 7, y: top },
      { hand: second, x: cx + 7, y: top - 4 },
    ].sort((a, b) => Number(a.hand.isPlayed ?? false) - Number(b.hand.isPlayed ?? false))
    for (const { hand, x, y } of both)
      for (const [i, { rank, suit }] of hand.cards.entries())
        ctx.drawImage(cardSprite(rank, suit), Math.round(x - CARD_W / 2) + 4 * i - 2, y)
    const played = both.find(({ hand }) => hand.isPlayed)
    if (hasTurn && played)
      outline(ctx, GOLD, { x: Math.round(played.x - CARD_W / 2) - 4, y: played.y - 2, w: CARD_W + 8, h: CARD_H + 4 })
  } else if (first) spread(ctx, first.cards, cx, top, room, hasTurn ?? false)
  if (label && hands.length) {
    const [text, tone] = label
    const short = text === 'BLACKJACK' ? 'BJ' : text.slice(0, 4)
    band(ctx, textWidth(text) > room ? short : text, cx, cy - 17, TONES[tone])
  } else if (bet) {
    if (isIn) band(ctx, 'BET IN', cx, cy - 22, GREEN)
    else if (isMe) band(ctx, `$${bet}`, cx, cy - 22, CREAM)
  }
  drawAmountStack(ctx, hands.length ? hands.reduce((sum, hand) => sum + hand.bet, 0) : bet, cx, cy + 3, 4)
  const nameY = first ? top - (second ? 12 : 8) : cy - (bet ? 32 : 14)
  band(ctx, fittedText(isMe ? 'YOU' : name.toUpperCase(), room), cx, nameY, isMe ? GOLD : isLeaving ? '#9a8a9a' : CREAM)
}

export function drawSharedTable(ctx: Pen, { w, h, top, bottom }: PlayArea, state: SharedTablePicture): HalfMoon {
  const { dealer, dealerSays, status, isMyTurn, check, seats, msg, won, sub, counts } = state
  const mine = SHARED_SEAT_PLACES[seats.findIndex((one) => one?.isMe)] ?? -1
  const layout = drawBlackjackFelt(ctx, w, h, top, bottom, [...counts.keys()], sub, SHARED_SEAT_PLACES, mine)
  const { dealerY } = layout
  drawCentredText(ctx, `DEALER ${dealerSays}`.trim(), w / 2, top + 1, '#ffe7a0')
  if (dealer.length) drawCardRow(ctx, dealer, w / 2, dealerY)
  const line = dealerY + CARD_H + 4
  // On a low table the players' cards begin right below the status, so the result takes the place of the status.
  const isLow = seatCircle(layout, 0.18).cy - CARD_H - 31 < line + 29
  const said = (isLow && msg) || status
  if (said) band(ctx, said, w / 2, line, isMyTurn || (isLow && won) ? GOLD : CREAM)
  if (check && !msg) band(ctx, check[0], w / 2, line + 10, check[1] ? GREEN : PINK)
  const room = Math.round(0.18 * w)
  for (const [i, one] of seats.entries()) {
    const { cx, cy } = seatCircle(layout, SHARED_SEAT_PLACES[i] ?? 0)
    if (one) seat(ctx, cx, cy, room, one)
    else drawCentredText(ctx, 'SIT', cx, cy - 2, 'rgba(239,230,204,.6)')
  }
  if (msg && !isLow) {
    const scale = textWidth(msg, 2) + 12 < w ? 2 : 1
    const wide = textWidth(msg, scale) + 12
    const left = Math.round((w - wide) / 2)
    fillPixels(ctx, 'rgba(12,8,16,.86)', left, line + 11, wide, 5 * scale + 8)
    drawOutlinedText(ctx, msg, left + 6, line + 15, won ? GOLD : '#ffffff', scale, '#141018')
  }
  return layout
}
