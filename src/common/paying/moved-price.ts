// An amount typed in dollars comes to a little more or less once the price of BSV has moved.

const MOVED = 0.03

/** Whether two amounts may be the same dollars, a few minutes apart. */
export const isSameMoney = (satoshis: number, other: number): boolean =>
  Math.abs(satoshis - other) <= Math.max(satoshis, other) * MOVED

/** In a wish that `joined` compares: satoshis that may have been typed in dollars. */
export class TypedSats {
  readonly satoshis: number
  constructor(satoshis: number) {
    this.satoshis = satoshis
  }
}
