// What is sent from the Library goes where the screen said it would, and what is for sale can be taken back.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { inscribeMany } from '../../network/assets.ts'
import { follow, openApp, unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** The names of the pieces that the wallet holds. */
const held = (page: Page) =>
  page.evaluate(async () => {
    const { wallet } = window.quenrix
    const { sources } = await wallet.state()
    // The wallet is asked to look at all its sources again, so the names come from the network's
    // present state and not from an earlier look.
    const { ordinals } = await wallet.refresh(sources.map(({ id }) => id))
    return ordinals.map(({ name }) => name).sort()
  })
const addressOf = async (page: Page) => (await page.evaluate(() => window.quenrix.wallet.identityAddress())).address

test('a piece can be sent, and another put up for sale and taken back, even after a restart', async () => {
  const [{ page }, { page: other }] = await Promise.all([openWallet(), openWallet()])
  const address = await addressOf(page)
  network.main.pay(address, 50_000_000)
  const piece = (name: string) => ({
    contentType: 'text/plain',
    body: name,
    map: { app: 'quenrix', type: 'ord', name },
  })
  inscribeMany(network.main, address, ['Owl', 'Moth', 'Cat'].map(piece))
  network.main.mine()
  // The names come sorted, so Cat is first although Owl was inscribed first.
  expect(await held(page)).toEqual(['Cat', 'Moth', 'Owl'])

  const library = await openApp(page, 'Library')
  // A name that belongs to nobody must not send anything. The piece stays open after the refusal,
  // so the next step only fills in the recipient again.
  await follow(page, /^text ?Owl/, { 'Send it to': 'nobody-here' }, 'Send it')
  await library.getByText('Nobody is called nobody-here.').waitFor()
  const to = await addressOf(other)
  await follow(page, { 'Send it to': to }, 'Send it')
  const question = page.getByRole('dialog')
  await question.getByText('Send Owl to this address?').waitFor()
  // The address is shown in groups, so the space between them has to go before it can be compared
  // with the real one.
  expect((await question.getByRole('code').innerText()).replace(/\s/g, '')).toBe(to)
  // Three groups to a line, so that the address can be compared at a glance.
  const groups = question.getByRole('code').locator('span')
  // Groups on the same line share the same top edge, so the number of different tops is the number
  // of lines.
  expect(await groups.evaluateAll((all) => new Set(all.map((group) => group.getBoundingClientRect().top)).size)).toBe(3)
  await question.getByRole('button', { name: 'Send it' }).click()
  await library.getByText(`Owl is on its way to ${to}.`).waitFor()

  await follow(page, /^text ?Moth/, { 'Sell it for': '25000' }, 'Sell')
  await library.getByText(/^Listed for 25,000 sats\./).waitFor()
  network.main.mine()
  // Moth is in neither wallet while it is for sale, and Owl has reached the other one.
  expect([await held(page), await held(other)]).toEqual([['Cat'], ['Owl']])
  await page.reload()
  await unlock(page, PASSWORD)
  await openApp(page, 'Library')
  // The reload has emptied the page's memory, so the offer to take Moth back has to come from what
  // was stored or from the network.
  await follow(page, 'Take it back')
  await library.getByText('Moth is back in your wallet.').waitFor()
  network.main.mine()
  // Owl stays away, because it was sent and not just listed.
  expect(await held(page)).toEqual(['Cat', 'Moth'])
  for (const one of [page, other]) await one.context().close()
})
