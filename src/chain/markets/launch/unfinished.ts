// Coins that were made and paid for, but are not for sale on their ladder yet. Launching such a coin again continues
// its first launch.

import { Transaction } from '@bsv/sdk'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { mayBeOnItsWay } from '#common/paying/same-wish.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { readOutputScript } from '../../scripts/records/read.ts'
import { isTokenId } from '../../tokens/read-token.ts'
import { splitOutpoint } from '../../tx/outpoint.ts'
import { rawTransaction } from '../../tx/raw-transaction.ts'
import type { TokenWallet } from '../../wallet.ts'

const KEY = 'quenrix.market.unfinished-coins.v1'
const KEPT_MAX = 20

/** What has to match for a launch to go on with an earlier coin. */
export interface CoinMark {
  /** The address that holds the coin. */
  owner: string
  sym: string
  supply: string
  /** Hash of the picture, hex. */
  picture: string
}

interface Unfinished extends CoinMark {
  token: string
  /** When the coin's payment was last tried. */
  at?: number
}

const isUnfinished = (value: unknown): value is Unfinished =>
  isTokenId(pick(value, 'token')) &&
  (['owner', 'sym', 'supply', 'picture'] as const).every((name) => typeof pick(value, name) === 'string')

function kept(): Unfinished[] {
  const list = readStoredJson(KEY)
  return Array.isArray(list) ? list.filter(isUnfinished) : []
}

export const keepUnfinished = (token: string, mark: CoinMark): void =>
  void writeStoredJson(KEY, [{ token, at: now(), ...mark }, ...without(token)].slice(0, KEPT_MAX))

export const forgetUnfinished = (token: string): void => void writeStoredJson(KEY, without(token))

const without = (token: string): Unfinished[] => kept().filter((coin) => coin.token !== token)

export interface MadeCoin {
  token: string
  deploy: Transaction
  /** The transaction that put the coin on its ladder; null if that is still to be done. */
  ladder: Transaction | null
}

/**
 * The coin of an earlier launch that was not finished, as far as this device knows; null if there is none. Throws while
 * it is unclear whether the coin was made.
 */
export async function unfinishedCoin(wallet: TokenWallet, mark: CoinMark): Promise<MadeCoin | null> {
  const isSame = (coin: Unfinished) =>
    (['owner', 'sym', 'supply', 'picture'] as const).every((name) => coin[name] === mark[name])
  for (const { token, at = 0 } of kept().filter(isSame)) {
    const { txid } = splitOutpoint(token)
    // If the services lag behind, the wallet may still have the transaction in memory.
    const made = (await rawTransaction(txid)) ?? (await wallet.woc.rawTx(txid).catch(() => null))
    const coin = made === null ? null : await stillOpen(wallet, token, made)
    if (coin) return coin
    if (made === null && mayBeOnItsWay(at))
      throw new Failure(
        'busy',
        'Your coin may still be on its way. Try Launch again with the same coin in a few minutes.',
      )
    forgetUnfinished(token)
  }
  return null
}

/** How far the launch of a coin got; null if its owner has done something else with the coin. */
async function stillOpen({ woc }: TokenWallet, token: string, made: string): Promise<MadeCoin | null> {
  const { txid, vout } = splitOutpoint(token)
  const deploy = Transaction.fromHex(made)
  const spend = await woc.spentBy(txid, vout)
  if (!spend) return { token, deploy, ladder: null }
  const ladder = Transaction.fromHex(await woc.rawTx(spend.txid))
  return announces(ladder, token) ? { token, deploy, ladder } : null
}

const announces = ({ outputs }: Transaction, token: string): boolean =>
  outputs.some(({ lockingScript, satoshis }) => {
    const record = satoshis === 0 ? readOutputScript(lockingScript.toUint8Array()).record?.record : null
    return record?.type === 'launch' && pick(record, 'payload', 'token') === token
  })
