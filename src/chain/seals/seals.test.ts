import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { kitEnvelope, kitOpen } from './repository.ts'
import { handKeys, keyTag, lockDm, openSealedRoom, sealedRoomId, sealForRoom, unlockDm } from './rooms.ts'
import { openText, sealText } from './seal.ts'
import { openForSelf, openOwn, sealForSelf, sealOwn, selfId } from './self.ts'

const party = (number: number) => {
  const key = new PrivateKey(number)
  return { wallet: new ProtoWallet(key), pub: key.toPublicKey().toString(), addr: key.toAddress() }
}
const ann = party(5)
const bob = party(6)
const carl = party(7)
const ROOM = 'dm:a:b'
const REPOSITORY = 'ab'.repeat(32)

test('two people can read what they seal for each other, and find it under the same name', async () => {
  const box = await lockDm(ann.wallet, 'Grüße', bob.pub, ROOM)
  expect(await unlockDm(bob.wallet, box, ann.pub, ROOM)).toBe('Grüße')
  await expect(unlockDm(carl.wallet, box, ann.pub, ROOM)).rejects.toThrow()
  expect(await openSealedRoom(bob.wallet, await sealForRoom(ann.wallet, 'x', bob.pub, ROOM), ann.pub, ROOM)).toBe('x')
  expect(await sealedRoomId(ann.wallet, bob.pub, ROOM)).toBe(await sealedRoomId(bob.wallet, ann.pub, ROOM))
  expect(await openForSelf(ann.wallet, await sealForSelf(ann.wallet, 'mine'))).toBe('mine')
  expect(await selfId(ann.wallet)).toMatch(/^[0-9a-f]{40}$/)
})

test('each member finds and opens their own envelope with a room’s key', async () => {
  const key = Uint8Array.from({ length: 32 }, (_, i) => i)
  const { e, envelopes } = await handKeys([ann, bob], 'b:TEA/green', 2.7, key)
  const own = envelopes.find(({ to }) => to === bob.addr)
  expect(await keyTag(bob.wallet, e, 'b:TEA/green#2')).toBe(own?.tag)
  expect(await unlockDm(bob.wallet, own?.box ?? '', e, 'b:TEA/green#2')).toBe(Buffer.from(key).toString('base64'))

  const refused = [
    [[bob], 'TEA', 1, key, "not a sealed room's key"],
    [[bob], 'b:TEA', 0, key, "not a sealed room's key"],
    [[bob], 'b:TEA', 1, key.slice(1), "a room's key is 32 bytes"],
    [[], 'b:TEA', 1, key, 'nobody to hand it to'],
    [[bob, { ...ann, pub: '02ab' }], 'b:TEA', 1, key, 'there is no key to lock this message to'],
  ] as const
  for (const [members, room, epoch, secret, why] of refused)
    await expect(handKeys(members, room, epoch, secret)).rejects.toThrow(why)
})

test('only the member for whom a repository’s keys are sealed can open them', async () => {
  const envelope = { epoch: 3, ...(await kitEnvelope(ann.wallet, bob.pub, REPOSITORY, 3, 'k1 k2')) }
  expect(await kitOpen(bob.wallet, ann.pub, REPOSITORY, 3, [{ ...envelope, epoch: 2 }, envelope])).toBe('k1 k2')
  expect(await kitOpen(carl.wallet, ann.pub, REPOSITORY, 3, [envelope])).toBeNull()
  await expect(kitOpen(bob.wallet, ann.pub, REPOSITORY, 100_001, [])).rejects.toThrow('which key?')
})

test.each([
  ['a'.repeat(1201), ROOM, 'too long to send encrypted'],
  ['a', 'global', 'that is not a conversation'],
  ['a', `dm:${'a'.repeat(118)}`, 'that is not a conversation'],
])('a message to $1 is not sealed: $2', async (text, room, why) => {
  await expect(lockDm(ann.wallet, text, bob.pub, room)).rejects.toThrow(why)
})

test('a text that the browser seals can be opened by the BSV library, and the other way round', async () => {
  const own = { protocolID: [2, 'oramel memory'] as [2, string], keyID: '1', counterparty: 'self' }
  expect(await openText(ann.wallet, own, await sealOwn(ann.wallet, 'Grüße'))).toBe('Grüße')
  expect(await openOwn(ann.wallet, await sealText(ann.wallet, own, 'Grüße'))).toBe('Grüße')
  await expect(openOwn(bob.wallet, await sealOwn(ann.wallet, 'Grüße'))).rejects.toThrow()
})
