// People who talk, each in a browser of their own: sealed from end to end, and from the first word to what lies on the
// device.
import { HD, Mnemonic } from '@bsv/sdk'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import '../page-in-node.ts'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { handKeys } from '#chain/seals/rooms.ts'
import { randomBytes } from '#common/random.ts'
import { accountSigner } from '#people/web-account/account-signer.ts'
import { profileOf } from '../profiles.ts'
import { follow, lock, unlock } from './drive/app-driver.ts'
import { readFiles, storedIn } from './drive/device-files.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * Somebody in the test, reachable in two ways: through the wallet in `page`, and through `own`,
 * which signs in Node with a key derived from that same wallet's phrase.
 */
interface Person {
  page: Page
  number: number
  own: ReturnType<typeof accountSigner>
}

/** Waits until it is so, however busy the machine is. */
const until = (isSo: () => boolean) => expect.poll(isSo).toBe(true)

/** Somebody with a phone and a number, who has signed in. */
async function person(number: number): Promise<Person> {
  const { page, phrase } = await openWallet()
  // The recovery phrase becomes a seed, and the fixed path leads from it to one private key,
  // handed on as 32 big-endian bytes. The wait below relies on this being the key the page signs
  // in with: it looks for the address derived here.
  const key = HD.fromSeed(Mnemonic.fromString(phrase).toSeed()).derive("m/44'/236'/1000'/0/0").privKey
  const own = accountSigner(new Uint8Array(key.toArray('be', 32)))
  // The number is entered before the apps are opened, so it is already there when the page signs
  // in.
  network.numbers.set(own.address, [number])
  await openApps(page)
  // Until they have signed in, they have no key that anything could be sealed for.
  await until(() => network.reader.keys.has(own.address))
  return { page, number, own }
}

const openApps = (page: Page) =>
  page.getByRole('navigation', { name: 'Wallet and apps' }).getByRole('button', { name: 'Apps' }).click()
const chat = (page: Page) => page.getByRole('dialog', { name: 'Varnok Light' })
/**
 * One button both opens and closes the chat. Where the state is not known, look first whether the
 * chat is visible, or this may close it.
 */
const toggleChat = (page: Page) =>
  page
    .getByRole('toolbar')
    .getByRole('button', { name: /^Varnok/ })
    .click()

async function openChats(page: Page): Promise<void> {
  if (!(await chat(page).isVisible())) await toggleChat(page)
  await chat(page).getByRole('tab', { name: 'General' }).click()
  await chat(page).getByRole('tab', { name: 'Chats' }).click()
}

async function openRoom(page: Page, name: string): Promise<void> {
  await openChats(page)
  await chat(page).getByRole('list', { name: 'Chats' }).getByRole('button', { name }).click()
}

async function say(page: Page, text: string): Promise<void> {
  await chat(page)
    .getByRole('textbox', { name: /^Message / })
    .fill(text)
  await chat(page).getByRole('button', { name: 'Send', exact: true }).click()
  // Waits until the sender's own log shows the text. The match is exact and must be the only one,
  // so no text may be said twice in a room.
  await chat(page).getByRole('log').getByText(text, { exact: true }).waitFor()
}

/** The messages in the open room, without who wrote them and when. */
async function heard(page: Page): Promise<string[]> {
  const lines = await chat(page).getByRole('log').locator(':scope > div > div').allInnerTexts()
  // An entry's text has several lines, with the message as the last: "Ann", "12:03", "with
  // cinnamon" gives "with cinnamon".
  return lines.map((line) => line.split('\n').at(-1)?.trim() ?? '')
}
const hear = (page: Page, text: string) => chat(page).getByRole('log').getByText(text, { exact: true }).waitFor()

/**
 * One word out of each message said below, searched for at the end in all that was kept. A new
 * message needs a word of its own here, or nobody looks for it.
 */
const WORDS = ['kettle', 'cinnamon', 'umbrella', 'goodbye', 'walnut']

