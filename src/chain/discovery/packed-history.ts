// Combines questions about single addresses into a few larger requests.
import { later } from '#common/clock.ts'

interface AddressHistory {
  address: string
  /** May be empty for a used address, if `hasMore` or `error` is set. */
  history: readonly unknown[]
  hasMore?: boolean
  /** Why the history could not be read. */
  error?: string
}

/** Reads the histories of addresses. */
export interface HistoryProvider {
  history(addresses: readonly string[]): Promise<AddressHistory[]>
}

/** How many addresses the explorer takes at once. */
const PACK_SIZE = 20
/** How long a pack that is not full waits for more addresses. */
const PACK_HOLD_MS = 25
const PACK_OUT_MAX = 3

interface Question {
  address: string
  answer(row: AddressHistory): void
  fail(error: unknown): void
}

/**
 * Asks for the histories of many addresses in few requests. After the first failure, all waiting and later questions
 * fail with the same error.
 */
export function packedHistory(
  provider: HistoryProvider,
  holdMs = PACK_HOLD_MS,
  mostOut = PACK_OUT_MAX,
): (addresses: readonly string[]) => Promise<AddressHistory[]> {
  const loose: Question[] = []
  const packs: Question[][] = []
  let out = 0
  let held = false
  let failure: { error: unknown } | null = null

  async function send(pack: readonly Question[]): Promise<void> {
    out++
    try {
      const rows = await provider.history([...new Set(pack.map(({ address }) => address))])
      const known = new Map(rows.map((row) => [row.address, row]))
      for (const { address, answer } of pack) answer(known.get(address) ?? { address, history: [] })
    } catch (error) {
      failure ??= { error }
      for (const { fail } of [...pack, ...packs.splice(0).flat(), ...loose.splice(0)]) fail(error)
    }
    out--
    pump()
  }

  function pump(): void {
    while (out < mostOut) {
      const pack = packs.shift()
      if (!pack) return
      void send(pack)
    }
  }

  function pack(least: number): void {
    while (loose.length >= least) packs.push(loose.splice(0, PACK_SIZE))
    pump()
  }

  return (addresses) => {
    if (failure) return Promise.reject(failure.error)
    const answers = addresses.map(
      (address) => new Promise<AddressHistory>((answer, fail) => loose.push({ address, answer, fail })),
    )
    pack(PACK_SIZE)
    if (loose.length > 0 && !held) {
      held = true
      later(holdMs, () => {
        held = false
        pack(1)
      })
    }
    return Promise.all(answers)
  }
}
