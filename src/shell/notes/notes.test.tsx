// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { HeldLock, WalletState } from '#common/types/wallet.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { MAIN_ID, sampleState, YOURS_ID } from '../../../test/samples.ts'
import type { Shell } from '../phone/shell.ts'
import { shownSourceIds, summaryOf } from '../phone/wallets/shown-wallets.ts'
import { balanceLines } from './balance-lines.ts'
import BalanceNotes from './balance-notes.tsx'
import { isNewerVersion } from './newer-version.ts'
import SitesIdentityNote from './sites-identity-note.tsx'
import { CutShortNote, UnsentNote, UnsureNote } from './unsent-note.tsx'
import UpdateCheck from './update-check.tsx'

/**
 * Each key is a part of a URL, and its function makes a new response for every request. `asked`
 * records the URLs in order, so tests can count requests.
 */
let answers: Record<string, () => Response> = {}
let asked: string[] = []
let putBack = () => {}
beforeEach(() => {
  localStorage.clear()
  answers = {}
  asked = []
  putBack = answerRequests(async (url) => {
    asked.push(url)
    // The first key contained in the URL wins. A request that no test has prepared gets a 503, so
    // it meets a failing server and not the network.
    const found = Object.entries(answers).find(([part]) => url.includes(part))
    return found?.[1]() ?? new Response(null, { status: 503 })
  })
})
// Unmounting comes first, so that components end their effects while the prepared answers are
// still in place.
afterEach(() => {
  cleanup()
  putBack()
  vi.useRealTimers()
})

/**
 * `getByRole` throws unless exactly one button matches, so each press also checks that there is no
 * second such button.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

/** Returns a shell with only those parts that the notes use. `onState` is called when a note changes the wallet. */
function shellOver(wallet: WalletState, onState: (wallet: WalletState) => void = () => {}): Shell {
  const shell: Partial<Shell> = {
    wallet,
    shown: summaryOf(wallet, shownSourceIds(wallet, null)),
    busy: false,
    questionPlace: document.body,
    house: { isFounder: false, low: null },
    // Runs the task at once, without setting `busy` or catching failures.
    run: async (task) => task(),
    refresh: async () => {},
    onState,
  }
  // The cast hides the parts that are left out: a note that starts to use another part of the
  // shell finds undefined here until it is added above.
  return shell as Shell
}

/**
 * These cover missing parts, a fourth number and a suffix. For 1.2.3-beta against 1.2.2 the steps
 * are 0, 0, 1, so it is newer. For 1.1.9 against 1.2.0 they are 0, -1, 9, and the first step that
 * isn't zero decides: not newer.
 */
const versions = [
  ['1.10.0', '1.9.9', true],
  ['1.2', '1.2.0', false],
  ['1.2.3.9', '1.2.3', false],
  ['1.2.3-beta', '1.2.2', true],
  ['1.1.9', '1.2.0', false],
] as const
test.each(versions)('version %s is newer than %s: %s', (a, b, newer) => expect(isNewerVersion(a, b)).toBe(newer))

test('a newer version is found after two failed tries, and installs itself only once, and only if it has a package', async () => {
  vi.useFakeTimers()
  let refusals = 2
  let file: object = { version: '9.0.0', android: '#app.apk' }
  // The count is compared before it is lowered: 2 and 1 refuse, 0 lets the third request through.
  // `file` is read at each request, so changing it later publishes another version.
  answers['version.json'] = () => (refusals-- > 0 ? new Response(null, { status: 500 }) : Response.json(file))
  const facade = fakeFacade({ app: { installUpdate: new Error('There is no room left on this phone.') } })
  render(<UpdateCheck current="1.0.0" platform="android" />)
  // The third try must fall between 4400 and 4900 ms: nothing is shown before, and the install has
  // been called after.
  await act(() => vi.advanceTimersByTimeAsync(4400))
  expect(screen.queryByRole('status')).toBeNull()
  await act(() => vi.advanceTimersByTimeAsync(500))
  expect(facade.argsOf('app.installUpdate').map(([url]) => url)).toEqual([`${hosts.productSite}app.apk`])
  expect(screen.getByRole('button', { name: 'There is no room left on this phone.' })).toHaveProperty('disabled', true)
  // The site is not asked again within five minutes. After that, the same version is not installed a second time by
  // itself.
  await act(async () => void window.dispatchEvent(new Event('focus')))
  // Two refusals and one answer make three; the focus event has added none.
  expect(asked).toHaveLength(3)
  press('later')
  await act(() => vi.advanceTimersByTimeAsync(30 * 60_000))
  expect(screen.getByRole('button', { name: 'Download and install' })).toBeTruthy()
  expect(facade.argsOf('app.installUpdate')).toHaveLength(1)
  // Without an `android` entry there is no package to install, so the note offers the web site and
  // the count of installs stays at 1.
  file = { version: '9.1.0' }
  await act(() => vi.advanceTimersByTimeAsync(30 * 60_000))
  expect(screen.getByRole('button', { name: 'Open the web site' })).toBeTruthy()
  expect(facade.argsOf('app.installUpdate')).toHaveLength(1)
})

