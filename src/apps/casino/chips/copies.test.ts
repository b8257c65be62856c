import '../../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { allStored } from '#common/storage/storage.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { addBought, addChips, atmHandout, boughtOf, chipsOf, setChips } from './chips.ts'
import { chipCopies } from './copies.ts'
import { addTickets, arcadeRecordOf, saveArcadeRecord } from './tickets.ts'

const ann = person('ann')
const ME = ann.address

/** What the network keeps, and how it answers just now. */
let boxes: { box: string; t: number }[] = []
let answer: 'well' | 'never' | 'with a page' = 'well'
let taken = 0

beforeEach(() => {
  const { pub, address, send: _, ...wallet } = ann
  fakeFacade({ wallet })
  localStorage.clear()
  boxes = []
  answer = 'well'
  answerRequests(async (_url, init) => {
    if (answer === 'never') throw new TypeError('Failed to fetch')
    if (answer === 'with a page') return new Response('<h1>Sorry</h1>')
    if (!init?.body) return Response.json({ sealed: boxes })
    boxes.push({ box: JSON.parse(String(init.body)).box, t: ++taken })
    return Response.json({ ok: true })
  })
})
afterEach(() => answerRequests(fetch))

/** Another device of the same wallet. */
const newPhone = () => localStorage.clear()

test('chips come back from the newest copy, tickets from the newest that has them', async () => {
  setChips(ME, 5000)
  saveArcadeRecord(ME, { tickets: 30, prizes: { kite: 1 } })
  await chipCopies(ME).keepUp()
  for (const copy of [
    { v: 'casino', chips: 7000.7, bought: 'abc' },
    { v: 'casino', chips: -1 },
    { v: 'note', chips: 9 },
  ]) {
    const { box } = await ann.varnokSelf(JSON.stringify(copy))
    boxes.push({ box, t: ++taken })
  }
  boxes.push({ box: 'AAAA', t: ++taken })
  newPhone()
  const tabs = [chipCopies(ME), chipCopies(ME)]
  // Won before the others came back.
  addTickets(ME, 5)
  expect(await Promise.all(tabs.map((copies) => copies.keepUp()))).toEqual([
    'Your chips are back: $700 and 30 tickets, kept on chain.',
    null,
  ])
  expect([chipsOf(ME), boughtOf(ME), arcadeRecordOf(ME)]).toEqual([7000, 0, { tickets: 35, prizes: { kite: 1 } }])
})

test.each(['never', 'with a page'] as const)(
  'while the network answers %s, no copy hides what was bought',
  async (how) => {
    setChips(ME, 5000)
    addBought(ME, 400)
    await chipCopies(ME).keepUp()
    newPhone()
    answer = how
    const copies = chipCopies(ME)
    expect(await copies.keepUp()).toBe(null)
    atmHandout(ME)
    answer = 'well'
    await copies.save()
    expect(boxes).toHaveLength(1)
    // The app was closed meanwhile: the next opening asks again, though the device has chips now.
    expect(await chipCopies(ME).keepUp()).toBe('Your chips are back: $500, kept on chain.')
    expect([chipsOf(ME), boughtOf(ME), boxes.length]).toEqual([15_000, 400, 2])
    expect(await chipCopies(ME).keepUp()).toBe(null)
  },
)

test('what the network did not take is copied at the next chance', async () => {
  setChips(ME, 100)
  const copies = chipCopies(ME)
  await copies.keepUp()
  addChips(ME, 50)
  answer = 'never'
  await copies.save()
  answer = 'well'
  await copies.save()
  expect(boxes).toHaveLength(2)
  await chipCopies(ME).keepUp()
  expect(boxes).toHaveLength(2)
})

test.each([
  ['copied', 1],
  ['brought back', 0],
])('nothing is %s for a wallet that speaks for somebody else by now', async (_, tickets) => {
  setChips(ME, 100)
  if (tickets) saveArcadeRecord(ME, { tickets, prizes: {} })
  const copies = chipCopies(ME)
  const { pub, address, send, ...wallet } = person('ben')
  fakeFacade({ wallet })
  boxes.push({ ...(await wallet.varnokSelf(JSON.stringify({ v: 'casino', chips: 9, tickets: 9 }))), t: ++taken })
  await copies.keepUp()
  await copies.save()
  expect([boxes.length, chipsOf(ME), arcadeRecordOf(ME).tickets]).toEqual([1, 100, tickets])
})

test('an older wallet file hides no chips that were bought since, and none count twice', async () => {
  setChips(ME, 5000)
  saveArcadeRecord(ME, { tickets: 30, prizes: { kite: 1 } })
  await chipCopies(ME).keepUp()
  addChips(ME, 20)
  const file = Object.entries(allStored((key) => !key.startsWith('casino.here.')))
  const restore = () => {
    localStorage.clear()
    for (const [key, text] of file) localStorage.setItem(key, text)
  }
  // Nothing was copied since: what the file has is the newest.
  restore()
  expect([await chipCopies(ME).keepUp(), chipsOf(ME)]).toEqual([null, 5020])

  addChips(ME, 900_000)
  addBought(ME, 90_000)
  addTickets(ME, 3)
  await chipCopies(ME).save()
  restore()
  answer = 'never'
  const copies = chipCopies(ME)
  await copies.keepUp()
  // Played before the network answered.
  setChips(ME, chipsOf(ME) - 20)
  answer = 'well'
  expect(await copies.keepUp()).toBe('Your chips are back: $90,502 and 33 tickets, kept on chain.')
  await copies.keepUp()
  expect([chipsOf(ME), boughtOf(ME), arcadeRecordOf(ME)]).toEqual([
    905_000,
    90_000,
    { tickets: 33, prizes: { kite: 1 } },
  ])
})
