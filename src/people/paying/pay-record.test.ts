import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import type { SignedRecord } from '#common/types/facade.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { payRecord } from './pay-record.ts'

test('a long record in a language without blanks is known again after a lost answer, and paid once', async () => {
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
