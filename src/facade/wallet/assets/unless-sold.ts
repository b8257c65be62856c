import { Failure, isUnpaid } from '#common/errors.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'
import { requireWallet } from '../../session.ts'

const WHY: Readonly<Record<SaleOver['end'], string>> = {
  sold: 'Somebody has bought it, so it is theirs now.',
  back: 'It is back in your wallet already.',
  repriced: 'It already has another price.',
  unsent: 'It never went up for sale.',
}

/** `change` for an own listing that may be over by now: its seller hears that, not how the miners call it. */
export const unlessSold =
  <Request extends { lock: string }, Answer>(change: (request: Request) => Promise<Answer>) =>
  async (request: Request): Promise<Answer> => {
    const engine = requireWallet()
    try {
      return await change(request)
    } catch (cause) {
      const [over] = await engine.salesOver([request.lock]).catch(() => [])
      // It may be this very change that gave it another price: then its note must stay.
      const isOpen = over?.end === 'repriced' && !isUnpaid(cause)
      throw over && !isOpen ? new Failure('taken', WHY[over.end], { cause }) : cause
    }
  }
