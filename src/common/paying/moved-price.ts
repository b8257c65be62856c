// Compares amounts that were typed in dollars. They come to a little more or less BSV once the price has moved.

const MOVED = 0.03

/** Whether two amounts may stand for the same dollars, typed a few minutes apart. */
export const isSameMoney = (satoshis: number, other: number): boolean =>
  Math.abs(satoshis - other) <= Math.max(satoshis, other) * MOVED

/**
 * An amount that somebody typed, in satoshis. If `joined` compares two of these, a small difference does not count,
 * because the price may have moved. It does count if both amounts are exact.
 */
export class TypedSats {
  readonly satoshis: number
  /** Whether the amount was typed in BSV or satoshis. If not, it may stand for dollars. */
  readonly isExact: boolean
  constructor(satoshis: number, isExact = false) {
    this.satoshis = satoshis
    this.isExact = isExact
  }
}

/** Whether somebody who typed these amounts may have meant the same. */
export const isSameTyped = (one: TypedSats, other: TypedSats): boolean =>
  one.satoshis === other.satoshis || (!(one.isExact && other.isExact) && isSameMoney(one.satoshis, other.satoshis))
