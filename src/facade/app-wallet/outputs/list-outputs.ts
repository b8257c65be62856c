// Lists for pages what the wallet holds. Some baskets are views of the wallet; the others hold what apps put there.
import { cleanText } from '../clean-text.ts'
import { needText, type PageArgs } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import { listCoins } from './coins.ts'
import { listKept } from './kept.ts'
import type { Listing } from './listing.ts'
import { listOneSats, listOrdinals } from './ordinals.ts'
import { listSigils } from './sigils.ts'
import { listTokens } from './tokens.ts'

type Lister = (app: AppWalletState, args: PageArgs) => Listing | Promise<Listing>

const VIEWS = new Map<string, Lister>([
  ['1sat', listOneSats],
  ['bsv21 held', listTokens],
  ['sigils', listSigils],
])
const EXACT_VIEWS = new Map<string, Lister>([
  ['ordinals', listOrdinals],
  ['assets', listOrdinals],
  ['default', listCoins],
])

export async function listOutputs(app: AppWalletState, args: PageArgs, originator: string): Promise<Listing> {
  const basket = needText(args, 'basket')
  await requireBasket(app, originator, basket, `list outputs in the ${named(basket)} basket`)
  const list = VIEWS.get(basket.trim().toLowerCase()) ?? EXACT_VIEWS.get(basket) ?? listKept
  return list(app, args)
}

/** Forgets an output that an app had put into a basket. */
export async function relinquishOutput(app: AppWalletState, args: PageArgs, originator: string) {
  const basket = needText(args, 'basket')
  await requireBasket(app, originator, basket, `remove an output from the ${named(basket)} basket`)
  const output = needText(args, 'output')
  const kept = Object.hasOwn(app.storage.baskets, output) ? app.storage.baskets[output] : undefined
  if (kept?.basket !== basket) return { relinquished: true }
  // Ask before deleting another site's entry: it may be all that says how to spend the output.
  if (kept.site !== originator)
    await app.permissions.require({
      originator,
      action: 'others',
      basket,
      ...(kept.site && { keptBy: kept.site }),
      reason: `${originator} wants to delete what ${kept.site || 'another site'} keeps for you in the ${named(basket)} basket. Its notes on how to spend it would be lost.`,
    })
  delete app.storage.baskets[output]
  app.onChange()
  return { relinquished: true }
}

const named = (basket: string): string => `"${cleanText(basket, 60)}"`

const requireBasket = (
  { permissions }: AppWalletState,
  originator: string,
  basket: string,
  wants: string,
): Promise<void> =>
  permissions.require({ originator, action: 'basket', basket, reason: `${originator} wants to ${wants}.` })
