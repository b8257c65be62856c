// What lies on the tables of an open casino. It is kept with the chips, so that nobody loses a stake if the app ends in the middle
// of a hand: the next casino to open pays it back.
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

/** The casinos that are open in this page. */
const openHere = new Set<string>()

/**
 * Returns the name under which a casino keeps what its tables owe, until it closes. A lock of that name tells other tabs that the
 * casino is open. The browser removes the lock when the app ends, whatever ended it.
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

/** What closing all casinos now would give back. */
export const owedTo = (identity: string): Required<Holdings> => sumOf([...tablesOf(identity).values()])

/** Notes what closing now would give back. Call it in one `together` with whatever the player did. */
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
