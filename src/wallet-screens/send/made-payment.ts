// Payments to people and paymails, and what the user is told after a payment.
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { TypedIn } from '#common/types/facade-services.ts'
import type { SendResult } from '#common/types/payments.ts'
import { NOT_AGAIN, type Paid, wentOut } from './sent.tsx'

export type Made = { result: SendResult; to: string } | { paid: Paid }

export async function payPaymail(paymail: string, satoshis: number, typed: TypedIn): Promise<Paid> {
  const sent = await window.quenrix.paymail.send(hosts.reader, paymail, satoshis, typed)
  const { satoshis: paid, to, told, why, before } = sent
  return {
    to,
    satoshis: paid,
    before,
    told: `${groupDigits(paid)} sats sent to ${to}.`,
    ...(!told && {
      more: `Their wallet has not said it got it yet${why ? ` (${why})` : ''}; it is on chain all the same.`,
    }),
  }
}

export async function payByName(name: string, satoshis: number, typed: TypedIn): Promise<Paid> {
  const paid = (amount: number, more: string) => ({
    to: name,
    satoshis: amount,
    told: `${groupDigits(amount)} sats are on their way to ${name}.`,
    more,
  })
  try {
    const { to, before, amount } = await window.quenrix.pay.send(hosts.reader, name, satoshis, typed)
    return { ...paid(amount, 'The money arrives when they accept it.'), key: to.identityKey, before }
  } catch (error) {
    // The money went out, but the receiver could not be told. Don't show this as a failure: the user might pay again.
    if (error instanceof Failure && error.code === 'payee-untold')
      return { ...paid(satoshis, error.message), key: error.paid }
    throw error
  }
}

/** Marks a payment as one that was made earlier, at the time `before`. Nothing was paid now. */
export const asMadeBefore = (made: Made, before: number): Made =>
  'paid' in made ? { paid: { ...made.paid, before } } : { ...made, result: { ...made.result, before } }

/** The text about a payment for a user who has already left the send screen. */
export function noteOf(made: Made): string {
  const { before } = 'paid' in made ? made.paid : made.result
  if (before !== undefined) return `${wentOut(before)} ${NOT_AGAIN}`
  if ('result' in made) return `Sent ${formatBsv(made.result.satoshisSent)} BSV to ${shortMiddle(made.to)}.`
  const { told, more } = made.paid
  return more ? `${told} ${more}` : told
}
