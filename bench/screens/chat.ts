// The chat in the built app, on a processor slowed down four times: how soon a sealed room can be read, and whether you
// can type while many people talk.
import type { Browser, Page } from 'playwright-core'
import { handKeys } from '#chain/seals/rooms.ts'
import { newId, randomBytes } from '#common/random.ts'
import { sealUnder } from '#people/chat/sealed/boxes.ts'
import type { Network } from '../../network/open.ts'
import { newServer } from '../../network/services/reader/chat/desk.ts'
import { storeMessage } from '../../network/services/reader/chat/messages.ts'
import { EVERYBODY } from '../../network/services/reader/chat/rooms.ts'
import { createWallet, follow } from '../../test/app/drive/app-driver.ts'
import { person } from '../../test/person.ts'
import { calmest, type Figure } from '../measure.ts'
import { slowestAnswer } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'
import { PASSWORD, SLOWED_DOWN } from '../wallet/slow-phone.ts'

const MESSAGES = 60
const MESSAGES_A_SECOND = 20
const LETTERS = 'the kettle is on'

const kofi = person('kofi')

/**
 * Puts a message straight into the network's store, without going through the app. An empty enc
 * goes with plain text, '1' with a sealed body. Each message gets a new random id as its sig.
 */
const sayAs = (network: Network, room: string, body: string, enc = ''): unknown =>
  storeMessage(network, room, {
    caller: kofi.address,
    pub: kofi.pub,
    body: {},
    record: { body, enc, sig: newId() },
  })

/** A group with a key that the user was handed, and all its messages sealed with it. */
async function sealedRoom(network: Network, user: { address: string; pub: string }): Promise<void> {
  const { chat } = network.reader
  const room = 'b:COOKS'
  const key = randomBytes(32)
  // The epoch given here is 1, and the channel and the envelopes below carry the same number. The
  // room's name also has to stay the same in the envelopes and the messages, and its end has to
  // match the slug. The returned e goes into each envelope as from_pub.
  const { e, envelopes } = await handKeys([{ addr: user.address, pub: user.pub }], room, 1, key)
  const group = newServer({ slug: 'COOKS', name: 'Cook club', owner: kofi.address, private: true, group: true })
  group.members.add(user.address)
  group.channels.set('general', { epoch: 1, encrypted: true })
  chat.servers.set(group.slug, group)
  for (const { to, box } of envelopes) chat.envelopes.push({ room, epoch: 1, to, box, from_pub: e })
  // Sealed and stored one after the other, so that "message 60" is the last one. The measurement
  // waits for exactly that text.
  for (let n = 1; n <= MESSAGES; n++) sayAs(network, room, `g1.1.${await sealUnder(key, `message ${n}`)}`, '1')
}

/** Milliseconds from the room's answer to the picture with all of its messages. */
async function opening(page: Page): Promise<number> {
  // Leaves the room that the round before had opened, so that each round enters it anew.
  await follow(page, 'General', 'Chats')
  const room = page.getByRole('list', { name: 'Chats' }).getByRole('button', { name: 'Cook club' })
  await room.waitFor()
  // Not awaited yet: the promise is fulfilled only after the click below, and the observer has to
  // be watching before that click. Awaiting it here would wait forever.
  const shown = page.evaluate(
    (last) =>
      new Promise<number>((done) => {
        // Without this, the search for the answer below could find the one of an earlier round.
        performance.clearResourceTimings()
        const look = new MutationObserver(() => {
          if (!document.querySelector('[role=log]')?.textContent?.includes(last)) return
          look.disconnect()
          // A frame callback runs before its picture is painted. The timeout set inside it lets
          // the clock be read after that.
          requestAnimationFrame(() =>
            setTimeout(() => {
              const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
              const answer = answers.find(({ name }) => name.includes('COOKS/messages'))
              // Both times count from the start of the page: an answer that ended at 5,000 and a
              // picture at 5,140 give 140 ms. If no answer is found, the result is the whole age
              // of the page, which is far too long to pass as a good figure.
              done(performance.now() - (answer?.responseEnd ?? 0))
            }),
          )
        })
        look.observe(document.body, { childList: true, subtree: true })
      }),
    `message ${MESSAGES}`,
  )
  await room.click()
  return shown
}

/** Counts the lines that were said over all rounds, so that no two are alike. */
let said = 0

/** How many milliseconds the slowest letter takes to show while others talk. */
async function typing(page: Page, network: Network): Promise<number> {
  const field = page.getByRole('textbox', { name: 'Message the general chat' })
  const soon = `what I say ${said + 5}`
  const talk = setInterval(() => sayAs(network, EVERYBODY, `what I say ${said++}`), 1000 / MESSAGES_A_SECOND)
  try {
    await page.getByRole('log').getByText(soon, { exact: true }).waitFor()
    await field.fill('')
    return await slowestAnswer(page, () => field.pressSequentially(LETTERS, { delay: 80 }))
  } finally {
    // Also runs when a wait fails. A timer left behind would add its lines to the next round and
    // keep the process alive.
    clearInterval(talk)
  }
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  // The wallet has to exist by now, because the room's key is sealed for its address and public
  // key.
  await sealedRoom(network, await page.evaluate(() => window.quenrix.wallet.identityAddress()))
  await page.getByRole('navigation', { name: 'Wallet and apps' }).getByRole('button', { name: 'Apps' }).click()
  await page
    .getByRole('toolbar')
    .getByRole('button', { name: /^Varnok/ })
    .click()
  await page.getByRole('log').waitFor()
  const devtools = await context.newCDPSession(page)
  // The opening is measured with the processor really slowed down, so its figure is used as it is.
  // The typing runs at full speed and is multiplied at the end. Throttling both and multiplying
  // too would count the slowness twice.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const opened = await calmest(() => opening(page))
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  // The field and the lines of the typing test belong to the general chat, while the last opening
  // ended in the sealed room.
  await follow(page, 'General')
  const letter = await calmest(() => typing(page, network))
  return [
    { what: `${MESSAGES} sealed messages show after their answer in`, value: opened, atMost: 200, unit: 'ms' },
    {
      what: `a letter shows while ${MESSAGES_A_SECOND} messages a second arrive in`,
      value: SLOWED_DOWN * letter,
      atMost: 50,
      unit: 'ms',
    },
  ]
}

export const talking = { name: 'the chat on a slow phone', measure: () => withAppOpen(measureIn) }
