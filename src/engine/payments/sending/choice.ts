// Which coins a send spends, and what the user is told if there are too few.
import { type CoinSelection, selectCoins } from '#chain/payments/select-coins.ts'
import { satoshisIn } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import type { ExtraOutput, SendRequest } from '#common/types/payments.ts'
import type { Coin } from '#common/types/wallet.ts'
import { areEnough } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { coinsOfUnsent } from '../spent.ts'
import { payingCoins } from '../with-coins.ts'

const PLAIN_OUTPUT = 34
const OUTPUT_BYTES_BESIDES_SCRIPT = 12

/** A request that was checked, with its defaults filled in. */
export type SendOrder = SendRequest &
  Required<Pick<SendRequest, 'satoshis' | 'sweep' | 'fromSourceIds' | 'extraOutputs' | 'feePerKb'>> & {
    asked: Asked
    oneOf?: ReadonlySet<string>
  }

/**
 * Two hex digits make one byte, so a script of 100 digits counts as 50 + 12 = 62 bytes.
 */
const scriptOutputBytes = (hex: string): number => hex.length / 2 + OUTPUT_BYTES_BESIDES_SCRIPT
const sizeOf = (output: ExtraOutput): number =>
  'lockingScriptHex' in output ? scriptOutputBytes(output.lockingScriptHex) : PLAIN_OUTPUT

/**
 * Selects from the coins that may pay and returns that selection. The rest of the work only serves
 * the error: if the coins fall short, it finds out which explanation fits and throws that, with
 * the first error as its cause where it writes its own message.
 */
export function choiceFor(wallet: MasterWallet, order: SendOrder): CoinSelection {
  const { satoshis, sweep, fromSourceIds, asked, extraOutputs, feePerKb, toLockingScriptHex, oneOf } = order
  const watched = wallet.watchedSourceIds()
  // `every` is true for an empty list, so without the length check a send that names no wallet
  // would be refused. A mix of watch-only and other wallets goes on.
  if (fromSourceIds.length > 0 && fromSourceIds.every((id) => watched.has(id)))
    throw new Failure(
      'refused',
      'That wallet is watch-only: it holds addresses, not their keys, so nothing can be sent from it.',
    )
  const pool = payingCoins(wallet, asked.payers)
  // A wider set, used only to explain a shortage. If no wallet is named it is the pool itself, so
  // the length comparison below fails and the second try is skipped.
  const candidates =
    fromSourceIds.length > 0
      ? wallet.notApart(
          wallet.utxos.filter(({ sourceId }) => !watched.has(sourceId)),
          fromSourceIds,
        )
      : pool
  // Bytes by which the payee's script exceeds a plain output: 62 - 34 = 28 for a script of 50
  // bytes. A shorter script must not lower the count, hence the zero.
  const longer = toLockingScriptHex ? Math.max(0, scriptOutputBytes(toLockingScriptHex) - PLAIN_OUTPUT) : 0
  const select = (coins: readonly Coin[]) =>
    selectCoins(coins, {
      target: satoshis + satoshisIn(extraOutputs),
      extraBytes: extraOutputs.reduce((sum, output) => sum + sizeOf(output), longer),
      sweep,
      feePerKb,
      protectedOutpoints: wallet.protectedSet,
      oneOf: oneOf ? [oneOf] : coinsOfUnsent(wallet, coins),
    })
  try {
    return select(pool)
  } catch (error) {
    if (codeOf(error) !== 'short-of-coins') throw error
    // Tries the same order on the wider set just to choose the message; that selection is thrown
    // away, never returned.
    if (!sweep && pool.length < candidates.length && areEnough(() => select(candidates)))
      throw new Failure(
        'short-of-coins',
        `${labelsOf(wallet, fromSourceIds, 'This wallet')} does not have enough BSV for this payment, but your other ` +
          'wallets do. Open the wallet that holds it and send from there.',
        { cause: error },
      )
    const accounts = sweep ? [] : accountsLeftOut(wallet, fromSourceIds)
    if (accounts.length === 0) throw wallet.othersCouldPay(error, fromSourceIds, asked.payers)
    throw new Failure(
      'short-of-coins',
      `${messageOf(error)} The BSV of your Twetch account in ${labelsOf(wallet, accounts, 'your Twetch wallet')} is ` +
        "spent only from that wallet on its own, so Twetch's own wallet stays right: send from it there.",
      { cause: error },
    )
  }
}

/**
 * Wallets without a label, or with an empty one, share the `unnamed` text, and the set names it
 * once.
 */
const labelsOf = (wallet: MasterWallet, ids: readonly string[], unnamed: string): string => {
  const labels = ids.map((id) => wallet.sources.find((source) => source.id === id)?.label || unnamed)
  return [...new Set(labels)].join(' and ')
}

/**
 * Returns the wallets with a Twetch account whose coins this payment can't use. Such coins only pay if no other wallet
 * is asked to pay.
 */
function accountsLeftOut(wallet: MasterWallet, fromSourceIds: readonly string[]): string[] {
  const watched = wallet.watchedSourceIds()
  const holding = new Set(wallet.utxos.map(({ address }) => address))
  return [...wallet.twetchAccountAddresses()]
    .filter(([address, id]) => {
      // With the account in wallet A, a send from A alone leaves nothing out. A send from A and B,
      // or one that names no wallet, lists A if the account's address holds a coin.
      const paysAlone = fromSourceIds.length === 1 && fromSourceIds[0] === id
      const isAsked = fromSourceIds.length === 0 || fromSourceIds.includes(id)
      return !paysAlone && isAsked && !watched.has(id) && holding.has(address)
    })
    .map(([, id]) => id)
}
