// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { announce, listen } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { loadLook, saveLook } from '#ui/look/look.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, newWalletState, samplePiece, sampleState, YOURS_ID } from '../../../test/samples.ts'
import { MobileShell } from './mobile-shell.tsx'

let putBack = () => {}
beforeEach(() => {
  putBack = answerRequests(async () => new Response(null, { status: 503 }))
  localStorage.clear()
})
afterEach(async () => {
  cleanup()
  putBack()
  // Wait for modules that the desktop is still loading.
  await vi.dynamicImportSettled()
})

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

const balance = () => screen.getByRole('region', { name: 'Balance' }).textContent

async function unlock(answers: FacadeAnswers = {}, state: WalletState = newWalletState()) {
  const facade = fakeFacade({
    vault: {
      status: { exists: true, unlocked: false, hint: null, hasBackup: false, mended: null },
      unlock: state,
      lock: true,
    },
    wallet: {
      readingNow: null,
      pocketPeek: null,
      yoursHidden: { found: [], checked: [] },
      identities: [],
      refresh: state,
      identityAddress: IDENTITY,
      ...answers.wallet,
    },
    pay: { waiting: [], ...answers.pay },
    paymail: { take: { taken: [], failed: [] }, ...answers.paymail },
    chains: { accounts: new Error('The wallet has no phrase.') },
    update: { torState: { on: false, status: 'off' } },
  })
  render(<MobileShell />)
  fireEvent.change(await screen.findByLabelText('Password'), { target: { value: 'correct horse' } })
  press('Open wallet')
  await screen.findByRole('button', { name: 'Receive' })
  return facade
}

test('a wallet that was never read shows no amount, and a folded balance stays folded after a reload', async () => {
  const facade = await unlock()
  expect(screen.getByText('Not read yet')).toBeTruthy()
  act(() => facade.tell('onChanged', sampleState()))
  expect(balance()).toMatch(/^2\.61500001 BSV/)
  expect(screen.getByText('All wallets')).toBeTruthy()
  press('Fold the balance')
  cleanup()
  await unlock({}, sampleState())
  expect(screen.getByRole('button', { name: /2\.6150 BSV/ })).toBeTruthy()
})

test('a user who makes a second wallet is told to keep the words of the first one', async () => {
  const state = { ...sampleState(), newRecoveryPhrase: 'legal winner' }
  const [first] = state.sources
  const keep = /Keep the words you wrote down before/
  await unlock({}, { ...state, sources: first ? [first] : [] })
  expect(screen.getByText('Your Quenrix wallet')).toBeTruthy()
  expect(screen.queryByText(keep)).toBeNull()
  cleanup()
  await unlock({}, { ...state, sources: first ? [first, { ...first, id: 'second' }] : [] })
  expect(screen.getByText(keep)).toBeTruthy()
})

test('a failed refresh is told in one line that a tap closes', async () => {
  await unlock({ wallet: { refresh: new Error('The network answered 503.') } })
  fireEvent.click(await screen.findByText('The network answered 503.'))
  expect(screen.queryByText('The network answered 503.')).toBeNull()
})

test('a single line says that the chain, or without a connection the network, could not be reached, until it is read', async () => {
  const unread = { ...sampleState(), refreshWarning: 'No coins from the chain (no answer).' }
  const facade = await unlock({ wallet: { refresh: unread } }, unread)
  const said = () =>
    screen.queryAllByText(/^The (chain|network) could not be|no answer/).map((line) => line.textContent)
  press('Resync')
  await waitFor(() => expect(said()).toEqual([expect.stringMatching(/^The chain could not be read just now/)]))
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  act(() => void window.dispatchEvent(new Event('offline')))
  expect(said()).toEqual([expect.stringMatching(/^The network could not be reached/)])
  online.mockRestore()
  act(() => void window.dispatchEvent(new Event('online')))
  act(() => facade.tell('onChanged', sampleState()))
  expect(said()).toEqual([])
})

test('without a connection, other failures are shown as well', async () => {
  await unlock({ wallet: { refresh: new TypeError('Failed to fetch') } })
  await screen.findByText(/^The network could not be reached/)
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  act(() => void window.dispatchEvent(new Event('offline')))
  act(() => announce('quenrix:save-failed', { where: 'save', message: 'No room.' }))
  expect(screen.getByText(/No room\.$/)).toBeTruthy()
  act(() => announce('quenrix:told', { tone: 'bad', text: 'The picture is too large.' }))
  expect(screen.getByText('The picture is too large.')).toBeTruthy()
  expect(screen.getAllByText(/^The network could not be reached/)).toHaveLength(1)
  online.mockRestore()
  act(() => void window.dispatchEvent(new Event('online')))
})

