// Buys coins by card. The reader starts a purchase, and the user pays for it on the buy page of our site.
import { as, either, flag, number, or, orNull, record, text, words } from '#common/shape.ts'
import { askReader, jsonPost } from '#reader/answer.ts'
import type { BuyableChain } from './buyable.ts'

interface OnrampInfo {
  /** The public key that the buy page needs. */
  publishable: string
  /** Whether coins can be bought now. */
  ready: boolean
}

interface OnrampSession {
  id: string
  /** The secret with which the buy page opens this purchase. Never store it. */
  clientSecret: string
}

export interface OnrampStatus {
  status: string
  /** How much of the coin was bought, as decimal text. */
  amount: string | null
  /** The transaction that brought the coins. */
  transaction: string | null
}

const FRESH: RequestInit = { cache: 'no-store' }
const Info = record({ publishable: or(text, ''), ready: or(flag, false) })
const Session = record({ id: words, clientSecret: words })
const Status = record({
  status: or(text, ''),
  amount: orNull(as(either(words, number), String)),
  transaction: orNull(words),
})

export const onrampInfo = (): Promise<OnrampInfo> => askReader('/api/onramp', Info, FRESH)

/** `usd` is the amount in dollars; if it is empty, the user chooses the amount on the buy page. */
export const startOnrampSession = (coin: BuyableChain, address: string, usd: string): Promise<OnrampSession> =>
  askReader('/api/onramp/session', Session, { ...jsonPost({ coin, address, ...(usd && { usd }) }), ...FRESH })

export const onrampSession = (id: string): Promise<OnrampStatus> =>
  askReader(`/api/onramp/session/${encodeURIComponent(id)}`, Status, FRESH)

type BuyStage = 'pay' | 'send' | 'done' | 'rejected'

const STAGES: Readonly<Record<string, BuyStage>> = {
  fulfillment_processing: 'send',
  fulfillment_complete: 'done',
  rejected: 'rejected',
}

export const stageOf = (status: OnrampStatus | null): BuyStage => STAGES[status?.status ?? ''] ?? 'pay'
