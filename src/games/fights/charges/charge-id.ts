import { now } from '#common/clock.ts'
import { randomBytes } from '#common/random.ts'

/** Twelve letters and digits: eight random ones, and four from the time. */
export const newChargeId = (): string =>
  Array.from(randomBytes(8), (byte) => (byte % 36).toString(36)).join('') + now().toString(36).slice(-4)
