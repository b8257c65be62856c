import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import type { SignedRecord } from '#common/types/facade.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { payRecord } from './pay-record.ts'

test('a long record is recognised after a lost answer, and paid once', async () => {
  const payScripts = vi.fn(async (_: unknown) => ({ txid: 'ab' }))
  payScripts.mockRejectedValueOnce(new Error('no answer'))
  fakeFacade({ wallet: { payScripts } as never })
  const signed = (t: number) =>
    ({ p: 'morvik-profile', bio: 'สวัสดีครับ'.repeat(60), t, sig: `${t}` }) as unknown as SignedRecord
  const carrying = (lockingScript: string) => [{ lockingScript, satoshis: 0 }]

  await expect(payRecord(signed(1), carrying('aa'))).rejects.toThrow('no answer')
  await payRecord(signed(2), carrying('bb'))
  expect(payScripts.mock.calls).toEqual([[carrying('aa')], [carrying('aa')]])
})

test('a record whose answer is lost is recognised, even if an earlier one was paid in the meantime', async () => {
  const carrying = (lockingScript: string) => [{ lockingScript, satoshis: 0 }]
  const signed = (text: string, t: number) => ({ p: 'morvik-post', text, t, sig: `${t}` }) as unknown as SignedRecord
  let answerFirst = () => {}
  let loseSecond = () => {}
  const payScripts = vi.fn(async (_: unknown) => ({ txid: 'ab' }))
  payScripts.mockReturnValueOnce(new Promise((done) => (answerFirst = () => done({ txid: 'cd' }))))
  payScripts.mockReturnValueOnce(new Promise((_, fail) => (loseSecond = () => fail(new Error('no answer')))))
  fakeFacade({ wallet: { payScripts } as never })

  const tea = payRecord(signed('tea', 1), carrying('aa'))
  const cake = payRecord(signed('cake', 2), carrying('bb'))
  answerFirst()
  await tea
  loseSecond()
  await expect(cake).rejects.toThrow('no answer')
  await payRecord(signed('cake', 3), carrying('cc'))
  expect(payScripts.mock.lastCall).toEqual([carrying('bb')])
})
