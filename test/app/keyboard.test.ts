// The way from "create" to "sent" without a pointer: the user always sees where they are, and never falls out of the
// page.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { balance, createWallet } from './drive/app-driver.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'

interface Focus {
  /** What a screen reader calls it. */
  name: string
  /** Why its user could not tell where they are. */
  fault: 'lost' | 'not marked' | 'covered' | null
}

const focusIn = (page: Page): Promise<Focus> =>
  page.evaluate(() => {
    const at = document.activeElement
    if (!(at instanceof HTMLElement) || at === document.body) return { name: '', fault: 'lost' }
    const titleId = at.getAttribute('aria-labelledby')
    const title = titleId ? document.getElementById(titleId) : null
    const label = 'labels' in at ? (at.labels as NodeListOf<HTMLLabelElement> | null)?.[0] : null
    const spoken = (title ?? label ?? at).cloneNode(true) as HTMLElement
    for (const hidden of spoken.querySelectorAll('[aria-hidden="true"]')) hidden.remove()
    const name = at.getAttribute('aria-label') ?? (spoken.textContent.trim() || at.title)
    // Something that is only focused to be read out takes no keys, so it needs no mark.
    if (at.tabIndex < 0) return { name, fault: null }
    // The mark may be around the field's box or its label.
    const around = [at, at.parentElement, at.parentElement?.parentElement]
    const isMarked = around.some((one) => one && getComputedStyle(one).outlineStyle !== 'none')
    if (!isMarked) return { name, fault: 'not marked' }
    const { left, top, width, height } = at.getBoundingClientRect()
    const seen = document.elementFromPoint(left + width / 2, top + height / 2)
    const isSeen = seen && (at.contains(seen) || seen.contains(at) || label?.contains(seen))
    return { name, fault: isSeen ? null : 'covered' }
  })

const MOST_PRESSES = 120

/** A user who has only a keyboard. After each press, they have to see where they are. */
function keysOf(page: Page) {
  const way: string[] = []
  const press = async (key: string): Promise<void> => {
    await page.keyboard.press(key)
    // Wait for a screen that is still opening.
    await page.getByText('Opening…').filter({ visible: true }).waitFor({ state: 'detached' })
    // A tray begins below the page, even without animations, and is in its place one frame later.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
    const { name, fault } = await focusIn(page)
    way.push(`${key}: ${name}`)
    if (fault) throw new Error(`The focus is ${fault} after ${way.slice(-9).join(', ')}.`)
  }
  const goTo = async (wanted: RegExp, key = 'Tab') => {
    for (let presses = 0; !wanted.test((await focusIn(page)).name); presses++) {
      if (presses > MOST_PRESSES) throw new Error(`${key} never came to ${wanted}, only to ${way.slice(-presses)}.`)
      await press(key)
    }
  }
  /** Waits until the focus is on what a press has led to, which may take a while. */
  const arriveAt = (name: RegExp) =>
    expect.poll(() => focusIn(page)).toEqual({ name: expect.stringMatching(name), fault: null })
  return { press, goTo, arriveAt, type: (text: string) => page.keyboard.type(text) }
}

test('the way from "create" to "sent" can be walked by keyboard alone', async () => {
  const context = await browser.newContext({ viewport: { width: 412, height: 780 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  const keys = keysOf(page)

  await page.getByLabel('Password again', { exact: true }).waitFor()
  await page.keyboard.press('Tab')
  await keys.goTo(/^Password$/)
  await keys.type(PASSWORD)
  await keys.goTo(/^Password again$/)
  await keys.type(PASSWORD)
  await page.keyboard.press('Enter')
  await keys.arriveAt(/^Your recovery phrase$/)
  await page.keyboard.press('Escape')
  await keys.goTo(/written/)
  await keys.press('Space')
  await keys.goTo(/^Open my wallet$/)
  await keys.press('Enter')

  const { address } = await page.evaluate(() => window.quenrix.wallet.receiveAddress())
  network.main.pay(address, 10_000_000)
  network.main.mine()
  await keys.goTo(/^Resync$/, 'Shift+Tab')
  await expect.poll(() => page.getByRole('button', { name: 'Resync' }).isEnabled()).toBe(true)
  await keys.press('Enter')
  await expect.poll(() => balance(page)).toBe('0.1 BSV')

  await keys.goTo(/switch wallets$/, 'Shift+Tab')
  await keys.press('Enter')
  await keys.arriveAt(/^Wallets$/)
  await keys.goTo(/^Manage/)
  await keys.press('Escape')
  await keys.arriveAt(/switch wallets$/)

  await keys.goTo(/Send$/)
  await keys.press('Enter')
  await page.getByRole('heading', { name: 'Send' }).waitFor()
  await keys.goTo(/^Unit$/)
  await keys.press('ArrowDown')
  await keys.goTo(/^Amount$/, 'Shift+Tab')
  await keys.type('1000000')
  await keys.goTo(/^Send to$/)
  await keys.type(FRIEND)
  await keys.goTo(/^Send 1000000 /)
  await keys.press('Enter')
  await keys.arriveAt(/Sent 0.01 BSV/)
  await context.close()
})

test.each([
  ['a phone', { width: 412, height: 780 }],
  ['a wide screen', { width: 1280, height: 800 }],
])('any app is reached, opened, left for another and closed by keyboard alone, on %s', async (_, viewport) => {
  const context = await browser.newContext({ viewport, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  const { press, goTo, arriveAt } = keysOf(page)
  const isPhone = viewport.width < 720
  const open = async (name: string) => {
    // On the phone, go up from the bar; on the wide screen, go on to the taskbar.
    await goTo(/^All apps$/, isPhone ? 'Shift+Tab' : 'Tab')
    await press('Enter')
    await page.getByRole('dialog', { name: 'All apps' }).waitFor()
    await goTo(new RegExp(`^${name}$`))
    await press('Enter')
    await arriveAt(new RegExp(`^${name}$`))
  }

  await goTo(/^Apps$/)
  await press('Enter')
  await open('Registry')
  if (isPhone) {
    await goTo(/^home$/)
    await press('Enter')
  }
  await open('ZEZ')
  if (isPhone) {
    await goTo(/^open apps/)
    await press('Enter')
    await goTo(/^Open Registry$/, 'Shift+Tab')
  } else await goTo(/^Registry$/)
  await press('Enter')
  await arriveAt(/^Registry$/)
  await goTo(/^close Registry$/)
  await press('Enter')
  await arriveAt(/^ZEZ$/)
  await context.close()
})
