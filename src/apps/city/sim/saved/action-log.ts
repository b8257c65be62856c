// The actions of a city as they go on the chain: one short list each, [tick, code, …].
import { Failure } from '#common/errors.ts'
import type { CityAction, LoggedAction } from '../actions/action.ts'
import { LONGEST_TYPED_NAME } from '../actions/council.ts'
import { isHexId, isWhole } from '../actions/plan.ts'
import { MAX_LOST } from '../actions/troops.ts'
import { TICKS_PER_YEAR } from '../rules/calendar.ts'
import { CIVIC_BY_KIND } from '../rules/civic.ts'
import { CITY_W } from '../rules/map.ts'
import { BUY_MAX, BUY_MIN, DEPARTMENTS, LOAN_AMOUNTS, MAX_FUNDING, MAX_TAX } from '../rules/money.ts'
import { ORDINANCE_BY_ID } from '../rules/ordinances.ts'
import { MAX_RAID_AMOUNT, MAX_TRAIN_BATCH, TROOP_KINDS } from '../rules/troops.ts'
import { ZONE_LANDFILL } from '../rules/zones.ts'

/** The highest tick that a log may reach: a thousand years. */
export const LOG_TICK_LIMIT = 1_000 * TICKS_PER_YEAR

/**
 * One action as a flat list: the tick, a one-letter code, then the fields by position. Fields have
 * no names here, so their order is the format.
 */
export type LogEntry = readonly [tick: number, code: string, ...fields: (string | number)[]]

/**
 * Gives the code and fields of an action, without its tick. The order in each case must match the
 * reader under the same code in READERS, or a log can't be read back.
 */
function fieldsOf(action: CityAction): [string, ...(string | number)[]] {
  switch (action.k) {
    case 'zone':
      return ['z', action.x0, action.y0, action.x1, action.y1, action.z]
    case 'road':
    case 'wire':
    case 'doze':
      // The code is the first letter of the action's own name: r, w or d. Renaming one of these
      // actions would therefore change what is written.
      return [action.k.charAt(0), action.x0, action.y0, action.x1, action.y1]
    case 'build':
      return ['b', action.kind, action.x, action.y]
    case 'tax':
      return ['t', action.r, action.c, action.i]
    case 'fund':
      return ['f', action.dept, action.pct]
    case 'ord':
      // The switch goes out as 1 or 0, and the reader accepts nothing else, not even `true`.
      return ['o', action.id, action.on ? 1 : 0]
    case 'loan':
      return ['l', action.amount]
    case 'name':
      return ['n', action.name]
    case 'buy':
      return ['p', action.amount, action.txid]
    case 'train':
      return ['T', action.unit, action.n]
    case 'disband':
      return ['D', action.unit, action.n]
    case 'loot':
    case 'raided': {
      // The losses are written in a fixed order, whatever the order of keys in `lost`. With 1
      // militia, 0 archers and 10,000 brutes, the entry ends in 1, 0, 10000.
      const { militia, archer, brute } = action.lost
      return [action.k === 'loot' ? 'L' : 'R', action.raid, action.amount, militia, archer, brute]
    }
    case 'charter':
      // The action has no fields of its own. The 2 is written so that the reader can check it;
      // decoding drops it again.
      return ['V', 2]
  }
}

/**
 * Nothing is checked while writing: ranges and the order of ticks are only tested by
 * decodeActionLog.
 */
export const encodeActionLog = (actions: readonly LoggedAction[]): LogEntry[] =>
  actions.map((action) => [action.t, ...fieldsOf(action)])

/** Characters that the log takes up in a save. */
export const encodedLogLength = (actions: readonly LoggedAction[]): number =>
  JSON.stringify(encodeActionLog(actions)).length

const wrong = (message: string) => new Failure('damaged', message)

/**
 * Returns the value as a number if it is whole and in range; both ends count as in range. Texts
 * are refused too: the place '2' fails although 2 would pass.
 */
