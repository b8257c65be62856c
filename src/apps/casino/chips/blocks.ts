// Block headers from the public explorer, and the races and lotto draws that follow from their hashes.
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { jsonOf } from '#common/json.ts'
import { request } from '#common/request.ts'
import { count, like, listOf, number, orNull, readAs, record } from '#common/shape.ts'
import type { BlockHeader } from '../game.ts'
import { lottoDraw } from '../rules/lotto.ts'
import { type RaceRun, raceField, raceFinish } from '../rules/races.ts'

const EXPLORER_MS = 12_000
const Header = record({ height: count, hash: like(/^[0-9a-f]{64}$/), time: orNull(number) })

/** Known headers, by height. Each reading of the newest blocks replaces those that have changed. */
const headers = new Map<number, BlockHeader>()

export const cachedHeader = (height: number): BlockHeader | null => headers.get(height) ?? null

/**
 * Throws "busy" if the explorer gets too many requests, and "not-found" if it refuses this request for any other
 * reason.
 */
async function askChain(path: string): Promise<unknown> {
  const url = `${hosts.explorer}/v1/bsv/main${path}`
  const answer = await request(url, { cache: 'no-store', signal: deadline(EXPLORER_MS) })
  if (answer.ok) return jsonOf(answer)
  const isBusy = answer.status === 429
  throw new Failure(isBusy ? 'busy' : 'not-found', `the chain answered ${answer.status}`)
}

/** The newest headers, the highest first. */
export async function fetchRecentHeaders(): Promise<[BlockHeader, ...BlockHeader[]]> {
  const found = readAs(listOf(Header), await askChain('/block/headers')) ?? []
  const [tip, ...older] = found.sort((a, b) => b.height - a.height)
  if (!tip) throw new Failure('busy', 'the chain said no blocks')
  for (const header of [tip, ...older]) headers.set(header.height, header)
  return [tip, ...older]
}

export async function fetchBlockHeader(height: number): Promise<BlockHeader> {
  const known = headers.get(height)
  if (known) return known
  const header = readAs(Header, await askChain(`/block/${height}/header`))
  if (header?.height !== height) throw new Failure('not-found', `no block ${height} yet`)
  headers.set(height, header)
  return header
}

/** Race `n` as it ran; null until its block and the block before are known. */
export function raceRun(n: number): RaceRun | null {
  const before = headers.get(n - 1)
  const own = headers.get(n)
  return before && own ? raceFinish(raceField(n, before.hash), own.hash) : null
}

/** The balls of draw `n`; null until its block is known. */
export function lottoBalls(n: number): number[] | null {
  const own = headers.get(n)
  return own ? lottoDraw(n, own.hash) : null
}
