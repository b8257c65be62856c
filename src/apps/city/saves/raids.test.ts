/*
 * Runs purchases and raids from end to end against a reader in the test's own thread, and checks
 * that a lost answer neither loses nor doubles anything. The tests share one world, one page
 * wallet and Ann's plots, so a test that swaps the wallet puts hers back at its end. Bob's city is
 * saved during setup because the raid test reads it from the chain as the defender. That test then
 * passes each result on: save, ticket, battle, signed record, listed raid.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import type { FakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { foughtRaid, startRaidBattle } from '../army/raid.ts'
import { verifyRaid } from '../army/verify.ts'
import type { CityAction } from '../sim/actions/action.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { tickCity } from '../sim/tick.ts'
import { type CityInPlay, keepCity, takeOutOfPlay } from './city-in-play.ts'
import {
  boughtFunds,
  buyCityFunds,
  checkFundsPayment,
  forgetSavedFunds,
  isFunded,
  takeBoughtFunds,
  waitingFunds,
} from './funds.ts'
import { openCity, readCityForRaid } from './open-city.ts'
import { askRaidTicket, fileRaid, readCityRaids, signRaid } from './raids.ts'
import { openReader, settlePlots } from './reader.testing.ts'
import { saveCity } from './save-city.ts'

const reader = openReader()
const { main, apps } = reader.world
const ann = person('ann')
const bob = person('bob')
const signal = new AbortController().signal
const quiet = () => {}
let facade: FakeFacade

/**
 * Clears `isNew` after opening, because `saveCity` writes nothing for a city that still has it
 * set.
 */
async function found(parcel: string, me = ann.address): Promise<CityInPlay> {
  const opened = await openCity(parcel, { me, mine: true, signal })
  if (opened.visiting) throw new Error('It is their own city.')
  opened.city.isNew = false
  return opened.city
}

const act = (city: CityInPlay, action: CityAction) => expect(applyAction(city.sim, action)).toMatchObject({ ok: true })
const wait = (city: CityInPlay, weeks: number) => {
  for (let week = 0; week < weeks; week++) tickCity(city.sim)
}

// Bob comes first because `settlePlots` also puts the holder's wallet into the page. Ann's then
// replaces his and signs for the tests below.
beforeAll(async () => {
  await settlePlots(reader, bob, ['2.0'])
  const city = await found('2.0', bob.address)
  act(city, { k: 'name', name: 'Bobtown' })
  await saveCity(city)
  takeOutOfPlay(city)
  facade = await settlePlots(reader, ann, ['1.0', '3.0'])
})
afterAll(() => reader.close())

test('money that was paid for a city arrives in its treasury, even if the answer to the payment is lost', async () => {
  const city = await found('3.0')
  const before = city.sim.funds
  // The fraction is dropped: of 5,000.9, the treasury gets 5,000.
  await takeBoughtFunds(city, (await buyCityFunds('3.0', 5_000.9)).txid)
  const { payScripts } = walletOf(reader.world, ann)
  facade.set({
    wallet: {
      payScripts: async (outputs, options) => {
        // The payment really goes out and is reported as signed before the failure, so only the
        // answer is missing.
        const sent = typeof payScripts === 'function' ? await payScripts(outputs) : payScripts
        if (sent && 'txid' in sent) options?.onSigned?.(sent)
        throw new Failure('outcome-unknown', 'No answer came.')
      },
    },
  })
  await expect(buyCityFunds('3.0', 2_000)).rejects.toThrow(/the money arrives automatically/)
  expect([city.sim.funds - before, waitingFunds(city).length]).toEqual([5_000, 1])
  await keepCity(city)
  takeOutOfPlay(city)
  const again = await found('3.0')
  expect(await takeBoughtFunds(again)).toBe(2_000)
  const neverLeft = await boughtFunds.buy({ id: '3.0', at: 1, said: { amount: 1_000 } }, async () => ({
    txid: 'f'.repeat(64),
  }))
  expect(await takeBoughtFunds(again)).toBe(0)
  expect(again.sim.funds - before).toBe(7_000)
  // Pretend that the city was saved with only the first payment. Keep the second one: this device could still lose the
  // city.
  forgetSavedFunds({ ...again, saved: 1 })
  // `saved: 1` covers only the first credit, so the 2,000 stays noted although it is already in
  // the treasury. The real save below drops it, and only the payment that never left remains.
  expect(boughtFunds.open()).toMatchObject([neverLeft, { said: { amount: 2_000 } }])
  await saveCity(again)
  expect(boughtFunds.open()).toEqual([neverLeft])

  const [txid = ''] = again.sim.txids
  // A payment counts only for the city it was made for, and its amount is checked to the dollar:
  // 5,000 passes, 5,001 does not.
  expect(await checkFundsPayment('1.0', txid)).toMatchObject({ ok: false, why: 'That payment is not for this city.' })
  expect([await isFunded('3.0', txid, 5_000), await isFunded('3.0', txid, 5_001)]).toEqual([true, false])
  facade.set({ wallet: walletOf(reader.world, ann) })
})