function wholeFrom(value: unknown, least: number, most: number, what: string): number {
  if (!isWhole(value, least, most)) throw wrong(`a log entry's ${what} is wrong`)
  return value
}

/**
 * The same limit serves x and y, so the map is taken as a square of CITY_W cells a side.
 */
const place = (value: unknown) => wholeFrom(value, 0, CITY_W - 1, 'place')
/**
 * Reads the first four fields and ignores a fifth, so a zone entry can pass its whole list and
 * read its zone number separately.
 */
const corners = ([x0, y0, x1, y1]: readonly unknown[]) => ({
  x0: place(x0),
  y0: place(y0),
  x1: place(x1),
  y1: place(y1),
})

/** Returns the value if it is one of the known texts; fails with `refusal` if not. */
function known<Text extends string>(value: unknown, texts: Iterable<Text>, refusal: string): Text {
  // Compares with each known text instead of looking the value up in an object. A text such as
  // 'constructor', which plain objects inherit, thus matches nothing.
  for (const text of texts) if (text === value) return text
  throw wrong(refusal)
}

function hexId(value: unknown, digits: 32 | 64, refusal: string): string {
  if (!isHexId(value, digits)) throw wrong(refusal)
  return value
}

/**
 * Shared by 'L' and 'R', whose fields are the same: raid, amount, then three losses.
 */
function raidOutcome([raid, amount, ...lost]: readonly unknown[]) {
  const ticket = hexId(raid, 32, 'a log entry names no raid')
  const dollars = wholeFrom(amount, 0, MAX_RAID_AMOUNT, 'amount')
  // The zeros only satisfy the type checker. The field count of 5 was checked before, so there are
  // exactly three losses here.
  const [militia = 0, archer = 0, brute = 0] = lost.map((count) => wholeFrom(count, 0, MAX_LOST, 'troops'))
  return { raid: ticket, amount: dollars, lost: { militia, archer, brute } }
}

/**
 * Shared by training and disbanding, which differ only in the highest number allowed. At least one
 * troop is needed in both.
 */
const troops = ([unit, n]: readonly unknown[], most: number) => ({
  unit: known(unit, TROOP_KINDS, 'a log entry names no such troop'),
  n: wholeFrom(n, 1, most, 'troops'),
})

interface Reader {
  /**
   * How many fields must follow the tick and the code. decodeActionLog checks this before it calls
   * `read`, so a reader can take its fields by position.
   */
  fields: number
  read(fields: readonly unknown[]): CityAction
}

/**
 * The readers by code. Case matters: 't' is a tax and 'T' is training, 'l' a loan and 'L' loot,
 * 'r' a road and 'R' a raid suffered. The keys are typed `unknown` because a code from a log can
 * be anything; a Map just finds nothing for a strange one.
 */
const READERS: ReadonlyMap<unknown, Reader> = new Map<unknown, Reader>([
  ['z', { fields: 5, read: (f) => ({ k: 'zone', ...corners(f), z: wholeFrom(f[4], 0, ZONE_LANDFILL, 'zone') }) }],
  ['r', { fields: 4, read: (f) => ({ k: 'road', ...corners(f) }) }],
  ['w', { fields: 4, read: (f) => ({ k: 'wire', ...corners(f) }) }],
  ['d', { fields: 4, read: (f) => ({ k: 'doze', ...corners(f) }) }],
  ['b', { fields: 3, read: readBuild }],
  ['t', { fields: 3, read: readTax }],
  ['f', { fields: 2, read: readFund }],
  ['o', { fields: 2, read: readOrdinance }],
  ['l', { fields: 1, read: readLoan }],
  ['n', { fields: 1, read: readName }],
  ['p', { fields: 2, read: readPayment }],
  ['T', { fields: 2, read: (f) => ({ k: 'train', ...troops(f, MAX_TRAIN_BATCH) }) }],
  ['D', { fields: 2, read: (f) => ({ k: 'disband', ...troops(f, MAX_LOST) }) }],
  ['L', { fields: 5, read: (f) => ({ k: 'loot', ...raidOutcome(f) }) }],
  ['R', { fields: 5, read: (f) => ({ k: 'raided', ...raidOutcome(f) }) }],
  ['V', { fields: 1, read: readCharter }],
])

