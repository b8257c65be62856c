// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { ChainAddresses, ChainBalances } from '#common/types/facade-services.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { exactChainAmount, formatChainAmount } from '#ui/coins/coins-hub.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleState, YOURS_ID } from '../../../../test/samples.ts'
import HomeTokens from '../lists/home-tokens.tsx'
import { playServices, type Services } from '../services.testing.ts'
import CoinsHubProvider from './coins-hub-provider.tsx'

/**
 * The cleanup below stops whatever was put here last, so a test that renders the provider must
 * assign it before it calls `show`.
 */
let services: Services
afterEach(() => {
  cleanup()
  services.stop()
  // Without this, the fake clock of one test would stay in place, and the waits of the next test
  // could stall on it.
  vi.useRealTimers()
})

/**
 * The amounts are in the token's smallest unit: 1200 confirmed and 34 pending make 1234, which two
 * decimals turn into 12.34.
 */
const LEAF = { id: 'leaf', protocol: 'bsv-21', sym: 'LEAF', dec: 2, confirmed: '1200', pending: '34', valueSats: 9 }
const OLD_ADDRESS = '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo'
const ACCOUNTS: ChainAddresses = { sourceId: MAIN_ID, sol: 'sol', evm: '0x1', bells: 'bel', saito: 's' }

/**
 * Renders the home list inside the real provider, with two wallets, the first of them active. The
 * returned `look` renders the same tree again for one wallet. The provider then keeps the state of
 * its hooks, so money carried over from the earlier wallets would be seen.
 */
function show({
  accounts = ACCOUNTS,
  balances = {},
  state = sampleState(),
}: {
  accounts?: ChainAddresses
  balances?: Partial<ChainBalances>
  state?: WalletState
} = {}) {
  const facade = fakeFacade({
    chains: { accounts, balances: balances as ChainBalances },
    wallet: {
      identities: [
        { sourceId: MAIN_ID, label: 'Quenrix', identityAddress: IDENTITY.address, active: true },
        { sourceId: YOURS_ID, label: 'Old', identityAddress: OLD_ADDRESS, active: false },
      ],
      receiveAddress: { address: IDENTITY.address, path: '', sourceId: MAIN_ID },
      identityAddress: IDENTITY,
    },
    paymail: { mine: [] },
  })
  const home = (shownSourceIds?: string[]) => (
    <CoinsHubProvider state={state} total={5} shownSourceIds={shownSourceIds}>
      <HomeTokens onManage={() => {}} />
    </CoinsHubProvider>
  )
  const { rerender } = render(home())
  return { facade, look: (sourceId: string) => rerender(home([sourceId])) }
}
const row = (name: RegExp) => screen.findByRole('button', { name })

test('if tokens cannot be read, the screen says so, and "Try again" brings them', async () => {
  services = playServices({})
  show()
  expect(await screen.findByText(/Your tokens are not shown: they could not be read/)).toBeTruthy()
  // The version of the token reading contains the number of reloads, so the button makes `useRead`
  // ask again and get this answer.
  services.answers['/api/tokens/held'] = { tokens: [LEAF] }
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  expect((await row(/\$LEAF/)).textContent).toContain('12.34')

  fireEvent.click(await row(/\$LEAF/))
  expect(await screen.findByRole('tab', { name: 'Send', selected: true })).toBeTruthy()
  services.answers = {}
  fireEvent.click(screen.getByRole('button', { name: 'Close' }))
})

test('tokens that the index leaves out are still shown, with the date of their amount', async () => {
  const state = sampleState()
  const [token] = state.tokens.filter(({ protocol }) => protocol === 'bsv-21')
  if (!token) throw new Error('There is no token.')
  state.tokensCounted = { [token.address]: Date.now() - 3 * 86_400_000 }
  // The index can leave the token out in three ways: it lists another token, it reports the
  // address as failed, or it gives no answer at all. In each case the amount must come from the
  // wallet's own state, which was counted three days ago.
  for (const answer of [{ tokens: [{ ...LEAF, sym: 'OAK' }] }, { tokens: [], failed: [token.address] }, undefined]) {
    services = playServices(answer ? { '/api/tokens/held': answer } : {})
    show({ state })
    expect((await row(new RegExp(`\\$${token.symbol}`))).textContent).toMatch(/as of \w+ \d+/)
    cleanup()
    // The cleanup after the test stops the last services once more, so `stop` must bear a second
    // call.
    services.stop()
  }
})

