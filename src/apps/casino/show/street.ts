// The street outside the casino at night. A board says goodbye, and how many chips the player has.
import type { Pen } from '../draw/base/pen.ts'
import type { PlayArea } from '../draw/games/view.ts'
import { drawOutroScene, loadHouse, newOutroState, type OutroState } from '../draw/show/outro.ts'

const SIGN = ['VELMORA GRAND', 'CASINO'] as const

export class Street {
  private readonly state: OutroState

  constructor(now: number, chips: string, isGuest: boolean) {
    void loadHouse()
    this.state = newOutroState(now, chips, SIGN, isGuest ? 'THEY WAIT FOR YOU ON THIS DEVICE' : undefined)
  }

  /** Skips the player's walk out of the casino, and shows the board at once. Called at a press. */
  hurry(now: number): void {
    this.state.skipT ??= now
  }

  draw(pen: Pen, { w, h, top, bottom }: PlayArea, now: number): void {
    drawOutroScene(pen, w, h, top, bottom, this.state, now)
  }
}
