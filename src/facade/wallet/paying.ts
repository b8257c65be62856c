// Money that comes in and goes out.
import type { ReceiveTarget } from '#common/types/payments.ts'
import { saveQuietly } from '../saving.ts'
import { requireWallet } from '../session.ts'

export async function receiveAddress(sourceId?: string, options: { fresh?: boolean } = {}): Promise<ReceiveTarget> {
  const target = await requireWallet().receiveAddress(sourceId, { fresh: options.fresh === true })
  void saveQuietly('receive address')
  return target
}