test('if the device is too full to store the look, the user is told once', async () => {
  await unlock()
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('No room.')
  })
  const wear = (corners: 'square' | 'round') => act(() => void saveLook({ ...loadLook(), corners }))
  wear('square')
  fireEvent.click(screen.getByText(/^This device has no room left/))
  wear('round')
  expect(screen.queryByText(/^This device has no room left/)).toBeNull()
  full.mockRestore()
})

test('the progress of a read is shown in the wallet, but does not cover the apps', async () => {
  const facade = await unlock()
  const reading = { kind: 'refresh', label: '', message: '', done: 2, total: 5, seconds: 9, waiting: 0 }
  act(() => facade.tell('onReading', reading))
  expect(screen.getByText('Refreshing your wallet')).toBeTruthy()
  press('Apps')
  expect(screen.queryByText('Refreshing your wallet')).toBeNull()
  expect(screen.getByRole('progressbar', { name: 'Refreshing your wallet' }).getAttribute('aria-valuenow')).toBe('40')
})

test('a read that ends because of the lock is not shown as a failure', async () => {
  await unlock({ wallet: { refresh: new Failure('locked', 'The wallet is locked.') } })
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull())
  expect(screen.queryByText('The wallet is locked.')).toBeNull()
})

test('an answer that comes after the lock neither opens the wallet nor shows up after the next unlock', async () => {
  const answers: ((state: WalletState) => void)[] = []
  const slow = () => new Promise<WalletState>((resolve) => answers.push(resolve))
  const facade = await unlock({ wallet: { refresh: slow } })
  press('Settings')
  press('Lock')
  await screen.findByLabelText('Password')
  await act(async () => facade.tell('onChanged', sampleState()))
  expect(screen.getByRole('button', { name: 'Open wallet' })).toBeTruthy()

  fireEvent.change(screen.getByLabelText('Password'), { target: { value: 'correct horse' } })
  press('Open wallet')
  await screen.findByRole('button', { name: 'Receive' })
  await act(async () => answers[0]?.(sampleState()))
  expect(screen.getByText('Not read yet')).toBeTruthy()
})

test('the wallet that the user chooses becomes their identity, and another one is only removed after a warning', async () => {
  const sample = sampleState()
  const balances = sample.balances.map((one) => ({ ...one, needsFile: true as const }))
  const state = { ...sample, balances }
  const chosen = { ...state, settings: { ...state.settings, identitySourceId: YOURS_ID } }
  const facade = await unlock(
    { wallet: { refresh: state, setIdentity: chosen, removeSource: newWalletState() } },
    state,
  )
  const signers = vi.fn()
  const stop = listen('quenrix:signer', signers)
  press('All wallets: switch wallets')
  const [, row] = screen.getAllByRole<HTMLButtonElement>('button', { pressed: false, name: /BSV.*addresses/s })
  // The row is disabled while the app is busy.
  await waitFor(() => expect(row?.disabled).toBe(false))
  fireEvent.click(row as HTMLElement)
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(facade.argsOf('wallet.setIdentity')).toEqual([[YOURS_ID]])
  expect(signers).toHaveBeenCalledTimes(1)
  expect(balance()).toMatch(/^0\.10000001 BSV/)

  press('Old Yours wallet: switch wallets')
  press('Manage Quenrix')
  vi.stubGlobal('confirm', () => true)
  press('Remove')
  const remove = screen.getByRole<HTMLButtonElement>('button', { name: 'Remove it' })
  expect(screen.getByText('2.515 BSV, 1 piece, 1 kind of coin')).toBeTruthy()
  expect(screen.getByText(/its recovery phrase alone may not find again. Back it up as a file first/)).toBeTruthy()
  expect(screen.getByText(/Its money on other chains, .* goes with it/)).toBeTruthy()
  expect(remove.disabled).toBe(true)
  fireEvent.click(screen.getByRole('checkbox'))
  fireEvent.click(remove)
  await waitFor(() => expect(facade.argsOf('wallet.removeSource')).toEqual([[MAIN_ID]]))
  stop()
})

test("with one wallet chosen, the home screen doesn't count the other wallets' pieces", async () => {
  const state = { ...sampleState(), ordinalsMore: { Unnamed: 3 } }
  const chosen = { ...state, settings: { ...state.settings, identitySourceId: YOURS_ID } }
  const ordinalsPage = [MAIN_ID, MAIN_ID, YOURS_ID].map((sourceId, i) => ({
    ...samplePiece(),
    outpoint: `${i}`,
    sourceId,
  }))
  await unlock({ wallet: { refresh: state, setIdentity: chosen, ordinalsPage } }, state)
  const count = () => screen.getByRole('tab', { name: /^Assets/ }).textContent
  expect(count()).toBe('Assets 5')
  press('All wallets: switch wallets')
  const [, row] = screen.getAllByRole<HTMLButtonElement>('button', { pressed: false, name: /BSV.*addresses/s })
  await waitFor(() => expect(row?.disabled).toBe(false))
  fireEvent.click(row as HTMLElement)
  await waitFor(() => expect(count()).toBe('Assets 1'))
})

