import { codeOf, messageOf } from '#common/errors.ts'
import { listIn, pick } from '#common/json.ts'
import { isTxid } from '../tx/read.ts'
import type { Connection } from './connection.ts'
import { addressRows, type BalanceRow, numberOr0, told, UNTOLD, withUntold } from './rows.ts'
import type { Lane } from './scheduler.ts'

/** Puts rows back into the order in which their addresses were given. Rows of unknown addresses come last. */
function inOrderOf<Row extends { address: string }>(addresses: readonly string[], rows: readonly Row[]): Row[] {
  const places = new Map(addresses.map((address, place) => [address, place]))
  const placeOf = (row: Row) => places.get(row.address) ?? addresses.length
  return rows.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/** Asks about all addresses, in several requests at the same time. If one request fails, the whole call fails. */
export async function ofAddresses<Row extends { address: string }>(
  client: Connection,
  addresses: readonly string[],
  askPart: (part: string[]) => Promise<Row[]>,
): Promise<Row[]> {
  const { parts, split } = client.groups.parts(addresses)
  const rows = (await Promise.all(parts.map(askPart))).flat()
  return split ? inOrderOf(addresses, rows) : rows
}

const OWN_LOCKS = ['pubkeyhash', 'pubkey']

const sharesLocks = (row: unknown): boolean =>
  listIn(pick(row, 'associatedScripts')).some(
    (entry) => !OWN_LOCKS.includes(String(pick(entry, 'type') ?? '').toLowerCase()),
  )

async function askBalances(client: Connection, addresses: string[], lane: Lane): Promise<BalanceRow[]> {
  const ask = async (kind: 'confirmed' | 'unconfirmed') =>
    addressRows(await client.post(`/addresses/${kind}/balance`, { addresses }, lane))
  // Ask both at the same time. Otherwise, a coin that a block takes between the two questions would be in neither
  // answer.
  const [confirmed, waiting] = await Promise.all([ask('confirmed'), ask('unconfirmed')])
  const waitingAt = new Map(waiting.map((row) => [row.address, row]))
  const rows = confirmed.map((row): BalanceRow => {
    const { address } = row
    const other = waitingAt.get(address)
    const error = other ? pick(row, 'error') || pick(other, 'error') : UNTOLD
    if (error) return { address, error: String(error) }
    const balance = {
      confirmed: numberOr0(pick(row, 'confirmed')),
      unconfirmed: numberOr0(pick(other, 'unconfirmed')),
    }
    return { address, balance, ...((sharesLocks(row) || sharesLocks(other)) && { sharesLocks: true }) }
  })
  return withUntold(addresses, rows)
}

export const balances = (client: Connection, addresses: readonly string[], lane: Lane): Promise<BalanceRow[]> =>
  ofAddresses(client, addresses, (part) => askBalances(client, part, lane))

interface BalancesEach {
  readonly rows: BalanceRow[]
  /** The addresses that could not be read. */
  readonly failed: string[]
  /** Why the last of the failed addresses could not be read; empty when all were read. */
  readonly error: string
}

/**
 * Like `balances`, but a request that fails doesn't fail the call: returns what could be read, and which addresses
 * could not.
 */
export async function balancesEach(
  client: Connection,
  addresses: readonly string[],
  lane: Lane,
): Promise<BalancesEach> {
  const answers = await ofAddresses(client, addresses, (part) =>
    askBalances(client, part, lane).catch((failure: unknown) =>
      part.map((address): BalanceRow => ({ address, error: messageOf(failure) })),
    ),
  )
  const unread = answers.filter(({ balance }) => !balance)
  return {
    rows: answers.filter(({ balance }) => balance),
    failed: unread.map(({ address }) => address),
    error: unread.at(-1)?.error ?? '',
  }
}

interface PendingBalance {
  readonly address: string
  readonly unconfirmed: number
}

export const pendingBalances = (
  client: Connection,
  addresses: readonly string[],
  lane: Lane,
): Promise<PendingBalance[]> =>
  ofAddresses(client, addresses, async (part) => {
    const rows = addressRows(await client.post('/addresses/unconfirmed/balance', { addresses: part }, lane))
    return rows
      .filter((row) => !told(row))
      .map((row) => ({ address: row.address, unconfirmed: numberOr0(pick(row, 'unconfirmed')) }))
  })

interface BalanceNow {
  readonly confirmed: number
  readonly unconfirmed: number
  /** The scripts that lock the address's confirmed coins. `script` is the explorer's hash of the script. */
  readonly scripts: { readonly script: string; readonly type: string }[]
}

/** The current balance of one address, with the scripts that lock its coins. */
export async function balanceNow(client: Connection, address: string, lane: Lane): Promise<BalanceNow> {
  const ask = async (kind: 'confirmed' | 'unconfirmed'): Promise<unknown> => {
    const answer = await client.get(`/address/${address}/${kind}/balance`, lane).catch((error: unknown) => {
      if (codeOf(error) === 'not-found') return null
      throw error
    })
    const error = told(answer)
    if (error) throw error
    return answer
  }
  const [confirmed, unconfirmed] = await Promise.all([ask('confirmed'), ask('unconfirmed')])
  const scripts = pick(confirmed, 'associatedScripts')
  return {
    confirmed: numberOr0(pick(confirmed, 'confirmed')),
    unconfirmed: numberOr0(pick(unconfirmed, 'unconfirmed')),
    scripts: (Array.isArray(scripts) ? scripts : []).flatMap((entry: unknown) => {
      const script = pick(entry, 'script')
      return isTxid(script) ? [{ script: script.toLowerCase(), type: String(pick(entry, 'type') ?? '') }] : []
    }),
  }
}
