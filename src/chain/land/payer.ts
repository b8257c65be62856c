import type { OnSigned, ScriptOutput } from '#common/types/payments.ts'

/** The wallet that pays for land and receives the deed cards. */
export interface LandPayer {
  receiveAddress(): Promise<string>
  payScripts(outputs: readonly ScriptOutput[], onSigned: OnSigned): Promise<{ txid: string; rawTx: string }>
  /**
   * Whether the wallet still expects a payment of its own to reach a block. Until it gives the payment up, it may send
   * it again, even if no service knows it any more.
   */
  isFollowed(txid: string): boolean
  /** Starts reading the wallet's coins, and waits a while for news of them; never fails. */
  refresh(): Promise<void>
  /**
   * Pays each list of outputs in its own transaction; if one fails, the others still go out. `onSigned` is only called
   * if there is just one payment.
   */
  payMany(
    payments: readonly (readonly ScriptOutput[])[],
    options: { onProgress(progress: { done: number; said: string }): void; onSigned: OnSigned },
  ): Promise<{ results: readonly PaidGroup[]; fee: number }>
}

/** `mayBeOut`: the payment failed without an answer, so it may have gone out all the same. */
type PaidGroup = { txid: string; rawTx: string } | { error: string; mayBeOut?: true }
