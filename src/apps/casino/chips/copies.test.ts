/*
 * Runs `chipCopies` against a pretend network that keeps sealed boxes in an array, and checks what
 * a player holds after changing phones, restoring a wallet file or losing the network. Device
 * state lives in `localStorage`: clearing it stands for a new phone, and putting back an earlier
 * snapshot of it stands for a restored file. Calling `chipCopies` again stands for reopening the
 * casino. Chips are in tenths of a dollar and `bought` is in dollars, so 400 bought dollars add
 * 4000 chips.
 */
import '../../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { allStored } from '#common/storage/storage.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { addBought, addChips, atmHandout, boughtOf, chipsOf, setChips } from './chips.ts'
import { chipCopies } from './copies.ts'
import { keepOwed, owedTo, payOwed } from './owed.ts'
import { creditPurchase, notePurchase, settlePurchases } from './purchases.ts'
import { addRaceBet, saveSlips, slipsOf } from './slips.ts'
import { addTickets, arcadeRecordOf, saveArcadeRecord } from './tickets.ts'

const ann = person('ann')
const ME = ann.address

/** What the network keeps, and how it answers just now. */
let boxes: { box: string; t: number }[] = []
let answer: 'well' | 'never' | 'with a page' | 'with an empty record' = 'well'
/**
 * Serves as the clock of the copies: a higher number means a later arrival, and
 * `readChipsFromChain` takes the highest as the newest.
 */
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
    if (answer === 'with an empty record') return Response.json({})
    // A request without a body reads the copies, and one with a body leaves a new one. The id in
    // the request is ignored, so whichever wallet is active is offered all the boxes.
    if (!init?.body) return Response.json({ sealed: boxes })
    boxes.push({ box: JSON.parse(String(init.body)).box, t: ++taken })
    return Response.json({ ok: true })
  })
})
afterEach(() => answerRequests(fetch))

/** Acts as if the same wallet were now on another, empty device. */
const newPhone = () => localStorage.clear()

test('a new phone gets its chips from the newest valid copy, and its tickets from the newest copy that has any', async () => {
  setChips(ME, 5000)
  saveArcadeRecord(ME, { tickets: 30, prizes: { kite: 1 } })
  await chipCopies(ME).keepUp()
  // None of these has tickets, so the search goes on to the first box for the 30. The first is
  // usable: 7000.7 is rounded down to 7000 and the unreadable `bought` becomes 0. A negative count
  // or another `v` rules out the whole copy.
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
  // These tickets are won before the earlier tickets have come back.
  addTickets(ME, 5)
  // Both tabs share one stored list of what is unread. The first empties it, so the second adds
  // nothing. The sentence names the 30 tickets that came back, not the 35 now held.
  expect(await Promise.all(tabs.map((copies) => copies.keepUp()))).toEqual([
    'Your chips are back: $700 and 30 tickets, kept on chain.',
    null,
  ])
  expect([chipsOf(ME), boughtOf(ME), arcadeRecordOf(ME)]).toEqual([7000, 0, { tickets: 35, prizes: { kite: 1 } }])
})

test.each(['never', 'with a page', 'with an empty record'] as const)(
  'a new phone copies no chips before it has read the older copy (the network answers: %s)',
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
    // The handout must not be copied yet: a box with only those 10,000 units would be newer than
    // the one with 5000 and hide it.
    expect(boxes).toHaveLength(1)
    // The app was closed before the answer came. At the next opening it asks again, although the device has chips by
    // now.
    expect(await chipCopies(ME).keepUp()).toBe('Your chips are back: $500, kept on chain.')
    expect([chipsOf(ME), boughtOf(ME), boxes.length]).toEqual([15_000, 400, 2])
    expect(await chipCopies(ME).keepUp()).toBe(null)
  },
)

