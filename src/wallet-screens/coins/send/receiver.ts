import { MISTYPED, recipientOf } from '../../send/recipient.ts'

/** Whether tokens and MNEE can be sent to a typed receiver: only to an address that begins with a 1, not to a name. */
export const isBsvReceiver = (text: string): boolean => text.startsWith('1') && recipientOf(text) === 'address'

/** What is wrong with a receiver, or null. `other` is the text for everything but a mistyped address. */
export function receiverWarning(to: string, other: string): string | null {
  if (to === '' || isBsvReceiver(to)) return null
  return recipientOf(to) === 'mistyped' ? MISTYPED : other
}
