// Arcade tickets and the toys traded for them, by identity. They can't be bought, sent or sold.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { keyOf, readKept, readKeptJson, together, writeKeptJson } from './kept.ts'

interface Toy {
  readonly id: string
  readonly name: string
  /** The toy's price. */
  readonly tickets: number
}
/** In the order of the shelf. */
export const TOYS: readonly Toy[] = [
  { id: 'sticker', name: 'Vyk sticker', tickets: 10 },
  { id: 'ball', name: 'Bouncy ball', tickets: 25 },
  { id: 'whistle', name: 'Tin whistle', tickets: 50 },
  { id: 'yoyo', name: 'Yo-yo', tickets: 90 },
  { id: 'top', name: 'Spinning top', tickets: 150 },
  { id: 'kite', name: 'Paper kite', tickets: 250 },
  { id: 'musicbox', name: 'Music box', tickets: 400 },
  { id: 'airship', name: 'Toy airship', tickets: 650 },
  { id: 'plush', name: 'Plush vyk', tickets: 1000 },
  { id: 'goldvyk', name: 'Golden vyk', tickets: 2500 },
]
const MOST_OF_A_TOY = 9999

/** How many of each toy, by its id. */
export type Prizes = Readonly<Record<string, number>>
interface ArcadeRecord {
  readonly tickets: number
  readonly prizes: Prizes
}

const counted = (value: unknown): number => {
  const count = Math.floor(Number(value))
  return Number.isFinite(count) && count > 0 ? count : 0
}

/** Cleans a record that may be damaged. Keeps only toys that exist, and at most 9,999 of each. */
export function cleanArcadeRecord(value: unknown): ArcadeRecord {
  const held = pick(value, 'prizes')
  const prizes = TOYS.map(({ id }) => [id, Math.min(MOST_OF_A_TOY, counted(pick(held, id)))] as const)
  return { tickets: counted(pick(value, 'tickets')), prizes: Object.fromEntries(prizes.filter(([, count]) => count)) }
}

export const arcadeRecordOf = (identity: string): ArcadeRecord =>
  cleanArcadeRecord(readKeptJson(keyOf('arcade', identity)))

export const saveArcadeRecord = (identity: string, record: ArcadeRecord): void =>
  writeKeptJson(keyOf('arcade', identity), cleanArcadeRecord(record))

/** Whether this device has ever kept tickets of the identity. */
export const hasArcadeRecord = (identity: string): boolean => readKept(keyOf('arcade', identity)) !== null

export const ticketsOf = (identity: string): number => arcadeRecordOf(identity).tickets
export const prizesOf = (identity: string): Prizes => arcadeRecordOf(identity).prizes

/** Returns the tickets held afterwards. */
export const addTickets = (identity: string, tickets: number): number =>
  together(() => {
    const record = arcadeRecordOf(identity)
    const more = counted(tickets)
    if (more) saveArcadeRecord(identity, { ...record, tickets: record.tickets + more })
    return record.tickets + more
  })

/** Trades tickets for a toy. If that can't be done, throws with a sentence for the player. */
export const tradeForPrize = (identity: string, id: string): { tickets: number; have: number } =>
  together(() => {
    const toy = TOYS.find((one) => one.id === id)
    if (!toy) throw new Failure('invalid', 'The counter has no such prize.')
    const { tickets, prizes } = arcadeRecordOf(identity)
    if (tickets < toy.tickets) {
      const price = groupDigits(toy.tickets)
      throw new Failure('invalid', `Not enough tickets: the ${toy.name.toLowerCase()} takes ${price}.`)
    }
    const left = tickets - toy.tickets
    const have = (prizes[id] ?? 0) + 1
    saveArcadeRecord(identity, { tickets: left, prizes: { ...prizes, [id]: have } })
    return { tickets: left, have }
  })

/** "1 ticket", "1,234 tickets". */
export function ticketsText(tickets: number): string {
  const whole = Math.max(0, Math.floor(tickets))
  return `${groupDigits(whole)} ${whole === 1 ? 'ticket' : 'tickets'}`
}
