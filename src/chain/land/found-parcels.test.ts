/*
 * Runs `foundParcels` against a scripted reader and a payer that sends nothing, and checks what is
 * paid, skipped, founded or left waiting. Most cases go through `found`, which answers each kind
 * of request from the plots asked for, those that a stranger holds, and a queue of lists of one's
 * own deeds. Payment notes can outlast a single call, and one test relies on that, so plots that
 * are paid for in one test should not be used in another.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { phone, usePhone } from '#phone/phone.ts'
import { person, personKey } from '../../../test/person.ts'
import { notePayees } from '../payments/known-payees.ts'
import { signerOf } from '../scripts/signed-record.ts'
import { foundParcels } from './found-parcels.ts'

test('if even the smallest of several payments for plots would go to a stranger, nothing is paid before the user agrees', async () => {
  const [one = '', two = '', house = '', stranger = ''] = ['one', 'two', 'house', 'x'].map(
    (name) => person(name).address,
  )
  notePayees('house land', [one, two, house])
  // The quote names three known addresses as the network, yet its payment goes to a fourth that
  // was not noted as a payee. That mismatch is what the user must be asked about.
  const quote = {
    district: 1,
    priceSats: 1_000,
    network: { one, two, house },
    pays: [{ address: stranger, sats: 1_000 }],
  }
  answerRequests(async (url) => Response.json(url.includes('/founded/') ? { deeds: [] } : quote))
  const confirm = vi.fn(async () => false)
  usePhone({ dialogs: { ...phone.dialogs, confirm } })
  const payMany = vi.fn()
  const payer = {
    receiveAddress: async () => one,
    refresh: async () => {},
    payScripts: vi.fn(),
    payMany,
    isFollowed: () => false,
  }

  // A payment holds at most 1,000 deeds, so 1,001 plots need a second one for the last plot.
  const parcels = Array.from({ length: 1_001 }, (_, at) => `1.${at}`)
  const founding = foundParcels('https://reader.example', signerOf(personKey('ann')), payer, parcels, () => {}, false)
  await expect(founding).rejects.toThrow('Nothing was paid')
  expect(confirm).toHaveBeenCalledOnce()
  expect(payMany).not.toHaveBeenCalled()
})

/**
 * Counts across calls of `found`, so that payments get different txids: the first is 64 ones, the
 * second 64 twos. The length is right for up to nine payments.
 */
let payments = 0

/**
 * Founds plots for 1,000 satoshis each. A stranger holds some plots. `lists` are the plots that the reader lists as
 * one's own, one list for each answer; null for an answer that is lost. The last one repeats.
 */
async function found(asked: string[], strangers: readonly string[], lists: (readonly string[] | null)[]) {
  const house = person('house').address
  notePayees('house land', [house])
  const founderOf = (parcel: string) => (strangers.includes(parcel) ? person('x').address : null)
  answerRequests(async (url) => {
    const [, parcel] = /\/parcel\/([\d.]+)/.exec(url) ?? []
    // 9.0 is free but was not asked for, so it must not add to what is paid.
    if (url.includes('/free?')) return Response.json({ parcels: [...asked.filter((id) => !founderOf(id)), '9.0'] })
    const [, district] = /\/parcels\/(\d+)/.exec(url) ?? []
    // The reader lists the first 200 plots of a district.
    const rows = asked.filter((id) => Number(id.split('.')[1]) < 200)
    if (district) return Response.json({ parcels: rows.map((id) => ({ parcel: id, founder: founderOf(id) })) })
    if (parcel) {
      const founder = founderOf(parcel)
      return Response.json({ district: 1, priceSats: 1_000, payTo: house, founded: founder !== null, founder })
    }
    if (!url.includes('/founded/')) return new Response()
    // Takes one list for each answer until a single one is left, which then stays. A null becomes
    // status 503 below.
    const own = lists.length > 1 ? lists.shift() : lists[0]
    return own ? Response.json({ deeds: own.map((parcel) => ({ parcel })) }) : new Response('', { status: 503 })
  })
  const payMany = async () => ({ results: [{ txid: String(++payments).repeat(64), rawTx: '' }], fee: 1 })
  const payer = {
    receiveAddress: async () => house,
    refresh: async () => {},
    payScripts: vi.fn(),
    payMany,
    isFollowed: () => false,
  }
  // Timers move on by themselves, so the wait before the reader is asked a second time takes no
  // real time. The date stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
  return foundParcels('https://reader.example', signerOf(personKey('ann')), payer, asked, () => {}, false).finally(() =>
    vi.useRealTimers(),
  )
}

// Two of three plots are paid for, at 1,000 satoshis each. In the second row the indexes are past
// 200, so the district's list is empty and cannot show that 5.301 is taken.
test.each([
  [['2.0', '2.1', '2.2'], '2.1'],
  [['5.300', '5.301', '5.302'], '5.301'],
])('of the plots %j, %s is not paid for, because somebody else has founded it', async (asked, taken) => {
  expect(await found(asked, [taken], [[]])).toMatchObject({ paid: 2_000, skipped: [taken] })
})

test('plots that the reader has listed once count as founded, although its next answer is lost', async () => {
  // The first answer is read before paying and the second after it. As 3.1 is missing there, the
  // reader is asked once more, and that answer is lost.
  expect(await found(['3.0', '3.1'], [], [[], ['3.0'], null])).toMatchObject({ founded: ['3.0'], waiting: ['3.1'] })
})

test('a plot that a stranger founded first is reported as theirs, even if a newer payment is still unread', async () => {
  expect(await found(['4.0'], [], [[]])).toMatchObject({ waiting: ['4.0'] })
  // 4.0 is still noted from the first call, so only 4.1 is paid for now. The reader names no
  // founder for 4.1, which rules out asking about other plots of that same payment; 4.0 has a
  // different txid, so it is still asked about.
  expect(await found(['4.0', '4.1'], ['4.0'], [[]])).toMatchObject({ skipped: ['4.0'], waiting: ['4.1'] })
})

test('a full device causes no error if all of the plots are founded already', async () => {
  const full = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: full, removeItem: () => {} })
  // 5.0 is listed from the first answer on, so there is no payment to note and the full storage
  // does not matter.
  expect(await found(['5.0'], [], [['5.0']])).toMatchObject({ founded: ['5.0'], paid: 0 })
  vi.unstubAllGlobals()
})
