// The district of a plot. The ground of every city is made from its district's record, which never changes.
import { pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { flag, maybe, number, or, type Read, readAs, record, text, words } from '#common/shape.ts'
import { readerAnswer } from '#reader/answer.ts'

const TRIES = [1, 2, 3] as const
const WAIT_MS = 800

const District = record({
  hash: words,
  terrain: maybe(text),
  biome: maybe(text),
  elevation: maybe(text),
  underwater: maybe(flag),
  settlementTier: or(number, 0),
  parcels: maybe(number),
  txCount: maybe(number),
})
export type CityDistrict = Read<typeof District>

const known = new Map<number, CityDistrict>()

export async function readDistrict(height: number, signal?: AbortSignal): Promise<CityDistrict> {
  const before = known.get(height)
  if (before) return before
  let reason = ''
  for (const tries of TRIES) {
    try {
      const { ok, status, body } = await readerAnswer(`/api/velmora/district/${height}`, { first: true })
      const district = ok ? readAs(District, body) : null
      if (district) {
        known.set(height, district)
        return district
      }
      reason = typeof body.error === 'string' && body.error ? body.error : `the reader answered ${status}`
    } catch (error) {
      reason = messageOf(error)
    }
    await pause(WAIT_MS * tries, signal)
  }
  throw new Failure('busy', reason || 'the district could not be read')
}

/** Finds a plot's number among other words: "630000.0, a halving" → "630000.0". Returns null if there is none. */
export const plotNumberIn = (text: string): string | null =>
  parsePlotNumber(/(?<![\d.])\d+\.\d+(?!\.?\d)/.exec(text)?.[0] ?? '')

/** " 0170.01 " → "170.1"; null if it is not a plot's number. */
export function parsePlotNumber(typed: string): string | null {
  const [, height, index] = /^\s*(\d{1,7})\.(\d{1,6})\s*$/.exec(typed) ?? []
  return height && index ? `${Number(height)}.${Number(index)}` : null
}
