// The ground under everything: a wallet is made, paid, locked and opened again, and neither an interrupted save nor a
// second tab loses it.
import { HD, Mnemonic } from '@bsv/sdk'
import type { BrowserContext, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { mapLimited } from '#common/map-limited.ts'
import { timeForEach } from './browser.ts'
import { balance, createWallet, failToUnlock, lock, receiveAddress, send, unlock } from './drive/app-driver.ts'
import { readFiles, writeFiles } from './drive/device-files.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
const FILES = ['vault.json', 'vault.next.json', 'vault.backup.json'] as const

/** A phone of its own: nothing of it is shared with others. */
async function newPhone(): Promise<{ context: BrowserContext; page: Page }> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  return { context, page: await openApp(context) }
}

async function openApp(context: BrowserContext): Promise<Page> {
  const page = await context.newPage()
  await page.goto(network.app)
  return page
}

/** The address of the identity key, worked out by the BSV library from the published standards. */
const addressOfPhrase = (words: string): string =>
  HD.fromSeed(Mnemonic.fromString(words).toSeed()).derive("m/44'/236'/1000'/0/0").pubKey.toAddress()

test('a new wallet shows what it is paid, can pay, and is the same after a lock', async () => {
  const { context, page } = await newPhone()
  await page.clock.install()
  await page.reload()
  const words = await createWallet(page, PASSWORD)
  const address = await receiveAddress(page)
  expect(address).toBe(addressOfPhrase(words))
  await expect.poll(() => balance(page)).toBe('0 BSV')

  network.main.pay(address, 150_000_000)
  network.main.mine()
  const listed = await fetch(`${network.hosts.explorer}/v1/bsv/main/address/${address}/unspent/all`)
  expect(await listed.json()).toMatchObject({ result: [{ value: 150_000_000 }] })
  // The wallet looks by itself, every 20 seconds.
  await page.clock.fastForward(21_000)
  await expect.poll(() => balance(page)).toBe('1.5 BSV')

  const friend = addressOfPhrase(
    'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about',
  )
  await send(page, friend, '0.5')
  const paid = await fetch(`${network.hosts.explorer}/v1/bsv/main/address/${friend}/unspent/all`)
  expect(await paid.json()).toMatchObject({ result: [{ value: 50_000_000 }] })
  await expect.poll(() => balance(page)).toMatch(/^0\.9999/)

  const before = await balance(page)
  await lock(page)
  expect(await failToUnlock(page, 'not the password')).toContain('Wrong password.')
  await unlock(page, PASSWORD)
  expect(await receiveAddress(page)).toBe(address)
  expect(await balance(page)).toBe(before)
  await context.close()
})

test('only one tab opens the wallet, and a reload in the middle of saves keeps it whole', async () => {
  const { context, page } = await newPhone()
  const words = await createWallet(page, PASSWORD)
  const second = await openApp(context)
  await second.getByText('Your wallet is open in another tab.').waitFor()
  expect(await second.getByRole('textbox').count()).toBe(0)
  await second.close()

  for (const wait of [0, 150, 400, 700, 900]) {
    await page.evaluate(async (ms) => {
      const { wallet } = window.quenrix
      const [source] = (await wallet.state()).sources
      for (const label of ['one', 'two', 'three']) void wallet.renameSource(source?.id ?? '', label)
      return new Promise((done) => setTimeout(done, ms))
    }, wait)
    await page.reload()
    await unlock(page, PASSWORD)
    expect(await receiveAddress(page)).toBe(addressOfPhrase(words))
  }
  await context.close()
})

const STATES = {
  whole: (text: string) => text,
  cut: (text: string) => text.slice(0, text.length / 2),
  missing: () => undefined,
}
type State = keyof typeof STATES
const states = Object.keys(STATES) as State[]
/** Every way in which an interrupted save can leave the three files. */
const COPIES = states.flatMap((vault) =>
  states.flatMap((next) => states.map((backup) => [vault, next, backup] as const)),
)

/** What a device shows with these copies of its wallet. */
function shown([vault, next, backup]: readonly [State, State, State]): 'wallet' | 'damaged' | 'no wallet' {
  if (vault === 'whole' || next === 'whole') return 'wallet'
  // There is only a backup, left over from a wallet that was set aside.
  if (vault === 'missing' && next === 'missing') return 'no wallet'
  if (backup === 'whole') return 'wallet'
  // The first save of a first wallet was interrupted: nobody was told that there is one.
  return vault === 'missing' && backup === 'missing' ? 'no wallet' : 'damaged'
}

test(
  'after an interrupted save, the wallet still opens from a copy of its file that is whole',
  timeForEach(COPIES),
  async () => {
    const { context, page } = await newPhone()
    const words = await createWallet(page, PASSWORD)
    await lock(page)
    const saved = (await readFiles(page))['vault.json'] ?? ''
    await context.close()

    await mapLimited(COPIES, 4, async (copies) => {
      const phone = await newPhone()
      await phone.page.getByLabel('Password', { exact: true }).waitFor()
      await writeFiles(phone.page, Object.fromEntries(copies.map((state, i) => [FILES[i], STATES[state](saved)])))
      await phone.page.reload()
      // The page is loaded before the app has started.
      await phone.page.waitForFunction(() => 'quenrix' in window)
      const status = await phone.page.evaluate(() => window.quenrix.vault.status())
      const found = status.unreadable ? 'damaged' : status.exists ? 'wallet' : 'no wallet'
      expect([...copies, found]).toEqual([...copies, shown(copies)])
      if (found === 'wallet') {
        await unlock(phone.page, PASSWORD)
        expect(await receiveAddress(phone.page)).toBe(addressOfPhrase(words))
      }
      await phone.context.close()
    })
  },
)
