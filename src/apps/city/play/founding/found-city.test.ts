/*
 * Checks that money for a new city is paid once and arrives once, even if the app closes in the
 * middle. The tests put their own wallet into the facade, found a city with it, and leave that
 * call hanging after the payment is signed. takeOutOfPlay then ends the first session, and opening
 * the plot again stands for the next start of the app. From there, settleIn or a second foundCity
 * shows what became of the payment.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { person, walletOf } from '../../../../../test/person.ts'
import { newWalletState } from '../../../../../test/samples.ts'
import { takeOutOfPlay } from '../../saves/city-in-play.ts'
import { waitingFunds } from '../../saves/funds.ts'
import { openCity } from '../../saves/open-city.ts'
import { openReader, settlePlots } from '../../saves/reader.testing.ts'
import { foundCity, settleIn } from './found-city.ts'

const reader = openReader()
const ann = person('ann')
const { signal } = new AbortController()
afterAll(() => reader.close())

/**
 * Opens a plot as its holder. The check for visiting also narrows the type, so that the tests get
 * a city they can pay for.
 */
async function open(parcel = '1.0') {
  const opened = await openCity(parcel, { me: ann.address, mine: true, signal })
  if (opened.visiting) throw new Error('It is their own city.')
  return opened.city
}

test('a city whose founding was cut off gets its money and its name later, and only once', async () => {
  const facade = await settlePlots(reader, ann, ['1.0'])
  const { payScripts } = walletOf(reader.world, ann)
  const first = await open()
  // Waits for the wallet to have paid and not for foundCity, which never ends here because the
  // wallet's promise stays open.
  await new Promise<void>((hasPaid) => {
    facade.set({
      wallet: {
        payScripts: async (outputs, options) => {
          const sent = typeof payScripts === 'function' ? await payScripts(outputs) : payScripts
          // This call is the only word of the payment that the game gets before the app ends.
          if (sent && 'txid' in sent) options?.onSigned?.(sent)
          hasPaid()
          // The app ends here.
          return new Promise(() => {})
        },
      },
    })
    void foundCity(first, 'Harbor End', 20_000)
  })
  takeOutOfPlay(first)
  // While the network can't be asked about the payment, there is no city yet, and the payment waits.
  const early = await open()
  reader.silent = true
  // `chartered` is false because settleIn reports a new charter only for cities that were founded
  // before.
  expect([await settleIn(early), early.isNew]).toEqual([{ dollars: 0, chartered: false, founded: false }, true])
  reader.silent = false
  takeOutOfPlay(early)
  // The first opening takes in the 20,000 and finishes the founding. The second finds nothing more
  // to take, so the funds stay at 20,000.
  for (const dollars of [20_000, 0]) {
    const city = await open()
    expect((await settleIn(city)).dollars).toBe(dollars)
    expect([city.sim.funds, city.sim.name, city.isNew]).toEqual([20_000, 'Harbor End', false])
    takeOutOfPlay(city)
  }
})

test('a founding that was cut off is not paid for twice while the network has yet to see its payment', async () => {
  const facade = await settlePlots(reader, ann, ['2.0'])
  const { payScripts } = walletOf(reader.world, ann)
  // Counts each call to the wallet, in both sessions.
  let paid = 0
  const pay = async (...[outputs, options]: Parameters<typeof window.quenrix.wallet.payScripts>) => {
    paid++
    const sent = typeof payScripts === 'function' ? await payScripts(outputs) : payScripts
    if (!sent || !('txid' in sent)) throw new Error('This wallet always pays.')
    options?.onSigned?.(sent)
    return sent
  }
  const first = await open('2.0')
  // The app ends right after the wallet has paid, before the city hears of it.
  await new Promise<void>((hasPaid) => {
    const payScripts = async (...wish: Parameters<typeof pay>) => {
      await pay(...wish)
      hasPaid()
      return new Promise<never>(() => {})
    }
    facade.set({ wallet: { payScripts } })
    void foundCity(first, 'Harbor End', 20_000)
  })
  takeOutOfPlay(first)
  facade.set({ wallet: { payScripts: pay } })
  const city = await open('2.0')
  void reader.trouble('/funds/', 'refused')
  // checkNotPaid finds the waiting payment of the same sum and fails before the wallet is asked.
  await expect(foundCity(city, 'Harbor End', 20_000)).rejects.toThrow('Nothing was paid now')
  // The first payment still arrives through settleIn, and the count stays at 1.
  expect([(await settleIn(city)).dollars, paid]).toEqual([20_000, 1])
})

