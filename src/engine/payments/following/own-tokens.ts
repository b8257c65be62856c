// Keeps track of the tokens that the wallet's own payments move, because the indexer only learns of them later.
import type { Transaction } from '@bsv/sdk'
import { tokenInfo } from '#chain/indexer/tokens.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { type ParsedToken, parseBsv21 } from '#chain/tokens/read-token.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import { OUR_PAYS_MS, OWN_COINS_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { dropOldest } from './drop-oldest.ts'

type OwnToken = ParsedToken & { id: string; owner: string }

/** Notes the token outputs that a payment made for the wallet, and those that it spent. */
export function noteOwnCoins(wallet: MasterWallet, tx: Transaction, at: number): void {
  const txid = tx.id('hex')
  const isOwn = (token: ParsedToken | null): token is OwnToken =>
    Boolean(token?.id && token.owner && !token.listed && wallet.lookupKey(token.owner))
  const apart = wallet.apartSourceIds()
  const isSpendable = (owner: string) => {
    const { sourceId = '' } = wallet.lookupKey(owner) ?? {}
    return wallet.material.has(sourceId) && !apart.has(sourceId)
  }
  let moved = false

  tx.outputs.forEach(({ lockingScript }, vout) => {
    const outpoint = outpointOf({ txid, vout })
    const token = parseBsv21(lockingScript.toUint8Array(), outpoint)
    if (!isOwn(token) || token.op === 'burn') return
    const { id, amt, owner, sym, dec = 0 } = token
    // `ownCoins` only holds tokens that can pay along with others. A wallet that only watches can't spend its tokens,
    // and a wallet kept apart pays alone.
    if (isSpendable(owner)) wallet.ownCoins.set(outpoint, { id, amt, at })
    wallet.tokenMoves.set(`in:${outpoint}`, { id, amt, owner, dir: 'in', at, txid })
    if (sym) wallet.tokenMeta.set(id, { sym, dec })
    moved = true
  })

  const spent = spentOutpoints(tx)
  tx.inputs.forEach(({ sourceTransaction, sourceOutputIndex }, index) => {
    const outpoint = spent[index] ?? ''
    const output = sourceTransaction?.outputs[sourceOutputIndex]
    const token = output ? parseBsv21(output.lockingScript.toUint8Array(), outpoint) : null
    if (!isOwn(token)) return
    const { id, amt, owner } = token
    wallet.tokenMoves.set(`out:${outpoint}`, { id, amt, owner, dir: 'out', at, txid })
    moved = true
  })

  if (!moved) return
  dropOldest(wallet.ownCoins, OWN_COINS_MAX, at - OUR_PAYS_MS)
  dropOldest(wallet.tokenMoves, OWN_COINS_MAX, at - OUR_PAYS_MS)
  for (const { id, dir } of wallet.tokenMoves.values())
    if (dir === 'in' && !wallet.tokenMeta.has(id) && !wallet.tokens.some((row) => row.id === id)) wallet.learnToken(id)
  wallet.changed()
}

/** Asks the indexer for a token's name and decimals. If it was already asked, waits for that answer. */
export function learnToken(wallet: MasterWallet, id: string): Promise<void> {
  const running = wallet.learning.get(id) ?? learn(wallet, id).finally(() => wallet.learning.delete(id))
  wallet.learning.set(id, running)
  return running
}

async function learn(wallet: MasterWallet, id: string): Promise<void> {
  const name = await tokenInfo(id)
  if (!name) return
  wallet.tokenMeta.set(id, name)
  wallet.changed()
}
