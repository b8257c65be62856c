// The back room on the eighth floor: six booths, each with its own game. The player lays chips on one guess at a time.

import { drawBackRoom } from '../../draw/back-room/room.ts'
import { loadDealers } from '../../draw/back-room/sprites.ts'
import type { Pen } from '../../draw/base/pen.ts'
import type { FloorThing } from '../../floor/records.ts'
import type { Button, Game } from '../../game.ts'
import {
  BACK_GAMES,
  type BackDraw,
  type BackGame,
  backDraw,
  backReturn,
  isBackGame,
} from '../../rules/back-room/guesses.ts'
import { backResultText } from '../../rules/back-room/words.ts'
import { formatDollars } from '../../rules/money.ts'
import { BetTable } from '../../table/bet-table.ts'
import type { FeltArea } from '../../table/felt-table.ts'
import { BOOTHS, PATTER_MS } from './booths.ts'

export const backRoom: Game = (house) => {
  // One table serves all booths. Each game's view is this same object, and `enter` tells it which
  // game to play.
  const table = new BackRoom(house)
  return {
    views: Object.fromEntries(Object.keys(BACK_GAMES).map((game) => [game, table])),
    owed: () => ({ dollars: table.owed }),
  }
}

/** A guess, and what the dealer drew. */
interface Go {
  readonly draw: BackDraw
  readonly place: string
  readonly bet: number
}

/**
 * `play` draws the answer at once and begins a round with it. While the round runs, `paint` hides
 * the answer until the booth's `shows` time and `follow` plays the sounds. `outcome` works out the
 * payment and `ended` keeps the result in sight.
 */
class BackRoom extends BetTable<string, Go> {
  /** No felt is drawn, because the room's own picture fills the view. */
  protected readonly felt = null
  protected readonly where = 'the back room'
  private game: BackGame = 'headstails'
  private dealer = 0
  protected msg = ''
  /** How many of this play's sounds have been played. */
  private heard = 0
  /** The last play. It stays in sight until the next bet or the next visit. */
  private last: (Go & { readonly won: boolean }) | null = null

  private get booth() {
    return BOOTHS[this.game]
  }

  override enter(thing: FloorThing): void {
    super.enter(thing)
    loadDealers()
    const { use, staff = 0 } = thing
    const game = isBackGame(use?.game) ? use.game : this.game
    // A bet from another game names a place that this game may not have, so it must not be offered
    // again.
    if (game !== this.game) this.forget()
    this.game = game
    this.dealer = staff
    // Has to come after the game is set, because it takes the prompt from the present booth.
    this.begun()
  }

  protected paint(pen: Pen, area: FeltArea, now: number) {
    const { game, round, last, booth, bets } = this
    const elapsed = round ? now - round.at : 0
    // The running round goes first. Between rounds, the last play stays in the picture.
    const draw = (round?.result ?? last)?.draw
    // Reads the first and only bet. With no chips laid, the last guess stays marked with a bet of
    // 0.
    const [[place, bet] = [last?.place ?? null, 0]] = bets
    // The last line stays once all have been said. In `rps`, 800 ms give index 2, "Three.", and so
    // does any later time.
    const patter = booth.patter[Math.min(booth.patter.length - 1, Math.floor(elapsed / PATTER_MS))] ?? ''
    return drawBackRoom(
      pen,
      { ...area, h: pen.canvas.height },
      {
        game,
        place,
        bet,
        play: draw ? { drew: draw.drew, elapsed, isShown: !round || elapsed >= booth.shows, isOver: !round } : null,
        cards: draw?.cards,
        msg: round ? patter : this.msg,
        won: !round && Boolean(last?.won),
      },
      this.dealer,
    )
  }

  protected room(place: string, dollars: number): number {
    const { house, bets, limits } = this
    const [, most] = limits
    // With no bet yet, the defaults make the new place count as the taken one with $0 on it, so
    // the first chip meets no refusal. With $4 laid, a $5 chip gets 1 as its answer.
    const [[taken, on] = [place, 0]] = bets
    if (taken !== place) house.tell('One guess a go. Pick your chips up to change it.')
    else if (on >= most) house.tell(`This table takes ${formatDollars(most)} a go at most.`)
    else return Math.min(dollars, most - on)
    // Both refusals end here, after the player has been told why.
    return 0
  }

  protected override begun(): void {
    this.last = null
    this.msg = this.booth.prompt
  }

  protected outcome({ draw, place, bet }: Go) {
    return { back: backReturn(place, bet, draw) }
  }

  protected lasts(): number {
    return this.booth.ends
  }

  protected override follow(_: Go, elapsed: number): void {
    const { cues } = this.booth
    // More than one sound may have come due since the last call, so the loop plays all of them.
    // `heard` moves on with each, so none sounds twice.
    for (let cue = cues[this.heard]; cue && elapsed >= cue[1]; cue = cues[this.heard]) {
      this.house.sound(cue[0])
      this.heard++
    }
  }

  protected ended(go: Go, net: number, back: number): void {
    this.last = { ...go, won: net > 0 }
    this.msg = backResultText(go.place, go.bet, go.draw)
    // A stake that comes back without a gain gets the sound of a chip, neither won nor lost.
    this.house.sound(net > 0 ? 'win' : back ? 'chip' : 'lose')
  }

  private play(): void {
    if (this.round || !this.isLaid()) return
    // The default only satisfies the types, since `isLaid` has already made sure of a bet.
    const [[place, bet] = ['', 0]] = this.bets
    this.begun()
    // Without this, the sounds of the second play would be missing.
    this.heard = 0
    // The answer is fixed before the show starts, so leaving early can't change it.
    this.begin({ draw: backDraw(this.game, this.house.below), place, bet })
  }

  buttons(): readonly Button[] {
    return this.playKeys(
      this.booth.key,
      () => this.play(),
      (sum) => `${sum} again`,
    )
  }

  override leave(): void {
    // Must be read before `super.leave()`, which settles a running round. Afterwards `msg` holds
    // the result, which the player would otherwise not see.
    const isPlaying = this.round !== null
    super.leave()
    if (isPlaying) this.house.tell(`${BACK_GAMES[this.game].name}: ${this.msg}`)
  }
}