test('the lines below a balance say what can be spent now and what is incoming', () => {
  const quiet = { shortfall: [], held: [], refreshWarning: null }
  // The gap between total and spendable is 500 satoshis, which is too small to get a line of its
  // own.
  const shown = { ...summaryOf(sampleState(), []), total: 50_000_000, spendable: 49_999_500 }
  const texts = (more: object) =>
    balanceLines(quiet, { ...shown, ...more }).map(({ amount, after }) => `${amount}${after}`)
  expect(texts({})).toEqual([])
  expect(texts({ spendable: 49_990_000 })).toEqual(['0.4999 ready to spend'])
  // Incoming money leaves out the wallet's own change: 30,000 - 10,000 = 20,000 satoshis, or
  // 0.0002.
  expect(texts({ unconfirmed: 30_000, pendingChange: 10_000 })).toEqual(['0.0002 incoming'])
})

const KEYS = ['02', '03'].map((start) => start + 'ab'.repeat(32))
/**
 * A 2-of-2 multisig script, in which each `21` pushes a key of 33 bytes. The script doesn't depend
 * on the address, so two pots are one lock found at two places.
 */
const pot = (address: string): HeldLock => ({
  address,
  sourceId: MAIN_ID,
  sats: 250_000,
  coins: 1,
  m: 2,
  n: 2,
  mine: 1,
  script: `52${KEYS.map((key) => `21${key}`).join('')}52ae`,
})

test('a lock shared with the arbiters has one note with both its addresses, and the notes stay unfolded', async () => {
  // One key is a seat's and the other the desk's, in upper case. The lock counts as a pot only if
  // both lists are read and the case is evened out, since every key must be an arbiter's.
  answers['/api/arbiters'] = () =>
    Response.json({ seats: [{ key: KEYS[0] }], desk: { keys: [KEYS[1]?.toUpperCase()] } })
  fakeFacade({})
  const wallet = { ...sampleState(), held: [pot('1AAAAAAAAAAAAAAAA'), pot('1BBBBBBBBBBBBBBBB')] }
  const show = () => render(<BalanceNotes shell={shellOver(wallet)} />)
  show()
  press(/more/)
  // The 250,000 satoshis are counted once, although two entries hold them: 0.0025 and not 0.005.
  expect(screen.getByText('0.0025').parentElement?.textContent).toBe('ℹ 0.0025 BSV in a lock you share')
  // Waits, because the text speaks of a pot only after the arbiters' keys have arrived.
  await screen.findByText(
    /1AAAAAAA…AAAA in “Quenrix” and 1BBBBBBB…BBBB in “Quenrix” is a pot of the arbiters' \(1 payment/,
  )
  // Unmounts but leaves storage alone, so the second mount has to read the open state from there.
  cleanup()
  show()
  expect(screen.getByRole('button', { name: /less/ })).toBeTruthy()
})

