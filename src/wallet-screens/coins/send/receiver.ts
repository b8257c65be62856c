import { MISTYPED, recipientOf } from '../../send/recipient.ts'

/**
 * Whether tokens, MNEE and collectibles can be sent to what the user typed. They need an address that begins with 1,
 * not a name.
 */
export const isBsvReceiver = (text: string): boolean => text.startsWith('1') && recipientOf(text) === 'address'

/**
 * Returns what is wrong with a typed receiver, or null. `other` is the text for everything except a mistyped address.
 */
export function receiverWarning(to: string, other: string): string | null {
  if (to === '' || isBsvReceiver(to)) return null
  return recipientOf(to) === 'mistyped' ? MISTYPED : other
}
