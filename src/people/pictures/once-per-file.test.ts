/*
 * Checks that `oncePerFile` pays for the same content only once. `counted` wraps a fake way to put
 * files on chain and notes each try, so the tests can tell a new payment from a remembered one.
 * What is remembered depends on the content and the identity, and outlasts a single `put`. The
 * fake facade supplies the identity and the payments that the miners lost.
 */
import '../../../test/page-in-node.ts'
import { beforeEach, expect, test } from 'vitest'
import { Failure, type FailureCode } from '#common/errors.ts'
import type { UnsentPayment } from '#common/types/wallet.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, newWalletState } from '../../../test/samples.ts'
import { oncePerFile } from './once-per-file.ts'

const WALLET = { identityAddress: IDENTITY, state: newWalletState() }
const TXID = 'ab'.repeat(32)
/**
 * The content is the same whatever the name, so two foxes with different names count as one file.
 */
const fox = (name = 'fox.gif') => new File(['GIF89a'], name)

/**
 * Returns a `put` that fails with each of the errors in turn, and then succeeds. `names` has the name and the text of
 * each file that it tried to put on chain.
 */
function counted(...answers: Error[]) {
  // Failed tries are counted as well, so a success after one failure returns "2_0".
  const names: string[] = []
  const put = oncePerFile('tea', async (file: File, said: string) => {
    names.push(`${file.name} ${said}`)
    const answer = answers.shift()
    if (answer) throw answer
    return `${names.length}_0`
  })
  return { names, put }
}

// Without this, a fox that one test put on chain would count as paid for in the next.
beforeEach(() => localStorage.clear())

// Four files are asked for after each other or at once, but three are paid for: both foxes share
// "1_0", other bytes under the same name give "2_0", and another address pays for its own fox.
test('the same content is paid for once by each identity, also when two ask at once', async () => {
  const facade = fakeFacade({ wallet: WALLET })
  const { put, names } = counted()
  expect(await Promise.all([put(fox(), 'a'), put(fox('copy.gif'), 'b')])).toEqual(['1_0', '1_0'])
  expect(await put(new File(['GIF87a'], 'fox.gif'), 'a')).toBe('2_0')
  facade.set({ wallet: { identityAddress: { ...IDENTITY, address: '1Other' } } })
  expect(await put(fox(), 'a')).toBe('3_0')
  expect(names).toHaveLength(3)
})

const failures: [FailureCode, string][] = [
  ['short-of-coins', 'new.gif b'],
  ['declined', 'new.gif b'],
  // This payment may have gone out, so the next try must be exactly the same.
  ['outcome-unknown', 'fox.gif a'],
]
test.each(failures)('after "%s", the next try puts %s on chain', async (code, next) => {
  fakeFacade({ wallet: WALLET })
  // Only the unclear outcome comes with a txid. After the other two failures nothing was paid, so
  // the next try may use the new name and text.
  const { put, names } = counted(new Failure(code, 'It failed.', code === 'outcome-unknown' ? { txid: TXID } : {}))
  await expect(put(fox(), 'a')).rejects.toMatchObject({ code })
  expect(await put(fox('new.gif'), 'b')).toBe('2_0')
  expect(names).toEqual(['fox.gif a', next])
})

test('a file is not paid for again if the wallet says that it went out before', async () => {
  fakeFacade({ wallet: WALLET })
  // A refusal with a txid counts as success: the file is taken to be the first output of that
  // payment, and the second call makes no new try.
  const { put, names } = counted(new Failure('refused', 'The same went out.', { txid: TXID }))
  expect([await put(fox(), 'a'), await put(fox(), 'a')]).toEqual([`${TXID}_0`, `${TXID}_0`])
  expect(names).toHaveLength(1)
})

test('a file that was put on chain before the app ended is not paid for again, unless the miners lost it', async () => {
  const facade = fakeFacade({ wallet: WALLET })
  await counted().put(fox(), 'a')
  // A second `counted` knows nothing of the first, as after a restart. It still gets "1_0" and
  // tries nothing, because the result was stored.
  const next = counted()
  expect([await next.put(fox('copy.gif'), 'b'), next.names]).toEqual(['1_0', []])
  // The txid "1" is the part of "1_0" before the underscore, which is how the lost payment is
  // matched to the file.
  const lost: UnsentPayment = { txid: '1', at: 1, sent: 1, why: 'lost' }
  facade.set({ wallet: { state: { ...newWalletState(), unsent: [lost] } } })
  const last = counted()
  await last.put(fox(), 'c')
  expect(last.names).toEqual(['fox.gif c'])
})

test('a file whose payment the miners lost is put on chain again, once', async () => {
  const facade = fakeFacade({ wallet: WALLET })
  const { put } = counted()
  await put(fox(), 'a')
  const lost: UnsentPayment = { txid: '1', at: 1, sent: 1, why: 'lost' }
  facade.set({ wallet: { state: { ...newWalletState(), unsent: [lost] } } })
  // Both calls share one new payment. The third call returns "2_0" too, although "1" is still
  // listed as lost, because the file now belongs to the second payment.
  expect(await Promise.all([put(fox(), 'a'), put(fox(), 'a')])).toEqual(['2_0', '2_0'])
  expect(await put(fox(), 'a')).toBe('2_0')
})

test('the user is told in plain words that a picture was deleted or changed after they chose it', async () => {
  const gone = fox()
  // Imitates a browser whose file has gone from the disk since it was chosen: the error appears
  // only when the content is read.
  gone.arrayBuffer = () => Promise.reject(new DOMException('The object can not be found here.', 'NotFoundError'))
  await expect(counted().put(gone, 'a')).rejects.toThrow('That file could not be read. Choose it again.')
})
