// Notes what is on the tables of an open casino. If the app ends in the middle of a hand, the next casino that opens
// pays this back, so that nobody loses a stake.
import { newId } from '#common/random.ts'
import { bookOf, maybe, number, readAs, record } from '#common/shape.ts'
import type { Holdings } from '../game.ts'
import { toChipUnits } from '../rules/money.ts'
import { addChips } from './chips.ts'
import { keyOf, readKeptJson, together, writeKept } from './kept.ts'
import { addTickets } from './tickets.ts'

const Tables = bookOf(record({ dollars: number, tickets: maybe(number) }))
const LOCK = 'casino-tables-'

const tablesOf = (identity: string) =>
  readAs(Tables, readKeptJson(keyOf('owed', identity))) ?? new Map<string, Holdings>()

const keepTables = (identity: string, tables: ReadonlyMap<string, Holdings>) =>
  writeKept(keyOf('owed', identity), tables.size ? JSON.stringify(Object.fromEntries(tables)) : null)

/** The names of the casinos that are open in this page. */
const openHere = new Set<string>()

/**
 * Opens the tables of a casino, and returns the name under which the device notes what they owe. A browser lock of that
 * name tells other tabs that this casino is open. The browser removes the lock when the app ends, whatever ended it.
 */
export async function openTables(closed: AbortSignal): Promise<string> {
  const name = newId()
  openHere.add(name)
  const end = new Promise<void>((resolve) => closed.addEventListener('abort', () => resolve(), { once: true }))
  void end.then(() => openHere.delete(name))
  await new Promise<void>((held) => {
    const hold = () => {
      held()
      return end
    }
    const locks = globalThis.navigator?.locks
    if (locks) locks.request(LOCK + name, hold).catch(held)
    else void hold()
  })
  return name
}

const sumOf = (tables: readonly Holdings[]): Required<Holdings> => ({
  dollars: tables.reduce((sum, { dollars }) => sum + dollars, 0),
  tickets: tables.reduce((sum, { tickets = 0 }) => sum + tickets, 0),
})

/** What the tables of all casinos owe the player, including casinos that ended without closing. */
export const owedTo = (identity: string): Required<Holdings> => sumOf([...tablesOf(identity).values()])

/**
 * Saves what the player would get back if this casino closed now. Call this inside the same `together` as the player's
 * action.
 */
export const keepOwed = (identity: string, name: string, { dollars, tickets = 0 }: Holdings): void =>
  together(() => {
    const tables = new Map(tablesOf(identity))
    if (dollars || tickets) tables.set(name, { dollars, ...(tickets && { tickets }) })
    else if (!tables.delete(name)) return
    keepTables(identity, tables)
  })

/** Pays what is still owed by casinos that ended without closing. Returns how much that was. */
export async function payOwed(identity: string): Promise<Holdings> {
  const { held = [] } = (await globalThis.navigator?.locks?.query()) ?? {}
  const open = new Set([...openHere, ...held.map(({ name = '' }) => name.replace(LOCK, ''))])
  return together(() => {
    const tables = tablesOf(identity)
    const ended = [...tables].filter(([name]) => !open.has(name)).map(([, owed]) => owed)
    const { dollars, tickets } = sumOf(ended)
    addChips(identity, toChipUnits(dollars))
    addTickets(identity, tickets)
    if (ended.length) keepTables(identity, new Map([...tables].filter(([name]) => open.has(name))))
    return { dollars, tickets }
  })
}