test('when copying the chips fails, they are copied at the next chance', async () => {
  setChips(ME, 100)
  const copies = chipCopies(ME)
  await copies.keepUp()
  addChips(ME, 50)
  answer = 'never'
  // The failure is swallowed, but the text of the last copy is stored only after a success, so the
  // next `save` still sees a difference.
  await copies.save()
  answer = 'well'
  await copies.save()
  expect(boxes).toHaveLength(2)
  // A new `chipCopies` has no five-minute wait behind it. Only the stored text, equal to the
  // present state, prevents a third box.
  await chipCopies(ME).keepUp()
  expect(boxes).toHaveLength(2)
})

test('when two casinos copy the chips at once, the slower copy hides no chips that were bought in the meantime', async () => {
  setChips(ME, 5000)
  const one = chipCopies(ME)
  const other = chipCopies(ME)
  await one.keepUp()
  addChips(ME, 10)
  const isSlow = [true, false]
  answerRequests(async (_url, init) => {
    if (!init?.body) return Response.json({ sealed: boxes })
    if (isSlow.shift()) await new Promise((done) => setTimeout(done, 50))
    boxes.push({ box: JSON.parse(String(init.body)).box, t: ++taken })
    return Response.json({ ok: true })
  })
  const first = one.save()
  // Waits until the slow request is under way with 5010 chips, so that the purchase comes too late
  // for it. Without turns, the second copy, with 9010, would arrive first and the slow one would
  // count as the newest.
  await vi.waitUntil(() => isSlow.length < 2)
  creditPurchase({ who: ME, dollars: 400, txid: 'ab'.repeat(32) })
  await Promise.all([first, other.save()])
  newPhone()
  await chipCopies(ME).keepUp()
  expect([chipsOf(ME), boughtOf(ME)]).toEqual([9010, 400])
})

test.each([
  ['copied', 1],
  ['brought back', 0],
])('no chips are %s when the user has switched to another wallet', async (_, tickets) => {
  setChips(ME, 100)
  if (tickets) saveArcadeRecord(ME, { tickets, prizes: {} })
  const copies = chipCopies(ME)
  const { pub, address, send, ...wallet } = person('ben')
  fakeFacade({ wallet })
  // The active wallet can open this box, so only the comparison of addresses keeps its chips from
  // `ME`.
  boxes.push({ ...(await wallet.varnokSelf(JSON.stringify({ v: 'casino', chips: 9, tickets: 9 }))), t: ++taken })
  // The address check throws before the unread list is cleared. The `save` below therefore stops
  // early, and the one box is the one put there above.
  await copies.keepUp()
  await copies.save()
  expect([boxes.length, chipsOf(ME), arcadeRecordOf(ME).tickets]).toEqual([1, 100, tickets])
})

/** Keeps what a wallet file would contain now; the returned function puts it on an empty device. */
function exportFile(): () => void {
  // Without the `here` mark, `chipCopies` treats the restored chips as coming from a file and
  // looks for a newer copy.
  const file = Object.entries(allStored((key) => !key.startsWith('casino.here.')))
  return () => {
    localStorage.clear()
    for (const [key, text] of file) localStorage.setItem(key, text)
  }
}

test('after an older wallet file is restored, newer chips come back from their copy, and none count twice', async () => {
  setChips(ME, 5000)
  saveArcadeRecord(ME, { tickets: 30, prizes: { kite: 1 } })
  await chipCopies(ME).keepUp()
  addChips(ME, 20)
  const restore = exportFile()
  // Nothing was copied after the file was made, so the file has the newest state.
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
  // The player loses some chips before the network answers.
  setChips(ME, chipsOf(ME) - 20)
  answer = 'well'
  expect(await copies.keepUp()).toBe('Your chips are back: $90,502 and 33 tickets, kept on chain.')
  await copies.keepUp()
  // The device holds 5000, the copy 905,020, and the file had 5020: 5000 + 905,020 - 5020 =
  // 905,000. The loss of 20 stays, while the sentence names the full copy.
  expect([chipsOf(ME), boughtOf(ME), arcadeRecordOf(ME)]).toEqual([
    905_000,
    90_000,
    { tickets: 33, prizes: { kite: 1 } },
  ])
})

