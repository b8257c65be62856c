// Lets pages use keys of the identity. If a key holds something of the user's, the user is asked before the key signs.
import type { ProtoWallet } from '@bsv/sdk'
import { addressOfHash } from '#chain/keys/address.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { bytesIn, type KeyArgs, keyIn, needBytes, needText, type PageArgs, partyIn } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import { opensAnothers } from './locks.ts'
import { liesOnChain } from './looks.ts'
import { open, seal } from './sealing.ts'
import { noteSealing, requireOpening, requireSignIn } from './shared-keys.ts'
import { watchKey } from './watched.ts'

type KeyUse = Pick<PermissionRequest, 'signing' | 'opening' | 'sealing'>

/** Asks whether the site may use a key. */
const requireKey = (
  { permissions, identity }: AppWalletState,
  originator: string,
  wants: string,
  key: Pick<PermissionRequest, 'protocolID' | 'counterparty'>,
  use: KeyUse = {},
): Promise<void> =>
  permissions.require({
    originator,
    action: 'protocol',
    reason: `${originator} wants to ${wants}.`,
    counterparty: 'self',
    // A remembered yes for a guarded key only counts for this identity.
    address: identity,
    ...key,
    ...use,
  })

/** Wraps a key operation of the library's wallet, so that it first asks whether the page may use that key. */
const gated =
  <Result>(wants: string, work: (proto: ProtoWallet, key: KeyArgs, args: PageArgs) => Promise<Result>, use?: KeyUse) =>
  async (app: AppWalletState, args: PageArgs, originator: string): Promise<Result> => {
    const key = keyIn(args)
    await requireKey(app, originator, wants, key, use)
    return work(app.proto, key, args)
  }

export async function encrypt(app: AppWalletState, args: PageArgs, originator: string) {
  const key = keyIn(args)
  await requireKey(app, originator, 'encrypt data', key, { sealing: true })
  const sealed = await seal(app.proto, key, args)
  noteSealing(app, originator, key)
  return sealed
}

export async function decrypt(app: AppWalletState, args: PageArgs, originator: string) {
  const key = keyIn(args)
  await requireKey(app, originator, 'decrypt data', key, { opening: true })
  await requireOpening(app, originator, key)
  return open(app.proto, key, args)
}

export const createHmac = gated(
  'create an HMAC',
  (proto, key, args) => proto.createHmac({ ...key, data: needBytes(args, 'data') }),
  { opening: true },
)

export const verifyHmac = gated(
  'verify an HMAC',
  (proto, key, args) => proto.verifyHmac({ ...key, data: needBytes(args, 'data'), hmac: needBytes(args, 'hmac') }),
  { opening: true },
)

export const verifySignature = gated('verify a signature', (proto, key, args) =>
  proto.verifySignature({
    ...key,
    signature: needBytes(args, 'signature'),
    ...bytesToCheck(args, 'hashToDirectlyVerify'),
    ...(pick(args, 'forSelf') === true && { forSelf: true }),
  }),
)

/** Reads what the signature is for: the data itself, or its hash. */
function bytesToCheck<Name extends string>(args: PageArgs, hashName: Name): Partial<Record<Name | 'data', number[]>> {
  const hash = bytesIn(args, hashName)
  const data = bytesIn(args, 'data')
  return { ...(hash && { [hashName]: hash }), ...(data && { data }) } as Partial<Record<Name | 'data', number[]>>
}

export async function createSignature(app: AppWalletState, args: PageArgs, originator: string) {
  const key = keyIn(args)
  await requireKey(app, originator, 'sign data', key, { signing: true })
  await requireSignIn(app, originator, key)
  const signed = bytesToCheck(args, 'hashToDirectlySign')
  const held = await heldWith(app, originator, key, couldSpend(signed))
  if (held)
    await app.permissions.require({
      originator,
      action: 'guarded',
      reason:
        `${originator} wants to sign with a key that holds ${held.what}. Allow it only if you are using that ` +
        'site right now and trust it with them: a signature with this key can move them.',
      protocolID: key.protocolID,
      address: held.address,
    })
  return app.proto.createSignature({ ...key, ...signed })
}

/** Returns the hash and the address of the user's own public key. */
async function ownKey({ proto }: AppWalletState, key: KeyArgs) {
  const { publicKey } = await proto.getPublicKey({ ...key, forSelf: true })
  const hash = hash160(fromHex(publicKey))
  return { hash, address: addressOfHash(hash) }
}

/**
 * Returns what is at a key, or null if nothing is known to be there. Only asks the chain if the signature could spend
 * something (`mayMove`). If the chain can't be read, assumes that something is there.
 */
