// Keeps a purchase from being paid twice.
import type { OwnedInput } from '#chain/wallet.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { SPENT_BY_US_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

const ASKED_MAX = 25
/**
 * How many outputs to check if an app unlocks them by itself. An app that redeems many should not have to wait, and the
 * miners refuse spent outputs anyway.
 */
const OPENED_BY_APP_MAX = 3
const SHOWS_SOON = 'it shows as sold once the market has read the purchase. Nothing was paid this time.'

const isPurchase = ({ purchase, buyListing }: OwnedInput): boolean => Boolean(purchase || buyListing)
const keyOf = ({ outpoint }: OwnedInput): string => outpoint.replace('.', '_').toLowerCase()

/** Refuses inputs that this wallet spent in the last half hour, and listings that are already gone. */
export async function notTwice(wallet: MasterWallet, inputs: readonly OwnedInput[]): Promise<void> {
  const since = now() - SPENT_BY_US_MS
  // Skip inputs that the caller unlocks by itself. Otherwise, a curious site could find out which outputs this wallet
  // has spent.
  const lately = inputs.filter((input) => !input.otherwise && (wallet.spentByUs.get(keyOf(input)) ?? 0) > since)
  if (lately.some(isPurchase))
    throw new Failure('refused', `You bought ${lately.length === 1 ? 'that' : 'those'} a moment ago; ${SHOWS_SOON}`)
  if (lately.length > 0)
    throw new Failure(
      'refused',
      'That was spent a moment ago by a payment from this wallet. Nothing was sent this time.',
    )

  const purchases = inputs.filter(isPurchase)
  const openedByApp = purchases.filter(({ otherwise }) => otherwise).slice(0, OPENED_BY_APP_MAX)
  const asked = [...purchases.filter(({ otherwise }) => !otherwise), ...openedByApp].slice(0, ASKED_MAX)
  const spends = await Promise.all(
    asked.map(async (input) => {
      const [txid, vout] = keyOf(input).split('_')
      return txid && vout ? wallet.woc.spentBy(txid, Number(vout), 'now').catch(() => null) : null
    }),
  )
  const spenders = spends.flatMap((spend) => (spend ? [spend.txid] : []))
  const own = spenders.filter((txid) => isKnownOurs(wallet, txid))
  const told = own.length > 0 ? own : spenders
  const [first] = told
  if (first === undefined) return

  const all = told.length === asked.length
  if (own.length > 0) {
    const which = asked.length === 1 ? 'that' : all ? 'those' : `${told.length} of those`
    throw new Failure('refused', `You bought ${which} a moment ago (transaction ${first.slice(0, 12)}…); ${SHOWS_SOON}`)
  }
  const which = asked.length === 1 ? 'That was' : all ? 'Those were' : `${told.length} of those were`
  throw new Failure(
    'refused',
    `${which} bought by someone else first (transaction ${first.slice(0, 12)}…). Nothing was paid; look again for what is still for sale.`,
  )
}

/**
 * Whether this wallet sent the transaction a short while ago. Payments of a wallet that is kept apart count as somebody
 * else's.
 */
function isKnownOurs(wallet: MasterWallet, txid: string): boolean {
  const note = wallet.justSent.get(txid)
  const apart = wallet.apartSourceIds()
  return note !== undefined && !note.from.some((address) => apart.has(wallet.lookupKey(address)?.sourceId ?? ''))
}
