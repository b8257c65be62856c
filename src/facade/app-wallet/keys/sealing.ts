// Seals and opens for pages.
import type { ProtoWallet } from '@bsv/sdk'
import { cipherKeyOf, openBytes, sealBytes } from '#chain/seals/aes.ts'
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import { type KeyArgs, needBytes, type PageArgs } from '../page-args.ts'
import { protocolOf, SEALING_PROTOCOLS } from '../permissions/protected-keys.ts'
import type { AppWalletState } from '../state.ts'

/** The cipher's random bytes and its tag: an empty text, sealed. */
const SHORTEST = 32 + 16

function keyFor({ keyDeriver }: ProtoWallet, key: KeyArgs): Promise<Bytes> {
  if (!keyDeriver) throw new Failure('locked', 'The wallet is locked.')
  return cipherKeyOf(keyDeriver, key)
}

export async function seal(proto: ProtoWallet, key: KeyArgs, args: PageArgs): Promise<{ ciphertext: number[] }> {
  const plaintext = Uint8Array.from(needBytes(args, 'plaintext'))
  return { ciphertext: listOf(await sealBytes(await keyFor(proto, key), plaintext)) }
}

export async function open(proto: ProtoWallet, key: KeyArgs, args: PageArgs): Promise<{ plaintext: number[] }> {
  const sealed = Uint8Array.from(needBytes(args, 'ciphertext'))
  const refuse = (cause?: unknown) =>
    new Failure('invalid', 'This was not sealed with that key, or it was changed since.', { cause })
  if (sealed.length < SHORTEST) throw refuse()
  const plaintext = await openBytes(await keyFor(proto, key), sealed).catch((cause: unknown) => {
    throw refuse(cause)
  })
  return { plaintext: listOf(plaintext) }
}

/** Bytes as pages take them. For some megabytes a spread needs four times as long, and the app stands still for it. */
function listOf(bytes: Bytes): number[] {
  const list = new Array<number>(bytes.length)
  for (let at = 0; at < bytes.length; at++) list[at] = bytes[at] ?? 0
  return list
}

/** Protocols are noted in the wallet file for good, and any page can make up new ones. */
const PROTOCOLS_PER_SITE = 100
const PROTOCOLS_OF_STRANGERS = 2_000

const nameOf = (request: Pick<PermissionRequest, 'protocolID'>): string =>
  `${request.protocolID?.[0]} ${protocolOf(request)}`

/** Notes that the site seals under this protocol. */
export function noteSealing(app: AppWalletState, site: string, key: KeyArgs): void {
  // Those are asked for whoever seals with them.
  if (!SEALING_PROTOCOLS.has(protocolOf(key))) noteUse(app, site, nameOf(key))
}

/** Somebody who signs in at many servers, or with many people, is to have as much room as others for what they seal. */
const SIGN_IN_AT = /^2 auth(rite)? message signature /

function noteUse({ storage, permissions, onChange }: AppWalletState, site: string, protocol: string): void {
  storage.sealed ??= []
  const known = storage.sealed.find((one) => one.protocol === protocol)
  if (known && (known.sites.includes(site) || known.sites.length > 1)) return
  const isLike = (one: string) => SIGN_IN_AT.test(one) === SIGN_IN_AT.test(protocol)
  const own = storage.sealed.filter((one) => one.sites.includes(site) && isLike(one.protocol)).length
  const isFull = storage.sealed.length >= PROTOCOLS_OF_STRANGERS && !permissions.isConnected(site)
  if (own >= PROTOCOLS_PER_SITE || isFull) return
  if (known) known.sites.push(site)
  else storage.sealed.push({ protocol, sites: [site] })
  onChange()
}

/** Asks before a site opens what another one may have sealed: once for each site and protocol. */
export async function requireOpening(app: AppWalletState, site: string, key: KeyArgs): Promise<void> {
  const other = usersOf(app, nameOf(key)).find((one) => one !== site)
  if (other === undefined) return
  await app.permissions.require({
    originator: site,
    action: 'others',
    protocolID: key.protocolID,
    reason: `${site} wants to open what ${other} sealed for you, or others that use the same keys.`,
  })
}

const usersOf = ({ storage }: AppWalletState, protocol: string): readonly string[] =>
  storage.sealed?.find((one) => one.protocol === protocol)?.sites ?? []

/** Older servers call it otherwise. */
const SIGN_IN = /^2 auth(rite)? message signature$/

/**
 * Servers know the user by signatures made for them alone. A site could ask for one and hand it on: so only the first that signs in at
 * a server is not asked about. A yes holds wherever that one signs the user in: people know sites, and not their servers.
 */
export async function requireSigningFor(app: AppWalletState, site: string, key: KeyArgs): Promise<void> {
  if (!SIGN_IN.test(nameOf(key))) return
  const name = `${nameOf(key)} ${(key.counterparty ?? '').toLowerCase()}`
  const [first] = usersOf(app, name)
  if (first === undefined) noteUse(app, site, name)
  else if (first !== site)
    await app.permissions.require({
      originator: site,
      action: 'others',
      signedInBy: first,
      // The first may be the one that has no business there.
      reason: `${site} wants to sign in as you where ${first} signs you in. Both could then do there what you can.`,
    })
}