test('in a wallet that only holds MNEE, unread tokens are called missing, not out of date', async () => {
  services = playServices({})
  const state = sampleState()
  const [token] = state.tokens
  if (!token) throw new Error('There is no token.')
  // The provider reads MNEE apart from the tokens, so this earlier count must not pass for a known
  // token. If it did, `rows` would be set although no token can be listed.
  state.tokens = [{ ...token, protocol: 'bsv-21', id: MNEE_TOKEN_ID }]
  state.tokensCounted = { [token.address]: Date.now() }
  show({ state })
  expect(await screen.findByText(/Your tokens are not shown: they could not be read/)).toBeTruthy()
})

test('coins that could not be read are not listed as empty', async () => {
  services = playServices({ '/api/mnee/balance': [] })
  // Solana's own balance is unread. Hyperliquid and Ethereum have a zero balance but are named in
  // the message as well, so a zero for the main coin is not enough to call a chain empty.
  show({ balances: { sol: null, hype: '0', eth: '0', bells: '0', saito: '0' } })
  expect(
    await screen.findByText(
      'Solana, Hyperliquid and Ethereum could not be read just now. Anything you have there is safe.',
    ),
  ).toBeTruthy()
  expect(screen.getByText('3 more')).toBeTruthy()
})

test('a wallet with a single key shows a note instead of coins of other chains', async () => {
  services = playServices({})
  // The list finds the words "single key" in `why` and then shows the note. Another wallet with a
  // recovery phrase is still shown, so it is the lack of coins that keeps the "only what" line
  // away.
  show({ accounts: { sourceId: MAIN_ID, sol: null, evm: null, bells: null, saito: null, why: 'It is a single key.' } })
  expect(await screen.findByText(/This one is a single key\./)).toBeTruthy()
  expect(screen.queryByText(/only what/)).toBeNull()
})

test('a watched wallet does not show the coins of the wallet in use', async () => {
  services = playServices({})
  const { look } = show({ balances: { sol: '2.5' } })
  // Wait until the coin is there. Otherwise the check at the end would also pass if the balance
  // had never arrived.
  await row(/Solana/)
  look('watched')
  // This does not wait: `areElsewhere` follows from the shown wallets, so the row must be gone in
  // the same render.
  expect(screen.queryByRole('button', { name: /Solana/ })).toBeNull()
})

test('money that arrives in another coin shows by itself within a minute', async () => {
  // The clock must be fake before the provider is rendered, so that its repeated readings are
  // timed by it.
  vi.useFakeTimers()
  const mnee = (precised: number) => [{ address: IDENTITY.address, precised }]
  services = playServices({ '/api/mnee/balance': mnee(0) })
  const { facade } = show({ balances: { sol: '0' } })
  const held = () => screen.queryAllByRole('button', { name: /MNEE|Solana/ }).map(({ textContent }) => textContent)
  await act(async () => void (await vi.advanceTimersByTimeAsync(1000)))
  expect(held()).toEqual([])
  services.answers['/api/mnee/balance'] = mnee(120)
  // Nothing is pressed or reloaded from here on. Both new amounts can only arrive through the
  // provider's repeated readings, which must come round within the next 60 seconds.
  facade.set({ chains: { balances: { sol: '2.5' } as ChainBalances } })
  await act(async () => void (await vi.advanceTimersByTimeAsync(60_000)))
  expect(held()).toEqual([expect.stringContaining('$120.00'), expect.stringContaining('2.5')])
})

