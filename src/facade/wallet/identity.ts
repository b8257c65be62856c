// The identity by which others know the wallet, and what the wallet signs as that identity.
import { addressOf, hashOfAddress } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { encodeBrc42Path } from '#chain/keys/key-paths.ts'
import { signerOf, signRecord as signWith } from '#chain/scripts/signed-record.ts'
import { escrowSignFor, identityPubFor, seatSignFor } from '#chain/seats/signers.ts'
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { announceChanged } from '../changes.ts'
import { tellProgress } from '../progress.ts'
import { requireIdentityKey, requireWallet } from '../session.ts'
import { saveFound, saveOrTell } from './save-or-undo.ts'

const PROOFS_MAX = 32
const PROOF_FRESH_S = 600

/** Changes which wallet speaks for the user and pays. */
export async function setIdentity(sourceId: string): Promise<WalletState> {
  const engine = requireWallet()
  engine.setIdentitySource(sourceId)
  // Tell all screens, because each of them names the wallet that pays.
  announceChanged()
  announce('quenrix:yours-event', 'switchAccount')
  // Don't undo this: on a full device, the user must still get at the money in all their wallets.
  await saveOrTell('You have switched wallets')
  return engine.state()
}

export const identities = async (): Promise<Identity[]> => requireWallet().identities()

/** The identity's public key, and the address that it is known by. */
export async function identityAddress(): Promise<{ pub: string; address: string }> {
  const publicKey = publicKeyOf(requireIdentityKey())
  return { pub: toHex(publicKey), address: addressOf(publicKey) }
}

export const signer = async () => ({ ...(await identityAddress()), via: 'quenrix' }) as const

export const identityPub = async (): Promise<string> => identityPubFor(requireWallet())

export const signRecord = async <T extends { p: string }>(record: T): Promise<SignedRecord<T>> =>
  signWith(signerOf(requireIdentityKey()), record)

/**
 * Returns a proof for each address that is the user's, except the identity's own, which needs none. Looks only at the
 * first `PROOFS_MAX` addresses.
 */
export async function proveAddresses(addresses: string[], t: number): Promise<Record<string, string>> {
  const { address: own } = await identityAddress()
  const time = Math.trunc(Number(t)) || 0
  if (Math.abs(time - unixNow()) > PROOF_FRESH_S) throw new Failure('invalid', 'A proof is made for the time now.')
  const engine = requireWallet()
  const asked = (Array.isArray(addresses) ? addresses : []).slice(0, PROOFS_MAX)
  return Object.fromEntries(
    asked.flatMap((address) => {
      const proof = isAddress(address) && address !== own && engine.proveAddress(address, own, time)
      return proof ? [[address, proof]] : []
    }),
  )
}

const isAddress = (address: unknown): address is string =>
  typeof address === 'string' && hashOfAddress(address) !== null

export const escrowSign = async (request: Parameters<typeof escrowSignFor>[1]) =>
  escrowSignFor(requireWallet(), request)

export const seatSign = async (request: Parameters<typeof seatSignFor>[1]) => seatSignFor(requireWallet(), request)

/** Watches the address of a key that an app derived, and reads what came there. */
export async function rememberDerivedKey(
  protocolID: [level: 0 | 1 | 2, name: string],
  keyID: string,
  counterparty: string,
): Promise<{ added: boolean; address: string | null; state: WalletState }> {
  const engine = requireWallet()
  const added = engine.rememberDerivedKey(protocolID, keyID, counterparty)
  const identity = engine.identitySource()
  await engine.refresh(tellProgress, identity ? [identity.id] : undefined)
  await saveFound()
  const path = encodeBrc42Path(protocolID, keyID, counterparty)
  const key = engine.identitySource()?.keys.find((each) => each.path === path)
  return { added, address: key?.address ?? null, state: engine.state() }
}