test('three people talk in a sealed group; one joins by a link and is removed, another loses the connection', async () => {
  lendCurveToLibrary()
  const [ann, bob, cyd] = await Promise.all([person(11), person(12), person(13)])

  await openChats(ann.page)
  await follow(ann.page, 'New group')
  await ann.page.getByRole('textbox', { name: 'Name', exact: true }).fill('Cook club')
  await ann.page.getByPlaceholder('#12, $sam or a name').fill('#12')
  await ann.page.getByRole('button', { name: /^Add / }).click()
  await follow(ann.page, 'Make the group')
  await say(ann.page, 'the kettle is on')

  // Bob is told the words, which are kept nowhere, and led to where they were said.
  await bob.page.getByRole('status').getByText('the kettle is on').click()
  await hear(bob.page, 'the kettle is on')
  await say(bob.page, 'with cinnamon')

  await follow(ann.page, 'People', 'Invite link')
  const link = await ann.page.getByLabel('Invite link').inputValue()
  // A link that ends in /join/cook/ab12 gives the slug "cook" and the code "ab12". The slug is
  // used again further down, to name the group in its settings and its keys.
  const [, slug = '', code = ''] = /\/join\/(\w+)\/(\w+)$/.exec(link) ?? []

  // She joins through the full chat, a site outside this app.
  const load = async () => import('#people/chat/gateway/varnok-op.ts')
  // Runs one operation in Node with this person's signer, without touching their page.
  const op = async ({ own }: Person, name: string, args: Record<string, unknown>) =>
    (await profileOf(network, own, load)).as(async ({ varnokOp }) => varnokOp(name, args, { live: () => {} }))
  await op(cyd, 'join', { slug, code })
  // From here on the test can move this page's time ahead, instead of waiting for its timers in
  // real time.
  await cyd.page.clock.install()
  await openRoom(cyd.page, 'Cook club')
  await chat(cyd.page)
    .getByText(/^This group is being sealed/)
    .waitFor()
  // Two messages were said before she came, and she sees that they exist, but can read neither.
  await expect.poll(() => heard(cyd.page)).toEqual(Array(2).fill('sealed: this wallet does not hold its key yet'))

  // Bob opens his wallet again, and hands her the key.
  await bob.page.reload()
  await unlock(bob.page, PASSWORD)
  await bob.page.clock.install()
  await openApps(bob.page)
  await openRoom(bob.page, 'Cook club')
  // The envelope for her has to be there before her clock is moved. The jump fires a due timer at
  // most once, so a page that looked too early would find nothing.
  await until(() => network.reader.chat.envelopes.some(({ to }) => to === cyd.own.address))
  await cyd.page.clock.fastForward('00:31')
  await hear(cyd.page, 'the kettle is on')
  await say(cyd.page, 'bring an umbrella')
  await hear(bob.page, 'bring an umbrella')

  // She is removed, and the others get a new key.
  const settings = { p: 'morvik-board-settings', slug, private: '', add: '', remove: cyd.own.address }
  await op(ann, 'signed', { path: `/boards/${slug}/settings`, obj: settings })
  // Only Ann and Bob are handed the new key. Leaving Cyd out here is what keeps her from reading
  // on; the settings above only take her off the group.
  const others = [ann, bob].map(({ own }) => ({ addr: own.address, pub: own.pub }))
  // This 2 and the epoch '2' below must agree. The same number shows up in the sealed body, which
  // is expected to start with "g1.2.".
  const { e, envelopes } = await handKeys(others, `b:${slug}`, 2, randomBytes(32))
  const keys = { p: 'varnok-keys', slug, channel: 'general', epoch: '2', e, envelopes: JSON.stringify(envelopes) }
  await op(ann, 'signed', { path: '/varnok/keys', obj: keys })
  // Bob's page gets time to take up the new key before he speaks, since his message must already
  // be sealed with it.
  await bob.page.clock.fastForward('01:01')
  await say(bob.page, 'she said no goodbye')
  expect(network.reader.chat.messages.at(-1)?.body).toMatch(/^g1\.2\./)
  await openRoom(ann.page, 'Cook club')
  await hear(ann.page, 'she said no goodbye')
  // She keeps the three messages she could read, and the fourth does not appear, not even as a
  // sealed line.
  expect(await heard(cyd.page)).toEqual(['the kettle is on', 'with cinnamon', 'bring an umbrella'])

  // Bob is without connection for a minute.
  await bob.page.context().setOffline(true)
  // The server's end is cut as well, so that nothing said from now on reaches Bob over a stream
  // that was still open.
  network.reader.chat.cutStreams()
  const missed = Array.from({ length: 5 }, (_, at) => `walnut ${at + 1}`)
  for (const text of missed) await say(ann.page, text)
  await bob.page.clock.fastForward('01:00')
  await bob.page.context().setOffline(false)
  await hear(bob.page, 'walnut 5')
  await say(ann.page, 'walnut 6')
  await hear(bob.page, 'walnut 6')
  // Seven entries: the last one before the gap, the five missed, and one that came after.
  // Comparing the whole list shows that none is lost, doubled or out of order.
  expect((await heard(bob.page)).slice(-7)).toEqual(['she said no goodbye', ...missed, 'walnut 6'])

  const { messages, boxes, envelopes: handed } = network.reader.chat
  const kept = [JSON.stringify([messages, [...boxes], handed])]
  for (const { page } of [ann, bob, cyd]) {
    // All three have the chat open at this point, so this closes it.
    await toggleChat(page)
    await lock(page)
    kept.push(...(await storedIn(page)), JSON.stringify(await readFiles(page)))
  }
  // Shows that the device's storage was really read. Without it, an empty result would pass the
  // search for words below.
  expect(kept.join()).toContain('quenrix.notify.v1')
  // Filtering, rather than a plain yes or no, makes a failure name the words that were found.
  expect(WORDS.filter((word) => kept.some((text) => text.includes(word)))).toEqual([])
  await Promise.all([ann, bob, cyd].map(({ page }) => page.context().close()))
})
