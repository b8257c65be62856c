// The posting pocket: a small wallet of its own that pays for posts on .void boards.
import { voidPostOutputs } from '#chain/meeting-points/void-board.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { Failure } from '#common/errors.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { isApart } from '../sources/apart.ts'

/** A post and its fee cost about this much. */
const POST_SATS = 60

/** The pocket, or null while there is none. */
export function pocketSource(wallet: MasterWallet): WalletSource | null {
  const apart = wallet.apartSourceIds()
  return wallet.sources.find(({ id }) => apart.has(id) && wallet.material.has(id)) ?? null
}

const satsIn = ({ utxos }: MasterWallet, sourceId: string): number =>
  utxos.reduce((sum, coin) => sum + (coin.sourceId === sourceId ? coin.satoshis : 0), 0)

interface PocketPeek {
  sourceId: string
  sats: number
}

/** The pocket's id and satoshis, without a read of the chain; null if there is no pocket. */
export function pocketPeek(wallet: MasterWallet): PocketPeek | null {
  const pocket = pocketSource(wallet)
  return pocket && { sourceId: pocket.id, sats: satsIn(wallet, pocket.id) }
}

/** The satoshis of a wallet that are plain money. */
export const pocketSats = ({ utxos, protectedSet }: MasterWallet, sourceId: string): number =>
  utxos
    .filter(
      (coin) => coin.sourceId === sourceId && coin.satoshis > 1 && !coin.holds && !protectedSet.has(outpointOf(coin)),
    )
    .reduce((sum, { satoshis }) => sum + satoshis, 0)

/** Returns the pocket with its address. Makes the pocket if there is none. */
export async function voidPocket(wallet: MasterWallet): Promise<PocketPeek & { address: string }> {
  const known = wallet.sources.find(({ keepApart }) => keepApart) ?? wallet.sources.find(isApart)
  const pocket = known ?? wallet.createPocket()
  pocket.keepApart = true
  wallet.keptOffThePocket()
  const { address } = await wallet.receiveAddress(pocket.id)
  return { sourceId: pocket.id, address, sats: satsIn(wallet, pocket.id) }
}

/** Puts a sealed text on a board, paid from the pocket alone. */
export async function postVoid(
  wallet: MasterWallet,
  board: string,
  sealedText: string,
): Promise<{ txid: string; fee: number; hex: string }> {
  const outputs = voidPostOutputs(board, sealedText)
  const { sourceId, sats } = await wallet.voidPocket()
  if (sats < POST_SATS)
    throw new Failure(
      'refused',
      'Your posting pocket is empty. Send it a little BSV (a few hundred sats is many posts).',
    )
  const { txid, fee, rawTx } = await wallet.sendToScripts(outputs, { fromSourceIds: [sourceId] })
  return { txid, fee, hex: rawTx }
}
