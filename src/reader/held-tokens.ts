// The tokens at the user's own addresses, as the reader's index counts them.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { plainLine } from '#common/texts/quoted.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { fetchReaderJson } from './reader.ts'

const ADDRESSES_A_REQUEST = 40
/** Any further addresses count as failed. Strangers can send worthless tokens to thousands of the user's addresses. */
const ADDRESSES_MAX = 400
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

/** Adds up what two groups of addresses hold of the same token. */
const together = (one: HeldToken, other: HeldToken): HeldToken => ({
  ...one,
  confirmed: String(BigInt(one.confirmed) + BigInt(other.confirmed)),
  pending: String(BigInt(one.pending) + BigInt(other.pending)),
  by: [...(one.by ?? []), ...(other.by ?? [])],
  valueSats: one.valueSats != null && other.valueSats != null ? one.valueSats + other.valueSats : null,
})

export async function readHeldTokens(addresses: readonly string[]): Promise<HeldTokens> {
  const tokens = new Map<string, HeldToken>()
  const asked = addresses.slice(0, ADDRESSES_MAX)
  const failed = addresses.slice(ADDRESSES_MAX)
  for (let at = 0; at < asked.length; at += ADDRESSES_A_REQUEST) {
    const held = await heldAt(asked.slice(at, at + ADDRESSES_A_REQUEST))
    for (const row of held.tokens) {
      const known = tokens.get(row.id)
      tokens.set(row.id, known ? together(known, row) : row)
    }
    failed.push(...held.failed)
  }
  return { tokens: [...tokens.values()], failed }
}

async function heldAt(addresses: readonly string[]): Promise<HeldTokens> {
  const answer = await fetchReaderJson(`/api/tokens/held?addrs=${addresses.join(',')}`, { cache: 'no-store' })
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