async function heldWith(app: AppWalletState, originator: string, key: KeyArgs, mayMove: boolean) {
  // The library signs for "anyone" when no counterparty is named.
  const { hash, address } = await ownKey(app, { counterparty: 'anyone', ...key })
  // Any key can hold coins: a page may have given it out as an address.
  const coins = { address, what: 'coins or pieces of yours' }
  if (app.paidTo.has(address) || liesSomethingAt(app.wallet, address)) return coins
  if (!mayMove) return null
  if (await opensAnothers(app, originator, toHex(hash)))
    return { address, what: 'money or tokens that another site keeps for you' }
  return (await liesOnChain(app, originator, address)) ? coins : null
}

/**
 * Whether the signature could spend something: only if the page brings a hash to sign directly, or data of 32 bytes,
 * which could itself be the hash of a payment.
 */
const couldSpend = ({ data, hashToDirectlySign }: { data?: number[]; hashToDirectlySign?: number[] }): boolean =>
  hashToDirectlySign !== undefined || data?.length === 32

/** Whether the wallet knows of anything at the address. */
function liesSomethingAt(wallet: MasterWallet, address: string): boolean {
  const { utxos, ordinals, sigils, tokens, unknown, held } = wallet
  return held.has(address) || [utxos, ordinals, sigils, tokens, unknown].some((list) => list.some(isAt(address)))
}

const isAt =
  (address: string) =>
  (thing: { address: string }): boolean =>
    thing.address === address

const requireIdentity = (
  { permissions }: AppWalletState,
  originator: string,
  key: Pick<PermissionRequest, 'protocolID'> = {},
): Promise<void> =>
  permissions.require({
    originator,
    action: 'identity',
    reason: `${originator} wants to see your identity key.`,
    ...key,
  })

export async function getPublicKey(app: AppWalletState, args: PageArgs, originator: string) {
  if (pick(args, 'identityKey') === true) {
    await requireIdentity(app, originator)
    return app.proto.getPublicKey({ identityKey: true })
  }
  const key = keyIn(args)
  const forSelf = pick(args, 'forSelf') === true
  const { counterparty = 'self' } = key
  // A key of the other person, together with the user's own key of the same name, gives away the identity key. So
  // before a page gets such a key, ask whether it may know the identity.
  if (forSelf || counterparty === 'self') await requireKey(app, originator, 'derive a public key', key)
  else await requireIdentity(app, originator, { protocolID: key.protocolID })
  const answer = await app.proto.getPublicKey({ ...key, ...(forSelf && { forSelf }) })
  // The page may give this key out as an address of the user, so the wallet must look for money there.
  const isOwn = forSelf || counterparty === 'self' || counterparty === 'anyone'
  if (isOwn && (await watchKey(app, originator, key, async () => (await ownKey(app, key)).address))) app.onChange()
  return answer
}

/**
 * Reveals the secret that the user shares with another person. It opens everything that the two ever sealed for each
 * other. If a page passes one of the user's own public keys as that person, the secret even opens what the user sealed
 * for themselves. So even trusted sites have to ask, except the maker's own.
 */
export async function revealCounterpartyKeyLinkage(app: AppWalletState, args: PageArgs, originator: string) {
  const counterparty = personIn(args, 'counterparty')
  const verifier = personIn(args, 'verifier')
  await app.permissions.require({
    originator,
    action: 'guarded',
    always: true,
    title: 'Reveal what you share with somebody?',
    reason: `${originator} wants to reveal key linkage for auditing. Anyone who gets it can read every sealed message between you and the person with the key ${counterparty.slice(0, 12)}…, and a dishonest site could read everything that is sealed for you.`,
  })
  return app.proto.revealCounterpartyKeyLinkage({ counterparty, verifier })
}

export async function revealSpecificKeyLinkage(app: AppWalletState, args: PageArgs, originator: string) {
  const { protocolID, keyID } = keyIn(args)
  const { counterparty = 'self' } = partyIn(args)
  const verifier = personIn(args, 'verifier')
  await app.permissions.require({
    originator,
    action: 'identity',
    reason: `${originator} wants to reveal a specific key linkage.`,
    protocolID,
  })
  return app.proto.revealSpecificKeyLinkage({ protocolID, keyID, counterparty, verifier })
}

function personIn(args: PageArgs, name: string): string {
  const key = needText(args, name)
  if (!/^0[23][0-9a-f]{64}$/i.test(key)) throw new Failure('invalid', `"${name}" must be a public key.`)
  return key
}
