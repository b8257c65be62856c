// MNEE dollars, as pages send them through the Yours interface.
import { mneeToAtomic } from '#chains/catalogue/mnee-amounts.ts'
import { readMneeBalances } from '#chains/catalogue/mnee-reader.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { shortened } from '../clean-text.ts'
import type { PageArgs } from '../page-args.ts'
import { checkedAddress } from '../share/config.ts'
import { type MneeSent, mneeSentBefore, sendOnce } from './mnee-tickets.ts'
import { largestFirst, shown, type YoursState } from './state.ts'

/**
 * The refusal in sendMNEE spells this limit out as text, so the two numbers have to change
 * together.
 */
const PAYEES_MAX = 20

/**
 * Rounds to five decimals, the finest step of MNEE's amounts, so 0.1 + 0.2 reads 0.3 and not
 * 0.30000000000000004.
 */
const dollars = new Intl.NumberFormat('en-US', { maximumFractionDigits: 5 })

export async function getMNEEBalance({ wallet }: YoursState) {
  const { address } = shown(wallet.identityRootKey())
  const held = await readMneeBalances([address])
  return { amount: mneeToAtomic(held.dollars), decimalAmount: held.dollars }
}

/**
 * Takes one payment or a list. Checks come first, then the search for an earlier payment, then the
 * question, and only then the sending, so a refused or declined request costs nothing.
 */
export async function sendMNEE(yours: YoursState, _: PageArgs, site: string, given: unknown): Promise<MneeSent> {
  const { wallet, parts, permissions, unheard } = yours
  const list: unknown[] = Array.isArray(given) ? given : [given]
  if (list.length < 1 || list.length > PAYEES_MAX)
    throw new Failure('invalid', 'Send MNEE to 1 to 20 addresses at once.')
  const payments = list.map((payment) => {
    const amount = Number(pick(payment, 'amount'))
    if (!(amount > 0) || !Number.isFinite(amount))
      throw new Failure('invalid', 'Each MNEE payment needs an amount above zero.')
    return { address: needAddress(pick(payment, 'address')), dollars: amount }
  })
  // Named from the checked payments, not from the page's raw value: amounts "5" and 5 both become
  // 5 and so count as the same request.
  const wish = unheard.nameOf([site, 'MNEE', payments])
  // This comes before the question, so a payment that already went out is returned without asking
  // the user again. It throws while the outcome of that payment is still unknown.
  const before = await mneeSentBefore(yours, wish)
  if (before) return before
  const total = dollars.format(payments.reduce((sum, payment) => sum + payment.dollars, 0))
  const sorted = largestFirst(payments, (payment) => payment.dollars)
  const each = sorted.map((payment) => `${dollars.format(payment.dollars)} MNEE to ${payment.address}`).join('; ')
  await permissions.confirm({
    originator: site,
    action: 'guarded',
    title: `Send ${total} MNEE?`,
    reason: `${site} wants to send ${total} MNEE (dollars), plus MNEE's own small fee: ${shortened(each, 300)}.`,
    detail:
      'MNEE is a dollar token: what is sent cannot be called back. Allow it only if you are using that site right now and asked it to pay.',
  })
  // The payments go out in the page's own order, because largestFirst sorts a copy for the
  // question only.
  return sendOnce(yours, wish, () => parts.mnee.sendMany(wallet.identityRootKey(), payments))
}

/** Returns the address if it is one. If not, throws an error that shows only the beginning of the page's text. */
export function needAddress(value: unknown): string {
  const address = checkedAddress(value)
  if (!address) throw new Failure('invalid', `"${shortened(String(value ?? ''), 40)}" is not a Bitcoin SV address.`)
  return address
}
