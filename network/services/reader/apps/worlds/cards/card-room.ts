// The floor of the casino on which the network deals: a room with a card table in it.
import type { Tell } from '../../../../../event-stream.ts'
import { Refused } from '../../../../../service.ts'
import type { Careers } from '../careers.ts'
import { type Identity, type Member, tell } from '../members.ts'
import { Room, type WorldTimes } from '../room.ts'
import { type CardsDesk, CardTable } from './table.ts'

export const CARD_ROOM = 'casino-3'

/**
 * Joins a room to one card table. The table keeps the rules and the seats, and the room passes
 * requests on and tells everybody after a change.
 */
export class CardRoom extends Room {
  private readonly cards: CardTable

  constructor(name: string, careers: Careers, times: WorldTimes, desk: CardsDesk) {
    super(name, careers, times)
    this.cards = new CardTable(name, desk)
  }

  override join(identity: Identity, line: Tell): () => void {
    // The newcomer is sent the table at once, on their own line, as otherwise they would see
    // nothing of it until the next change.
    const leave = super.join(identity, line)
    line('table', this.viewFor(identity))
    return leave
  }

  override leave(member: Member): void {
    super.leave(member)
    this.cards.leave(member.id)
    this.tellTable()
  }

  override tick(): void {
    super.tick()
    // The table reports whether its tick calls for telling, so quiet ticks send nothing.
    if (this.cards.tick()) this.tellTable()
  }

  override table(member: Member, request: Readonly<Record<string, unknown>>): object {
    if (!member.signed) throw new Refused(403, { error: 'Open your wallet to sit at the table.' })
    // The table answers with an error text if it refuses. That becomes a 409, and the others are
    // told nothing.
    const error = this.cards.act(member, request)
    if (error) throw new Refused(409, { error })
    this.tellTable()
    return { table: this.viewFor(member) }
  }

  /** The table as this person sees it. */
  viewFor({ id }: Pick<Identity, 'id'>): ReturnType<CardTable['viewFor']> {
    return this.cards.viewFor(id)
  }

  /**
   * Makes a separate view for each member, since what the table shows depends on who looks.
   */
  private tellTable(): void {
    for (const member of this.members.values()) tell(member, 'table', this.viewFor(member))
  }
}
