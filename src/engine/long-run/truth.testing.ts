// Compares the wallets of the long run with what the ledger itself says.
import { outpointOf as coinAt } from '#chain/payments/spendable.ts'
import { ownerOfScript } from '#chain/scripts/records/read.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { toHex } from '#common/bytes.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { Output, Tx } from '../../../network/ledger/records.ts'
import type { Network } from '../../../network/open.ts'
import { carried } from '../../../network/services/ordinals/carried.ts'
import { originOf } from '../../../network/services/ordinals/origins.ts'
import { outpointOf, unspentAt } from '../../../network/services/ordinals/rows.ts'
import { spentOutpoints } from '../holdings/spend.ts'
import { BALANCE_SLACK_SATS, SMALL_IN_SATS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { Person } from './people.testing.ts'

const HOUR = 60 * 60_000

const outputsOf = ({ main }: Network): Output[] => [...main.transactions()].flatMap(({ outputs }) => outputs)

/** The pieces that lie at a wallet's addresses. */
export function piecesOnLedger(network: Network, wallet: MasterWallet): string[] {
  const sight = { ledger: network.main, until: Number.POSITIVE_INFINITY }
  const held = wallet.allAddresses().flatMap((address) => unspentAt(address, sight))
  return [...new Set(held.filter((output) => originOf(output) && !carried(output).token).map(outpointOf))].sort()
}

export const piecesInWallet = ({ ordinals }: Pick<MasterWallet, 'ordinals'>): string[] =>
  ordinals.map(({ outpoint }) => outpoint).sort()

/** Unspent coins that the wallet does not list, at addresses that ever belonged to the person. */
export function hiddenCoins(network: Network, { wallet, addresses }: Person): string[] {
  const listed = new Set(wallet.utxos.map(coinAt))
  const locks = new Set([...addresses].map((address) => toHex(network.main.lockOf(address))))
  return outputsOf(network)
    .filter((output) => !output.spentBy && locks.has(toHex(output.script)))
    .map(outpointOf)
    .filter((outpoint) => !listed.has(outpoint))
}

/** Where the piece at an outpoint was first written. */
export function originAt({ main }: Network, outpoint: string): string | null {
  const [txid = '', vout] = outpoint.split('_')
  const output = main.tx(txid)?.outputs[Number(vout)]
  const origin = output && originOf(output)
  return origin ? outpointOf(origin) : null
}

/** Returns the origins of the pieces that no longer exist, because their satoshi became part of ordinary money. */
export function lostPieces(network: Network): string[] {
  const outputs = outputsOf(network)
  const made = outputs.filter((output) => originOf(output) === output).map(outpointOf)
  const alive = new Set(outputs.filter(({ spentBy }) => !spentBy).map((output) => originOf(output)))
  const left = new Set([...alive].flatMap((origin) => (origin ? outpointOf(origin) : [])))
  return made.filter((outpoint) => !left.has(outpoint))
}

/**
 * Counts the payments of exactly this amount to an address. Only looks at the first output of each transaction, because
 * change comes later. Ignores transactions that move a piece or just one coin, unless their txid is `known`.
 */
export function timesPaid({ main }: Network, to: string, satoshis: number, known: string): number {
  const lock = toHex(main.lockOf(to))
  const isPayment = ({ txid, spends, outputs }: Tx) =>
    txid === known || (spends[0]?.satoshis !== 1 && spends.length + outputs.length > 2)
  const payments = [...main.transactions()].filter(isPayment)
  return payments.filter(({ outputs: [first] }) => first?.satoshis === satoshis && toHex(first.script) === lock).length
}

/** How many satoshis each transaction added to the app's wallets; below 0 if it took some away. */
function sumsOnLedger({ main }: Network, { sources }: MasterWallet): Map<string, number> {
  const addresses = new Set(sources.flatMap(({ keys }) => keys.map(({ address }) => address)))
  const own = (outputs: readonly Output[]) => outputs.filter(({ script }) => addresses.has(ownerOfScript(script) ?? ''))
  const worth = (outputs: readonly Output[]) => outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)
  return new Map(
    [...main.transactions()].flatMap(({ txid, spends, outputs }) => {
      const went = own(spends)
      const came = own(outputs)
      return went.length + came.length > 0 ? [[txid, worth(came) - worth(went)] as const] : []
    }),
  )
}

