// Twetch keeps its own count for each account, so it has to be told what an account pays.
import type { Transaction } from '@bsv/sdk'
import { addressOfHash } from '#chain/keys/address.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { postTwetch } from '#chain/twetch/requests.ts'
import { fromHex } from '#common/bytes.ts'
import type { MasterWallet } from '../master-wallet.ts'

const TIME_LIMIT_S = 20

/**
 * Tells Twetch of a payment from the address of an account, unless another of the user's wallets paid a part of it. The
 * payment does not wait for the answer.
 */
export function tellTwetch(wallet: MasterWallet, tx: Transaction): void {
  const accounts = wallet.twetchAccountAddresses()
  if (accounts.size === 0) return
  const payers = new Set<string>()
  let account: string | undefined
  for (const { sourceTransaction, sourceOutputIndex } of tx.inputs) {
    const script = sourceTransaction?.outputs[sourceOutputIndex]?.lockingScript
    if (!script) return
    const address = addressOfP2pkh(script.toUint8Array())
    const sigilOwner = address === null ? parseSigilScript(script.toHex())?.ownerHash160 : undefined
    const payer = wallet.lookupKey(address ?? (sigilOwner ? addressOfHash(fromHex(sigilOwner)) : ''))
    if (payer) payers.add(payer.sourceId)
    if (address !== null) account = accounts.get(address) ?? account
  }
  if (account === undefined || payers.size > 1 || !payers.has(account)) return
  const told = postTwetch('/v1/wallet/broadcast', { txHex: tx.toHex() }, TIME_LIMIT_S, wallet.twetchFetch)
  wallet.twetchTold = told.catch(() => {})
}
