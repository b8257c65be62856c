// Buys tokens for sale. The price and the amount are read from the listing's own script, and the token index has to
// know the tokens. If the market says something else, nothing is bought.
import { Failure, refused } from '#common/errors.ts'
import type { TokenOffer } from '#common/types/facade-assets.ts'
import type { ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { ordLockPayout } from '../scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '../scripts/listings/ordlock-v2.ts'
import { checkReal } from '../tokens/check-real.ts'
import { tokensHome } from '../tokens/pay-tokens.ts'
import { parseBsv21 } from '../tokens/read-token.ts'
import type { TokenWallet } from '../wallet.ts'

/** If `price` is missing, the buyer pays whatever price the listing's script asks. */
type Offer = Omit<TokenOffer, 'price'> & { price?: number | null }

const payoutOfV2 = (script: string): ScriptOutput | null => {
  const lock = decodeV2(script)
  return lock && { lockingScript: lock.payoutScript, satoshis: lock.price }
}

/** The output that the buyer receives. Throws if the lock holds another token or amount than the offer says. */
function received(wallet: TokenWallet, id: string, { script, amt }: Offer): ScriptOutput {
  const sold = parseBsv21(script)
  if (sold?.op !== 'transfer' || sold.id !== id || sold.amt !== amt)
    throw refused('That listing does not hold the token and amount that the market says, so it was not bought.')
  return tokensHome(wallet, id, amt)
}

/** Buys one listing. If it is a v2 listing of the wallet itself, takes it back instead. */
export async function buyTokenListingFor(
  wallet: TokenWallet,
  { id, listing }: { id: string; listing: Offer },
): Promise<ScriptPayment> {
  const { outpoint, price, script } = listing
  const v2 = payoutOfV2(script)
  const payout = v2 ?? ordLockPayout(script)
  if (!payout) throw refused('That is not a listing this wallet can read.')
  if (typeof price === 'number' && price !== payout.satoshis)
    throw refused("The market's price does not match the listing's own lock, so it was not bought.")
  const tokens = received(wallet, id, listing)
  await checkReal(id, [listing])
  return v2
    ? wallet.sendToScripts([v2, tokens], { inputs: [{ outpoint, buyListing: true }] })
    : wallet.sendToScripts([tokens, payout], { inputs: [{ outpoint, purchase: true }] })
}

/** Buys steps of a launch, or other v2 listings, in one transaction: all of them or none. */
export async function buyLaunchStepsFor(
  wallet: TokenWallet,
  { id, steps }: { id: string; steps: readonly TokenOffer[] },
): Promise<ScriptPayment> {
  if (steps.length === 0) throw new Failure('invalid', 'Nothing to buy.')
  const payouts = steps.map(({ script, price }) => {
    const payout = payoutOfV2(script)
    if (!payout) throw refused('One of those is not a step this wallet can buy.')
    if (payout.satoshis !== price) throw refused("A step's price does not match its own lock, so nothing was bought.")
    return payout
  })
  const tokens = steps.map((step) => received(wallet, id, step))
  await checkReal(id, steps)
  const inputs = steps.map(({ outpoint }) => ({ outpoint, purchase: true }))
  return wallet.sendToScripts([...payouts, ...tokens], { inputs })
}
