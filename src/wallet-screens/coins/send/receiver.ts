import { MISTYPED, recipientOf } from '../../send/recipient.ts'

/** Whether tokens and MNEE can go there: to addresses that begin with a 1, never to names. */
export const isBsvReceiver = (text: string): boolean => text.startsWith('1') && recipientOf(text) === 'address'

/** What is wrong with a receiver, or null. `other` is the text for everything but a mistyped address. */
export function receiverWarning(to: string, other: string): string | null {
  if (to === '' || isBsvReceiver(to)) return null
  return recipientOf(to) === 'mistyped' ? MISTYPED : other
}