function readBuild([kind, x, y]: readonly unknown[]): CityAction {
  return {
    k: 'build',
    kind: known(kind, CIVIC_BY_KIND.keys(), 'a log entry builds no such thing'),
    x: place(x),
    y: place(y),
  }
}

function readTax(rates: readonly unknown[]): CityAction {
  // The rates come in the order r, c, i, as fieldsOf writes them, and each is checked on its own.
  // The zeros are never used, since the entry has three fields.
  const [r = 0, c = 0, i = 0] = rates.map((rate) => wholeFrom(rate, 0, MAX_TAX, 'tax'))
  return { k: 'tax', r, c, i }
}

function readFund([department, percent]: readonly unknown[]): CityAction {
  const dept = known(department, DEPARTMENTS, 'a log entry funds no such department')
  return { k: 'fund', dept, pct: wholeFrom(percent, 0, MAX_FUNDING, 'funding') }
}

function readOrdinance([ordinance, on]: readonly unknown[]): CityAction {
  const id = known(ordinance, ORDINANCE_BY_ID.keys(), 'a log entry names no such ordinance')
  return { k: 'ord', id, on: wholeFrom(on, 0, 1, 'switch') === 1 }
}

function readLoan([wanted]: readonly unknown[]): CityAction {
  // Only the listed amounts count, not everything between them. Returning the list's own value
  // also gives it the exact type that the action needs.
  const amount = LOAN_AMOUNTS.find((one) => one === wanted)
  if (!amount) throw wrong('a log entry takes no such loan')
  return { k: 'loan', amount }
}

function readName([name]: readonly unknown[]): CityAction {
  // Trimming is only a test for blank names. The name is kept as it was typed, spaces included,
  // and those spaces count towards the longest length.
  if (typeof name !== 'string' || !name.trim() || name.length > LONGEST_TYPED_NAME)
    throw wrong('a log entry gives no name')
  return { k: 'name', name }
}

function readPayment([amount, payment]: readonly unknown[]): CityAction {
  const txid = hexId(payment, 64, 'a log entry pays with no payment')
  return { k: 'buy', amount: wholeFrom(amount, BUY_MIN, BUY_MAX, 'amount'), txid }
}

function readCharter([charter]: readonly unknown[]): CityAction {
  // The only field is compared and then dropped, because the action itself carries no number.
  if (charter !== 2) throw wrong('a log entry names no such charter')
  return { k: 'charter' }
}

/** Reads a log that came from outside. Fails at the first wrong entry, and says what is wrong. */
export function decodeActionLog(entries: unknown): LoggedAction[] {
  if (!Array.isArray(entries)) throw wrong('a city log is an array')
  // The lowest tick that the next entry may have. It starts at 0 and rises with the entries, so
  // ticks 3, 3, 5 pass, but 3, 2 fails at the second entry.
  let last = 0
  return entries.map((entry: unknown) => {
    if (!Array.isArray(entry) || entry.length < 2) throw wrong('a log entry is not an array')
    const [tick, code, ...fields]: unknown[] = entry
    // Checks the tick against the one before and moves the lower bound up in one step. This keeps
    // the list in the order that a replay needs, as it walks through the actions once.
    last = wholeFrom(tick, last, LOG_TICK_LIMIT, 'tick')
    const reader = READERS.get(code)
    if (!reader) throw wrong(`a log entry's kind is wrong: ${JSON.stringify(code)}`)
    // Must come before `read`, since readers fill some gaps with 0. [5,"z",1,1,2,2] has four
    // fields after its code where a zone needs five, so it stops here.
    if (fields.length !== reader.fields) throw wrong(`a log entry has the wrong length: ${JSON.stringify(entry)}`)
    return { t: last, ...reader.read(fields) }
  })
}
