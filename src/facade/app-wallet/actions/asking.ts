// What the user is asked about a page's payment: what would leave, to whom, and what else goes with it.
import { satoshisIn } from '#chain/payments/spendable.ts'
import { cleanText } from '../clean-text.ts'
import { SMALL_FEE_MAX } from '../permissions/manager.ts'
import type { Extras } from '../share/extras.ts'
import type { AppWalletState } from '../state.ts'
import { expectedFee } from './fee.ts'
import type { NamedInputs } from './named-inputs.ts'
import type { ActionRequest } from './request.ts'
import { receiversText, thingsMoved } from './things.ts'

const DESCRIPTION_SHOWN = 140

/**
 * Asks whether a payment that was allowed earlier may go out now. The user has already allowed the sum, so the amount
 * here is 0.
 */
export const requireSpending = (
  { permissions }: AppWalletState,
  originator: string,
  wants: string,
  { description }: Pick<ActionRequest, 'description'>,
): Promise<void> =>
  permissions.require({
    originator,
    action: 'spending',
    amount: 0,
    reason: `${originator} ${wants}: ${cleanText(description, DESCRIPTION_SHOWN)}`,
  })

/**
 * Asks whether the page may find out if the user holds these outputs. Even connected sites have to ask, except the
 * maker's own.
 */
export const requireLook = (
  { permissions }: AppWalletState,
  originator: string,
  { inputs }: Pick<ActionRequest, 'inputs'>,
): Promise<void> =>
  permissions.require({
    originator,
    action: 'basket',
    // A yes covers only the outputs that this payment spends, not others that the page asks about at the same time.
    basket: inputs.map(({ outpoint }) => outpoint).join(),
    always: true,
    reason: `${originator} wants to spend something, and would learn whether this wallet holds it.`,
  })

interface Asked {
  originator: string
  request: ActionRequest
  named: NamedInputs
  extras: Extras
  /** The wallets that apps may spend from. */
  sourceIds: readonly string[]
}

/**
 * Asks the user about the payment, unless they have already allowed it, and then about each basket that the page puts
 * outputs in. Returns the expected network fee.
 */
export async function requirePayment(app: AppWalletState, asked: Asked): Promise<number> {
  const { wallet, permissions } = app
  const { originator, request, named, extras, sourceIds } = asked
  const { outputs, inputs, description } = request
  // Payments to the wallet's own addresses count as spent, too: the page may get the wallet to sign for those addresses
  // later.
  const part = Math.max(0, satoshisIn(outputs) - satoshisIn(named.brought))
  const expected = expectedFee(
    {
      outputs: [...outputs, ...extras.outputs],
      signed: inputs.length,
      unlocks: named.templates.map(({ length }) => length),
    },
    wallet.feePerKb(),
  )
  const fee = expected > SMALL_FEE_MAX ? expected : 0
  const amount = part + extras.share + fee
  const words = cleanText(description, DESCRIPTION_SHOWN)
  const reason = [
    `${originator} ${leadOf(amount, fee)}`,
    amount > 0 ? receiversText(wallet, outputs) : '',
    part > 0 ? inputsText(inputs.length, named) : '',
    thingsMoved(wallet, named, outputs, sourceIds),
    words && `: ${words}`,
    extras.text,
  ].join('')
  const always = named.ownPieces.length > 0
  const { payees } = extras
  await permissions.require({ originator, action: 'spending', amount, fee: expected - fee, reason, always, payees })

  for (const { basket } of outputs)
    if (basket)
      await permissions.require({
        originator,
        action: 'basket',
        basket,
        reason: `${originator} wants to store an output in the "${cleanText(basket, 60)}" basket.`,
      })
  return expected
}

/**
 * Asks for more money if the signed payment needs a higher network fee than expected. The difference can be large: the
 * payment may need many small coins, and a page can name inputs whose unlocking scripts repeat the whole payment. For a
 * small difference, the user is only asked if the site has an allowance that does not cover it.
 */
export async function requireMoreFee(
  { permissions }: AppWalletState,
  originator: string,
  more: number,
  beforeAsking: () => void,
): Promise<void> {
  const isSmall = more <= SMALL_FEE_MAX
  const hasAllowance = permissions.forOriginator(originator).some(({ remaining }) => remaining !== undefined)
  if (more <= 0 || (isSmall && !hasAllowance)) return
  beforeAsking()
  await permissions.require({
    originator,
    action: 'spending',
    ...(isSmall ? { amount: 0, fee: more } : { amount: more }),
    reason: `The payment for ${originator} needs ${more} more satoshis for the network fee.`,
  })
}

function leadOf(amount: number, fee: number): string {
  if (amount === 0) return 'wants to broadcast a transaction paid for from your wallet (network fee only)'
  return fee === 0
    ? `wants to spend ${amount} satoshis plus the network fee`
    : `wants to spend ${amount} satoshis, ${fee} of them for the network fee of a large transaction`
}

function inputsText(count: number, { templates, brought }: NamedInputs): string {
  if (count === 0) return ''
  const what = templates.length > 0 ? 'a pool or another output it unlocks itself' : 'a listing it buys'
  const satoshis = satoshisIn(brought)
  const bringing = satoshis > 0 ? ` bringing in ${satoshis} satoshis` : ''
  return `, with ${count} ${count === 1 ? 'input' : 'inputs'} it names (an ordinal you hold, or ${what})${bringing}`
}
