import type { UnsurePayment } from '#common/types/wallet.ts'
import { useRead } from '#ui/use-read.ts'

/** Payments to addresses that may have gone out. Read again after each payment of this screen, since that may be one of them. */
export const useUnsurePayments = (isSending: boolean): UnsurePayment[] | undefined =>
  useRead('unsure payments', () => window.quenrix.wallet.state(), { version: Number(isSending) }).data?.unsure
