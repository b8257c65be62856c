// No phrase, key or password may stand anywhere outside the sealed wallet file, whatever goes wrong.
import { HD, Mnemonic, PrivateKey, Utils } from '@bsv/sdk'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openNetwork } from '../../network/open.ts'
import { openBrowser } from './browser.ts'
import { closeWebPage, createWallet, failToUnlock, lock, openWebPage, unlock } from './drive/app-driver.ts'
import { storedIn } from './drive/device-files.ts'
import { openPhone } from './drive/phone.ts'
import { web } from './drive/web.ts'

const PASSWORD = 'correct horse battery'

/** Collects what the app sends, and what it writes to the console. */
function listenTo(page: Page): string[] {
  const heard: string[] = []
  page.on('console', (message) => heard.push(message.text()))
  page.context().on('request', (request) => {
    const address = request.url()
    heard.push(address, address.replace(/%20|\+/g, ' '), JSON.stringify(request.headers()), request.postData() ?? '')
  })
  return heard
}

/** Every text that would give away a phrase or its keys. */
function textsOfPhrase(phrase: string): string[] {
  const words = phrase.split(' ')
  const seed = Mnemonic.fromString(phrase).toSeed()
  const root = HD.fromSeed(seed)
  const identity = root.derive("m/44'/236'/1000'/0/0").privKey
  const threeWords = words.slice(2).map((word, i) => `${words[i]} ${words[i + 1]} ${word}`)
  return [...threeWords, Utils.toHex(seed), root.toString(), ...textsOfKey(identity), ...textsOfKey(root.privKey)]
}

const textsOfKey = (key: PrivateKey): string[] => [
  key.toHex(),
  key.toWif(),
  Utils.toBase64(key.toArray()),
  key.toArray().join(),
]

test('secrets stay in the sealed file: no report, log, request or stored text has them', async () => {
  const browser = await openBrowser()
  const network = await openNetwork({ app: inject('app') })
  const phone = await openPhone(browser, { address: network.app, web: web({ 'https://tea.example': 'shop' }) })
  const { app } = phone
  const heard = listenTo(app)
  // Let everything fail that can, so that there is much to report.
  for (const name of ['arc', 'explorer', 'ordinals'])
    network.fault(name, { refuse: { status: 500, text: 'broken' }, times: 5 })

  // A browser that translates a page sends its texts away, and its user would write down translated words.
  expect(await app.evaluate(() => document.body.translate)).toBe(false)
  const phrase = await createWallet(app, PASSWORD)
  const imported = Mnemonic.fromRandom().toString()
  const key = PrivateKey.fromRandom()
  const misspelt = imported.replace(/\w+$/, 'zzzz')
  const outcomes = await app.evaluate(
    async ({ imported, misspelt, wif, hex }) => {
      const { wallet, vault } = window.quenrix
      const tries = [
        () => wallet.addMnemonic(misspelt),
        () => wallet.addWif(`${wif.slice(0, -1)}1`),
        () => wallet.addYours(`{"mnemonic": "${misspelt}"}`),
        () => wallet.addFromFile(`{"secret": "${misspelt}"}`),
        () => wallet.addMnemonic(imported),
        () => wallet.addWif(wif),
        // Pasted into the wrong field.
        ...[wif, hex, imported].flatMap((to) => [
          () => wallet.send({ to, satoshis: 1 }),
          () => wallet.addWatch(to),
          () => wallet.addMnemonic(to, undefined, undefined, 'twetch'),
          () => wallet.appendWif('none', to),
          () => wallet.explainAddress(to),
        ]),
        () => wallet.send({ to: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT', satoshis: 1_000 }),
        () => wallet.revealSecret('none', 'not the password'),
        () => vault.unlock(misspelt),
      ]
      const told: string[] = []
      for (const attempt of tries) told.push(await attempt().then(() => 'done', String))
      window.reportToLog?.('test', told.join('\n'))
      return told
    },
    { imported, misspelt, wif: key.toWif(), hex: key.toHex() },
  )
  expect(outcomes.filter((outcome) => outcome !== 'done').length).toBeGreaterThan(10)

  phone.user.answer = ({ yes }) => yes === 'Allow'
  await openWebPage(app, 'tea.example')
  await phone.site().getByRole('button', { name: 'Sign the receipt' }).click()
  await phone.site().getByText('Done: true').waitFor()
  const report = await app.evaluate(() => window.quenrix.diagnostics())
  await closeWebPage(app)
  await lock(app)
  await failToUnlock(app, phrase)
  await unlock(app, PASSWORD)

  const written = [...heard, ...phone.handed, ...(await storedIn(app)), report, JSON.stringify(phone.questions)].join(
    '\n',
  )
  expect(written).toContain('/api/errors')
  const secrets = [PASSWORD, ...[phrase, imported].flatMap(textsOfPhrase), ...textsOfKey(key)]
  expect(secrets.filter((secret) => written.includes(secret))).toEqual([])
  await phone.close()
  await browser.close()
  await network.close()
})
