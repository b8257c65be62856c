// A race and a lotto draw that the next block decides. It comes while the casino is closed, and they pay when it is
// next opened.
import { expect, test } from 'vitest'
import type { CasinoSlips } from '#apps/casino/chips/slips.ts'
import { layoutChipRack } from '#apps/casino/draw/felt/chips.ts'
import { raceCardLayout } from '#apps/casino/draw/games/race-book.ts'
import type { PlayArea } from '#apps/casino/draw/games/view.ts'
import { lottoDraw, lottoReturn } from '#apps/casino/rules/lotto.ts'
import { raceBetReturn, raceField, raceFinish } from '#apps/casino/rules/races.ts'
import { unlock } from './drive/app-driver.ts'
import { chips, enterCasino, type Place, press, reach, ride, takePlayChips, tap } from './drive/casino-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * With both hashes fixed, the test can work out the winner before it bets: the first one sets the
 * field of the race, the second its finish and the lotto draw.
 */
const BEFORE = 'a'.repeat(64)
const DECIDING = 'b'.repeat(64)

/**
 * The card of prices ends 3 above the chip rack, so the rack has to be laid out first.
 */
const card = (area: PlayArea) => {
  const rack = layoutChipRack(area.w, area.bottom, [1, 5, 25, 100])
  return { rack, prices: raceCardLayout({ ...area, bottom: rack.box.y - 3 }).prices }
}
const chipOf =
  (value: number): Place =>
  (area) => {
    const { x = 0, y = 0 } = card(area).rack.slots.find((slot) => slot.value === value) ?? {}
    return [x + 11, y + 11]
  }
const priceOf =
  (id: string): Place =>
  (area) => {
    const { x = 0, y = 0 } = card(area).prices.find(({ what }) => what === id) ?? {}
    return [x + 10, y + 8]
  }

test('a bet and a lotto ticket pay out even if their block comes while the casino is closed', async () => {
  const { main, headerHashes } = network
  headerHashes.set(main.tip.height, BEFORE)
  // The bets are on the block after the tip: with a tip at 100, they wait for 101.
  const n = main.tip.height + 1
  const { order } = raceFinish(raceField(n, BEFORE), DECIDING)
  const { page } = await openWallet({ hasTouch: true, isMobile: true })
  await enterCasino(page)
  await ride(page, 'Race book')
  await takePlayChips(page, [2, 11])
  await reach(page, [10, 1], page.getByText('The race board'))
  const places = [chipOf(25), priceOf(`${order[0]}:win`)] as const
  const bet = page.getByRole('button', { name: /^(Place bets|Placing)/ })
  let taps = 0
  await expect
    .poll(
      async () => {
        // Taps alternate between the chip and the price, starting with the chip, until the button
        // for the bet shows that both were taken.
        await tap(page, places[taps++ % 2] as Place)
        return bet.isVisible()
      },
      { interval: 500 },
    )
    .toBe(true)
  await bet.click()
  // The block is looked up before the bet counts.
  await bet.waitFor({ state: 'hidden' })
  expect(await chips(page)).toBeLessThan(1000)
  await press(page, 'Leave')

  await ride(page, 'Roulette, craps')
  const quickPick = page.getByRole('button', { name: 'Quick pick' })
  await reach(page, [18, 3], quickPick)
  await quickPick.click()
  const before = await chips(page)
  await press(page, 'Play $1')
  await expect.poll(() => chips(page)).toBe(before - 1)
  // How many taps counted and which numbers the quick pick chose is not known beforehand, so the
  // slips are read from the device.
  const slips = await page.evaluate((): CasinoSlips => {
    const key = Object.keys(localStorage).find((one) => one.startsWith('casino.slips.'))
    return JSON.parse(localStorage.getItem(key ?? '') ?? '')
  })
  const back =
    slips.bets.reduce((sum, slip) => sum + raceBetReturn(slip, order), 0) +
    slips.tickets.reduce((sum, { picks, price }) => sum + lottoReturn(picks, price, lottoDraw(n, DECIDING)), 0)
  // Without a real win, the last check would pass even if nothing had been paid out.
  expect(back).toBeGreaterThan(25)

  // The reload closes the casino before the block is mined. Its hash is in place before the wallet
  // is unlocked, so the casino finds it when it opens.
  await page.reload()
  main.mine()
  headerHashes.set(n, DECIDING)
  await unlock(page, PASSWORD)
  await enterCasino(page)
  // If 970 chips were left before the ticket and 150 come back, this expects 970 - 1 + 150 = 1119.
  await expect.poll(() => chips(page)).toBe(before - 1 + back)
  await page.context().close()
})
