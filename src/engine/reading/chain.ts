// Plain calls to the chain.
import { Transaction } from '@bsv/sdk'
import { broadcast } from '#chain/broadcast/routes.ts'
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { jungleBusHas } from '#chain/explorer/jungle-bus.ts'
import type { Lane } from '#chain/explorer/scheduler.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** The height of the newest block. */
export const chainHeight = async ({ woc }: MasterWallet, lane?: Lane): Promise<number> =>
  (await woc.chainInfo(lane)).blocks

/** The 80 bytes of a block's header, as hex. */
export const blockHeader = ({ woc }: MasterWallet, height: number, lane?: Lane): Promise<string> =>
  woc.blockHeader(height, lane)

/** Sends a transaction that somebody else made; the wallet does not follow it. */
export const broadcastRaw = async ({ woc }: MasterWallet, hex: string): Promise<string> =>
  broadcast(Transaction.fromHex(hex).toHex(), woc)

/** Whether the main network knows a transaction, whatever network this wallet is on. */
export async function mainNetworkHas({ woc, net, settings }: MasterWallet, txid: string): Promise<boolean> {
  if (await jungleBusHas(txid)) return true
  const main = net === 'main' ? woc : new WhatsOnChain({ apiKey: settings.wocApiKey })
  return main.hasTransaction(txid)
}