const BET = { race: 900_001, post: 3, kind: 'win', amount: 10, odds: [5, 1] } satisfies Parameters<typeof addRaceBet>[1]
const NO_SLIPS = { bets: [], tickets: [] }

test.each([
  ['was paid since', () => saveSlips(ME, NO_SLIPS), 0],
  ['is still open', () => {}, 1],
])(
  'after an older wallet file is restored, a bet that %s is there only if it still has to be paid',
  async (_, since, open) => {
    setChips(ME, 4900)
    addRaceBet(ME, BET)
    await chipCopies(ME).keepUp()
    const restore = exportFile()
    restore()
    await chipCopies(ME).keepUp()
    expect(slipsOf(ME).bets).toHaveLength(1)

    since()
    addChips(ME, 600)
    await chipCopies(ME).keepUp()
    restore()
    answer = 'never'
    await chipCopies(ME).keepUp()
    // Nobody can say yet whether the bet was paid.
    expect(slipsOf(ME)).toEqual(NO_SLIPS)
    answer = 'well'
    await chipCopies(ME).keepUp()
    // Chips are 4900 + 5500 - 4900 = 5500. Because the copy is newer than the file, the slips come
    // from the copy alone, and those set aside from the file are dropped.
    expect([chipsOf(ME), slipsOf(ME).bets.length]).toEqual([5500, open])
  },
)

test('a stake that lay on a table when the wallet file was made comes back only once', async () => {
  setChips(ME, 4000)
  keepOwed(ME, 'a casino', { dollars: 100 })
  await chipCopies(ME).keepUp()
  const restore = exportFile()
  await payOwed(ME)
  addChips(ME, 70)
  await chipCopies(ME).keepUp()
  restore()
  const copies = chipCopies(ME)
  await payOwed(ME)
  await copies.keepUp()
  // A snapshot counts the owed 100 dollars as 1000 chips, so the file stands for 5000, not 4000.
  // After the payout the sum is 5000 + 5070 - 5000 = 5070.
  expect([chipsOf(ME), owedTo(ME).dollars]).toEqual([5070, 0])

  // A device that starts with only the wallet's words gets the stake back, too.
  newPhone()
  await chipCopies(ME).keepUp()
  expect(chipsOf(ME)).toBe(5070)
})

test('a payment that was open in an older wallet file does not bring its chips a second time', async () => {
  const payments = Array.from({ length: 100 }, (_, at) => ({
    who: ME,
    dollars: 100,
    txid: `${at}`.padStart(64, '0'),
    order: `order ${at}`,
  }))
  // The file has the open note of the first payment but no chips. Its id must still be in the
  // copy's list after 99 later payments, or settling the note would add 1000 chips again.
  if (payments[0]) notePurchase(payments[0])
  const restore = exportFile()
  for (const payment of payments) creditPurchase(payment)
  await chipCopies(ME).keepUp()
  restore()
  await chipCopies(ME).keepUp()
  expect(await settlePurchases(ME, async () => 'sent')).toEqual([])
  expect(chipsOf(ME)).toBe(100_000)
})

test('chips that were bought while the network was silent stay, though another phone made the newest copy', async () => {
  setChips(ME, 5000)
  await chipCopies(ME).keepUp()
  const other = exportFile()
  answer = 'never'
  creditPurchase({ who: ME, dollars: 400, txid: 'ab'.repeat(32) })
  await chipCopies(ME).keepUp()
  const restore = exportFile()

  answer = 'well'
  other()
  await chipCopies(ME).keepUp()
  addChips(ME, 30)
  await chipCopies(ME).keepUp()
  restore()
  await chipCopies(ME).keepUp()
  // The newest copy doesn't list this payment, so its 4000 chips are not subtracted: the file
  // counts as 9000 - 4000 = 5000, and 9000 + 5030 - 5000 = 9030.
  expect([chipsOf(ME), boughtOf(ME)]).toEqual([9030, 400])
})
