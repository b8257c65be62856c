import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { now } from '#common/clock.ts'
import { begunPaymail, leftUntold } from './untold.ts'

test('a paymail service that was already told is not told again, and its payment is remembered for a day', () => {
  const told = (wish: string, toldAt: number, paid = 5) => ({
    payer: 'me',
    wish,
    txid: wish,
    destination: { reference: wish, outputs: [{ satoshis: paid }] },
    at: toldAt,
    toldAt,
  })
  const rows = [
    told('5 ann@host.example', now()),
    told('5 bob@host.example', now() - 90_000_000),
    // A stranger's wallet file may say so.
    told('5 eve@host.example', now(), 5_000),
  ]
  localStorage.setItem('quenrix.paymail.untold.v1', JSON.stringify(rows))
  expect(leftUntold('me')).toEqual([])
  expect(begunPaymail('me', '5 ann@host.example')).toBeTruthy()
  expect(begunPaymail('me', '5 bob@host.example')).toBeUndefined()
  expect(begunPaymail('me', '5 eve@host.example')).toBeUndefined()
})
