/*
 * Checks that writePost inscribes the picture of a draft once and sends the same outpoint again
 * when the post is repeated. A replaced request function notes the picture of each post and
 * refuses the first one with status 400, while the fake facade keeps the calls to the wallet for
 * counting.
 */
import '../../../test/page-in-node.ts'
import { afterEach, expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, newWalletState } from '../../../test/samples.ts'
import { EMPTY_DRAFT, writePost } from './say.ts'

let putBack = () => {}
afterEach(() => putBack())

test('a picture is paid for only once, however often its post fails', async () => {
  const posts: unknown[] = []
  putBack = useRequest(async (_, init) => {
    // Pushed before the length is read, so the first request sees a length of 1 and is the one
    // refused.
    posts.push(JSON.parse(String(init?.body)).payload.img)
    return posts.length === 1
      ? Response.json({ error: 'Not now.' }, { status: 400 })
      : Response.json({ txid: 'ab'.repeat(32) })
  })
  const outpoint = `${'cd'.repeat(32)}_0`
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      state: newWalletState(),
      signRecord: (record) => ({ ...record, pub: '', sig: '' }),
      inscribe: { outpoint, txid: 'cd'.repeat(32) } as never,
    },
  })
  // Both calls of post share this draft, and with it the same File object.
  const draft = { ...EMPTY_DRAFT, file: new File(['GIF89a'], 'fox.gif', { type: 'image/gif' }) }
  const post = () => writePost(draft, { board: 'FG', thread: null }, { anon: false, name: '', flag: '' }, () => {})
  await expect(post()).rejects.toThrow('Not now.')
  await post()
  expect(posts).toEqual([outpoint, outpoint])
  expect(facade.argsOf('wallet.inscribe')).toHaveLength(1)
})
