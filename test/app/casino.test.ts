// An evening at the casino, by thumb: chips from the ATM, a spin, a hand of blackjack, and out with the rest.
import { expect, test } from 'vitest'
import { halfMoonTableLayout } from '#apps/casino/draw/games/half-moon.ts'
import type { PlayArea } from '#apps/casino/draw/games/view.ts'
import { tableChipValues } from '#apps/casino/hand/chips.ts'
import { createWallet } from './drive/app-driver.ts'
import { chips, enterCasino, type Place, press, reach, ride, spin, takePlayChips, tap } from './drive/casino-driver.ts'
import { browser, network } from './drive/stage.ts'

test('a player takes chips, pulls a slot machine, plays a hand of blackjack, and walks out with the rest', async () => {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, hasTouch: true, isMobile: true })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  await enterCasino(page)

  await ride(page, 'Slots and video poker')
  await takePlayChips(page, [12, 2])

  await reach(page, [10, 3], page.getByText('$1 slot machine'))
  await spin(page)
  await press(page, 'Leave')
  // The spin's outcome is not fixed, so the bet further down is measured against what is left now,
  // not against the chips taken at the ATM.
  const left = await chips(page)

  await ride(page, 'Blackjack')
  await reach(page, [14, 10], page.getByText('$25 to $1,000'))
  const table = ({ w, top, bottom }: PlayArea) => halfMoonTableLayout(w, top, bottom, tableChipValues([25, 1000]))
  // The order matters to the loop below: even taps go to the $100 slot of the rack, odd ones to
  // the betting circle. Both points are worked out from the app's own layout for the area at hand,
  // so they hold for whatever size the picture has.
  const places: readonly Place[] = [
    (area) => {
      const { x = 0, y = 0 } = table(area).rack.slots.find(({ value }) => value === 100) ?? {}
      return [x + 11, y + 11]
    },
    (area) => [table(area).circle.cx, table(area).circle.cy],
  ]
  const deal = page.getByRole('button', { name: 'Deal', exact: true })
  // Tap the rack, then the circle, until there is a chip: the hand takes its time.
  let taps = 0
  await expect
    .poll(
      async () => {
        // The counter goes up with each try, so the taps run rack, circle, rack, circle. Deal
        // being enabled is the sign that a chip lies in the circle.
        await tap(page, places[taps++ % 2] as Place)
        return deal.isEnabled()
      },
      { interval: 500 },
    )
    .toBe(true)
  await deal.click()
  // The bet has left the player's chips by now: with $1,000 left before, at most $900 remain. The
  // bound also allows for more than one chip in the circle.
  expect(await chips(page)).toBeLessThanOrEqual(left - 100)
  await press(page, 'Leave')

  await ride(page, 'Lobby')
  await reach(page, [14, 17], page.getByText('Outside'))
  await press(page, 'Go back in')
  await page.getByText('Floor 1: Lobby').waitFor()
  await context.close()
})
