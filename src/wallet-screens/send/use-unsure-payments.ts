import type { UnsurePayment } from '#common/types/wallet.ts'
import { useRead } from '#ui/use-read.ts'

/** The payments of the last day that may have gone out. Reads them again after each payment on this screen. */
export const useUnsurePayments = (isSending: boolean): UnsurePayment[] | undefined =>
  useRead('unsure payments', () => window.quenrix.wallet.state(), { version: Number(isSending) }).data?.unsure
