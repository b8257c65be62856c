// Who a typed text names, which decides how the money goes there.

import { fromBase58Check } from '#chain/keys/address.ts'
import { isPaymail } from '#common/addresses/paymail-address.ts'
import { hosts } from '#common/hosts.ts'
import type { KnownPerson } from '#people/known-person.ts'

export type Recipient = 'nobody' | 'address' | 'paymail' | 'person' | 'test-address' | 'mistyped' | 'unknown'

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'
const ADDRESS = new RegExp(`^[13]${BASE58}{25,34}$`)
const TEST_ADDRESS = new RegExp(`^[mn]${BASE58}{25,34}$`)
const PERSON = /^([$#]?\w{1,20}(@[a-z0-9.-]+\.[a-z]{2,})?|0[23][0-9a-f]{64})$/i

export const isTestAddress = (text: string): boolean => TEST_ADDRESS.test(text.trim())

/** An address has a checksum: one wrong letter shows. */
export const MISTYPED = 'That is not a valid Bitcoin SV address: a letter is wrong or missing. Copy it again.'

/** What kind of receiver the text is. */
export function recipientOf(text: string): Recipient {
  const to = text.trim()
  if (!to) return 'nobody'
  if (ADDRESS.test(to)) return fromBase58Check(to) ? 'address' : 'mistyped'
  if (isPaymail(to)) return 'paymail'
  if (PERSON.test(to)) return 'person'
  return isTestAddress(to) ? 'test-address' : 'unknown'
}

/** What a QR code holds ("bitcoin:1…?sv&amount=0.3"). Without "sv" it asks for BTC. */
const BSV_CODE = /^\s*bitcoin:(\w+)\?(?:.*&)?sv\b.*$/i

/**
 * Returns the address alone if the text is one in groups of four, as people read it out, or in the form of a QR code.
 * Any other text is returned as it is.
 */
export function typedReceiver(text: string): string {
  const bare = text.replace(BSV_CODE, '$1').replace(/\s/g, '')
  return recipientOf(bare) === 'address' ? bare : text
}

const NAME_HERE = /^[$#]?\w{1,20}$/

/** Whether the text is a name or a number of this network, where everybody who has one is known. */
export const isNameHere = (text: string): boolean => NAME_HERE.test(text.trim())

export function nobodyText(to: string): string {
  const way = /^#?\d+$/.test(to)
    ? 'Check the number'
    : 'Check the name, or type the #number beside it in the chat’s Members'
  return `Nobody is known as ${to} yet. ${way}.`
}

/** "Mira, #1207"; if the number is the name, it appears only once. */
export const nameAndNumber = ({ name, number }: KnownPerson): string =>
  number === null || name === `#${number}` ? name : `${name}, #${number}`

const NAMELESS = /^(#?\d+|0[23][0-9a-f]{64})$/i

/** The receiver as typed. If that was a number or a key, and the person is known, it is their name and number instead. */
export const receiverName = (to: string, who: KnownPerson | null): string =>
  who && NAMELESS.test(to) ? nameAndNumber(who) : to

/** Says how the money will go to the receiver, or why it can't; null for an address, or if nothing is typed. */
export function recipientText(kind: Recipient, to: string): string | null {
  switch (kind) {
    case 'paymail':
      return `Pays the paymail ${to}: it goes straight to their wallet.`
    case 'person':
      return `Pays ${to} by PeerPay: it waits in their wallet until they accept it.`
    case 'test-address':
      return "That is an address on BSV's test network. Only test BSV can go there."
    case 'mistyped':
      return MISTYPED
    case 'unknown':
      if (/^bitcoin:/i.test(to) && !BSV_CODE.test(to))
        return 'That code asks for BTC, another coin. Ask for a Bitcoin SV address, or type a name, #number or paymail.'
      return `That is not a Bitcoin SV address or a person. An address starts with a 1; a person is a name, #number, name@${hosts.mailDomains[0]} or a paymail (name@domain).`
    default:
      return null
  }
}
