// What the user's wallets hold of the coins, and which coins they made.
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
  /** Whose they are. */
  address: string
  /** Token id → what the active wallet holds. */
  held: ReadonlyMap<string, bigint>
  /** Token id → which other wallets hold some. */
  elsewhere: ReadonlyMap<string, readonly ElsewhereHolding[]>
}

export interface CoinMaker {
  sourceId: string
  label: string
  /** Its wallet is the active one. */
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

/** What the wallet itself has read, without what it only watches. */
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

/** What one address holds of a token; an answer that does not say whose it is counts when nobody else was asked for. */
function heldBy({ by, confirmed }: HeldToken, address: string, asked: readonly string[]): bigint {
  if (by) return BigInt(by.find(({ addr }) => addr === address)?.confirmed ?? 0)
  return asked.length === 1 && asked[0] === address ? BigInt(confirmed) : 0n
}

/** `known` stays what it is while the reader does not answer. */
export async function readHoldings(known?: Holdings): Promise<Holdings> {
  const [held, address, identities] = await Promise.all([countedByWallet(), addressNow(), identitiesNow()])
  const others = identities.filter(({ identityAddress }) => identityAddress && identityAddress !== address)
  const asked = [...new Set([address, ...others.map(({ identityAddress }) => identityAddress)])].filter(Boolean)
  const answer = asked.length > 0 ? await readHeldTokens(asked).catch(() => null) : null
  if (!answer) return known?.address === address ? known : { address, held, elsewhere: new Map() }

  const elsewhere = new Map<string, ElsewhereHolding[]>()
  for (const token of answer.tokens.filter(({ protocol }) => protocol === 'bsv-21')) {
    const own = heldBy(token, address, asked)
    // Both count the same coins, so they are not added.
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

/** Token id → which of the user's wallets made it. */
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
