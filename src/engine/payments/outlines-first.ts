import type { SourceReader } from '#chain/payments/sources.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Reads the transactions that the coins of a payment come from. Their outlines are enough to sign it: then the change of
 * a large file can pay without the file. Don't use this if the payment is handed on together with those transactions.
 */
export const outlinesFirst = ({ woc }: MasterWallet): SourceReader => ({
  rawTx: async (txid, lane) => woc.readTx(txid) ?? woc.rawTx(txid, lane),
  rawTxsBulk: (txids, lane) =>
    woc.rawTxsBulk(
      txids.filter((txid) => woc.readTx(txid) === undefined),
      lane,
    ),
})
