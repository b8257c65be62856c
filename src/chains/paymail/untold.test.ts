/*
 * Puts payment notes straight into localStorage and checks how they are read back. `leftUntold`
 * shows which services still have to be told, `begunPaymail` which notes count as an earlier try.
 * All tests write the same storage key, so each replaces the list before it.
 */
import '../../../test/page-in-node.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { now } from '#common/clock.ts'
import { begunPaymail, leftUntold, notePaid, noteTried } from './untold.ts'

afterEach(() => void vi.useRealTimers())

test('a paymail service that was already told is not told again, and its payment is remembered for a day', () => {
  const told = (wish: string, toldAt: number, paid = 5) => ({
    payer: 'me',
    wish,
    txid: wish,
    destination: { reference: wish, outputs: [{ satoshis: paid }] },
    at: toldAt,
    toldAt,
  })
  // Bob's 90,000,000 ms are 25 hours, just past the day.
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
  // The outputs' sum of 5,000 is compared with the 5 asked for, not the note's own wish.
  expect(begunPaymail('me', '5 eve@host.example')).toBeUndefined()
})

test('a payment is forgotten when its paymail service refuses it on an eighth day, however long the app was closed', () => {
  vi.useFakeTimers()
  const paid = { payer: 'me', wish: '5 ann@host.example', txid: 'a', at: now(), destination: { reference: 'a' } }
  localStorage.setItem('quenrix.paymail.untold.v1', JSON.stringify([paid]))
  // Twenty failures without moving the clock use up only one day.
  const triedOn = (days: number) => {
    vi.advanceTimersByTime(days * 86_400_000)
    for (let times = 0; times < 20; times++) leftUntold('me').forEach(noteTried)
    return leftUntold('me').length
  }
  // The tries fall on days 0, 9, 409 and 410 to 414; the eighth such day drops the note.
  expect([0, 9, 400, 1, 1, 1, 1, 1].map(triedOn)).toEqual([1, 1, 1, 1, 1, 1, 1, 0])
})

test('a payer who hears of a payment while its service is being tried can make the same payment again', () => {
  const paid = { payer: 'me', wish: '5 ann@host.example', txid: 'a', at: now(), destination: { reference: 'a' } }
  localStorage.setItem('quenrix.paymail.untold.v1', JSON.stringify([paid]))
  const [tried] = leftUntold('me')
  if (!tried) throw new Error('There is no payment to tell of.')
  notePaid({ ...tried, heard: true })
  // `tried` was read before `heard` was set, so storing this copy whole would lose the mark.
  noteTried(tried)
  expect(leftUntold('me')).toMatchObject([{ heard: true }])
})
