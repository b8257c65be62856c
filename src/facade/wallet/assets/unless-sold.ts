import { Failure, isUnpaid } from '#common/errors.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'
import { requireWallet } from '../../session.ts'

const WHY: Readonly<Record<SaleOver['end'], string>> = {
  sold: 'Somebody has bought it, so it is theirs now.',
  back: 'It is back in your wallet already.',
  repriced: 'It already has another price.',
  unsent: 'It never went up for sale.',
}

/**
 * Wraps a change to one of the user's own listings. If the change fails because the listing is over, the error says so.
 */
export const unlessSold =
  <Request extends { lock: string }, Answer>(change: (request: Request) => Promise<Answer>) =>
  async (request: Request): Promise<Answer> => {
    const engine = requireWallet()
    try {
      return await change(request)
    } catch (cause) {
      const [over] = await engine.salesOver([request.lock]).catch(() => [])
      // If this change may have gone out, a new price may come from the change itself. Then throw the change's own
      // error: after "taken", the caller would delete the note of this payment.
      const isOpen = over?.end === 'repriced' && !isUnpaid(cause)
      throw over && !isOpen ? new Failure('taken', WHY[over.end], { cause }) : cause
    }
  }