test('nothing is paid if the shares do not add up, the device is full, or the amount is not allowed', async () => {
  const paid = [...main.transactions()].length
  for (const odd of [-1, 1]) {
    apps.city.oddShares = odd
    await expect(buyCityFunds('1.0', 5_000)).rejects.toThrow('The payment did not add up; nothing was spent.')
  }
  apps.city.oddShares = 0
  const { payScripts } = walletOf(reader.world, ann)
  facade.set({
    wallet: {
      payScripts: (outputs, options) => {
        // If `onSigned` throws because the purchase can't be written down, the next line is never
        // reached and no payment goes out.
        options?.onSigned?.({ txid: 'e'.repeat(64), rawTx: '' })
        return typeof payScripts === 'function' ? payScripts(outputs) : Promise.reject(payScripts)
      },
    },
  })
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  await expect(buyCityFunds('1.0', 5_000)).rejects.toThrow('no room left')
  full.mockRestore()
  facade.set({ wallet: walletOf(reader.world, ann) })
  // 999.9 is under the limit of 1,000 and must not be rounded up to it.
  await expect(buyCityFunds('1.0', 999.9)).rejects.toThrow('between $1,000 and $1,000,000 at a time')
  expect([...main.transactions()]).toHaveLength(paid)
})

test('a raid is asked for, fought, filed and read back, though each answer is lost once', async () => {
  const city = await found('1.0')
  await takeBoughtFunds(city, (await buyCityFunds('1.0', 100_000)).txid)
  // Tries one place after another along row 34 until a base stands. A refusal just leads to the
  // next x, so this doesn't go through `act`, which would fail the test.
  for (let x = 4; x < 60 && !city.sim.buildings.some(({ kind }) => kind === 'base'); x++)
    applyAction(city.sim, { k: 'build', kind: 'base', x, y: 34 })
  wait(city, 40)
  act(city, { k: 'train', unit: 'militia', n: 20 })
  wait(city, 5)
  const { txid } = await saveCity(city)
  const target = await readCityForRaid('2.0', quiet, { signal })
  const ask = { attacker: '1.0', defender: '2.0', save: txid ?? '', target: target.save, army: city.sim.army }
  await expect(askRaidTicket({ ...ask, save: '' })).rejects.toThrow('save your city on chain first')
  await expect(askRaidTicket({ ...ask, target: '' })).rejects.toThrow('saved again since your army looked')

  reader.trouble('raid/ticket', 'lost')
  // The reader has already made a ticket when its answer gets lost. The same signed request is
  // then sent again, so there must be one ticket, not two.
  const ticket = await askRaidTicket(ask)
  expect([apps.city.tickets.size, ticket.army]).toEqual([1, { militia: 20, archer: 0, brute: 0 }])

  const { battle } = startRaidBattle(target.sim, ticket.edge, ticket.seed, ticket.army, city.sim.era)
  while (!battle.result) battle.step()
  const signed = await signRaid(ticket.id, foughtRaid(battle, ticket.army, city.sim.era, target.sim))
  reader.trouble('raid/file', 'lost')
  // The first call sends the record twice because an answer is lost, and the second sends it once
  // more. All three are the same signed record, so only one raid may be listed below.
  expect(await fileRaid(signed)).toEqual(await fileRaid(signed))

  const [raid] = (await readCityRaids('1.0')).by
  expect((await readCityRaids('2.0')).against).toEqual([raid])
  // The raid is checked against the saves it names, because a later save could hold a different
  // army.
  const defender = await readCityForRaid('2.0', quiet, { save: raid?.defenderSave ?? '', signal })
  const attacker = await readCityForRaid('1.0', quiet, { save: raid?.attackerSave ?? '', signal })
  expect(verifyRaid(raid ?? {}, defender.sim, attacker.sim.army, attacker.sim.era)).toEqual({ ok: true })

  const marcher = { militia: 1, archer: 0, brute: 0 }
  await expect(askRaidTicket({ ...ask, army: marcher })).rejects.toThrow('has not taken in its last raid')
  const { loot, lost } = foughtRaid(battle, ticket.army, city.sim.era, target.sim)
  act(city, { k: 'loot', raid: ticket.id, amount: loot, lost: lost.raiders })
  const saved = await saveCity(city)
  // Tickets now run out before they are issued, so the next filing is bound to be late.
  apps.city.ticketSeconds = -1
  const late = await askRaidTicket({ ...ask, save: saved.txid ?? '' })
  await expect(
    fileRaid({ ...signed, ...(await signRaid(late.id, foughtRaid(battle, ticket.army, 0, target.sim))) }),
  ).rejects.toMatchObject({ code: 'taken' })
  // A raid filed too late is still listed, and costs the raider the whole army on the ticket.
  expect((await readCityRaids('1.0')).by[1]).toMatchObject({ result: { ranOut: true }, lost: { raiders: late.army } })
})
