// What the player did, sent to the room in batches: ten a second at most.
import type { WorldFx } from '../rooms/events.ts'
import type { FightHit, WorldRoom } from '../rooms/world-room.ts'

const BATCH_SECONDS = 0.1
const MOST_HITS = 12
const MOST_FX = 16

type OwnFx = Omit<WorldFx, 'id'>

export class Outbox {
  private readonly hits: FightHit[] = []
  private readonly effects: OwnFx[] = []
  private waited = 0

  hit(hit: FightHit): void {
    this.hits.push(hit)
  }

  fx(effect: OwnFx): void {
    this.effects.push(effect)
  }

  clear(): void {
    this.hits.length = 0
    this.effects.length = 0
  }

  /**
   * Sends the next batch if it is due, or drops it if the player is in no room. `landed` gets the number of hits that
   * the room accepted.
   */
  frame(dt: number, room: () => WorldRoom | null, hand: string, landed: (hits: number) => void): void {
    this.waited += dt
    if (this.waited < BATCH_SECONDS) return
    this.waited = 0
    if (this.hits.length === 0 && this.effects.length === 0) return
    const joined = room()
    if (!joined) {
      this.clear()
      return
    }
    const act = { hand, hits: this.hits.splice(0, MOST_HITS), fx: this.effects.splice(0, MOST_FX) }
    void joined.act(act).then((judged) => {
      const count = judged?.filter(({ harm, error }) => harm !== undefined && !error).length ?? 0
      if (count > 0) landed(count)
    })
  }
}
