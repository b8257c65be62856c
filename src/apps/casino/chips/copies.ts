// Keeps the copy of chips, slips and tickets with the network up to date, and brings it back on a new phone. No copy is made
// before the network has answered what it keeps: a new one would hide it.
import { now } from '#common/clock.ts'
import { formatChipUnits, toChipUnits } from '../rules/money.ts'
import { addBought, boughtOf, chipsOf, hasChipsEntry, setChips } from './chips.ts'
import { keyOf, readKept, readKeptJson, together, writeKept, writeKeptJson } from './kept.ts'
import { type ChipSnapshot, keepChipsOnChain, readChipsFromChain, snapshotIn } from './on-chain.ts'
import { owedTo } from './owed.ts'
import { creditedIds, markCredited } from './purchases.ts'
import { addSlips, saveSlips, slipsOf } from './slips.ts'
import { arcadeRecordOf, hasArcadeRecord, saveArcadeRecord, ticketsText } from './tickets.ts'

const COPY_MS = 300_000

export interface ChipCopies {
  /** At opening and once a minute: brings back what is kept, then copies what changed. Answers what came back, in words. */
  keepUp(): Promise<string | null>
  /** Copies at once what changed: after a purchase, at leaving, and when the tables are settled at closing. */
  save(): Promise<void>
}

function chipSnapshot(identity: string): ChipSnapshot {
  const { dollars, tickets: owed } = owedTo(identity)
  const { tickets, prizes } = arcadeRecordOf(identity)
  return {
    chips: chipsOf(identity) + toChipUnits(dollars),
    bought: boughtOf(identity),
    credited: creditedIds(),
    slips: slipsOf(identity),
    ...((hasArcadeRecord(identity) || owed > 0) && { tickets: tickets + owed, prizes }),
  }
}

/** The holdings that this device never had: "chips", "tickets", both, or nothing. */
const missing = (identity: string): string[] => [
  ...(hasChipsEntry(identity) ? [] : ['chips']),
  ...(hasArcadeRecord(identity) ? [] : ['tickets']),
]

/** What a copy says is held, but for the payments in it. */
const heldIn = (copy: ChipSnapshot | null): string => JSON.stringify({ ...copy, credited: undefined })

/**
 * What of a wallet file the network's copy counts already. Chips that were bought before the file was made, and of which no copy
 * ever told, come on top of it.
 */
function countedIn(kept: ChipSnapshot, file: ChipSnapshot, copied: ChipSnapshot | null): ChipSnapshot {
  const told = new Set([...kept.credited, ...(copied?.credited ?? [])])
  const untold = file.credited.every((id) => told.has(id)) ? 0 : Math.max(0, file.bought - (copied?.bought ?? 0))
  return { ...file, chips: Math.max(0, file.chips - toChipUnits(untold)), bought: file.bought - untold }
}

let running: Promise<unknown> = Promise.resolve()
/** One after the other, whichever casino asks: an older copy that comes late would hide what was bought since. */
const inTurn = <Result>(work: () => Promise<Result>): Promise<Result> => {
  const turn = running.then(work)
  running = turn.catch(() => {})
  return turn
}

/** Make it before anything is paid to the identity here: it notes what this device never had. */
export function chipCopies(identity: string): ChipCopies {
  const isGuest = !identity || identity === 'guest'
  // What is still to be asked for. It stays on the device: who takes chips at the ATM meanwhile has some, but not their own.
  const unread = keyOf('unread', identity)
  const copied = keyOf('copied', identity)
  const wanted = () => (readKept(unread) ?? '').split(' ').filter(Boolean)
  // No wallet file takes this mark along: where it is missing, the chips may have come with one, and the lost phone played on.
  const here = keyOf('here', identity)
  const fromFile = keyOf('file', identity)
  if (!isGuest)
    together(() => {
      const lacks = missing(identity)
      if (readKept(here) === null && lacks.length < 2) {
        // One that was made before the network had answered keeps its slips apart, too.
        const apart = snapshotIn(readKeptJson(fromFile))
        if (apart) addSlips(identity, apart.slips)
        writeKeptJson(fromFile, chipSnapshot(identity))
        // The lost phone may have been paid for them.
        saveSlips(identity, { bets: [], tickets: [] })
        lacks.push('newer')
      }
      writeKept(here, '1')
      const all = new Set([...wanted(), ...lacks])
      writeKept(unread, all.size ? [...all].join(' ') : null)
    })

  let copiedAt = Number.NEGATIVE_INFINITY
  const copy = async (isForced: boolean) => {
    if (isGuest || wanted().length) return
    const snapshot = chipSnapshot(identity)
    const text = JSON.stringify(snapshot)
    if (text === readKept(copied) || (!isForced && now() - copiedAt < COPY_MS)) return
    await keepChipsOnChain(identity, snapshot)
    writeKept(copied, text)
    copiedAt = now()
  }

  const restore = async (): Promise<string | null> => {
    if (isGuest || !wanted().length) return null
    const kept = await readChipsFromChain(identity)
    return together(() => {
      // Another tab may have brought them back meanwhile.
      const parts = wanted()
      writeKept(unread, null)
      const file = snapshotIn(readKeptJson(fromFile))
      writeKept(fromFile, null)
      const last = snapshotIn(readKeptJson(copied))
      if (file && kept && heldIn(kept) !== heldIn(last))
        return bringBack(identity, kept, ['chips', 'tickets'], countedIn(kept, file, last))
      // Nothing happened since the file was made.
      if (file) addSlips(identity, file.slips)
      return kept && bringBack(identity, kept, parts)
    })
  }

  return {
    // The network may be away: the next minute tries again.
    keepUp: async () => {
      const news = await inTurn(restore).catch(() => null)
      await inTurn(() => copy(false)).catch(() => {})
      return news
    },
    save: () => inTurn(() => copy(true)).catch(() => {}),
  }
}

/** Adds what was kept to what is here by now, in place of what an older wallet file brought, and says so. */
function bringBack(
  identity: string,
  kept: ChipSnapshot,
  parts: readonly string[],
  older: Partial<ChipSnapshot> = {},
): string | null {
  const back: string[] = []
  if (parts.includes('chips')) {
    setChips(identity, chipsOf(identity) + kept.chips - (older.chips ?? 0))
    addBought(identity, kept.bought - (older.bought ?? 0))
    markCredited(kept.credited)
    addSlips(identity, kept.slips)
    if (kept.chips) back.push(formatChipUnits(kept.chips))
  }
  if (parts.includes('tickets') && kept.tickets !== undefined) {
    const { tickets, prizes } = arcadeRecordOf(identity)
    const sums = Object.entries(kept.prizes ?? {}).map(([id, count]) => [
      id,
      count + (prizes[id] ?? 0) - (older.prizes?.[id] ?? 0),
    ])
    saveArcadeRecord(identity, {
      tickets: tickets + kept.tickets - (older.tickets ?? 0),
      prizes: { ...prizes, ...Object.fromEntries(sums) },
    })
    if (kept.tickets) back.push(ticketsText(kept.tickets))
  }
  if (!back.length) return null
  const what = back[0]?.startsWith('$') ? 'chips' : 'tickets'
  return `Your ${what} are back: ${back.join(' and ')}, kept on chain.`
}
