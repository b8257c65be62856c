// Outside at night, with the chips that wait for the player.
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

  /** A press skips to what would come next. */
  hurry(now: number): void {
    this.state.skipT ??= now
  }

  draw(pen: Pen, { w, h, top, bottom }: PlayArea, now: number): void {
    drawOutroScene(pen, w, h, top, bottom, this.state, now)
  }
}
