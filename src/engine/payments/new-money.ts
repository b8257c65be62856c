// New money from others that the miners don't take, while an explorer goes on listing it: its payer paid too small a fee, or spent
// the coin twice. What is paid from it is neither sent nor refused, and other coins cannot pay in its place without a risk of paying
// twice. So the miners are asked before such a payment leaves.
import { isTurnedDown } from '#chain/broadcast/turned-down.ts'
import { sourceTxids } from '#chain/payments/coin-inputs.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { within } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { reserve, supposing } from '../holdings/reserve.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { mayTurnUp } from './following/after-all.ts'

/** So many payments are asked for at once. */
const ASKED_MAX = 10
const SOURCE_MS = 2_000

/** The new money among these coins that came from others. */
function newMoney(wallet: MasterWallet, coins: readonly Coin[]): Coin[] {
  const { ourPays, unsent } = wallet
  const isOwn = ({ txid, pendingChange }: Coin) =>
    pendingChange || ourPays.has(txid) || unsent.some((payment) => payment.txid === txid)
  // Without such a coin a payment that was given up could go out beside this one.
  const needed = new Set(mayTurnUp(wallet).flatMap(({ inputs }) => inputs))
  return coins.filter((coin) => coin.unconfirmed && !isOwn(coin) && !needed.has(outpointOf(coin)))
}

/**
 * The outpoints of coins that the miners don't take, to be left alone where others do: chosen ones, and with them the new money that
 * would come next, or a stranger could have each payment ask for hundreds in turn. Nobody is asked when the payment cannot do without
 * new money: the miners may take it yet. `asked` notes the transactions that were asked for.
 */
export async function untakenAmong(
  wallet: MasterWallet,
  chosen: readonly Coin[],
  choose: () => unknown,
  asked: Set<string>,
): Promise<string[]> {
  const fresh = newMoney(wallet, chosen).filter(({ txid }) => !asked.has(txid))
  if (fresh.length === 0 || !reachesWithout(wallet, fresh, choose)) return []
  const txids = sourceTxids(fresh.toSorted((a, b) => b.satoshis - a.satoshis)).slice(0, ASKED_MAX)
  const answers = await Promise.all(
    txids.map(async (txid) => {
      const hex = await within(SOURCE_MS, wallet.woc.rawTx(txid), null).catch(() => null)
      return hex !== null && (await isTurnedDown(hex))
    }),
  )
  for (const txid of txids) asked.add(txid)
  const untaken = fresh.filter(({ txid }) => answers[txids.indexOf(txid)])
  if (untaken.length === 0) return []
  const isChosen = new Set(chosen.map(outpointOf))
  const next = newMoney(wallet, wallet.utxos).filter((coin) => !isChosen.has(outpointOf(coin)))
  const left = [...untaken, ...next]
  return (reachesWithout(wallet, left, choose) ? left : untaken).map(outpointOf)
}

function reachesWithout(wallet: MasterWallet, coins: readonly Coin[], choose: () => unknown): boolean {
  try {
    supposing(wallet, [], () => {
      reserve(wallet, coins.map(outpointOf))
      choose()
    })
    return true
  } catch {
    return false
  }
}
