/*
 * Runs moveOld with faked answers and a faked wallet whose active identity changes midway, and
 * expects the move to stop before a second message is signed.
 */
import '../../../../test/page-in-node.ts'
import { afterEach, expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { moveOld } from './moving.ts'

let putBack = () => {}
afterEach(() => putBack())

test('after a switch of identities, the messages of one are not signed by the other', async () => {
  const ann = person('ann')
  const bob = person('bob')
  const said = (id: number) => ({
    id,
    mid: `${id}`.padStart(32, '0'),
    room: 'b:TEA',
    from: ann.address,
    ts: 1,
    body: 'hi',
  })
  putBack = useRequest(async (url) =>
    Response.json(url.includes('/messages') ? { messages: [said(1), said(2)] } : { token: 'token', addr: ann.address }),
  )
  // Collects what the wallet is asked to sign. Copies of old messages carry `was`, so the last
  // check can count them apart from other records.
  const signed: object[] = []
  const identity = ({ pub, address }: typeof ann) => ({ pub, address })
  const facade = fakeFacade({
    wallet: {
      identityAddress: identity(ann),
      signRecord: (record) => {
        // Bob becomes the active identity after the first message.
        if ('was' in record) facade.set({ wallet: { identityAddress: identity(bob) } })
        signed.push(record)
        return ann.signRecord(record)
      },
    },
  })
  const sealWith = { id: 'ab'.repeat(20), key: `${'A'.repeat(43)}=` }
  await expect(moveOld('b:TEA', { sealWith })).rejects.toThrow('You switched to another wallet.')
  // Both messages fit into one batch, but stillOwn is asked before each copy. The first is signed,
  // then the switch stops the second.
  expect(signed.filter((record) => 'was' in record)).toHaveLength(1)
})
