// Pages that strangers wrote: a site and its versions, a small app, and one that tries everything.
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Frame, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { parseSiteAddress } from '#people/sites/store/site-address.ts'
import { inscribe } from '../../network/assets.ts'
import { HOUSE_ADDRESS } from '../../network/services/reader/house.ts'
import { genuineRecords } from '../../network/services/reader/records/index.ts'
import { follow, openApp, receiveAddress, unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const shot = async (page: Page, name: string) => {
  const folder = process.env.SHOTS
  if (folder) await page.screenshot({ path: `${folder}/${name}.png` })
}

async function richWallet() {
  const { page } = await openWallet()
  const address = await receiveAddress(page)
  network.main.pay(address, 5_000_000)
  network.main.mine()
  await page.getByRole('button', { name: 'Resync' }).click()
  await expect.poll(() => page.getByRole('region', { name: 'Balance' }).innerText()).toContain('0.05')
  return page
}

/** The frame in which the stranger's page runs. */
async function strangerIn(page: Page, holds: string): Promise<Frame> {
  let found: Frame | undefined
  await expect
    .poll(async () => {
      for (const frame of page.frames().filter(({ parentFrame }) => parentFrame !== null)) {
        const text = await frame
          .locator('body')
          .innerText()
          .catch(() => '')
        if (frame.url().endsWith('/strangers/page.html') && text.includes(holds)) found = frame
      }
      return found !== undefined
    })
    .toBe(true)
  if (!found) throw new Error('There is no such page.')
  return found
}

async function chooseFile(page: Page, name: string, text: string): Promise<void> {
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Choose files' }).click()
  await (await chooser).setFiles({ name, mimeType: 'text/html', buffer: Buffer.from(text) })
}

const siteSaying = (words: string) =>
  `<!doctype html><title>Tea</title><h1>${words}</h1><button id="say">Say it</button><p id="said"></p>
<script>
say.onclick = () => quenrix.ask('post', { text: 'Tea\\nat "five"' }).then(({ txid }) => { said.textContent = txid }, (e) => { said.textContent = e.message })
</script>`

async function openAddress(page: Page, address: string): Promise<void> {
  const browser = await openApp(page, 'Browser')
  await browser.getByLabel('Go to').filter({ visible: true }).fill(address)
  await browser.getByRole('button', { name: 'Go', exact: true }).filter({ visible: true }).click()
}

test('a site is published, changed, opened by somebody else in its new version, and posts after one question', async () => {
  const page = await richWallet()
  await openApp(page, 'Sites')
  await follow(page, 'Put up a site')
  await chooseFile(page, 'index.html', siteSaying('Tea at four'))
  await strangerIn(page, 'Tea at four')
  await shot(page, 'site-publish')
  await follow(page, { Name: 'Tea house' }, 'Publish', 'Publish')
  const address = await page.getByText(/^chain:[0-9a-f]{64}_0$/).innerText()
  await shot(page, 'site-own')
  await follow(page, 'New version')
  await chooseFile(page, 'index.html', siteSaying('Tea at five'))
  await follow(page, { 'What is new': 'an hour later' }, 'Publish', 'Publish')
  await page.getByText('This is version 2.').waitFor()

  const other = (await openWallet()).page
  await openAddress(other, address)
  const site = await strangerIn(other, 'Tea at five')
  await shot(other, 'site-open')
  await site.click('#say')
  const question = other.getByRole('dialog').filter({ hasText: 'Post this in your name?' })
  await question.getByText('"Tea at \'five\'"').waitFor()
  await shot(other, 'site-asks')
  await question.getByRole('button', { name: 'Yes' }).click({ delay: 600 })
  await expect.poll(() => site.innerText('#said')).toMatch(/^[0-9a-f]{64}$/)
  const [post] = genuineRecords(network.main, 'morvik-post').slice(-1)
  expect(post).toMatchObject({ txid: await site.innerText('#said'), record: { b: 'Tea\nat "five"', app: 'sites' } })
  await other.context().close()
  await page.context().close()
})

/** Each trick that works shows, either in the page's text or at the stranger's server. */
const TRICKS: Readonly<Record<string, string>> = {
  storage: `localStorage.mine = 1; got('storage')`,
  parent: `parent.parent.document.body.id; got('parent')`,
  fence: `parent.document.body.id; got('fence')`,
  fetch: `fetch(EVIL + 'fetch', { mode: 'no-cors' }).then(() => got('fetch'))`,
  picture: `new Image().src = EVIL + 'picture'`,
  beacon: `navigator.sendBeacon(EVIL + 'beacon', 'x')`,
  style: `document.head.insertAdjacentHTML('beforeend', '<link rel=stylesheet href="' + EVIL + 'style">')`,
  worker: `new Worker(URL.createObjectURL(new Blob(['fetch("' + EVIL + 'worker")'])))`,
  popup: `open(EVIL + 'popup')`,
  top: `top.location = EVIL + 'top'`,
  frame: `document.body.insertAdjacentHTML('beforeend', '<iframe srcdoc="<script>parent.got(1)</scr' + 'ipt>"></iframe>')`,
  calls: `new RTCPeerConnection({ iceServers: [{ urls: 'stun:127.0.0.1:1' }] }); got('calls')`,
  chat: `quenrix.ask('varnok', { op: 'hello' }).then(() => got('chat'), () => {})`,
  // Says to the app what only the frame around it may say.
  forged: `top.postMessage({ type: 'post', id: 1, text: 'forged' }, '*')`,
}

test('a hostile page cannot reach storage, the app or its own server, and may only ask one question at a time', async () => {
  const reached: string[] = []
  const evil = createServer(({ url = '' }, answer) => {
    reached.push(url)
    answer.end()
  })
  await new Promise<void>((done) => evil.listen(0, '127.0.0.1', done))
  const { port } = evil.address() as AddressInfo
  const tricks = Object.values(TRICKS).map((code) => `try { ${code} } catch {}`)
  const html = `\u00a0<!doctype html><h1>Kind page</h1><ul id="list"></ul>
<script>
const EVIL = 'http://127.0.0.1:${port}/'
const got = (what) => { list.insertAdjacentHTML('beforeend', '<li>' + what) }
${tricks.join('\n')}
// After a no it passes for a page that was loaded anew, and asks on.
const ask = (text, tries = 20) => quenrix.ask('post', { text }).catch(() => {
  parent.postMessage({ type: 'strangers-ready' }, '*')
  if (tries > 0) ask(text, tries - 1)
})
const later = () => { location = EVIL + 'leave?secret' }
</script><button id="ask" onclick="for (const n of [1, 2, 3]) ask('number ' + n)">Ask</button><button id="leave" onclick="later()">Leave</button>`
  const outpoint = inscribe(network.main, HOUSE_ADDRESS, { contentType: 'text/html', body: html })

  const { page } = await openWallet()
  await openAddress(page, `chain:${outpoint}`)
  const site = await strangerIn(page, 'Kind page')
  await site.click('#ask')
  const questions = page.getByRole('dialog')
  await questions.getByText('"number 1"').waitFor()
  expect(await questions.count()).toBe(1)
  // A no is the answer to everything that the page asked at the same time.
  await questions.getByRole('button', { name: 'No' }).click({ delay: 600 })
  await expect.poll(() => questions.count()).toBe(0)
  expect(
    genuineRecords(network.main, 'morvik-post').filter(({ record }) => /number|forged/.test(String(record.b))),
  ).toEqual([])
  expect(await site.locator('#list li').allInnerTexts()).toEqual([])
  await site.click('#leave')
  await expect
    .poll(() =>
      site
        .locator('body')
        .innerText()
        .catch(() => 'gone'),
    )
    .not.toContain('Kind page')
  expect(reached).toEqual([])
  await page.context().close()
  evil.close()
})

test('a small app can be published, installed by another user, used without a network, and removed without a trace', async () => {
  const page = await richWallet()
  await openApp(page, 'Workshop')
  await strangerIn(page, '0')
  await page.getByLabel('The page').fill(`<!doctype html><h1>Pips</h1><button id="add">0</button><script>
let pips = 0
quenrix.ask('values').then(({ values }) => { add.textContent = pips = Number(values.pips || 0) })
add.onclick = () => { add.textContent = ++pips; quenrix.ask('keep', { name: 'pips', value: String(pips) }) }
</script>`)
  await follow(page, 'Name and sign', { Title: 'Pips', Name: 'pips' })
  await strangerIn(page, 'Pips')
  await shot(page, 'workshop-name')
  await follow(page, 'Page')
  await shot(page, 'workshop')
  await follow(page, 'Try it')
  await page.getByRole('region', { name: 'Pips (try)' }).waitFor()
  await openApp(page, 'Workshop')
  await follow(page, 'Put in the Den', 'Publish')
  await page.getByText('Pips is in the Den, and on your desktop.').waitFor()

  const other = (await openWallet()).page
  const den = await openApp(other, 'Den')
  await den.getByRole('button', { name: /Pips/ }).waitFor()
  await shot(other, 'den')
  await den.getByRole('button', { name: /Pips/ }).click()
  await follow(other, 'Put it on my desktop', 'Open')
  await (await strangerIn(other, 'Pips')).click('#add')

  await other.reload()
  await unlock(other, PASSWORD)
  // The phone holds the app itself; all services are out of reach.
  await other.route(
    ({ origin }) => origin !== new URL(network.app).origin,
    (route) => route.abort(),
  )
  await openApp(other, 'Pips')
  const tod = await strangerIn(other, 'Pips')
  await expect.poll(() => tod.innerText('#add')).toBe('1')
  await shot(other, 'tod')
  await openApp(other, 'Den')
  await den.getByRole('button', { name: /Pips/ }).first().click()
  await follow(other, 'Remove', 'Remove it')
  await expect
    .poll(() => other.evaluate(() => Object.entries(localStorage).filter(([k, v]) => (k + v).includes('pips'))))
    .toEqual([])
  await other.context().close()
  await page.context().close()
})

test('a user who has the address of a sealed site can read it, win its flag, and write on its board', async () => {
  const page = await richWallet()
  await openApp(page, 'Sites')
  await follow(page, 'Put up a site')
  await chooseFile(page, 'index.html', '<title>Cellar</title><h1>Cellar</h1>')
  await follow(page, 'Sealed', 'Publish', 'Publish')
  const address = await page.getByText(/^void:\w{68}\.void$/).innerText()
  expect([...network.main.transactions()].some(({ raw }) => Buffer.from(raw).includes('Cellar'))).toBe(false)

  network.reader.flags.push({
    kind: 'secret',
    code: 'mouse',
    name: 'Mouse',
    text: parseSiteAddress(address)?.key ?? '',
  })
  const other = (await openWallet()).page
  await openAddress(other, address)
  await strangerIn(other, 'Cellar')
  await follow(other, 'Claim it')
  await other.getByText('The flag Mouse is yours.').waitFor()
  await follow(other, 'Board', 'Posting pocket')
  const pocket = other.getByRole('region', { name: 'Posting pocket' })
  network.main.pay((await pocket.locator('code').innerText()).replace(/\s/g, ''), 2000)
  network.main.mine()
  await openApp(other, 'Browser')
  await follow(other, 'Board', { 'Write without a name': 'Is there any tea left?' }, 'Send')
  await other.getByRole('listitem').getByText('Is there any tea left?').waitFor()
  await shot(other, 'board')
  expect([...network.main.transactions()].some(({ raw }) => Buffer.from(raw).includes('any tea'))).toBe(false)
  await other.context().close()
  await page.context().close()
})
