// The addresses where something is happening or is likely to. They are asked about often, the others now and then.
import type { WalletSource } from '#common/types/wallet.ts'
import { DEPOSIT_PATHS, PENDING_ASK_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { receivingTemplate } from '../../sources/keys.ts'

/** How many of each wallet's first unused keys to watch for a payment. */
const NEXT_KEYS = 2
const PREFERRED_MAX = Math.floor(0.8 * PENDING_ASK_MAX)

/** Every address where something lies, has moved lately or may well arrive soon, without duplicates. */
export function hotAddresses(wallet: MasterWallet): string[] {
  const busy = busyAddresses(wallet)
  const hot = new Set(busy)
  const identity = wallet.identitySource()?.id
  for (const source of wallet.sources) {
    if (source.twetch?.nftAddress) hot.add(source.twetch.nftAddress)
    if (wallet.deliveredTo(source, identity)) {
      const address = wallet.identityAddressOf(source.id)
      if (address) hot.add(address)
      for (const deposit of depositAddresses(source)) hot.add(deposit)
    }
    for (const address of nextAddresses(source, busy)) hot.add(address)
  }
  return [...hot].filter((address) => wallet.lookupKey(address))
}

/**
 * The addresses to ask about next for unconfirmed balances. If there are too many for one look, the likeliest come
 * every time and the others in turn; `advance` moves on to the next turn.
 */
export function pendingWanted(wallet: MasterWallet, advance = false): string[] {
  const hot = wallet.hotAddresses()
  if (hot.length <= PENDING_ASK_MAX) return hot
  const isHot = new Set(hot)
  const picked = new Set(
    [...new Set(likeliest(wallet))].filter((address) => isHot.has(address)).slice(0, PREFERRED_MAX),
  )
  const rest = hot.filter((address) => !picked.has(address))
  const room = PENDING_ASK_MAX - picked.size
  const start = wallet.pendingTurn % rest.length
  if (advance) wallet.pendingTurn = start + room
  return [...picked, ...[...rest.slice(start), ...rest.slice(0, start)].slice(0, room)]
}

/** Where money is expected, the likeliest address first. */
function likeliest(wallet: MasterWallet): string[] {
  const busy = busyAddresses(wallet)
  const identity = wallet.identitySource()?.id
  const delivered = wallet.sources.filter((source) => wallet.deliveredTo(source, identity))
  const touched = [...wallet.touched].sort(([, a], [, b]) => b - a)
  return [
    wallet.lastReceive,
    ...delivered.map(({ id }) => wallet.identityAddressOf(id)),
    ...wallet.twetchAccountAddresses().keys(),
    ...wallet.sources.map(({ twetch }) => twetch?.nftAddress),
    ...wallet.sources.flatMap((source) => nextAddresses(source, busy)),
    ...touched.map(([address]) => address),
    ...delivered.flatMap(depositAddresses),
  ].filter((address) => typeof address === 'string')
}

/** Addresses where something lies, has moved or is expected. */
export function busyAddresses(wallet: MasterWallet): Set<string> {
  const busy = new Set<string>()
  for (const list of [wallet.utxos, wallet.ordinals, wallet.sigils, wallet.unknown, wallet.tokens])
    for (const { address } of list) busy.add(address)
  for (const address of wallet.touched.keys()) busy.add(address)
  for (const address of wallet.coinScans.keys()) busy.add(address)
  for (const address of wallet.twetchAccountAddresses().keys()) busy.add(address)
  if (wallet.lastReceive) busy.add(wallet.lastReceive)
  return busy
}

/** A wallet's deposit addresses: those at which 1Sat wallets receive. */
export const depositAddresses = ({ keys }: WalletSource): string[] =>
  keys.filter(({ path }) => DEPOSIT_PATHS.has(path)).map(({ address }) => address)

function nextAddresses(source: WalletSource, busy: ReadonlySet<string>): string[] {
  const next = new Set<string>()
  for (const { address } of source.keys) {
    if (next.size === NEXT_KEYS) break
    if (!busy.has(address)) next.add(address)
  }
  const template = receivingTemplate(source)
  const free = source.keys.filter(({ templateId, address }) => templateId === template && !busy.has(address))
  // Somebody may pay the first and the last free address: the wallet gives out the first one next, and an earlier phone
  // may have given out the last one.
  for (const key of [free[0], free.at(-1)]) if (key) next.add(key.address)
  return [...next]
}
