// Compares amounts that were typed in dollars. They come to a little more or less BSV once the price has moved.

const MOVED = 0.03

/** Whether two amounts in satoshis may stand for the same dollars, typed a few minutes apart. */
export const isSameMoney = (satoshis: number, other: number): boolean =>
  Math.abs(satoshis - other) <= Math.max(satoshis, other) * MOVED

/** In a wish that `joined` compares: satoshis that may have been typed in dollars. */
export class TypedSats {
  readonly satoshis: number
  constructor(satoshis: number) {
    this.satoshis = satoshis
  }
}
