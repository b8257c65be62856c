// Seals and opens for pages, with the browser's own AES: the library writes the same bytes, but needs seconds for some
// megabytes, and the app stands still meanwhile.
import type { ProtoWallet } from '@bsv/sdk'
import { Failure } from '#common/errors.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import { type KeyArgs, needBytes, type PageArgs } from '../page-args.ts'
import { protocolOf, SEALING_PROTOCOLS } from '../permissions/protected-keys.ts'
import type { AppWalletState } from '../state.ts'

const IV_SIZE = 32
const TAG_SIZE = 16

async function aesKey({ keyDeriver }: ProtoWallet, { protocolID, keyID, counterparty = 'self' }: KeyArgs) {
  if (!keyDeriver) throw new Failure('locked', 'The wallet is locked.')
  const key = await (keyDeriver.deriveSymmetricKeyAsync?.(protocolID, keyID, counterparty) ??
    keyDeriver.deriveSymmetricKey(protocolID, keyID, counterparty))
  return crypto.subtle.importKey('raw', Uint8Array.from(key.toArray('be', 32)), 'AES-GCM', false, [
    'encrypt',
    'decrypt',
  ])
}

export async function seal(proto: ProtoWallet, key: KeyArgs, args: PageArgs): Promise<{ ciphertext: number[] }> {
  const plaintext = Uint8Array.from(needBytes(args, 'plaintext'))
  const iv = crypto.getRandomValues(new Uint8Array(IV_SIZE))
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await aesKey(proto, key), plaintext)
  return { ciphertext: listOf(iv, new Uint8Array(sealed)) }
}

export async function open(proto: ProtoWallet, key: KeyArgs, args: PageArgs): Promise<{ plaintext: number[] }> {
  const sealed = Uint8Array.from(needBytes(args, 'ciphertext'))
  const refuse = (cause?: unknown) =>
    new Failure('invalid', 'This was not sealed with that key, or it was changed since.', { cause })
  if (sealed.length < IV_SIZE + TAG_SIZE) throw refuse()
  const algorithm = { name: 'AES-GCM', iv: sealed.subarray(0, IV_SIZE) }
  const aes = await aesKey(proto, key)
  const plaintext = await crypto.subtle.decrypt(algorithm, aes, sealed.subarray(IV_SIZE)).catch((cause: unknown) => {
    throw refuse(cause)
  })
  return { plaintext: listOf(new Uint8Array(plaintext)) }
}

/** Bytes as pages take them. For some megabytes a spread needs four times as long, and the app stands still for it. */
function listOf(...parts: readonly Uint8Array[]): number[] {
  const list = new Array<number>(parts.reduce((size, part) => size + part.length, 0))
  let at = 0
  for (const part of parts) for (let i = 0; i < part.length; i++) list[at++] = part[i] ?? 0
  return list
}

/** Protocols are noted in the wallet file for good, and any page can make up new ones. */
const PROTOCOLS_PER_SITE = 100
const PROTOCOLS_OF_STRANGERS = 2_000

const nameOf = (request: Pick<PermissionRequest, 'protocolID'>): string =>
  `${request.protocolID?.[0]} ${protocolOf(request)}`

/** Notes that the site seals under this protocol. */
export function noteSealing({ storage, permissions, onChange }: AppWalletState, site: string, key: KeyArgs): void {
  // Those are asked for whoever seals with them.
  if (SEALING_PROTOCOLS.has(protocolOf(key))) return
  storage.sealed ??= []
  const protocol = nameOf(key)
  const known = storage.sealed.find((one) => one.protocol === protocol)
  if (known && (known.sites.includes(site) || known.sites.length > 1)) return
  const own = storage.sealed.filter(({ sites }) => sites.includes(site)).length
  const isFull = storage.sealed.length >= PROTOCOLS_OF_STRANGERS && !permissions.isConnected(site)
  if (own >= PROTOCOLS_PER_SITE || isFull) return
  if (known) known.sites.push(site)
  else storage.sealed.push({ protocol, sites: [site] })
  onChange()
}

/** Asks before a site opens what another one may have sealed: once for each site and protocol. */
export async function requireOpening(app: AppWalletState, site: string, key: KeyArgs): Promise<void> {
  const protocol = nameOf(key)
  const sealers = app.storage.sealed?.find((one) => one.protocol === protocol)?.sites ?? []
  const other = sealers.find((one) => one !== site)
  if (other === undefined) return
  await app.permissions.require({
    originator: site,
    action: 'others',
    protocolID: key.protocolID,
    reason: `${site} wants to open what ${other} sealed for you, or others that use the same keys.`,
  })
}
