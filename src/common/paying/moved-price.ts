// Typed in dollars, the same payment comes to a little more or less once the price of BSV has moved.

const MOVED = 0.03

/** Whether both may be the same dollars, a few minutes apart. */
export const isSameMoney = (satoshis: number, other: number): boolean =>
  Math.abs(satoshis - other) <= Math.max(satoshis, other) * MOVED

/** In a wish that `joined` compares: satoshis that somebody may have typed in dollars. */
export class TypedSats {
  readonly satoshis: number
  constructor(satoshis: number) {
    this.satoshis = satoshis
  }
}
