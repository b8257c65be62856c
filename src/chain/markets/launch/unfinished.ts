// Coins that were made and paid for, but are not on their ladder yet: launched again, they go on from there.
import { Transaction } from '@bsv/sdk'
import { pick } from '#common/json.ts'
import { readStoredJson, writeStoredJson } from '#common/storage.ts'
import { readOutputScript } from '../../scripts/records/read.ts'
import { isTokenId } from '../../tokens/read-token.ts'
import { splitOutpoint } from '../../tx/outpoint.ts'
import { rawTransaction } from '../../tx/raw-transaction.ts'
import type { TokenWallet } from '../../wallet.ts'

const KEY = 'quenrix.market.unfinished-coins.v1'
const KEPT_MAX = 20

/** What must be the same for a launch to go on with a coin. */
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
}

const isUnfinished = (value: unknown): value is Unfinished =>
  isTokenId(pick(value, 'token')) &&
  (['owner', 'sym', 'supply', 'picture'] as const).every((name) => typeof pick(value, name) === 'string')

function kept(): Unfinished[] {
  const list = readStoredJson(KEY)
  return Array.isArray(list) ? list.filter(isUnfinished) : []
}

export const keepUnfinished = (token: string, mark: CoinMark): void =>
  void writeStoredJson(KEY, [{ token, ...mark }, ...without(token)].slice(0, KEPT_MAX))

export const forgetUnfinished = (token: string): void => void writeStoredJson(KEY, without(token))

const without = (token: string): Unfinished[] => kept().filter((coin) => coin.token !== token)

export interface MadeCoin {
  token: string
  deploy: Transaction
  /** The transaction that put it on its ladder after all: its answer had been lost. */
  ladder: Transaction | null
}

/** The coin that an earlier launch left behind, or null. */
export async function unfinishedCoin(wallet: TokenWallet, mark: CoinMark): Promise<MadeCoin | null> {
  const isSame = (coin: Unfinished) =>
    (['owner', 'sym', 'supply', 'picture'] as const).every((name) => coin[name] === mark[name])
  for (const { token } of kept().filter(isSame)) {
    const coin = await onChain(wallet, token)
    if (coin) return coin
    forgetUnfinished(token)
  }
  return null
}

/** null when the coin is not on the chain, or its owner has done something else with it. */
async function onChain({ woc }: TokenWallet, token: string): Promise<MadeCoin | null> {
  const { txid, vout } = splitOutpoint(token)
  const made = await rawTransaction(txid)
  if (made === null) return null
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
