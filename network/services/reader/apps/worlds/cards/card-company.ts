// The company on the card floor: they sit down at the table, bet once a guest has, and draw to 16.
import type { FloorThing } from '#apps/casino/floor/records.ts'
import { now } from '#common/clock.ts'
import type { Draw } from '#common/seeded.ts'
import { CasinoCompany } from '../casino-company.ts'
import type { Walker } from '../company.ts'
import type { Member } from '../members.ts'
import type { CardRoom } from './card-room.ts'

/** Before each step. */
const THINKS_MS = 1500
const BETS = [5, 10, 25, 50]

export class CardCompany extends CasinoCompany {
  private readonly cards: CardRoom

  constructor(room: CardRoom) {
    super(room)
    this.cards = room
  }

  protected override use(walker: Walker, { use }: FloorThing): void {
    // The pause begins only when there was something to do, so a walker who must wait for others
    // looks again at the next call.
    if (use?.game !== 'together' || now() < walker.busyUntil) return
    const request = this.request(walker.member, walker.next)
    if (!request) return
    walker.busyUntil = now() + THINKS_MS
    this.cards.table(walker.member, request)
  }

  protected override rise(member: Member): void {
    // Asks to leave only if the member has a seat.
    if (this.cards.viewFor(member).you) this.cards.table(member, { do: 'leave' })
  }

  private request(member: Member, next: Draw): Readonly<Record<string, unknown>> | null {
    const { you, seats, phase } = this.cards.viewFor(member)
    const own = you && seats[you.seat]
    if (!own) {
      // Takes the free seat with the highest index; with none free, the walker does nothing.
      const seat = seats.lastIndexOf(null)
      return seat < 0 ? null : { do: 'sit', seat }
    }
    if (you.choices.stand) {
      // Plays the second hand once that one is on, else the first. A total of 16 draws another
      // card and 17 stands.
      const { total = 0 } = (own.on ? own.hand2 : own.hand) ?? {}
      return { do: total < 17 ? 'hit' : 'stand' }
    }
    // Bets once in a betting phase, with one of the four amounts drawn from the walker's own
    // random numbers; otherwise there is nothing to do.
    const isOpen = phase === 'betting' && !own.bet
    return isOpen ? { do: 'bet', amount: BETS[Math.floor(next() * BETS.length)] } : null
  }
}
