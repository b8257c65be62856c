import type { UnsurePayment } from '#common/types/wallet.ts'
import { useRead } from '#ui/use-read.ts'

/** Payments to addresses that may have gone out; each one that this screen makes may become one. */
export const useUnsurePayments = (isSending: boolean): UnsurePayment[] | undefined =>
  useRead('unsure payments', () => window.quenrix.wallet.state(), { version: Number(isSending) }).data?.unsure