/** Lines of the history that differ from the ledger or come twice, and transactions that have no line. */
export async function falseLines(network: Network, wallet: MasterWallet): Promise<object[]> {
  const lines: ActivityEntry[] = []
  let before: string | null = null
  for (let more = true; more; ) {
    const page: ActivityPage = await wallet.activityPage(null, { before, settle: true, limit: 200 })
    lines.push(...page.entries.flatMap((line) => line.parts ?? [line]))
    before = page.cursor
    more = page.more
  }
  const open = sumsOnLedger(network, wallet)
  const wrong = lines.flatMap(({ txid, delta, what, unpriced }) => {
    const sum = open.get(txid)
    open.delete(txid)
    const isTrue = unpriced ? sum !== undefined && Math.abs(sum) < SMALL_IN_SATS : sum === delta
    return isTrue ? [] : [{ txid, what, told: delta, sum }]
  })
  // Transactions that only brought one satoshi may have no line: the histories of the wallet's addresses don't list a
  // piece that somebody else inscribed for it.
  const leftOut = [...open].filter(([, sum]) => sum !== 1)
  return [...wrong, ...leftOut.map(([txid, sum]) => ({ txid, sum }))]
}

const isUnspent = ({ main }: Network, outpoint: string): boolean => {
  const { txid, vout } = splitOutpoint(outpoint)
  return main.tx(txid)?.outputs[vout]?.spentBy === null
}

/**
 * Unspent outputs that the wallet shows and its file holds: satoshis by outpoint. A piece counts as infinitely many, so
 * that losing one never passes for a small difference.
 */
export function inSight(network: Network, { utxos, ordinals, contents }: MasterWallet): Map<string, number> {
  const saved = new Set([...(contents.snapshot?.utxos ?? []), ...(contents.snapshot?.ordinals ?? [])].map(coinAt))
  const shown = [
    ...utxos.map((coin) => [coinAt(coin), coin.satoshis] as const),
    ...ordinals.map(({ outpoint }) => [outpoint, Number.POSITIVE_INFINITY] as const),
  ]
  return new Map(shown.filter(([outpoint]) => saved.has(outpoint) && isUnspent(network, outpoint)))
}

/**
 * Coins that the wallet shows although they were spent more than an hour before its latest read of the chain. Returns
 * none if the explorer failed to answer for some addresses: the wallet keeps what it knew there.
 */
export function shownThoughSpent({ main }: Network, { utxos, lastRefresh, lastRefreshReport }: MasterWallet): string[] {
  if (lastRefreshReport?.chainFailures !== 0) return []
  const isLongSpent = ({ txid, vout }: Coin) => {
    const spender = main.tx(txid)?.outputs[vout]?.spentBy
    return spender && lastRefresh - spender.tx.takenAt > HOUR
  }
  return utxos.filter(isLongSpent).map(coinAt)
}

/**
 * Outputs in `before` that the wallet no longer shows, although they are unspent and none of its payments is taking
 * them. Returns none if they are worth very little together.
 */
export function lostFromSight(network: Network, wallet: MasterWallet, before: ReadonlyMap<string, number>): string[] {
  const { utxos, ordinals, sigils, unknown, journal, spentByUs } = wallet
  const known = new Set([...[...utxos, ...ordinals, ...sigils, ...unknown].map(coinAt), ...spentByUs.keys()])
  for (const { tx } of journal.values()) for (const outpoint of spentOutpoints(tx)) known.add(outpoint)
  const lost = [...before].filter(([outpoint]) => !known.has(outpoint) && isUnspent(network, outpoint))
  const worth = lost.reduce((sum, [, satoshis]) => sum + satoshis, 0)
  return worth > BALANCE_SLACK_SATS ? lost.map(([outpoint]) => outpoint) : []
}
