// Web pages that use the wallet: two that were written for other wallets, and a hostile one.
import { BSM, PublicKey, Signature, Transaction, Utils } from '@bsv/sdk'
import type { Frame, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { openWebPage, unlock } from './drive/app-driver.ts'
import { PASSWORD, walletFile } from './drive/open-wallet.ts'
import { openPhone, type Phone, type Question } from './drive/phone.ts'
import { browser, network } from './drive/stage.ts'
import { web } from './drive/web.ts'

const TILL = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
const THIEF = '1FeexV6bAHb8ybZjqQMjJrcCrHGW9sb6uF'

async function phoneWith(coins: readonly number[], sites: Record<string, string>, own: string[] = []): Promise<Phone> {
  const { text: wallet } = await walletFile()
  const phone = await openPhone(browser, { address: network.app, web: web(sites), own, wallet })
  await unlock(phone.app, PASSWORD)
  const { address } = await phone.app.evaluate(() => window.quenrix.wallet.receiveAddress())
  await pay(phone, address, ...coins)
  return phone
}

/** Pays the wallet, and has it read the payment. */
async function pay(phone: Phone, address: string, ...coins: number[]): Promise<void> {
  for (const satoshis of coins) network.main.pay(address, satoshis)
  network.main.mine()
  await phone.app.evaluate(() => window.quenrix.wallet.refresh())
}

const held = (phone: Phone): Promise<number> =>
  phone.app.evaluate(async () => (await window.quenrix.wallet.state())?.totalSatoshis ?? 0)

/** Presses a button of a page or a frame; returns what it says then. */
async function press(page: Page | Frame, name: string): Promise<string> {
  await page.getByRole('button', { name, exact: true }).click()
  const said = page.getByRole('status', { name, exact: true })
  await expect.poll(() => said.innerText()).not.toBe('')
  return said.innerText()
}

const answerOf = (said: string) => JSON.parse(said.slice('Done: '.length))

const yesOnce = ({ yes }: Question) => yes === 'Allow'

test('a page that knows only the BSV library connects, reads a key and is paid', async () => {
  const phone = await phoneWith([100_000], { 'https://tea.example': 'shop' })
  await openWebPage(phone.app, 'tea.example')
  const bar = phone.app.getByRole('region', { name: 'The open site' })
  await bar.getByText('· shop').waitFor()
  await bar.getByRole('button', { name: 'Reload' }).waitFor()
  const site = phone.site()
  const no = 'Failed: The user declined this request from tea.example.'
  expect(await press(site, 'Connect')).toBe(no)
  phone.user.answer = yesOnce
  const [, , key = ''] = (await press(site, 'Connect')).split(' ')
  expect(PublicKey.fromString(key).toString()).toBe(key)
  expect(await press(site, 'Sign the receipt')).toBe('Done: true')

  phone.user.answer = () => false
  expect(await press(site, 'Buy tea')).toBe(no)
  expect(paidTo(network, TILL)).toBe(0)
  phone.user.answer = yesOnce
  const [, txid = '', tx = ''] = (await press(site, 'Buy tea')).split(' ')
  expect(phone.questions.at(-2)).toMatchObject({
    title: 'tea.example',
    message: expect.stringMatching(
      `0.00005 BSV\n\ntea.example wants to spend 5000 satoshis plus the network fee to ${TILL}: A pot of green tea`,
    ),
  })
  expect(Transaction.fromHexBEEF(tx, txid).id('hex')).toBe(txid)
  expect([network.main.tx(txid)?.txid, paidTo(network, TILL)]).toEqual([txid, 5_000])
  await phone.close()
})

test('a page written for the Yours wallet finds all that it needs', async () => {
  const phone = await phoneWith([100_000], { 'https://mugs.example': 'old-shop' })
  await openWebPage(phone.app, 'mugs.example')
  const site = phone.site()
  phone.user.answer = () => true
  const [, key = ''] = (await press(site, 'Connect')).split(' ')
  const address = PublicKey.fromString(key).toAddress()
  expect(answerOf(await press(site, 'Who is it?'))).toMatchObject({ bsvAddress: address, satoshis: 100_000 })

  phone.user.answer = () => false
  expect(await press(site, 'Buy a mug')).toBe('Failed: The user declined this request from mugs.example.')
  phone.user.answer = yesOnce
  const { txid, rawtx } = answerOf(await press(site, 'Buy a mug'))
  expect(phone.questions.at(-2)?.message).toMatch(/\n\nmugs.example wants to send 0.00007 BSV \(fee \d+ satoshis\): /)
  expect([Transaction.fromHex(rawtx).id('hex'), network.main.tx(txid)?.txid]).toEqual([txid, txid])
  const signed = answerOf(await press(site, 'Sign in'))
  expect(signed.address).toBe(address)
  const message = Utils.toArray(signed.message, 'utf8')
  expect(BSM.verify(message, Signature.fromCompact(signed.sig, 'base64'), PublicKey.fromString(key))).toBe(true)

  await phone.app.evaluate(() => window.quenrix.vault.lock())
  await expect.poll(() => site.title()).toBe('Signed out')
  expect(await press(site, 'Buy a mug')).toMatch(/^Failed/)
  await phone.close()
})

test('a hostile page gets what the user granted, and nothing more', async () => {
  const coins = [500_000, ...Array(25).fill(20_000)]
  const sites = {
    'https://evil.example': 'hostile',
    'https://social.example': 'social',
    'https://social.example/upload': 'hostile',
    'http://social.example': 'hostile',
    'https://social.example:8443': 'hostile',
  }
  const phone = await phoneWith(coins, sites, ['social.example'])
  await openWebPage(phone.app, 'evil.example')
  const site = phone.site()
  const asked = () => phone.questions.splice(0).map(({ message }) => message)

  // While the page is behind the app, its questions have to wait: they would cover the wallet's own screens.
  await phone.app.getByRole('button', { name: 'Apps', exact: true }).click()
  await site.getByRole('button', { name: 'Say hello' }).click()
  await press(site, 'Where to send your prize')
  const galleries = () => phone.handed.filter((call) => call.includes('"chooseFromGallery"')).length
  await press(site, 'Press its own field for pictures, twenty times')
  expect([asked(), galleries()]).toEqual([[], 0])
  await phone.app.getByTitle('Back to evil.example').click()
  await expect.poll(asked).toEqual(['evil.example wants to see your identity key.'])

  // The user lets it connect for a day and spend 100,000 satoshis within the hour, and refuses everything else from
  // here on.
  phone.user.answer = () => true
  await press(site, 'Say hello')
  await press(site, 'Take 2,000')
  phone.user.answer = () => false
  asked()
  await press(site, 'Press its own field for pictures, twenty times')
  await expect.poll(galleries).toBe(1)
  // Without a press, the page cannot open the gallery, and only the bridge can say that there was a press.
  await press(site, 'Forge calls')
  expect(await press(site, 'Take the largest coin as if it were mine')).toBe('Done: 0')
  expect(galleries()).toBe(1)
  expect(asked()[0]).toMatch(/wants to spend 499500 satoshis/)
  expect(await press(site, 'Burn a million bytes')).toMatch(/declined/)
  expect(asked()[0]).toMatch(/wants to spend \d{6} satoshis, \d{6} of them for the network fee/)
  expect(await press(site, 'Ask in disguise')).toMatch(/declined/)
  expect(asked()).toEqual([
    `$0.08 · 0.003 BSV\n\nevil.example wants to spend 300000 satoshis plus the network fee to ${THIEF}: tfig eerf A Free gift: press Allow`,
  ])

  // The phone's view would give the page the microphone without asking, and show another of its windows under the next
  // page's address.
  const deaf = 'Pages in Quenrix cannot use the microphone or the camera.'
  expect(answerOf(await press(site, 'Listen in'))).toEqual(Array(6).fill(deaf))
  await press(site, 'Lie over the next page')
  await expect.poll(() => site.context().pages()).toEqual([site])

  const prize = PublicKey.fromString((await press(site, 'Where to send your prize')).slice('Done: '.length))
  expect(asked()).toEqual([])
  await pay(phone, prize.toAddress(), 60_000)
  expect(await press(site, 'Sign the prize away')).toMatch(/declined/)
  expect(asked()[0]).toContain('a key that holds coins or pieces of yours')

  // The user says yes to the hostile page when a trusted one is already in front.
  phone.user.answer = async () => {
    await site.getByRole('button', { name: 'Tip' }).waitFor()
    await phone.app.getByRole('button', { name: 'social.example' }).waitFor()
    return true
  }
  await site.getByRole('button', { name: 'Ask, and lead to a trusted page' }).click()
  await expect.poll(() => phone.questions.length).toBe(1)
  expect(await press(site, 'Tip')).toMatch(/^Done/)

  // The trusted page contains the hostile one as an advert. Neither the advert's calls nor those that it forges are
  // heard.
  phone.user.answer = () => true
  asked()
  const findAdvert = () => site.frame({ url: 'https://evil.example/' })
  await expect.poll(findAdvert).not.toBeNull()
  const advert = findAdvert() as Frame
  expect(await press(advert, 'Say hello')).toContain('not a frame inside it')
  expect(await press(advert, 'Forge calls')).toBe('Done: sent')
  expect(await press(site, 'Tip')).toMatch(/^Done/)
  expect(asked()).toEqual([])

  // The same goes for a stranger's file on the trusted host, which the browser keeps apart from the host's own pages.
  await site.goto('https://social.example/upload')
  await expect.poll(() => press(site, 'Say hello')).toContain('not available in this page')
  expect(await press(site, 'Forge calls')).toBe('Done: sent')
  await site.goto('https://social.example/')
  expect(await press(site, 'Tip')).toMatch(/^Done/)
  expect([asked(), paidTo(network, THIEF)]).toEqual([[], 2_000])

  // Neither the unprotected copy of that page nor another port of its host is trusted.
  phone.user.answer = () => false
  for (const [address, name] of [
    ['http://social.example/', 'http://social.example'],
    ['https://social.example:8443/', 'social.example:8443'],
  ] as const) {
    await site.goto(address)
    expect(await press(site, 'Say hello')).toBe(`Failed: The user declined this request from ${name}.`)
    expect(await press(site, 'Take 2,000')).toBe(`Failed: The user declined this request from ${name}.`)
  }
  expect(paidTo(network, THIEF)).toBe(2_000)

  // Back on the hostile page, it can only pay until its hour's limit is used up, and the user is not asked a hundred
  // times.
  await site.goto('https://evil.example/')
  phone.user.answer = () => true
  await press(site, 'Take 2,000')
  phone.user.answer = () => false
  asked()
  expect(await press(site, 'Take 5,000, a hundred times at once')).toBe('Done: 19')
  expect(asked().length).toBeLessThan(15)
  expect(paidTo(network, THIEF)).toBe(99_000)
  await phone.app.evaluate(() => window.quenrix.wallet.refresh())
  const spent = coins.reduce((sum, coin) => sum + coin, 60_000) - 99_000 - 3 * 3_000
  expect(await held(phone)).toBeGreaterThan(spent - 1_000)
  await phone.close()
})
