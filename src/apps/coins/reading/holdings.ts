// Which coins the user's wallets hold, and which ones they made.
import { listOf, record, text } from '#common/shape.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import { askReader } from '#reader/answer.ts'
import { readHeldTokens } from '#reader/held-tokens.ts'

const COINS_MAX = 200

export interface ElsewhereHolding {
  sourceId: string
  label: string
  /** In the smallest unit, like all amounts here. */
  amount: bigint
}

export interface Holdings {
  /** The identity address that was in use when the holdings were read. */
  address: string
  /** Token id → how much of the coin the wallet can spend. */
  held: ReadonlyMap<string, bigint>
  /** Token id → the other wallets that hold some. */
  elsewhere: ReadonlyMap<string, readonly ElsewhereHolding[]>
}

export interface CoinMaker {
  sourceId: string
  label: string
  /** Whether that wallet is the active one. */
  active: boolean
}

type Identity = Awaited<ReturnType<WalletGroup['identities']>>[number]

const wallet = (): Partial<WalletGroup> => window.quenrix.wallet
const addressNow = async (): Promise<string> =>
  (
    await wallet()
      .identityAddress?.()
      .catch(() => null)
  )?.address ?? ''
const identitiesNow = async (): Promise<Identity[]> =>
  (await wallet()
    .identities?.()
    .catch(() => null)) ?? []

/** Returns the wallet's own count of each coin. Leaves out addresses that the wallet only watches. */
async function countedByWallet(): Promise<Map<string, bigint>> {
  const held = new Map<string, bigint>()
  const state = await wallet()
    .state?.()
    .catch(() => null)
  const watched = new Set(state?.sources.flatMap(({ id, kind }) => (kind === 'watch' ? id : [])))
  for (const { protocol, id, amount, sourceId } of state?.tokens ?? [])
    if (protocol === 'bsv-21' && /^\d+$/.test(String(amount)) && !watched.has(sourceId))
      held.set(id, (held.get(id) ?? 0n) + BigInt(amount))
  return held
}

/** Returns how much of a token one address holds; 0 if the reader only gave a total for several addresses. */
function heldBy({ by, confirmed }: HeldToken, address: string, asked: readonly string[]): bigint {
  if (by) return BigInt(by.find(({ addr }) => addr === address)?.confirmed ?? 0)
  return asked.length === 1 && asked[0] === address ? BigInt(confirmed) : 0n
}

/**
 * Reads which coins the user's wallets hold. If the reader does not answer, returns `known`, the result of an earlier
 * reading. If that is missing or belongs to another identity, returns only what the wallet has counted itself.
 */
export async function readHoldings(known?: Holdings): Promise<Holdings> {
  const [held, address, identities] = await Promise.all([countedByWallet(), addressNow(), identitiesNow()])
  const others = identities.filter(({ identityAddress }) => identityAddress && identityAddress !== address)
  const asked = [...new Set([address, ...others.map(({ identityAddress }) => identityAddress)])].filter(Boolean)
  const answer = asked.length > 0 ? await readHeldTokens(asked).catch(() => null) : null
  if (!answer) return known?.address === address ? known : { address, held, elsewhere: new Map() }

  const elsewhere = new Map<string, ElsewhereHolding[]>()
  for (const token of answer.tokens.filter(({ protocol }) => protocol === 'bsv-21')) {
    const own = heldBy(token, address, asked)
    // The wallet and the reader have counted the same coins, so take the larger count and don't add them up.
    if (own > (held.get(token.id) ?? 0n)) held.set(token.id, own)
    const theirs = others.flatMap(({ sourceId, label, identityAddress }) => {
      const amount = token.by ? heldBy(token, identityAddress, asked) : 0n
      return amount > 0n ? [{ sourceId, label, amount }] : []
    })
    if (theirs.length > 0) elsewhere.set(token.id, theirs)
  }
  return { address, held, elsewhere }
}

const Coins = record({ coins: listOf(record({ token: text, creator: text })) })

/**
 * Reads which coins the user's wallets made: token id → the wallet that made the coin. Only finds coins that are among
 * the first 200 on the reader's list.
 */
export async function readMakers(): Promise<ReadonlyMap<string, CoinMaker>> {
  const identities = wallet().identities
    ? await identitiesNow()
    : [{ sourceId: '', label: 'this wallet', identityAddress: await addressNow(), active: true }]
  const { coins } = await askReader(`/api/v1/coins?limit=${COINS_MAX}`, Coins)
  return new Map(
    coins.flatMap(({ token, creator }) => {
      const maker = identities.find(({ identityAddress }) => identityAddress && identityAddress === creator)
      return maker ? [[token, { sourceId: maker.sourceId, label: maker.label, active: maker.active }] as const] : []
    }),
  )
}
