// Asks the chain whether outputs that the wallet lists are still there.
import { outpointOf } from '#chain/payments/spendable.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { Place } from '../../holdings/lists.ts'
import { RECHECK_ADDRESSES } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/** Limits how many requests are made at the same time, because more would hold up other requests. */
const AT_ONCE = 4

interface Held extends Place {
  address: string
}

type Fate = 'there' | 'gone' | 'unknown'

interface Listed {
  unspent: Set<string>
  isComplete: boolean
}

async function listedAt(wallet: MasterWallet, address: string): Promise<Listed | null> {
  const list = await wallet.woc.unspentAll(address, 'now', wallet.owedAt(address)).catch(() => null)
  if (!list || list.error) return null
  const rows = list.result.filter((row) => !row.isSpentInMempoolTx)
  return {
    unspent: new Set(rows.map((row) => outpointOf({ txid: row.tx_hash, vout: row.tx_pos }))),
    isComplete: !list.capped,
  }
}

/**
 * Asks the explorer whether an output was spent. This works for outputs of any kind. The explorer's lists by address
 * only have plain coins.
 */
const askedAlone = async (wallet: MasterWallet, { txid, vout }: Place): Promise<Fate> =>
  wallet.woc.spentBy(txid, vout, 'now').then(
    (spend) => (spend ? 'gone' : 'there'),
    () => 'unknown',
  )

/** Whether a coin is so new that the explorer may not list it yet. */
const isYoung = ({ pendingChange, unconfirmed }: Coin): boolean => Boolean(pendingChange || unconfirmed)

/**
 * What became of a coin that is missing from its address's list. Some lists have holes, so the coin only counts as gone
 * if it is spent, or if the network has lost the payment that made it.
 */
async function unlistedFate(wallet: MasterWallet, coin: Coin): Promise<Fate> {
  const fate = await askedAlone(wallet, coin)
  return fate === 'there' && (await wallet.networkHas(coin.txid, 'now')) === false ? 'gone' : fate
}

const byAddress = <Item extends Held>(items: readonly Item[]): Map<string, Item[]> => {
  const groups = new Map<string, Item[]>()
  for (const item of items) groups.set(item.address, [...(groups.get(item.address) ?? []), item])
  return groups
}

/** Groups coins by address, and adds what the explorer lists at each. */
const listsOf = (wallet: MasterWallet, coins: readonly Coin[], most?: number) =>
  mapLimited([...byAddress(coins)].slice(0, most), AT_ONCE, async ([address, here]) => ({
    address,
    here,
    listed: await listedAt(wallet, address),
  }))

/** What became of coins and of other outputs, by outpoint. */
export async function fates(
  wallet: MasterWallet,
  coins: readonly Coin[],
  others: readonly Place[],
): Promise<Map<string, Fate>> {
  const found = new Map<string, Fate>()
  const odd = [...others]
  const unlisted: Coin[] = []
  for (const { here, listed } of await listsOf(wallet, coins)) {
    for (const coin of here) {
      const outpoint = outpointOf(coin)
      if (!listed) found.set(outpoint, 'unknown')
      else if (!listed.isComplete || listed.unspent.has(outpoint)) found.set(outpoint, 'there')
      else if (coin.form) odd.push(coin)
      else unlisted.push(coin)
    }
  }
  await mapLimited(odd, AT_ONCE, async (item) => found.set(outpointOf(item), await askedAlone(wallet, item)))
  await mapLimited(unlisted, AT_ONCE, async (coin) => found.set(outpointOf(coin), await unlistedFate(wallet, coin)))
  return found
}

/**
 * Looks at the addresses of the chosen coins, and returns which of the wallet's coins there are gone, even if they were
 * not chosen. Only checks the first `RECHECK_ADDRESSES` addresses.
 */
export async function goneAmong(wallet: MasterWallet, chosen: readonly Coin[]): Promise<Set<string>> {
  const lists = await listsOf(wallet, chosen, RECHECK_ADDRESSES)
  const gone = await mapLimited(lists, AT_ONCE, async ({ address, listed }) => {
    if (!listed?.isComplete) return []
    // Coins locked to a bare key are never listed by address.
    const isMissing = (coin: Coin) =>
      coin.address === address && !isYoung(coin) && !coin.form && !listed.unspent.has(outpointOf(coin))
    return goneOf(wallet, wallet.utxos.filter(isMissing))
  })
  return new Set(gone.flat().map(outpointOf))
}

/**
 * Which of an address's unlisted coins are gone. Only the largest few are asked about: if all of those are gone, the
 * rest count as gone, too.
 */
async function goneOf(wallet: MasterWallet, unlisted: readonly Coin[]): Promise<readonly Coin[]> {
  const largest = unlisted.toSorted((a, b) => b.satoshis - a.satoshis).slice(0, AT_ONCE)
  const fates = await Promise.all(largest.map((coin) => unlistedFate(wallet, coin)))
  const gone = largest.filter((_, place) => fates[place] === 'gone')
  return gone.length === largest.length ? unlisted : gone
}
