// Recognises who a typed text means: an address, a person, a paymail or nobody.

import { fromBase58Check } from '#chain/keys/address.ts'
import { isPaymail } from '#common/addresses/paymail-address.ts'
import { hosts } from '#common/hosts.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import type { KnownPerson } from '#people/known-person.ts'

export type Recipient = 'nobody' | 'address' | 'paymail' | 'person' | 'test-address' | 'mistyped' | 'unknown'

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'
const ADDRESS = new RegExp(`^[13]${BASE58}{25,34}$`)
const TEST_ADDRESS = new RegExp(`^[mn]${BASE58}{25,34}$`)
const PERSON = /^([$#]?[\w\p{Nd}]{1,20}(@[a-z0-9.-]+\.[a-z]{2,})?|0[23][0-9a-f]{64})$/iu

export const isTestAddress = (text: string): boolean => TEST_ADDRESS.test(text.trim())

/** Shown if the address's checksum is wrong. */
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

/** The text in a QR code for BSV: "bitcoin:1…?sv&amount=0.3". Without "sv", the code asks for BTC. */
const BSV_CODE = /^\s*bitcoin:(\w+)\?(?:.*&)?sv\b.*$/i

/** Finds the address in the text of a QR code, or in an address with spaces. Returns any other text unchanged. */
export function typedReceiver(text: string): string {
  const bare = text.replace(BSV_CODE, '$1').replace(/\s/g, '')
  return recipientOf(bare) === 'address' ? bare : text
}

const NAME_HERE = /^[$#]?[\w\p{Nd}]{1,20}$/u

/**
 * Whether the text has the form of a name or a number on this network. If such a name is missing from the app's lists
 * of people, nobody is known by it.
 */
export const isNameHere = (text: string): boolean => NAME_HERE.test(text.trim())

/** Whether the text is a user number, in any script's digits: "#1207" or "1207". */
export const isNumber = (text: string): boolean => /^#?\p{Nd}+$/u.test(text.trim())

export function nobodyText(to: string): string {
  const way = isNumber(to)
    ? 'Check the number'
    : 'Check the name, or type their #number, which the chat shows under Members'
  return `Nobody is known as ${to} yet. ${way}.`
}

/**
 * A person's name, with what nobody else can have: "Mira, #1207", or "Mira, 1Kx9pQ…7fRa" without a number. Anybody can
 * take any name and picture.
 */
export const nameAndMark = ({ name, numbers, address }: KnownPerson): string =>
  numbers.startsWith(name) ? numbers : `${name}${endOf(name)}, ${numbers || shortAddress(address)}`

/** Arabic and Hebrew names need an invisible sign at their end: the digits that follow would stand before them. */
const endOf = (name: string): string => (/[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(name) ? '\u200e' : '')

const NAMELESS = /^(#?\d+|0[23][0-9a-f]{64})$/i

/**
 * How the screen names the receiver: as typed, or by name if the user typed the number or the key of a known person.
 */
export const receiverName = (to: string, who: KnownPerson | null): string =>
  who && NAMELESS.test(to) ? nameAndMark(who) : to

/**
 * A hint below the receiver: how the money will reach them, or what is wrong. null for a valid address or an empty
 * text.
 */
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
