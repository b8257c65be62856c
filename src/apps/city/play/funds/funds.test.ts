/*
 * Tests which amounts a city is offered, how an unanswered payment is picked up again, and how the
 * money is checked afterwards. The tests that play a city share one reader and one person, but use
 * different parcels, so their treasuries stay apart. Within each of them the order of steps
 * matters: later expectations build on the money, the payments and the yearly limit left by
 * earlier ones.
 */
import { expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { person, walletOf } from '../../../../../test/person.ts'
import { readDeviceCity } from '../../saves/device/device-cities.ts'
import { boughtFunds, waitingFunds } from '../../saves/funds.ts'
import { openCity } from '../../saves/open-city.ts'
import { openReader, settlePlots } from '../../saves/reader.testing.ts'
import { applyAction } from '../../sim/actions/apply.ts'
import { addFunds } from '../founding/found-city.ts'
import { checkCityMoney } from './money-check.ts'
import { fundChoices, shortOfMoney } from './short-of-money.ts'

// The rows cover no limit, a limit above the largest choice, a remainder rounded down to whole
// thousands, a remainder below the smallest fixed choice, and one too small to offer.
test.each([
  [null, [5_000, 20_000, 100_000]],
  [150_000, [5_000, 20_000, 100_000]],
  [12_345, [5_000, 12_000]],
  [3_500, [3_000]],
  [800, []],
])('a city that may take in %s more is offered %j', (left, choices) => expect(fundChoices(left)).toEqual(choices))

const reader = openReader()
const ann = person('ann')
const { signal } = new AbortController()

async function newCity(parcel: string) {
  const facade = await settlePlots(reader, ann, [parcel])
  const opened = await openCity(parcel, { me: ann.address, mine: true, signal })
  if (opened.visiting) throw new Error('It is their own city.')
  // The tests add money to a city in play, so it must no longer count as one still waiting to be
  // founded.
  opened.city.isNew = false
  return { city: opened.city, facade }
}

test('a player who is short of money can add what is missing, but no more than the city may take in this year', async () => {
  const { city } = await newCity('1.0')
  const add = async () => {}
  // The third element is the action with its button label; it is absent when nothing can be
  // offered.
  const offer = (cost: number) => shortOfMoney(city.sim, cost, add)[2]?.label
  expect([offer(3_000), offer(150_000)]).toEqual(['Add $20,000 (20,000 sats)', 'Add $100,000 (100,000 sats)'])
  expect(shortOfMoney(city.sim, 3_000, null)).toEqual(['Not enough money: that costs $3,000.', 'no'])
  applyAction(city.sim, { k: 'charter' })
  // With $95,500 taken in, $4,500 of the year's limit is left, which rounds down to an offer of
  // $4,000. The city lacks 150,000 - 95,500 = $54,500.
  applyAction(city.sim, { k: 'buy', amount: 95_500, txid: 'a'.repeat(64) })
  expect(offer(150_000)).toBe('Add $4,000 (4,000 sats)')
  expect(shortOfMoney(city.sim, 150_000, add)[0]).toBe(
    'Not enough money: that costs $150,000. The city lacks $54,500, and can take in only $4,500 more this year.',
  )
  // Leaves $500 of the limit. That rounds down to 0, below the smallest payment, so the action
  // disappears even though `add` is given.
  applyAction(city.sim, { k: 'buy', amount: 4_000, txid: 'b'.repeat(64) })
  expect(shortOfMoney(city.sim, 150_000, add)).toEqual([
    'Not enough money: that costs $150,000. The city has taken in all the money it can this year; in January it can take in more.',
    'no',
  ])
  // The refusal has to come before any payment, which the empty waiting list confirms.
  await expect(addFunds(city, 5_000)).rejects.toMatchObject({ code: 'invalid' })
  expect(waitingFunds(city)).toEqual([])
})

test('after a payment without an answer, the next press looks for it instead of paying again', async () => {
  const { city, facade } = await newCity('2.0')
  const { payScripts } = walletOf(reader.world, ann)
  let paid = 0
  let earlier: string | null = null
  // Installs a wallet that counts real payments in `paid`. With `answers` false it still pays and
  // reports the signing, then throws as if the reply had been lost.
  const paying = (answers: boolean) =>
    facade.set({
      wallet: {
        payScripts: async (outputs, options) => {
          // Cleared as it is read, so the old payment is returned once and the next call really
          // pays.
          const txid = earlier
          earlier = null
          if (txid) return { txid, fee: 0, rawTx: '' }
          const sent = typeof payScripts === 'function' ? await payScripts(outputs) : payScripts
          if (!sent || !('txid' in sent)) throw new Error('Nothing was paid.')
          paid++
          options?.onSigned?.(sent)
          // The city is stored before anything is paid. So even if the app closes now, the money goes to this city.
          expect((await readDeviceCity('2.0'))?.sum?.funds).toBe(city.sim.funds)
          if (!answers) throw new Failure('outcome-unknown', 'No answer came.')
          return sent
        },
      },
    })
  const before = city.sim.funds
  paying(false)
  await expect(addFunds(city, 5_000)).rejects.toMatchObject({ code: 'outcome-unknown' })
  // The treasury has gained nothing yet, but the payment stays on the device's list for the next
  // press to find.
  expect([city.sim.funds - before, boughtFunds.open().length]).toEqual([0, 1])
  paying(true)
  // Asks for 20,000 but gets the earlier 5,000, and `paid` stays at 1: the press settled the old
  // payment instead of making a new one.
  expect([await addFunds(city, 20_000), paid, city.sim.funds - before]).toEqual([5_000, 1, 5_000])
  expect([await addFunds(city, 20_000), paid, city.sim.funds - before]).toEqual([20_000, 2, 25_000])
  expect(waitingFunds(city)).toEqual([])
  // The wallet first returns an equal payment that was cut off before. That brings no new money, so the player pays
  // after all.
  earlier = city.sim.txids.at(-1) ?? null
  expect([await addFunds(city, 20_000), paid, city.sim.funds - before]).toEqual([20_000, 3, 45_000])
  // This payment is still on the device's list, but the city already has it. It must not be taken for the new one.
  await boughtFunds.buy({ id: '2.0', at: 1, said: { amount: 5_000 } }, async () => ({ txid: city.sim.txids[0] ?? '' }))
  // The total grows by 1,000 and `paid` reaches 4, so the listed duplicate was neither credited
  // again nor taken as the answer to this press.
  expect([await addFunds(city, 1_000), paid, city.sim.funds - before]).toEqual([1_000, 4, 46_000])
  // The sum is 5,000 + 20,000 + 20,000 + 1,000 = 46,000, one entry for each of the four payments.
  expect(await checkCityMoney(city.sim)).toEqual({
    ok: true,
    text: 'Funds verified: its $46,000 was paid in sats, on chain.',
  })
  // These two entries go straight into the city's log with no payment or raid behind them, making
  // it five payments with one unproven, and one raid that can't be found.
  applyAction(city.sim, { k: 'buy', amount: 1_000, txid: 'c'.repeat(64) })
  applyAction(city.sim, { k: 'loot', raid: 'd'.repeat(32), amount: 9, lost: { militia: 0, archer: 0, brute: 0 } })
  expect((await checkCityMoney(city.sim))?.text).toBe(
    'Unverified funds: 1 of its 5 payments and 1 of its 1 raid could not be found on chain.',
  )
})
