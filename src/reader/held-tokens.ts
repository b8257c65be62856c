// The tokens at the user's own addresses, as the reader's index counts them.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { plainLine } from '#common/texts/quoted.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { fetchReaderJson } from './reader.ts'

/** Only this many addresses are asked about; the rest are left out. */
const ADDRESSES_MAX = 40
const SYMBOL_MAX = 32

interface HeldTokens {
  tokens: HeldToken[]
  /** Addresses that the index did not answer for. */
  failed: string[]
}

const isAmount = (value: unknown): boolean => typeof value === 'string' && /^\d{1,100}$/.test(value)

const isHeldToken = (row: unknown): row is HeldToken =>
  typeof pick(row, 'id') === 'string' &&
  typeof pick(row, 'sym') === 'string' &&
  typeof pick(row, 'protocol') === 'string' &&
  decimalsIn(pick(row, 'dec')) === pick(row, 'dec') &&
  isAmount(pick(row, 'confirmed')) &&
  isAmount(pick(row, 'pending'))

export async function readHeldTokens(addresses: readonly string[]): Promise<HeldTokens> {
  if (addresses.length === 0) return { tokens: [], failed: [] }
  const asked = addresses.slice(0, ADDRESSES_MAX).join(',')
  const answer = await fetchReaderJson(`/api/tokens/held?addrs=${asked}`, { cache: 'no-store' })
  const error = pick(answer, 'error')
  if (error) throw new Failure('busy', String(error))
  const tokens = pick(answer, 'tokens')
  const failed = pick(answer, 'failed')
  return {
    // Cut long names: anyone can send a token with a name of any length.
    tokens: Array.isArray(tokens)
      ? tokens.filter(isHeldToken).map((row) => ({ ...row, sym: plainLine(row.sym, SYMBOL_MAX) || row.id.slice(0, 8) }))
      : [],
    failed: Array.isArray(failed) ? failed.filter((address) => typeof address === 'string') : [],
  }
}
