// Keys of the identity that pages may not use freely: with some, a page could move what the user owns; with others, it
// could read what is private.
import type { ProtoWallet } from '@bsv/sdk'
import { BRC29_PROTOCOL } from '#chain/keys/key-paths.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'

/** Protocols whose keys no page may ask for by name. */
const WALLET_ONLY_PROTOCOLS = new Set([
  'quenrix site',
  // The Yours interface gives each site keys of its own under this name. With the keys of another site, a site could
  // recognise the user.
  'yours tagged key',
])

/** Only the wallet may seal with this key: it adds the addresses of every address book that it can open. */
const ADDRESS_BOOK = 'quenrix address book'

/** By protocol: what is at stake if a page signs with its keys, in the words of the warning to the user. */
const GUARDED_PROTOCOLS = new Map([
  ['onesat', 'your ordinals (your numbers, names and pictures)'],
  ['morvik lock', 'your market listings'],
  ['morvik identity', 'records signed as you (posts, your names, your profile, your balance)'],
  ['morvik escrow', 'what you bought or sold through an escrow'],
  ['morvik arbiter', 'pots that several people guard together'],
  // Payments wait in message boxes until the wallet accepts them. Until then, the wallet cannot tell which of these
  // keys hold money, so all of them are guarded.
  [BRC29_PROTOCOL[1], 'payments that people made out to you'],
  ['messagebox advertisement', 'your message box, where mail and payments reach you'],
])

/**
 * Keys that the app seals with, and what they open. A site that may use them can read what is meant only for the user.
 */
export const SEALING_PROTOCOLS = new Map([
  ['morvik dm', 'your direct messages'],
  ['varnok self', 'your notes to yourself'],
  ['varnok sealed', 'your sealed rooms'],
  ['varnok kept', 'what your chat keeps for you'],
  ['varnok room', 'your sealed rooms'],
  ['oramel memory', "your assistant's memory"],
  ['kit key', 'your code repositories'],
  ['kit token', 'your code repositories'],
  [ADDRESS_BOOK, 'the list of your addresses'],
  ['messagebox', 'your mail and payments'],
])

type KeyName = Pick<PermissionRequest, 'protocolID'>

/** The protocol's name, in the form that the key derivation uses. */
export const protocolOf = ({ protocolID }: KeyName): string => (protocolID?.[1] ?? '').trim().toLowerCase()

/** "2 auth message signature" */
export const levelAndName = (key: KeyName): string => `${key.protocolID?.[0]} ${protocolOf(key)}`

/**
 * Whether a signature under this protocol (as `levelAndName` writes it) signs the user in at a server. Older servers
 * call it "authrite".
 */
export const isSignIn = (protocol: string): boolean => /^2 auth(rite)? message signature( |$)/.test(protocol)

const SERVERS_KEY = 'quenrix.signedInAt'
const SERVERS_KEPT = 200
/** Keys of the servers where the app itself signs in as the user, the latest first; null until they are read. */
let kept: unknown[] | null = null

/** The servers are stored, because a link can open a web page before the app has signed in anywhere since its start. */
function ownServers(): unknown[] {
  if (kept) return kept
  const stored = readStoredJson(SERVERS_KEY)
  kept = Array.isArray(stored) ? stored : []
  return kept
}

function noteServer(key: unknown): void {
  if (ownServers()[0] === key) return
  kept = [key, ...ownServers().filter((one) => one !== key)].slice(0, SERVERS_KEPT)
  writeStoredJson(SERVERS_KEY, kept)
}

/**
 * Makes the app's own wallet note where it signs in. Sites, except the maker's own, must ask before they sign in at the
 * same servers.
 */
export function notingServers<Wallet extends Pick<ProtoWallet, 'createSignature'>>(wallet: Wallet): Wallet {
  const sign = wallet.createSignature.bind(wallet)
  wallet.createSignature = (args) => {
    if (isSignIn(levelAndName(args))) noteServer(args.counterparty)
    return sign(args)
  }
  return wallet
}

type KeyRequest = Pick<PermissionRequest, 'action' | 'protocolID' | 'counterparty' | 'signing' | 'opening' | 'sealing'>

const signsInAsUser = ({ counterparty = '', ...request }: KeyRequest): boolean =>
  isSignIn(levelAndName(request)) && ownServers().includes(counterparty.toLowerCase())

/** What is at stake if a page signs with the key; null if nothing is known. */
export const heldBy = (request: KeyRequest): string | null =>
  signsInAsUser(request) ? 'your mail and payments' : (GUARDED_PROTOCOLS.get(protocolOf(request)) ?? null)

export function isWalletOnly(request: KeyRequest): boolean {
  const name = protocolOf(request)
  return WALLET_ONLY_PROTOCOLS.has(name) || (request.sealing === true && name === ADDRESS_BOOK)
}

/** Whether this request needs a yes of its own, whatever else the page was allowed before. */
export function isGuarded(request: KeyRequest): boolean {
  if (request.action === 'guarded') return true
  if (request.action !== 'protocol') return false
  const name = protocolOf(request)
  return Boolean((request.signing && heldBy(request)) || (request.opening && SEALING_PROTOCOLS.has(name)))
}
