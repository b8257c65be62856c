// Real money at the casino: chips from the cage, a spin, back to the floor with what is left. Pot, wallet and chips add
// up.
import { expect, test } from 'vitest'
import { formatBsv } from '#common/texts/money.ts'
import { balance, goHome } from './drive/app-driver.ts'
import { chips, enterCasino, press, reach, ride, spin } from './drive/casino-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * A dollar of chips costs 100 sats here, so the $100 bought below are 10,000 sats. The button
 * texts spell out the same price and have to change along with it.
 */
const PRICE = 10_000

test('a player buys chips, pulls a slot machine once, and leaves with the rest', async () => {
  const { page } = await openWallet({ hasTouch: true, isMobile: true })
  await fund(page, 60_000)
  await enterCasino(page)
  const cage = page.getByRole('dialog', { name: 'The cage' })
  await reach(page, [8, 2], cage)
  await cage.getByText('Your wallet has 60,000 sats.').waitFor()
  const hundred = cage.getByRole('button', { name: '$100 10,000 sats' })
  // Read only once the balance is on screen: 60,000 sats would cover the price, so what still
  // holds the button back is the checkbox ticked next.
  expect(await hundred.isDisabled()).toBe(true)
  await cage.getByRole('checkbox').check()
  await hundred.click()
  await cage.getByRole('button', { name: 'Pay 10,000 sats for $100 in chips' }).click()
  await cage.getByText('$100 in chips for 10,000 sats. Good luck.').waitFor()
  await cage.getByRole('button', { name: 'Done' }).click()
  expect(await chips(page)).toBe(100)

  await ride(page, 'Slots and video poker')
  await reach(page, [10, 3], page.getByText('$1 slot machine'))
  await spin(page)
  await press(page, 'Leave')
  const left = await chips(page)
  // A spin may win or lose, so there is only a lower bound: from $100, the one pull may cost less
  // than $10.
  expect(left).toBeGreaterThan(90)

  network.main.mine()
  const pot = await fetch(`${network.hosts.reader}/api/casino/pot`).then((answer) => answer.json())
  expect(pot).toMatchObject({ total: PRICE, waiting: 0 })
  const [txid = ''] = network.apps.casino.told
  const { spends = [], outputs = [] } = network.main.tx(txid) ?? {}
  const sumOf = (coins: typeof spends) => coins.reduce((sum, { satoshis }) => sum + satoshis, 0)
  // The fee is what the inputs hold beyond the outputs. If 60,000 sats go in and 10,000 and 49,990
  // come out, it is 10, and the wallet must show 60,000 - 10,000 - 10 = 49,990 sats, written in
  // BSV.
  const fee = sumOf(spends) - sumOf(outputs)
  await goHome(page)
  expect(await balance(page)).toBe(`${formatBsv(60_000 - PRICE - fee)} BSV`)
  await page.context().close()
})
