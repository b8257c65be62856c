/*
 * Runs betting and asking against a fake wallet and canned answers from the reader. The tests
 * about betting first store a note of an unfinished bet, then press again and look at which
 * outputs reached the wallet. The one about asking presses twice at once and looks at what was
 * stored when the payment was made. Replaced requests are put back, because they would otherwise
 * answer in the next test too.
 */
import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { heardNetworkTime, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { useRequest } from '#common/request.ts'
import { allStored, readStored, writeStoredJson } from '#common/storage/storage.ts'
import { orderId } from '#people/paying/one-purchase.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { askQuestion, placeBet } from './wagers.ts'

const QUESTION = 'ab'.repeat(32)
/**
 * Stands for a signed bet. Its content is arbitrary, because the tests only compare whether the
 * same outputs come back.
 */
const OUTPUTS = [{ lockingScript: '51', satoshis: 2_000 }]

const KEPT = 'quenrix.paid.bets.v1'
/** Notes a bet whose payment may have gone out. */
const noteBet = () =>
  writeStoredJson(KEPT, [{ id: orderId(IDENTITY.address, [QUESTION, 'yes', 2_000]), at: Date.now(), said: OUTPUTS }])
/**
 * Answers every request with an open question, changed by the given fields, and returns the
 * function that undoes this.
 */
const answerWith = (more: object = {}) =>
  useRequest(async () =>
    Response.json({
      txid: QUESTION,
      q: 'Rain?',
      open: true,
      closes: unixNow() + 600,
      resolution: null,
      bets: [],
      ...more,
    }),
  )

test('a bet that may have gone out is sent again unchanged, even if the wallet was locked in between', async () => {
  noteBet()
  const putBack = answerWith()
  const facade = fakeFacade({
    wallet: { signer: { ...IDENTITY, via: 'quenrix' }, payScripts: new Failure('locked', 'The wallet is locked.') },
  })
  const bet = () => placeBet(QUESTION, 'yes', 2_000)
  // The failure must leave the note in place, or the second press would have nothing to send
  // again.
  await expect(bet()).rejects.toThrow('locked')
  // The app learns only now that this device's clock is two days behind.
  heardNetworkTime(Date.now() + 2 * 86_400_000)
  facade.set({ wallet: { payScripts: { txid: 'cd'.repeat(32), fee: 1, rawTx: '' } } })
  await bet()
  // Sets the clock right again for the tests that follow.
  heardNetworkTime(Date.now())
  putBack()
  // Both presses paid with the noted outputs, so no new bet was made.
  expect(facade.argsOf('wallet.payScripts')).toEqual([[OUTPUTS], [OUTPUTS]])
  expect(readStored(KEPT)).toBe('[]')
})

test('a question that is asked twice at once is paid for only once, and without waiting for a note of it', async () => {
  const sealed: Record<string, string>[] = []
  const putBack = useRequest(async () =>
    Response.json({ ready: true, keys: ['one', 'two', 'three'].map((name) => person(name).pub) }),
  )
  fakeFacade({
    wallet: {
      signer: { ...IDENTITY, via: 'quenrix' },
      signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: 's' }),
      payScripts: async () => {
        // Records what is noted at the moment of paying; empty lists don't count as notes.
        sealed.push(allStored((key) => key.startsWith('quenrix.paid.') && readStored(key) !== '[]'))
        return { txid: 'cd'.repeat(32), fee: 1, rawTx: '' }
      },
    },
  })
  // The closing times differ by five seconds, yet the same text makes both presses one purchase.
  await Promise.all([600, 605].map((seconds) => askQuestion('Rain?', unixNow() + seconds)))
  putBack()
  expect(sealed).toEqual([{}])
})

test.each([
  ['whose time is over', { closes: unixNow() }, IDENTITY.address, 'Your earlier bet may have gone out'],
  ['that is settled', { resolution: { outcome: 'no' } }, IDENTITY.address, 'Nothing was bet now'],
  ['after the user has switched identities', {}, '1Bob', 'nothing was'],
])('nothing is bet on a question %s', async (_, question, front, said) => {
  noteBet()
  const putBack = answerWith(question)
  const asked = [IDENTITY.address]
  // The first call gives the identity that pressed, later ones the identity in front. With "1Bob",
  // the switch thus happens in the middle of the bet.
  const signer = () => ({ ...IDENTITY, via: 'quenrix' as const, address: asked.pop() ?? front })
  const facade = fakeFacade({ wallet: { signer, payScripts: { txid: 'cd'.repeat(32), fee: 1, rawTx: '' } } })
  await expect(placeBet(QUESTION, 'yes', 2_000).finally(putBack)).rejects.toThrow(said)
  expect(facade.argsOf('wallet.payScripts')).toEqual([])
})