test('after a payment was turned down, the same sum cannot be paid for a day, and then counts as a new payment', async () => {
  const facade = await settlePlots(reader, ann, ['4.0'])
  const { payScripts } = walletOf(reader.world, ann)
  // The payment that the network is to turn down. Its txid is used below to check that its money
  // never counts.
  const lost = { ...reader.world.main.pay(ann.address, 20_000), fee: 0, rawTx: '' }
  const first = await open('4.0')
  await new Promise<void>((hasPaid) => {
    const payScripts: typeof window.quenrix.wallet.payScripts = async (_, options) => {
      options?.onSigned?.(lost)
      hasPaid()
      return new Promise<never>(() => {})
    }
    facade.set({ wallet: { payScripts } })
    void foundCity(first, 'Harbor End', 20_000)
  })
  takeOutOfPlay(first)
  const city = await open('4.0')
  const today = Date.now()
  // The player's clock may have been ahead when they paid.
  for (const now of [today, today - 90_000_000]) {
    // Only Date is faked, so timers and promises go on as usual. 90,000,000 ms are 25 hours, so
    // the second round has the clock at a time before the payment was made.
    vi.useFakeTimers({ toFake: ['Date'], now })
    await expect(foundCity(city, 'Harbor End', 20_000)).rejects.toThrow('Nothing was paid now')
  }
  // Now 25 hours have passed since the payment, just over the day for which the same sum is
  // refused.
  vi.setSystemTime(today + 90_000_000)
  // At the first try, the wallet returns the old payment, which was turned down. Only the second try pays.
  const answers = [async () => lost, payScripts as typeof window.quenrix.wallet.payScripts]
  // The first call answers with the old payment. Its txid is among those turned down, so
  // payForFunds calls the wallet once more. Any call after the second would get the old payment
  // again.
  facade.set({ wallet: { payScripts: async (...wish) => answers.shift()?.(...wish) ?? lost } })
  // Puts the real clock back even if the founding fails, so that later tests don't run with the
  // faked one.
  await foundCity(city, 'Harbor End', 20_000).finally(() => vi.useRealTimers())
  expect([city.sim.funds, city.sim.txids.includes(lost.txid)]).toEqual([20_000, false])
  // The payment that was turned down is still listed as waiting; the new one doesn't replace it.
  expect(waitingFunds(city)).toMatchObject([{ txid: lost.txid }])
})

test('a founding is not paid for twice while no service knows its payment yet', async () => {
  const facade = await settlePlots(reader, ann, ['5.0'])
  const first = await open('5.0')
  // A made-up txid of the usual 64 hex digits, which belongs to no payment in the reader's world.
  const paid = { txid: 'ab'.repeat(32), rawTx: '', fee: 0 }
  await new Promise<void>((hasPaid) => {
    const payScripts: typeof window.quenrix.wallet.payScripts = async (_, options) => {
      options?.onSigned?.(paid)
      hasPaid()
      return new Promise<never>(() => {})
    }
    facade.set({ wallet: { payScripts } })
    void foundCity(first, 'Harbor End', 20_000)
  })
  takeOutOfPlay(first)
  const city = await open('5.0')
  facade.set({ wallet: { state: newWalletState() } })
  await expect(foundCity(city, 'Harbor End', 20_000)).rejects.toThrow('Nothing was paid now')
  // The one call is that of the first session. The second founding failed before it reached the
  // wallet.
  expect(facade.argsOf('wallet.payScripts')).toHaveLength(1)
})

test('a city is not paid for if the user switches wallets while the network is asked whom to pay', async () => {
  const facade = await settlePlots(reader, ann, ['3.0'])
  const city = await open('3.0')
  // Not awaited yet, so that the wallet can be switched while it runs. foundCity gets as far as
  // currentSigner before its first wait, so ann is already noted as the payer when ben takes over.
  const founding = foundCity(city, 'Harbor End', 20_000)
  facade.set({ wallet: { signer: { ...person('ben'), via: 'quenrix' } } })
  await expect(founding).rejects.toThrow('You switched to another wallet')
  expect(facade.argsOf('wallet.payScripts')).toEqual([])
})
