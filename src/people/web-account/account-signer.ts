// Lets a web account sign and encrypt like an identity in the wallet. Web accounts hold no money.
import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { kitEnvelope, kitOpen, kitTokenSeed } from '#chain/seals/repository.ts'
import { keyTag, lockDm, openSealedRoom, sealedRoomId, sealForRoom, unlockDm } from '#chain/seals/rooms.ts'
import { openForSelf, sealForSelf, selfId } from '#chain/seals/self.ts'
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { WalletGroup } from '#common/types/facade.ts'

/**
 * The functions are picked from `WalletGroup`, so their signatures follow the wallet's, and code
 * that needs only these can take either one. `pub` and `address` can also be read directly,
 * without waiting for `identityAddress`.
 */
export type AccountSigner = { pub: string; address: string } & Pick<
  WalletGroup,
  | 'identityAddress'
  | 'signRecord'
  | 'dmLock'
  | 'dmUnlock'
  | 'varnokRoomId'
  | 'varnokSeal'
  | 'varnokOpen'
  | 'varnokTag'
  | 'varnokSelfId'
  | 'varnokSelf'
  | 'varnokSelfOpen'
  | 'kitPub'
  | 'kitEnvelope'
  | 'kitOpen'
  | 'kitTokenSeed'
  | 'send'
>

/** Returns the identity for a private key, with some of the functions of `window.quenrix.wallet`. */
export function accountSigner(key: Uint8Array): AccountSigner {
  // The identity, the record signer and the `ProtoWallet` all come from the same key, so records
  // and sealed boxes belong to one identity. The functions below hold on to the key, but the
  // returned object has no field for it.
  const publicKey = publicKeyOf(key)
  const identity = { pub: toHex(publicKey), address: addressOf(publicKey) }
  const signer = signerOf(key)
  const wallet = new ProtoWallet(new PrivateKey([...key]))
  return {
    ...identity,
    identityAddress: async () => identity,
    signRecord: (record) => signRecord(signer, record),
    dmLock: (text, pub, conversation) => lockDm(wallet, text, pub, conversation),
    dmUnlock: (box, pub, conversation) => unlockDm(wallet, box, pub, conversation),
    varnokRoomId: (pub, room) => sealedRoomId(wallet, pub, room),
    // The id is derived from the same `pub` and `room` as in `varnokRoomId`, so a box can be found
    // again under the id which that function returns.
    varnokSeal: async (text, pub, room) => ({
      id: await sealedRoomId(wallet, pub, room),
      box: await sealForRoom(wallet, text, pub, room),
    }),
    varnokOpen: (box, pub, room) => openSealedRoom(wallet, box, pub, room),
    varnokTag: (pub, roomKey) => keyTag(wallet, pub, roomKey),
    varnokSelfId: () => selfId(wallet),
    varnokSelf: async (text) => ({ id: await selfId(wallet), box: await sealForSelf(wallet, text) }),
    varnokSelfOpen: (box) => openForSelf(wallet, box),
    kitPub: async () => identity.pub,
    // Inside the arrow function, the name means the imported function and not this property, so it
    // does not call itself. The same goes for `kitOpen` and `kitTokenSeed`.
    kitEnvelope: (member, repository, epoch, keys) => kitEnvelope(wallet, member, repository, epoch, keys),
    kitOpen: (sender, repository, epoch, envelopes) => kitOpen(wallet, sender, repository, epoch, envelopes),
    kitTokenSeed: (repository, epoch) => kitTokenSeed(wallet, repository, epoch),
    // Always rejects, since there is no money to send. Being async, it fails through its promise,
    // so a caller's `catch` on that promise receives the message for the user.
    send: async () => {
      const how = 'Start one in Quenrix, or ask in Varnok for an invite to one.'
      throw new Failure('invalid', `Starting a server takes a little BSV. ${how}`)
    },
  }
}
