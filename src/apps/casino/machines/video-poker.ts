// Video poker of the second floor: five cards from a fresh deck. The player keeps any of them, and the others are
// replaced once.
import type { Box, Pen } from '../draw/base/pen.ts'
import { drawPokerMachine, type PokerPicture } from '../draw/games/poker.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { SpriteButtonHit } from '../draw/people/hand.ts'
import type { Game, House, Spot, View } from '../game.ts'
import {
  completePokerRound,
  dealPokerRound,
  MOST_CREDITS,
  POKER_PAY_ROWS,
  type PokerRound,
  pokerHandName,
  pokerReturnsIfLeft,
  toggleHeld,
} from '../rules/video-poker.ts'

/** A win of at least this many dollars has a longer sound, and everybody on the floor is told of it. */
const BIG_PAY = 125
const ROWS = POKER_PAY_ROWS.map(({ label, pays }) => ({ name: label, pays }))
const NO_CARDS = Array<null>(5).fill(null)
const NONE_HELD = Array<boolean>(5).fill(false)

export const videoPoker: Game = (house) => {
  const machine = new PokerMachine(house)
  return { views: { poker: machine }, owed: () => ({ dollars: machine.owed }) }
}

class PokerMachine implements View {
  /** How many dollars the player would get if they left now. */
  owed = 0
  private readonly house: House
  private round: PokerRound | null = null
  /** Credits of the next bet, a dollar each. They stay the same from machine to machine. */
  private credits = MOST_CREDITS
  private msg = ''
  private hits: { buttons: readonly SpriteButtonHit[]; cards: readonly Box[] } | null = null

  constructor(house: House) {
    this.house = house
  }

  enter(): void {
    this.round = null
    this.hits = null
    this.msg = 'Bet one to five dollars, and deal.'
  }

  private get isDealt(): boolean {
    return this.round?.phase === 'dealt'
  }

  private deal(): void {
    const { house, credits } = this
    if (this.isDealt || !house.take(credits)) return
    this.play(dealPokerRound(credits, house.below))
    this.msg = 'Tap the cards to keep, then draw.'
    house.sound('card')
  }

  private play(round: PokerRound): void {
    this.round = round
    this.owed = pokerReturnsIfLeft(round)
  }

  private hold(at: number): void {
    if (!this.round || !this.isDealt) return
    this.play(toggleHeld(this.round, at))
    this.house.sound('tick')
  }

  private finish(): void {
    const { house, round } = this
    if (!round || !this.isDealt) return
    const { hand = 'nothing', pays = 0 } = completePokerRound(round)
    this.owed = 0
    house.give(pays)
    house.sound('card')
    const name = pokerHandName(hand)
    this.msg = pays ? `${name}! You win $${pays}.` : 'No win. Deal again.'
    if (pays) house.sound(pays >= BIG_PAY ? 'bigwin' : 'win')
    house.won(pays)
    if (pays >= BIG_PAY) house.shout(`${name}! $${pays} at video poker!`)
  }

  private bet(credits: number): void {
    this.credits = credits
    this.house.sound('chip')
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    const { round, credits, msg, house } = this
    const isOver = round?.phase === 'over'
    const row = POKER_PAY_ROWS.findIndex(({ hand }) => isOver && hand === round.hand)
    const picture: PokerPicture = {
      cards: round?.cards ?? NO_CARDS,
      held: round?.held ?? NONE_HELD,
      credits,
      phase: round?.phase ?? 'idle',
      rows: ROWS,
      lit: row < 0 ? null : row,
      pays: round?.pays ?? 0,
      msg,
    }
    this.hits = drawPokerMachine(pen, area, picture, now, house.pressed())
  }

  spots(): readonly Spot[] {
    const { hits, credits } = this
    if (!hits) return []
    const hold = (at: number) => () => this.hold(at)
    const betting: Readonly<Record<string, () => void>> = {
      deal: () => this.deal(),
      bet: () => this.bet((credits % MOST_CREDITS) + 1),
      max: () => {
        this.bet(MOST_CREDITS)
        this.deal()
      },
    }
    const holding: Readonly<Record<string, () => void>> = {
      draw: () => this.finish(),
      ...Object.fromEntries(NO_CARDS.map((_, at) => [`hold${at}`, hold(at)])),
    }
    const presses = this.isDealt ? holding : betting
    return [
      ...hits.buttons.flatMap((button) => {
        const press = presses[button.id]
        return press ? [{ ...button, press }] : []
      }),
      ...(this.isDealt ? hits.cards.map((card, at) => ({ ...card, press: hold(at) })) : []),
    ]
  }

  /** Ends the hand as if the player had drawn: held cards stay, the others are replaced. */
  leave(): void {
    if (!this.isDealt) return
    this.finish()
    this.house.tell(this.msg)
  }
}