test('a wallet stays chosen even if the device is too full to store the choice', async () => {
  const state = sampleState()
  const chosen = { ...state, settings: { ...state.settings, identitySourceId: YOURS_ID } }
  const setIdentity = new Error('This device is full.')
  const facade = await unlock({ wallet: { refresh: state, setIdentity, state: chosen } }, state)
  press('All wallets: switch wallets')
  const [, row] = screen.getAllByRole<HTMLButtonElement>('button', { pressed: false, name: /BSV.*addresses/s })
  await waitFor(() => expect(row?.disabled).toBe(false))
  fireEvent.click(row as HTMLElement)
  await screen.findAllByText('This device is full.')
  await waitFor(() => expect(row?.disabled).toBe(false))
  fireEvent.click(row as HTMLElement)
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(facade.argsOf('wallet.setIdentity')).toEqual([[YOURS_ID]])
})

test('"Send" names the wallet that pays, even after another screen has changed the identity', async () => {
  const state = sampleState()
  const now = (identitySourceId: string) => ({ ...state, settings: { ...state.settings, identitySourceId } })
  const facade = await unlock({ wallet: { refresh: state, setIdentity: now(YOURS_ID), feeRate: 100 } }, state)
  press('All wallets: switch wallets')
  const [, row] = screen.getAllByRole<HTMLButtonElement>('button', { pressed: false, name: /BSV.*addresses/s })
  await waitFor(() => expect(row?.disabled).toBe(false))
  fireEvent.click(row as HTMLElement)
  await screen.findByRole('button', { name: 'Old Yours wallet: switch wallets' })
  press('Send')
  expect(await screen.findByText(/^Paid from Old Yours wallet only\./)).toBeTruthy()
  act(() => facade.tell('onChanged', now(MAIN_ID)))
  expect(screen.getByText(/^Paid from Quenrix only\./)).toBeTruthy()
})

test('if a payment had already gone out, the BSV dialog says when, and that nothing was paid now', async () => {
  const state = sampleState()
  const payment = { txid: 'ab'.repeat(32), satoshisSent: 100_000, fee: 1, inputsUsed: 1, sourcesUsed: [], rawTx: '' }
  const change = { change: 0, changeOutputs: 0, changeSourceId: MAIN_ID }
  await unlock({ wallet: { state, send: { ...payment, ...change, before: Date.now(), state } } }, state)
  fireEvent.click(await screen.findByRole('button', { name: /^Bitcoin SV/ }))
  fireEvent.change(await screen.findByLabelText('Who it goes to'), { target: { value: IDENTITY.address } })
  fireEvent.change(screen.getByLabelText('How much'), { target: { value: '0.001' } })
  press('Review')
  fireEvent.click(await screen.findByRole('button', { name: 'Send now' }))
  expect(await screen.findByText(/^It already went out at .* Nothing was paid now\./)).toBeTruthy()
})

test("a watched wallet can be chosen, but does not become the user's identity", async () => {
  const state = sampleState()
  const sources = state.sources.map((source) =>
    source.id === YOURS_ID ? { ...source, kind: 'watch' as const } : source,
  )
  const watching = { ...state, sources }
  const facade = await unlock({ wallet: { refresh: watching } }, watching)
  press('All wallets: switch wallets')
  const row = screen.getByRole<HTMLButtonElement>('button', { pressed: false, name: /Watched addresses/ })
  await waitFor(() => expect(row.disabled).toBe(false))
  fireEvent.click(row)
  await screen.findByRole('button', { name: 'Old Yours wallet: switch wallets' })
  expect(facade.argsOf('wallet.setIdentity')).toEqual([])
})

test('incoming money is announced once, on any tab, and the notice leads to the wallet', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const taken = [{ txid: 'ab', vout: 0, satoshis: 5000, sender: null, note: null }]
  const facade = await unlock({ paymail: { take: { taken, failed: [] } } })
  press('Settings')
  await act(() => vi.advanceTimersByTimeAsync(15_000))
  expect(facade.argsOf('paymail.take')).toHaveLength(1)
  expect(screen.getAllByText('5,000 sats paid to your paymail')).toHaveLength(1)
  press(/5,000 sats paid/)
  expect(await screen.findByRole('button', { name: 'Receive' })).toBeTruthy()
  expect(screen.queryByText('5,000 sats paid to your paymail')).toBeNull()
  vi.useRealTimers()
})