test('while the address of a coin is shown, the user is told if its chain does not answer', async () => {
  // The app loads this file with the first dialog. Load it before the timers are fake.
  await import('../dialog/tab-content.tsx')
  vi.useFakeTimers()
  services = playServices({})
  const { facade } = show({ balances: { sol: '0' } })
  const second = () => act(async () => void (await vi.advanceTimersByTimeAsync(1000)))
  await second()
  // This is a chain that answers after 40 seconds, and then with null. Opening the dialog changes
  // the version of the chain reading, so the new reading runs into this delay.
  const givenUp = () => new Promise<ChainBalances>((resolve) => setTimeout(resolve, 40_000, { sol: null }))
  facade.set({ chains: { balances: givenUp } })
  fireEvent.click(screen.getByRole('button', { name: /\d more/ }))
  fireEvent.click(screen.getByRole('button', { name: /Solana/ }))
  // React applies updates when an `act` ends. Short steps let it do so between the seconds, so
  // that timers started by those updates run as well. The 90 seconds leave time for the 40 seconds
  // of the slow answer.
  for (let past = 0; past < 90; past++) await second()
  expect(screen.getByText(/^Solana is not answering just now/)).toBeTruthy()
})

test('the dollars of one wallet are not shown in another', async () => {
  // The answer is built from the addresses in the latest request, so it shows which wallets the
  // provider asked for: 120 and 30 make $150.00 for both, and the second wallet alone gives
  // $30.00.
  const asked = () => services.posted('/api/mnee/balance').at(-1) as { addresses: string[] }
  const answer = () =>
    asked().addresses.map((address) => ({ address, precised: address === IDENTITY.address ? 120 : 30 }))
  services = playServices({ '/api/mnee/balance': answer })
  const { look } = show()
  await waitFor(async () => expect((await row(/MNEE/)).textContent).toContain('$150.00'))
  // The screen names the one wallet whose coins on other chains are shown.
  expect(screen.getByText(/only what/).textContent).toContain('only what Quenrix holds')
  // The coins of the other wallet are not read, so a coin that the active wallet lacks must not be
  // called empty.
  expect(screen.queryByText(/, empty/)).toBeNull()
  look(YOURS_ID)
  // The shown wallets are the key of the MNEE reading. A new key drops the old amount at once, so
  // this check must hold before the next answer arrives.
  expect(screen.queryByText('$150.00')).toBeNull()
  await waitFor(async () => expect((await row(/MNEE/)).textContent).toContain('$30.00'))
})

// The provider picks the first tab from the balance it knows at the moment of the click. That is
// why the test waits for the amount in the row before it opens the dialog.
test.each([
  ['0', 'Receive'],
  ['0.5', 'Send'],
])('the dialog of a coin with a balance of %s opens at "%s"', async (sol, tab) => {
  services = playServices({ '/api/v3/simple/price': { solana: { usd: 150 } } })
  show({ balances: { sol } })
  // Empty holdings share one line.
  if (sol === '0') fireEvent.click(await row(/\d more/))
  await waitFor(async () => expect((await row(/Solana/)).textContent).toContain(sol))
  fireEvent.click(await row(/Solana/))
  expect(await screen.findByRole('tab', { name: tab, selected: true })).toBeTruthy()
})

// Digits are cut off, not rounded: 1234.56789 would round to 1,234.5679. The larger amount keeps
// four decimals and the smaller one six, so 0.0000001 becomes 0. The dots stand for a balance that
// is not known.
test.each([
  ['1234.56789', '1,234.5678'],
  ['0.1234567', '0.123456'],
  ['0.0000001', '0'],
  [null, '…'],
])('%s is shown as %s', (value, text) => expect(formatChainAmount(value)).toBe(text))

// This amount has 22 digits, more than a JavaScript number can hold. It must be handled as text,
// or the last 1 would be lost.
test('an exact amount is shown to its last digit', () =>
  expect(exactChainAmount('1234.567890000000000001')).toBe('1,234.567890000000000001'))
