import { outpointOf } from '#chain/payments/spendable.ts'
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { leaveOutSpent, letGo } from '../payments/spent.ts'

/**
 * Takes a wallet out of the app, with all that was listed for it; never the user's only one. The returned function puts it
 * back, for a device that could not note it.
 */
export function removeSource(wallet: MasterWallet, sourceId: string): () => void {
  const apart = wallet.apartSourceIds()
  const ownNative = wallet.nativeSources().filter(({ id }) => !apart.has(id))
  if (ownNative.length === 1 && ownNative[0]?.id === sourceId)
    throw new Failure('refused', 'That is your only Quenrix identity. Create another before removing it.')
  return takeOut(wallet, sourceId)
}

/** The same for a wallet that never was in the wallet file, whatever else is there. */
export function takeOut(wallet: MasterWallet, sourceId: string): () => void {
  const apart = wallet.apartSourceIds()
  const before = pictureOf(wallet)
  wallet.contents.sources = wallet.sources.filter(({ id }) => id !== sourceId)
  const ofIts = [wallet.material, wallet.chainKeysKept, wallet.testPaths, wallet.books].map((kept) =>
    takeFrom<unknown>(kept, sourceId),
  )
  wallet.invalidateKeys()

  const stays = (item: { sourceId: string }) => item.sourceId !== sourceId
  // Another wallet may hold the same addresses: the next read lists their coins there.
  letGo(wallet, new Set(wallet.utxos.filter((coin) => !stays(coin)).map(outpointOf)))
  wallet.ordinals = wallet.ordinals.filter(stays)
  wallet.tokens = wallet.tokens.filter(stays)
  wallet.unknown = wallet.unknown.filter(stays)
  wallet.sigils = wallet.sigils.filter(stays)
  wallet.shortfall = wallet.shortfall.filter(stays)
  for (const [address, locks] of wallet.held) if (!locks.every(stays)) ofIts.push(takeFrom(wallet.held, address))

  const { identitySourceId, ...settings } = wallet.settings
  const others = wallet.sources.filter(({ id }) => !apart.has(id))
  const next = (others.find(({ role }) => role === 'native') ?? others[0])?.id
  const identity = identitySourceId === sourceId ? next : identitySourceId
  wallet.contents.settings = {
    ...settings,
    ...(identity !== undefined && { identitySourceId: identity }),
    appSpendingSourceIds: settings.appSpendingSourceIds.filter((id) => id !== sourceId),
  }
  const left = wallet.settings
  wallet.snapshot()
  wallet.changed()

  return () => {
    const place = before.sources.findIndex(({ id }) => id === sourceId)
    wallet.contents.sources = wallet.sources.toSpliced(place, 0, ...before.sources.slice(place, place + 1))
    // Who chose others meanwhile keeps them.
    if (wallet.settings === left) wallet.contents.settings = before.settings
    for (const putBack of ofIts) putBack()
    wallet.invalidateKeys()

    /** What was read meanwhile counts more: another wallet may hold the same address. */
    const withIts = <Item extends { sourceId: string; address: string }>(now: Item[], then: Item[]): Item[] => {
      const read = new Set(now.map(({ address }) => address))
      return [...now, ...then.filter((item) => !stays(item) && !read.has(item.address))]
    }
    wallet.utxos = leaveOutSpent(wallet, withIts(wallet.utxos, before.utxos))
    wallet.ordinals = withIts(wallet.ordinals, before.ordinals)
    wallet.tokens = withIts(wallet.tokens, before.tokens)
    wallet.unknown = withIts(wallet.unknown, before.unknown)
    wallet.sigils = withIts(wallet.sigils, before.sigils)
    wallet.shortfall = withIts(wallet.shortfall, before.shortfall)
    wallet.snapshot()
    wallet.changed()
  }
}

/** The lists as they are: they are replaced when they change. */
const pictureOf = ({ sources, settings, utxos, ordinals, tokens, unknown, sigils, shortfall }: MasterWallet) => ({
  sources,
  settings,
  utxos,
  ordinals,
  tokens,
  unknown,
  sigils,
  shortfall,
})

/** Takes an entry out; the returned function puts it back. */
function takeFrom<Value>(kept: Map<string, Value>, key: string): () => void {
  const value = kept.get(key)
  kept.delete(key)
  return () => {
    if (value !== undefined) kept.set(key, value)
  }
}
