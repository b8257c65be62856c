// What the tools ask: the reader, the block explorer, and the lists of people.
import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import type { Faces, NumberHolder } from '#common/types/people.ts'
import { loadFaces } from '#people/faces.ts'
import { loadHolders } from '#people/holders.ts'
import { addressTxCount } from '#people/sites/address-tx-count.ts'
import { readSatsPerUsd } from '#reader/rate.ts'
import { readerFetch } from '#reader/reader.ts'

export interface ToolDeps {
  /** Asks the reader, and returns the answer's JSON; null if the reader has nothing at this path. */
  reader: (path: string) => Promise<unknown>
  /** Asks the block explorer in the same way. */
  woc: (path: string) => Promise<unknown>
  txCount: (address: string) => Promise<number | null>
  satsPerUsd: () => Promise<number>
  holders: () => Promise<readonly NumberHolder[] | null>
  names: () => Promise<Faces | null>
  /**
   * Returns a text as it may leave the device. Do this before you shorten a text, because half a name is not
   * recognised. Set `isName` if the whole text is somebody's name.
   */
  hide: (text: string, isName?: boolean) => string
}

const EXPLORER_MS = 12_000

async function jsonOf(answer: Response): Promise<unknown> {
  if (answer.status === 404) return null
  if (!answer.ok) throw new Error(`it answered ${answer.status}`)
  return answer.json()
}

export const toolDeps = (hide: ToolDeps['hide']): ToolDeps => ({
  reader: async (path) => jsonOf(await readerFetch(path)),
  woc: async (path) => jsonOf(await request(`${hosts.explorer}/v1/bsv/main${path}`, { signal: deadline(EXPLORER_MS) })),
  txCount: addressTxCount,
  satsPerUsd: readSatsPerUsd,
  holders: () => loadHolders(),
  names: () => loadFaces(),
  hide,
})
