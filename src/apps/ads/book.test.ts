// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { book } from './book.ts'
import { Rates } from './rates.ts'

const TXID = 'ab'.repeat(32)
const RATES = { rates: { square: { satsPerMinute: 5, w: 300, h: 300 } }, payTo: IDENTITY.address, boards: [] }

test('the picture of a booking that could not be paid is paid for once', async () => {
  const putBack = answerRequests(async (url) => Response.json(url.includes('/ads/rates') ? RATES : {}))
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }),
      payScripts: { txid: TXID } as never,
      send: new Failure('short-of-coins', 'Not enough.'),
    },
  })
  const rates = readAs(Rates, RATES)
  if (!rates) throw new Error('These are no rates.')
  const form = { shape: 'square', where: '', minutes: 60, url: 'https://a.example', html: '', alt: '' } as const
  const picture = { bytes: new Uint8Array(300_000), type: 'image/gif' }
  const pay = () => book(form, picture, rates, [], () => {})
  await expect(pay()).rejects.toThrow('Not enough.')
  facade.set({ wallet: { send: { txid: TXID } as never } })
  expect(await pay()).toEqual({ txid: TXID })
  expect(facade.argsOf('wallet.payScripts')).toHaveLength(1)
  await pay()
  expect(facade.argsOf('wallet.payScripts')).toHaveLength(2)
  putBack()
})
