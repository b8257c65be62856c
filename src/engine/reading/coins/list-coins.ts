// Lists the coins of the addresses that were chosen; the others usually keep what is loaded.
import { outpointOf } from '#chain/payments/spendable.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { Coin } from '#common/types/wallet.ts'
import { ASSET_CONCURRENCY, COINS_BY_CHANGE_MIN, FEW_COINS, FEW_MIN } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { itemsAt } from '../assets/holdings.ts'
import { trulyGone } from '../left-out.ts'
import type { ReadPass } from '../pass.ts'
import { coinProgress } from '../progress.ts'
import { type AddressReads, endRead, leftOutAt, noteUnread, readAddressCoins } from './address.ts'
import type { Choice } from './choose-addresses.ts'
import { isShort } from './tally.ts'

/** Returns the coins at the addresses in `toRead`, and how each read went. */
export async function listCoins(
  wallet: MasterWallet,
  pass: ReadPass,
  { toRead, extras }: Choice,
): Promise<{ listed: Coin[]; lists: AddressReads }> {
  const loaded = new Map<string, number>()
  for (const { address } of wallet.utxos) loaded.set(address, (loaded.get(address) ?? 0) + 1)
  const countAt = (address: string) => loaded.get(address) ?? 0

  const busy = toRead.filter((address) => countAt(address) >= COINS_BY_CHANGE_MIN)
  if (busy.length > 0 && pass.tip === undefined)
    pass.tip = await wallet.woc.chainInfo().then(
      ({ blocks }) => blocks,
      () => null,
    )
  const byChange = new Set(busy.filter((address) => !extras.has(address) && !pass.verify.has(address)))
  const few = toRead.filter((address) => !byChange.has(address) && countAt(address) < FEW_COINS)

  const lists: AddressReads = {
    pass,
    extras,
    byChange,
    few: few.length >= FEW_MIN ? wallet.woc.unspentFew(few, 'soon').catch(() => null) : null,
    known: pass.verify.size > 0 ? knownOutpoints(wallet) : new Set(),
    onProgress: coinProgress(pass, toRead.length),
    read: [],
    listings: new Map(),
    matched: new Map(),
    failed: new Set(),
    inDoubt: false,
  }
  if (pass.noRows && (await isSilent(lists.few))) {
    for (const address of toRead) noteUnread(wallet, address, lists)
    return { listed: [], lists }
  }
  const coins = await mapLimited(toRead, ASSET_CONCURRENCY, (address) => readAddressCoins(wallet, address, lists))
  return { listed: [...coins.flat(), ...(await keepLeftOut(wallet, lists))], lists }
}

/** Finishes the reads. Returns the coins that the wallet keeps although the lists leave them out. */
async function keepLeftOut(wallet: MasterWallet, lists: AddressReads): Promise<Coin[]> {
  const leftOut = lists.read.flatMap((read) => leftOutAt(wallet, read))
  const largestFirst = leftOut.toSorted((a, b) => b.satoshis - a.satoshis)
  const short = new Set(
    lists.read.filter(({ tally, expected }) => isShort(tally, expected)).map(({ tally }) => tally.key.address),
  )
  const gone = await trulyGone(wallet, largestFirst, ({ address }) => short.has(address))
  // These coins no longer count as fresh change.
  const kept = leftOut
    .filter((coin) => !gone.has(outpointOf(coin)))
    .map(({ pendingChange: _, createdAt: __, ...coin }): Coin => coin)
  for (const read of lists.read) endRead(wallet, lists, read, itemsAt(kept, read.tally.key.address))
  return kept.filter(({ address }) => !lists.failed.has(address))
}

/**
 * Whether the explorer could list the coins of none of these addresses. If so, single requests would probably fail as
 * well, each after a long wait.
 */
async function isSilent(few: AddressReads['few']): Promise<boolean> {
  const answers = [...((await few)?.values() ?? [])]
  return answers.length > 0 && answers.every(({ whole }) => !whole)
}

const knownOutpoints = ({ utxos, ordinals, unknown }: MasterWallet): Set<string> =>
  new Set([...utxos, ...ordinals, ...unknown].map(outpointOf))

/** The coins that were listed, and those already loaded at addresses whose lists need not or could not be read. */
export function withKept(
  wallet: MasterWallet,
  pass: ReadPass,
  { extras, overflow, unchanged }: Choice,
  listed: readonly Coin[],
  failed: ReadonlySet<string>,
  gone: ReadonlySet<string>,
): Coin[] {
  const coinsAt = new Set(listed.map(({ address }) => address))
  // If every doubtful address that was read proved empty, the others are taken to be empty as well.
  const inDoubt = [...extras].some((address) => failed.has(address) || coinsAt.has(address))
  const kept = new Set([...unchanged, ...failed, ...(inDoubt ? overflow : [])])
  // These coins keep their old read number, so that a newer read replaces them.
  for (const address of kept) pass.readAt.set(address, wallet.coinsReadAt.get(address) ?? 0)

  const outpoints = new Set(listed.map(outpointOf))
  const loaded = wallet.utxos.filter((coin) => {
    const outpoint = outpointOf(coin)
    return kept.has(coin.address) && !gone.has(outpoint) && !outpoints.has(outpoint)
  })
  return [...listed, ...loaded]
}
