// The newest nation that each person proclaimed, and the mode it is in by now.
import { unixNow } from '#common/clock.ts'
import { readAs } from '#common/shape.ts'
import { NATION_MODES, type Nation, type NationMode, NationShape } from '#games/nations/nation.ts'
import type { World } from '../../../../world.ts'
import { genuineRecords } from '../../records/index.ts'

/** Stepping to a safer mode takes a day, so that nobody can flee from a raid. */
const LEAVE_SECONDS = 86_400

type Modes = Pick<Nation, 'mode' | 'peaceAt' | 'stepsTo' | 'chosen'>

const riskOf = (mode: NationMode) => NATION_MODES.indexOf(mode)

function settled({ mode, peaceAt, stepsTo, chosen }: Modes, time: number, isPartyOpen: boolean): Modes {
  if (peaceAt !== undefined && stepsTo && peaceAt <= time) return { mode: stepsTo }
  if (chosen === 'hard' && isPartyOpen) return { mode: 'hard' }
  return { mode, ...(peaceAt !== undefined && stepsTo && { peaceAt, stepsTo }), ...(chosen && { chosen }) }
}

/** A nation's modes after a record that asks for the mode `wanted`. */
function chosenAt(before: Modes | undefined, wanted: NationMode, time: number, isPartyOpen: boolean): Modes {
  if (wanted === 'hard' && !isPartyOpen)
    return { mode: before && before.mode !== 'peace' ? before.mode : 'geo', chosen: 'hard' }
  if (!before || riskOf(wanted) >= riskOf(before.mode)) return { mode: wanted }
  return { mode: before.mode, peaceAt: before.peaceAt ?? time + LEAVE_SECONDS, stepsTo: wanted }
}

/**
 * By address. `isPartyOpen` says whether party mode is open now: nations that chose "hard" and waited for it are then
 * in that mode.
 */
export function proclaimedNations({ main }: World, isPartyOpen: boolean): Map<string, Nation> {
  const newest = new Map<string, { nation: Omit<Nation, keyof Modes>; modes: Modes }>()
  for (const { record, author, txid } of genuineRecords(main, 'morvik-assert')) {
    const read = record.type === 'vivevizu-nation' ? readAs(NationShape, record.payload) : null
    if (!read) continue
    const ts = Number(record.t)
    const { name, motto, flag, capital, color, mode } = read
    const before = newest.get(author)?.modes
    const modes = chosenAt(before && settled(before, ts, isPartyOpen), mode, ts, isPartyOpen)
    newest.set(author, { nation: { txid, ts, author, name, motto, flag, capital, color }, modes })
  }
  const now = unixNow()
  return new Map(
    Array.from(newest, ([author, { nation, modes }]) => [author, { ...nation, ...settled(modes, now, isPartyOpen) }]),
  )
}