test('payments that the network never kept are reported until the user presses "OK"', () => {
  fakeFacade({})
  const unsent = (txid: string, why: 'lost' | 'never taken') => ({ txid, at: 1, sent: 1000, why })
  const first = [unsent('aa', 'lost'), unsent('bb', 'never taken')]
  const view = render(<BalanceNotes shell={shellOver({ ...sampleState(), unsent: first })} />)
  expect(
    screen.getByText(
      /^2 payments \(0.00002 BSV together\) the network never kept were taken off.*\(something it spent/,
    ),
  ).toBeTruthy()
  press('OK')
  expect(screen.queryByText(/never kept/)).toBeNull()
  // Only `cc` is new, so the note speaks of one payment of 1000 satoshis and not of three.
  view.rerender(
    <BalanceNotes shell={shellOver({ ...sampleState(), unsent: [...first, unsent('cc', 'never taken')] })} />,
  )
  expect(
    screen.getByText(/^A payment of 0.00001 BSV the network never kept was taken off your Activity\. Nothing/),
  ).toBeTruthy()
})

test('an OK to one kind of news about a payment does not hide the next kind', () => {
  fakeFacade({})
  const payment = { txid: 'dd', at: 1, sent: 1000 }
  const show = (news: Partial<WalletState>) => {
    // A fresh mount each time, so a closed note can stay closed only through what was stored.
    cleanup()
    render(<BalanceNotes shell={shellOver({ ...sampleState(), ...news })} />)
  }
  // The same txid runs through all four, and `behindLock` comes twice: learning that a payment
  // went out is other news than learning that it failed.
  const kinds: [Partial<WalletState>, RegExp][] = [
    [{ cutShort: [payment] }, /Quenrix closed while/],
    [{ behindLock: [{ ...payment, isOut: false }] }, /failed while you locked/],
    [{ behindLock: [{ ...payment, isOut: true }] }, /^Your payment of 0\.00001 BSV went out at /],
    [{ unsent: [{ ...payment, why: 'never taken' }] }, /the network never kept/],
  ]
  for (const [news, text] of kinds) {
    show(news)
    screen.getByText(text)
    press('OK')
  }
  for (const [news, text] of kinds) {
    show(news)
    expect(screen.queryByText(text)).toBeNull()
  }

  // Older versions of the app only stored the txid of a payment, not what the note said about it. Notes that were
  // closed there must stay closed.
  localStorage.setItem('quenrix.unsent.seen', '["dd"]')
  for (const [news, text] of kinds) {
    show(news)
    expect(screen.queryByText(text)).toBeNull()
  }
})

test('a user who read that a payment was sent knows it again by its time, day and sum, to which an upload adds nothing', () => {
  fakeFacade({})
  // Built from local time, as the note shows it, so the test holds in any time zone. Month 0 is
  // January.
  const at = new Date(2026, 0, 5, 21, 8).getTime()
  // Its single satoshi must stay out of the sum, which remains 0.00001, though it counts as one of
  // the 2 payments. It is a minute older, so the time shown is that of the other payment.
  const upload = { txid: 'ee', at: at - 60_000, sent: 1, isOut: true }
  const behindLock = [{ txid: 'ff', at, sent: 1000, isOut: true }, upload]
  render(<BalanceNotes shell={shellOver({ ...sampleState(), behindLock })} />)
  screen.getByText(/^Your 2 payments \(0\.00001 BSV together\) went out, the last one at .*08.* on Jan 5\.$/)
})

test('a note that the user has closed does not come back, even if it was about 300 payments', () => {
  const many = Array.from({ length: 300 }, (_, at) => ({ txid: `${at}`, at: 1, sent: 1000, why: 'lost' as const }))
  const view = render(<UnsentNote wallet={{ unsent: many }} />)
  press('OK')
  // Closing a note of another kind stores one more entry, for a txid that is also among the 300.
  // None of the earlier entries may be pushed out by it.
  view.rerender(<UnsureNote wallet={{ unsure: [{ txid: '0', to: 'somebody', sent: 1000 }] }} />)
  press('OK')
  cleanup()
  render(<UnsentNote wallet={{ unsent: many }} />)
  expect(screen.queryByRole('button')).toBeNull()
})

test('a wallet with a number is suggested as the identity for sites, and then the old one is not suggested back', async () => {
  let wallet = sampleState()
  const identity = (id: string) =>
    wallet.sources.find((source) => source.id === id)?.keys.find(({ templateId }) => templateId === 'identity')
      ?.address ?? ''
  const main = identity(MAIN_ID)
  const yours = identity(YOURS_ID)
  answers['/api/holders'] = () =>
    Response.json([
      { n: 5, at: main, ids: [] },
      { n: 7, at: yours, ids: [] },
    ])
  // No hidden Yours identity is found, so the only question on the screen is the one about the
  // existing wallet. `setIdentity` reads `wallet` when it is called and so sees the assignment
  // below.
  const facade: FacadeAnswers = {
    wallet: {
      yoursHidden: { found: [], checked: [MAIN_ID] },
      setIdentity: (id) => ({ ...wallet, settings: { ...wallet.settings, identitySourceId: id } }),
    },
  }
  fakeFacade(facade)
  wallet = { ...wallet, settings: { ...wallet.settings, identitySourceId: MAIN_ID } }
  // `onState` only replaces the variable, which React does not notice. That is why the test
  // renders again after the switch.
  const show = () => <SitesIdentityNote shell={shellOver(wallet, (next) => (wallet = next))} />
  const view = render(show())
  await screen.findByText('“Old Yours wallet” is #7 on Morvik.')
  expect(screen.getByText(/What you are paid will then go into that wallet/)).toBeTruthy()
  await act(async () => press('Use it on sites'))
  view.rerender(show())
  expect(screen.getByText(/^Sites now see “Old Yours wallet”, #7\. Reload Morvik/)).toBeTruthy()
  // Number 5 is now one that the present identity (#7) lacks, so the old wallet would qualify for
  // an offer. The dismissal stored at the switch prevents it.
  expect(screen.queryByText(/“Quenrix” is #5/)).toBeNull()
  expect(localStorage.getItem('quenrix.whoOnSites.dismissed.v1')).toBe(JSON.stringify([`who:${main}`]))
})

test('the home says how much of the balance is only watched', () => {
  const state = sampleState()
  const { rerender } = render(<BalanceNotes shell={shellOver(state)} />)
  expect(screen.queryByText(/only watched/)).toBeNull()
  // Only the Yours wallet's balance becomes watched, so the note must name its 0.1 BSV and not the
  // whole balance.
  const balances = state.balances.map((one) => (one.sourceId === YOURS_ID ? { ...one, kind: 'watch' as const } : one))
  rerender(<BalanceNotes shell={shellOver({ ...state, balances })} />)
  expect(screen.getByText(/^0\.1 BSV of this is only watched/)).toBeTruthy()
})

test('if the balance could not be read, the user is told without unfolding the notes', () => {
  // The warning must not be the text for a missing network, or the note would be left out as
  // already reported.
  const stale = { ...sampleState(), refreshWarning: 'no answer' }
  render(<BalanceNotes shell={shellOver(stale)} />)
  expect(screen.getByText(/this balance may be out of date/)).toBeTruthy()
})

test.each([
  ['a payment of 0.5 BSV', 50_000_000],
  // A payment of 1 satoshi sends a token or a piece, so its amount is left out.
  ['a payment', 1],
])('if the app closed while %s was being sent, the user is told', (what, sent) => {
  render(<CutShortNote wallet={{ cutShort: [{ txid: 'ab', at: 0, sent }] }} />)
  screen.getByText(`Quenrix closed while ${what} was being sent. Look for it in your activity before you pay again.`)
})

test('the home screen warns of a payment that may have gone out until it is off the balance', () => {
  const open = { txid: 'ab', to: 'somebody', sent: 400_000 }
  const { rerender } = render(<UnsureNote wallet={{ unsure: [open] }} />)
  screen.getByText('A payment of 0.004 BSV may have gone out. Look at your activity before you pay again.')
  // The note goes without a press on "OK": once the payment is counted in the balance, there is
  // nothing left to warn of.
  rerender(<UnsureNote wallet={{ unsure: [{ ...open, isCounted: true }] }} />)
  expect(screen.queryByText(/may have gone out/)).toBeNull()
})
