// The saves of a city, as the network lists them.
import { pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { anything, as, listOf, maybe, number, or, type Read, readAs, record, text } from '#common/shape.ts'
import { readerAnswer } from '#reader/answer.ts'

const TRIES = [1, 2, 3] as const
const WAIT_MS = 700

const CitySave = as(
  record({
    txid: or(text, ''),
    /** Unix seconds. */
    ts: or(number, 0),
    payload: record({
      from: number,
      to: number,
      /** A stranger may have written the log, so the replay has to check it. */
      log: anything,
      hash: or(text, ''),
      // For lists, which show the city without replaying it.
      name: maybe(text),
      pop: maybe(number),
      year: maybe(number),
    }),
  }),
  ({ txid, ts, payload }) => ({ txid, ts, ...payload }),
)
export type CitySave = Read<typeof CitySave>

export interface CitySaves {
  /** The address that holds the deed or, if the reader does not name it, the founder's; null if neither is known. */
  holder: string | null
  /** Oldest first. */
  saves: CitySave[]
}

const Holders = record({ holder: maybe(text), founder: maybe(text), saves: listOf(CitySave) })

export async function readCitySaves(parcel: string, signal?: AbortSignal): Promise<CitySaves> {
  let reason = ''
  for (const tries of TRIES) {
    try {
      const { ok, status, body } = await readerAnswer(`/api/velmora/city/${encodeURIComponent(parcel)}`)
      // An answer of another kind must not pass for a city without saves: the owner could pay for a new city.
      const isCity = ok && ['holder', 'founder', 'saves'].some((name) => name in body)
      const read = isCity ? readAs(Holders, body) : null
      if (read) return { holder: read.holder ?? read.founder ?? null, saves: read.saves }
      reason = typeof body.error === 'string' && body.error ? body.error : `the reader answered ${status}`
    } catch (error) {
      reason = messageOf(error)
    }
    await pause(WAIT_MS * tries, signal)
  }
  throw new Failure('busy', `The city could not be read from the chain: ${reason}`)
}

/**
 * The saves that follow on from each other. If two devices saved the same weeks, only the first of those saves counts.
 * Otherwise, a replay would stop at the second one and miss all later saves.
 */
export function savesInLine<Save extends { from: number; to: number }>(saves: readonly Save[]): Save[] {
  const line: Save[] = []
  for (const save of saves) if (save.from === (line.at(-1)?.to ?? 0)) line.push(save)
  return line
}
