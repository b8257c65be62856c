// Texts that the identity seals for one person or for itself, and opens again.
import {
  kitEnvelope as envelopeFor,
  kitOpen as openEnvelope,
  kitTokenSeed as tokenSeed,
} from '#chain/seals/repository.ts'
import { keyTag, lockDm, openSealedRoom, sealedRoomId, sealForRoom, unlockDm } from '#chain/seals/rooms.ts'
import type { SealingWallet } from '#chain/seals/seal.ts'
import { keptSalt, openForSelf, openKept, openOwn, sealForSelf, sealKept, sealOwn, selfId } from '#chain/seals/self.ts'
import { Failure } from '#common/errors.ts'
import type { SealedBox } from '#common/types/facade-wallet.ts'
import { identityWallet } from '../identity-wallet.ts'
import { identityAddress } from './identity.ts'

/** Makes `dmLock(text, …)` out of a function that takes the wallet first. */
const sealed =
  <Args extends unknown[], Result>(work: (wallet: SealingWallet, ...args: Args) => Promise<Result>) =>
  async (...args: Args): Promise<Result> =>
    work(identityWallet(), ...args)

/**
 * The wallet is looked up at each call and not when this module loads, so a call after a switch or
 * a lock works with what `identityWallet` gives then. If that throws, the caller gets a rejected
 * promise.
 */
export const dmLock = sealed(lockDm)
export const dmUnlock = sealed(unlockDm)
export const oramelSeal = sealed(sealOwn)
export const oramelOpen = sealed(openOwn)

export const varnokRoomId = sealed(sealedRoomId)
export const varnokOpen = sealed(openSealedRoom)
export const varnokTag = sealed(keyTag)
export const varnokSelfId = sealed(selfId)
export const varnokSelfOpen = sealed(openForSelf)

/**
 * The id and the box come from the same wallet, `pub` and `room`, so they belong together. The id
 * is made first: if that fails, nothing is sealed.
 */
export const varnokSeal = sealed(
  async (wallet, text: string, pub: string, room: string): Promise<SealedBox> => ({
    id: await sealedRoomId(wallet, pub, room),
    box: await sealForRoom(wallet, text, pub, room),
  }),
)

/**
 * Like `varnokSeal`, but without a key or a room, because writer and reader are the same identity.
 */
export const varnokSelf = sealed(
  async (wallet, text: string): Promise<SealedBox> => ({
    id: await selfId(wallet),
    box: await sealForSelf(wallet, text),
  }),
)

/**
 * `value` may be left out because 'salt' does not use it.
 */
export const varnokKept = sealed(
  async (wallet, what: 'salt' | 'seal' | 'open', value: string = ''): Promise<string> => {
    if (what === 'salt') return keptSalt(wallet)
    if (what === 'seal') return sealKept(wallet, value)
    if (what === 'open') return openKept(wallet, value)
    // The type allows three words, but a screen's call is not type-checked when it runs, so
    // another word can get here.
    throw new Failure('invalid', 'Quenrix does not know that.')
  },
)

export const kitPub = async (): Promise<string> => (await identityAddress()).pub
export const kitEnvelope = sealed(envelopeFor)
export const kitOpen = sealed(openEnvelope)
export const kitTokenSeed = sealed(tokenSeed)
