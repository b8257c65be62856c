// Reads lists of unspent outputs. The explorer returns long lists in pages, and lists some coins late.
import { codeOf, type Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { Connection } from './connection.ts'
import { addressRows, told, type UnspentRow, unspentRows } from './rows.ts'
import type { Lane } from './scheduler.ts'

const PAGE_CAP = 60
const PAGE_CAP_WHILE_COINS_MISSING = 300

const KINDS = ['confirmed', 'unconfirmed'] as const

/** The satoshis in these outputs, without those that an unconfirmed payment spends. */
const foundValue = (rows: readonly UnspentRow[]): number =>
  rows.reduce((sum, row) => (row.isSpentInMempoolTx ? sum : sum + row.value), 0)

const txidsOf = (rows: readonly UnspentRow[]) => rows.map((row) => row.tx_hash)

interface Paged {
  readonly pages: number
  /** Whether the explorer named another page. */
  readonly open: boolean
  readonly failure: Failure | null
}

interface Paging {
  readonly lane: Lane
  /** How many pages may be read. This is called before each further page. */
  readonly cap: () => number
  readonly onPage: (page: readonly UnspentRow[]) => void
}

/** Reads pages until the list ends, a page is empty, or the cap is reached. */
async function readPages(client: Connection, path: string, { lane, cap, onPage }: Paging): Promise<Paged> {
  let pages = 0
  let token: unknown
  let failure: Failure | null = null
  do {
    const answer = await client.get(token ? `${path}?token=${encodeURIComponent(String(token))}` : path, lane)
    const page = unspentRows(Array.isArray(answer) ? answer : pick(answer, 'result'))
    pages++
    token = pick(answer, 'nextPageToken')
    failure ??= told(answer)
    onPage(page)
    if (page.length === 0) break
  } while (token && pages < cap())
  return { pages, open: Boolean(token), failure }
}

/** Takes "not-found" for the end of a list, and throws every other error. */
function missingEnds(error: unknown): null {
  if (codeOf(error) !== 'not-found') throw error
  return null
}

/**
 * The most pages to read at an address: more than usual while the coins listed so far (`found`) are worth less than the
 * address's balance (`known`).
 */
const capFor = (known: number | null | undefined, found: () => number) => () =>
  known != null && found() < known ? PAGE_CAP_WHILE_COINS_MISSING : PAGE_CAP

export interface UnspentList {
  readonly result: UnspentRow[]
  readonly pages: number
  /** Whether the list may be longer than what was read. */
  readonly capped: boolean
  /** The error that the explorer reported for the list; empty if there was none. */
  readonly error: string
}

/**
 * The unspent outputs at one address, up to a limit of pages. Calls `onProgress` with the number of rows and satoshis
 * so far.
 */
export async function unspentAll(
  client: Connection,
  address: string,
  lane: Lane,
  knownBalance?: number | null,
  onProgress?: (rows: number, satoshis: number) => void,
): Promise<UnspentList> {
  const result: UnspentRow[] = []
  let value = 0
  const onPage = (page: readonly UnspentRow[]) => {
    client.groups.learn(address, txidsOf(page))
    result.push(...page)
    value += foundValue(page)
    try {
      onProgress?.(result.length, value)
    } catch {
      // A screen that cannot show the progress must not stop the reading.
    }
  }
  const cap = capFor(knownBalance, () => value)
  const { pages, open, failure } = await readPages(client, `/address/${address}/unspent/all`, { lane, cap, onPage })
  return { result, pages, capped: open, error: failure?.message ?? '' }
}

/**
 * The unspent outputs at one address, from the explorer's separate lists of confirmed and unconfirmed ones. These
 * sometimes have coins that the list of `unspentAll` lacks.
 */
export async function unspentSplit(
  client: Connection,
  address: string,
  lane: Lane,
  knownBalance?: number | null,
): Promise<{ result: UnspentRow[]; pages: number }> {
  const result: UnspentRow[] = []
  let pages = 0
  let value = 0
  for (const status of KINDS) {
    const onPage = (page: readonly UnspentRow[]) => {
      client.groups.learn(address, txidsOf(page))
      for (const row of page) result.push({ ...row, status })
      value += foundValue(page)
      pages++
    }
    const cap = capFor(knownBalance, () => value)
    await readPages(client, `/address/${address}/${status}/unspent`, { lane, cap, onPage }).catch(missingEnds)
  }
  return { result, pages }
}

/**
 * The unspent outputs under one locking script, up to a limit of pages. `scriptHash` is the explorer's hash of the
 * script.
 */
export async function scriptUnspent(client: Connection, scriptHash: string, lane: Lane): Promise<UnspentRow[]> {
  const rows: UnspentRow[] = []
  const onPage = (page: readonly UnspentRow[]) => void rows.push(...page)
  const paging = { lane, cap: () => PAGE_CAP, onPage }
  const read = await readPages(client, `/script/${scriptHash}/unspent/all`, paging).catch(missingEnds)
  if (read?.failure) throw read.failure
  return rows
}

export interface FewUnspent {
  result: UnspentRow[]
  /** Whether `result` has all coins of the address. If not, read the address with `unspentAll`. */
  whole: boolean
}

/** Reads the coins of many addresses in few requests. */
export async function unspentFew(
  client: Connection,
  addresses: readonly string[],
  lane: Lane,
): Promise<Map<string, FewUnspent>> {
  const found = new Map<string, FewUnspent>(addresses.map((address) => [address, { result: [], whole: true }]))
  const { parts } = client.groups.parts(addresses)

  const take = (row: { address: string }, status: (typeof KINDS)[number]) => {
    const entry = found.get(row.address)
    if (!entry) return
    const listed = pick(row, 'result')
    if (told(row) || pick(row, 'nextPageToken') || (listed != null && !Array.isArray(listed))) {
      entry.whole = false
      return
    }
    const rows = unspentRows(listed)
    client.groups.learn(row.address, txidsOf(rows))
    for (const one of rows) entry.result.push({ ...one, status })
  }

  // Ask for both lists at the same time. Otherwise, a coin that is confirmed between the two questions would be in
  // neither list.
  const asked = KINDS.flatMap((kind) =>
    parts.map((part) => {
      const answer = client.post(`/addresses/${kind}/unspent`, { addresses: part }, lane)
      return { kind, part, rows: answer.then(addressRows).catch(() => []) }
    }),
  )
  for (const { kind, part, rows } of asked) {
    const answered = new Set<string>()
    for (const row of await rows) {
      answered.add(row.address)
      take(row, kind)
    }
    for (const address of part) {
      const entry = found.get(address)
      if (entry && !answered.has(address)) entry.whole = false
    }
  }
  return found
}

interface AddressUnspent {
  readonly address: string
  readonly unspent: UnspentRow[]
}

/** The unspent outputs at many addresses. If a list comes back incomplete, reads that address again by itself. */
export async function unspent(client: Connection, addresses: readonly string[]): Promise<AddressUnspent[]> {
  const few = await unspentFew(client, addresses, 'later')
  return Promise.all(
    Array.from(few, async ([address, { result, whole }]) => ({
      address,
      unspent: whole ? result : (await unspentAll(client, address, 'later')).result,
    })),
  )
}
