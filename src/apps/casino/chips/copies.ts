// Keeps the network's copy of chips, slips and tickets up to date, and brings it back on a new phone. A phone that
// still has to read the earlier copy makes no new one, because that would hide the earlier one.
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
  /**
   * Call this when the casino opens, and once a minute after that. First brings back what only the network still has,
   * then copies changes to the network, at most every five minutes. Returns a sentence for the player if chips or
   * tickets came back.
   */
  keepUp(): Promise<string | null>
  /**
   * Copies changes at once. Call this after a purchase, when the player leaves, and when the casino closes, once the
   * tables are settled.
   */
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

/** Returns which holdings this device has never kept for the identity: "chips", "tickets", both, or none. */
const missing = (identity: string): string[] => [
  ...(hasChipsEntry(identity) ? [] : ['chips']),
  ...(hasArcadeRecord(identity) ? [] : ['tickets']),
]

/** A copy as a text that can be compared with another. The list of payments is left out. */
const heldIn = (copy: ChipSnapshot | null): string => JSON.stringify({ ...copy, credited: undefined })

/**
 * Returns the part of a wallet file that the network's copy already includes. Leaves out chips that were bought before
 * the file was made, but never copied: the player gets those in addition to the network's copy.
 */
function countedIn(kept: ChipSnapshot, file: ChipSnapshot, copied: ChipSnapshot | null): ChipSnapshot {
  const told = new Set([...kept.credited, ...(copied?.credited ?? [])])
  const untold = file.credited.every((id) => told.has(id)) ? 0 : Math.max(0, file.bought - (copied?.bought ?? 0))
  return { ...file, chips: Math.max(0, file.chips - toChipUnits(untold)), bought: file.bought - untold }
}

let running: Promise<unknown> = Promise.resolve()
/**
 * Runs one task at a time, for all casinos of this page. Otherwise an older copy could reach the network last, and hide
 * newer purchases.
 */
const inTurn = <Result>(work: () => Promise<Result>): Promise<Result> => {
  const turn = running.then(work)
  running = turn.catch(() => {})
  return turn
}

/**
 * Call this before the device gives the identity any chips or tickets: it notes which of these the device has never
 * kept.
 */
export function chipCopies(identity: string): ChipCopies {
  const isGuest = !identity || identity === 'guest'
  // The holdings that the network still has to be asked for. The list is stored, because once the player has new chips
  // from the ATM, nothing else shows that the earlier ones are still missing.
  const unread = keyOf('unread', identity)
  const copied = keyOf('copied', identity)
  const wanted = () => (readKept(unread) ?? '').split(' ').filter(Boolean)
  // Marks the chips as this device's own. Wallet files never contain this mark. If it is missing, the chips may have
  // come from a wallet file, and the phone that made the file may have newer ones.
  const here = keyOf('here', identity)
  const fromFile = keyOf('file', identity)
  if (!isGuest)
    together(() => {
      const lacks = missing(identity)
      if (readKept(here) === null && lacks.length < 2) {
        // If the phone that made the file was still waiting for the network, its open slips are in a separate part of
        // the file. Put them back first.
        const apart = snapshotIn(readKeptJson(fromFile))
        if (apart) addSlips(identity, apart.slips)
        writeKeptJson(fromFile, chipSnapshot(identity))
        // The phone that made the file may already have been paid for these slips.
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
      // Another tab may have brought the holdings back in the meantime.
      const parts = wanted()
      writeKept(unread, null)
      const file = snapshotIn(readKeptJson(fromFile))
      writeKept(fromFile, null)
      const last = snapshotIn(readKeptJson(copied))
      if (file && kept && heldIn(kept) !== heldIn(last))
        return bringBack(identity, kept, ['chips', 'tickets'], countedIn(kept, file, last))
      // The network has nothing newer than the file.
      if (file) addSlips(identity, file.slips)
      return kept && bringBack(identity, kept, parts)
    })
  }

  return {
    // If the network can't be reached, the call a minute later tries again.
    keepUp: async () => {
      const news = await inTurn(restore).catch(() => null)
      await inTurn(() => copy(false)).catch(() => {})
      return news
    },
    save: () => inTurn(() => copy(true)).catch(() => {}),
  }
}

/**
 * Adds the network's copy to what this device holds by now. Subtracts `older`, which the device has from a wallet file,
 * so that nothing counts twice. Returns a sentence for the player, or null if no chips or tickets came back.
 */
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
