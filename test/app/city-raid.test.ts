// The money of cities, whether it was raided from a neighbour or paid for. It arrives once, and with the right person,
// whenever the app is closed.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { recordScript } from '#chain/scripts/records/write.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { openApp, unlock } from './drive/app-driver.ts'
import { askForCity, foundCity, settle } from './drive/city-driver.ts'
import { fund, openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** What the page lends to scripts that ask for it. */
interface Hands {
  __city: {
    sim(): { funds: number; raids: string[]; army: { brute: number }; buildings: { kind: string }[] }
    rawAct(action: object): boolean
    tick(): void
    speed(speed: string): void
  }
  __raid: { battle: { result: { winner: string } | null }; run(steps: number): void }
}

/** Puts a person's nation into Geopolitics: its cities can raid and be raided. */
async function riskRaids(page: Page, name: string): Promise<void> {
  const nation = await page.evaluate((called) => {
    const payload = { name: called, flag: { field: 'plain', colors: ['#0f7c7c'] }, mode: 'geo' }
    const said = { p: 'morvik-assert', type: 'vivevizu-nation', app: 'vivevizu', payload }
    return window.quenrix.wallet.signRecord({ ...said, t: Math.floor(Date.now() / 1_000) })
  }, name)
  network.main.pay([{ script: fromHex(recordScript(nation.p, nation)), satoshis: 0 }])
  network.main.mine()
}

const treasury = (page: Page) => page.evaluate(() => (window as unknown as Hands).__city.sim().funds)
const raidsOf = (page: Page) => page.evaluate(() => (window as unknown as Hands).__city.sim().raids.length)

/** Builds two bases, and trains as many sappers as they hold; returns how many there are. */
const arm = (page: Page) =>
  page.evaluate(() => {
    const { __city: city } = window as unknown as Hands
    const bases = () => city.sim().buildings.filter(({ kind }) => kind === 'base').length
    for (let cell = 0; cell < 4_096 && bases() < 2; cell += 4)
      city.rawAct({ k: 'build', kind: 'base', x: cell % 64, y: 4 * Math.floor(cell / 256) })
    for (let week = 0; week < 40; week++) city.tick()
    for (let batch = 0; batch < 2; batch++) city.rawAct({ k: 'train', unit: 'brute', n: 30 })
    for (let week = 0; week < 5; week++) city.tick()
    return city.sim().army.brute
  })

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()

/** Opens a city that was founded before, with its clock stopped. */
async function openCity(page: Page, name: string): Promise<void> {
  await askForCity(page)
  await openApp(page, 'Viv Evizu')
  await page
    .getByRole('button', { name: new RegExp(name) })
    .first()
    .click()
  await page.waitForFunction(() => '__city' in window)
}

test('the loot of a raid arrives once, and with the right person, even if the app is closed in between', async () => {
  const [bob, ann] = await Promise.all([openWallet(), openWallet()])
  for (const [{ page }, parcel, name, nation] of [
    [bob, '1.0', 'Bobtown', 'Bobland'],
    [ann, '0.0', 'Annville', 'Annland'],
  ] as const) {
    await fund(page, 1_000_000)
    await settle(page, parcel)
    await riskRaids(page, nation)
    await askForCity(page)
    await foundCity(page, name)
    await press(page, 'Pause')
  }
  await press(bob.page, 'Back to your cities')
  await bob.page
    .getByText(/Bobtown is saved on chain\.|saved on chain · played/)
    .first()
    .waitFor()

  // The dialog adds exactly as much money as its button says.
  const before = await treasury(ann.page)
  await ann.page.getByRole('button', { name: /^Funds / }).click()
  await press(ann.page, 'Add $20,000 (20,000 sats)')
  await expect.poll(async () => (await treasury(ann.page)) - before).toBe(20_000)
  await ann.page.getByRole('dialog', { name: 'Add funds' }).waitFor({ state: 'detached' })
  expect(await arm(ann.page)).toBeGreaterThan(20)

  const march = async () => {
    await press(ann.page, 'City')
    await press(ann.page, 'Army')
    await press(ann.page, 'Raid')
    await press(ann.page, 'March')
    await ann.page.waitForFunction(() => '__raid' in window)
  }
  // Closing the window in the middle calls the raid off: the troops are home, and can march again.
  await march()
  await ann.page.evaluate(() => (window as unknown as Hands).__raid.run(10))
  const calledOff = ann.page.waitForResponse(/\/raid\/file/)
  await press(ann.page, /^close /)
  await calledOff
  await openCity(ann.page, 'Annville')
  await expect.poll(() => raidsOf(ann.page)).toBe(1)
  await march()
  // This time, the house does not hear of the raid, and the app is closed.
  await ann.page.route(/\/raid\/file/, (route) => route.abort())
  await ann.page.evaluate(() => (window as unknown as Hands).__raid.run(1_800))
  await ann.page.getByText('The Town Hall of Bobtown fell').waitFor()
  await ann.page.getByText(/The raid could not be filed/).waitFor()
  const loot = Number((await ann.page.getByText(/^You took \$/).innerText()).match(/\$([\d,]+)/)?.[1]?.replace(',', ''))
  expect(loot).toBeGreaterThan(1_000)
  const rich = await treasury(ann.page)

  await ann.page.unroute(/\/raid\/file/)
  await ann.page.reload()
  await unlock(ann.page, PASSWORD)
  await openCity(ann.page, 'Annville')
  await expect.poll(() => raidsOf(ann.page)).toBe(2)
  expect((await treasury(ann.page)) - rich).toBe(loot)

  await openCity(bob.page, 'Bobtown')
  const had = await treasury(bob.page)
  await bob.page.getByText('Annville raided Bobtown').waitFor()
  expect(had - (await treasury(bob.page))).toBe(loot)

  // Opening the city again changes nothing: no money comes twice.
  await press(ann.page, 'Back to your cities')
  await ann.page.getByText(/Annville is saved on chain\./).waitFor()
  await openCity(ann.page, 'Annville')
  await ann.page.waitForResponse(/\/api\/vivevizu\/raids\//)
  expect([await raidsOf(ann.page), (await treasury(ann.page)) - rich]).toEqual([2, loot])
  await Promise.all([ann, bob].map(({ page }) => page.context().close()))
})

test('what is paid into a city arrives in its treasury, even if the app ends in the middle of paying', async () => {
  const { page } = await openWallet()
  await fund(page, 1_000_000)
  await settle(page, '2.0')
  const note = toHex(writeScript(0, 0x6a, 'vivevizu-funds 2.0'))
  const payments = () =>
    [...network.main.transactions()].filter(({ outputs: [first] }) => first && toHex(first.script) === note).length
  /** From here on the miners take what is paid for the city, and the page never hears of it. */
  const loseAnswers = () =>
    page.route(/\/arc\//, async (route) => {
      const before = payments()
      const response = await route.fetch()
      if (payments() === before) await route.fulfill({ response })
    })
  const openAgain = async (paid: number) => {
    await expect.poll(payments).toBe(paid)
    await page.unroute(/\/arc\//)
    await page.reload()
    network.main.mine()
    await unlock(page, PASSWORD)
    await openCity(page, 'Not started|Harbor End')
    await page.getByText('Harbor End').first().waitFor()
  }
  await openApp(page, 'Viv Evizu')
  await page.getByRole('button', { name: /Not started/ }).click()
  await page.getByLabel('Name', { exact: true }).fill('Harbor End')
  await loseAnswers()
  await press(page, 'Found Harbor End for 20,000 sats')
  await openAgain(1)
  await expect.poll(() => treasury(page)).toBe(20_000)

  await page.getByRole('button', { name: /^Funds / }).click()
  await loseAnswers()
  await press(page, 'Add $20,000 (20,000 sats)')
  await openAgain(2)
  await expect.poll(() => treasury(page)).toBe(40_000)

  // Claim the land around it, which costs this user nothing.
  await press(page, 'City')
  await press(page, 'Land')
  await page
    .getByRole('button', { name: /^District \d+: \d+ unclaimed plots$/ })
    .first()
    .click()
  await press(page, /^Claim its \d+ unclaimed plots · free for your seat$/)
  await page.getByText(/^\d+ plots are yours/).waitFor()
  await page.context().close()
})
