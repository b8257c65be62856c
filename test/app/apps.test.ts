// Every app in the table opens without an error. One of them is also played through, by people who meet there.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APPS } from '#apps/apps.ts'
import { timeForEach } from './browser.ts'
import { createWallet, follow, openApp } from './drive/app-driver.ts'
import { faultsOf } from './drive/faults.ts'
import { fund } from './drive/open-wallet.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
/**
 * Its content matters little, but it must be a valid picture: the first test of the claim's proof
 * is that the browser can decode it.
 */
const PICTURE = Buffer.from(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 3 2"><rect width="3" height="2" fill="teal"/></svg>',
)

/** Somebody with a phone and a wallet of their own. With a number, they can vote. */
async function person(number?: number, width = 412): Promise<Page> {
  // Each person gets a browser context of their own, so storage is not shared and every wallet is
  // a different one.
  const context = await browser.newContext({ viewport: { width, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  // The address exists only once the wallet does, so the number is assigned last. Without one, the
  // network's table has no entry for this person.
  if (number !== undefined) network.numbers.set(address, [number])
  return page
}

/** To test a single app, name it: APP=ZEZ. */
const wanted = process.env.APP

test(
  'every app opens without an error, and a screen reader meets nothing serious in it',
  timeForEach(APPS),
  async () => {
    const page = await person(12, 360)
    // Some apps have news to tell when they are first opened.
    await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (button) => button.click())
    const faults: Record<string, string[]> = {}
    const errors: string[] = []
    page.on('pageerror', ({ message }) => errors.push(message))
    page.on('console', (message) => {
      // That something was not found is an answer, not an error.
      if (message.type() === 'error' && !message.text().startsWith('Failed to load resource'))
        errors.push(message.text())
    })
    for (const { name, unlisted, screen } of APPS) {
      // With `APP` set, the other apps are passed over, and so are those that are unlisted or have
      // no screen.
      if (unlisted || !screen || (wanted && name !== wanted)) continue
      await openApp(page, name)
      // The scan is awaited before `errors` is emptied, so errors that arrive during the scan
      // still count for this app. `splice(0)` also clears the shared list, or the next app would
      // be blamed for them too.
      const found = [...(await faultsOf(page)), ...errors.splice(0)]
      if (found.length > 0) faults[name] = found
    }
    // Faults are gathered by app and compared once at the end, so one failure shows them all
    // instead of hiding those of later apps.
    expect(faults).toEqual({})
    // A misspelt `APP` would skip the whole table and leave no faults, so the name itself has to
    // be in the table.
    if (wanted) expect(APPS.map(({ name }) => name)).toContain(wanted)
    await page.context().close()
  },
)

test('one user claims a title, another backs it, a third crushes it anonymously, and a challenge is voted on', async () => {
  const [ann, bob, cy] = await Promise.all([person(), person(12), person(13)])
  // `new RegExp` takes a string or a pattern, so both entries become patterns that may match just
  // a part of a longer label.
  const toClaim = ['best at whistling', / says they are the best/].map((name) => new RegExp(name))

  await fund(ann, 50_000)
  await openApp(ann, 'ZEZ')
  await follow(ann, 'Declare', { 'I am the best at': "I'm the best at whistling" })
  await ann
    .getByLabel('Add a video or picture')
    .setInputFiles({ name: 'whistle.svg', mimeType: 'image/svg+xml', buffer: PICTURE })
  await follow(ann, 'Put it on chain')
  await ann.getByText('whistle.svg on chain').waitFor()
  await follow(ann, 'Declare it')
  const proof = ann.getByRole('figure').getByRole('presentation')
  // `naturalWidth` stays 0 until the picture is loaded and decoded, hence the poll.
  await expect.poll(() => proof.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBeGreaterThan(0)

  await openApp(bob, 'ZEZ')
  // The same label is pressed twice: before the reason is filled in, and again after it.
  await follow(bob, ...toClaim, 'Back it up', { 'Your reason': 'I heard it across the lake.' }, 'Back it up')
  await bob.getByText('You backed it up. It shows in a moment.').waitFor()

  await openApp(cy, 'ZEZ')
  const hidden = { 'Your reason': 'The kettle is better.' }
  await follow(cy, ...toClaim, 'Crush it', hidden, 'anonymously', 'Crush it')
  await cy.getByText('You crushed it. It shows in a moment.').waitFor()
  await follow(cy, 'Challenge', /^Challenge /)
  await cy.getByText(/^Challenge made\./).waitFor()

  // The label ends in the count of votes: `#13 0` before Bob votes, `#13 1` after it.
  await follow(bob, 'the leaderboard', / says they are the best/, /#13 0$/)
  await follow(bob, { 'Your reason': 'He brought the kettle.' }, 'Vote for #13')
  await bob.getByText('Voted, with your reason. It shows in a moment.').waitFor()
  await bob.getByRole('button', { name: /#13 1$/ }).waitFor()
  // One backing is Bob's and one crushing is Cy's. The votes on the challenge do not change these
  // two counts.
  await bob.getByRole('img', { name: 'backed by 1, crushed by 1' }).waitFor()
  const crushed = bob.getByRole('region', { name: 'Crushing it' })
  expect(await crushed.innerText()).toMatch(/Anonymous\s+The kettle is better\./)

  // Ann holds no number: she may speak for herself, not vote.
  await follow(ann, 'Back it up')
  await ann.getByText('Only number holders vote, back or crush on ZEZ.').waitFor()
  for (const page of [ann, bob, cy]) await page.context().close()
})
