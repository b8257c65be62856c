// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { PermissionGrant } from '#common/types/app-wallet.ts'
import type { Brc100Status } from '#common/types/facade-services.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import SettingsScreen from './settings-screen.tsx'

// The storage is emptied too, because a choice saved by one test would otherwise be in force in
// the next.
afterEach(() => {
  cleanup()
  localStorage.clear()
})

/**
 * Renders the settings on a fake facade. The given answers replace whole services, so a test that
 * passes brc100 gives all of its answers itself.
 */
function show(answers: FacadeAnswers) {
  answerRequests(async () => Response.json({}))
  const facade = fakeFacade({
    brc100: { status: { running: false, port: 0, error: null, grants: [], trusted: [], log: [] } },
    update: { torState: undefined, torSet: undefined },
    ...answers,
  })
  const onNote = vi.fn()
  const onState = vi.fn()
  const shell = {
    busy: false,
    // Starts the task at once, and busy stays false throughout. What a button shows during a task
    // therefore comes from the screen itself.
    run: (task: () => Promise<void>) => task(),
    refresh: async () => {},
    onNote,
    hasApp: () => false,
  }
  const screenWith = (state = sampleState()) => (
    <SettingsScreen {...shell} state={state} onState={onState} onPhrase={() => {}} />
  )
  const shown = render(screenWith())
  // Renders the same screen again with another wallet state, so what its components hold is kept,
  // as when the wallet changes while the settings are open.
  const takeState = (state: WalletState) => shown.rerender(screenWith(state))
  return { facade, onNote, onState, takeState, leave: shown.unmount }
}

test('a setting that was not saved goes back, and says why', async () => {
  const { facade } = show({ wallet: { settings: new Failure('refused', 'The disk is full.') } })
  const check = screen.getByLabelText<HTMLInputElement>(/^Let payments draw on every wallet/)
  fireEvent.click(check)
  // The choice shows at once, before the facade has answered. The refusal then takes it back.
  expect(check.checked).toBe(true)
  await screen.findByText('The disk is full.')
  expect(check.checked).toBe(false)
  expect(screen.queryByText('Saved.')).toBeNull()
  // One request was made, and it held the changed setting alone rather than all settings.
  expect(facade.argsOf('wallet.settings')).toEqual([[{ spendFromAllWallets: true }]])
})

test('a number that was not saved goes back to its earlier value', async () => {
  show({ wallet: { settings: new Failure('refused', 'The disk is full.') } })
  const fee = screen.getByLabelText<HTMLInputElement>('Fee rate, satoshis per kilobyte')
  const depth = screen.getByLabelText<HTMLInputElement>(/^Stop after/)
  // Taken from the screen, so the test does not depend on the numbers in the sample state.
  const before = [fee.value, depth.value]
  fireEvent.change(fee, { target: { value: '700' } })
  fireEvent.blur(fee)
  fireEvent.input(depth, { target: { value: '60' } })
  // Sent separately, with the value already at 60, as a browser does once the user has settled on
  // a value.
  depth.dispatchEvent(new Event('change', { bubbles: true }))
  await waitFor(() => expect([fee.value, depth.value]).toEqual(before))
})

test('a setting that applies although it was not saved is shown as it applies', async () => {
  const held = sampleState()
  const { onState } = show({
    wallet: {
      // Applies the change and then fails, so the error alone does not tell which value is in
      // force. The screen has to read the wallet state again.
      settings: (patch) => {
        Object.assign(held.settings, patch)
        return new Failure('refused', 'The disk is full.')
      },
      state: () => held,
    },
  })
  fireEvent.click(screen.getByLabelText(/^Let payments draw on every wallet/))
  await screen.findByText('The disk is full.')
  expect(onState).toHaveBeenLastCalledWith(
    expect.objectContaining({ settings: expect.objectContaining({ spendFromAllWallets: true }) }),
  )
})

// The message contains the word "refused" although the code is outcome-unknown. The text shown
// must follow the code, since the pieces may have moved.
test('pieces that may have moved are not called refused', async () => {
  const migrateAssets = new Failure('outcome-unknown', 'Both broadcast routes refused the transaction (374 bytes).')
  show({ wallet: { migrateAssets } })
  fireEvent.click(screen.getByRole('button', { name: 'Move assets (1) of Old Yours wallet' }))
  await screen.findByText(/^The last of them may have moved\./)
})

test('the wallet is saved and locked before Quenrix starts again', async () => {
  const order: string[] = []
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => void order.push('reload'))
  // Waits a moment before it notes the lock. A reload that did not wait for the lock would then
  // come first in the order.
  const lock = async () => {
    await Promise.resolve()
    order.push('locked')
    return true as const
  }
  show({ vault: { lock } })
  const select = screen.getByLabelText<HTMLSelectElement>('When Quenrix opens')
  expect(select.value).toBe('quick')
  fireEvent.change(select, { target: { value: 'off' } })
  await waitFor(() => expect(order).toEqual(['locked', 'reload']))
  expect(localStorage.getItem('boot.mode')).toBe('off')
  reload.mockRestore()
})

// With nothing scanned and one address cut off, a text about 0 assets found would mislead, so a
// failure is expected.
test('a deep scan that could read nothing does not say that nothing is hidden', async () => {
  const answer = {
    scanned: 0,
    found: 0,
    added: 0,
    truncated: ['1BoatSLRHtKNngkdXEeobR76b53LETtpyT'],
    state: sampleState(),
  }
  show({ wallet: { deepScan: answer } })
  fireEvent.click(screen.getByRole('button', { name: 'Deep scan for hidden assets' }))
  await screen.findByText('Your history could not be read. Scan again later.')
})

test('a user who left the settings is still told how a long task went', async () => {
  let answer = (_: Awaited<ReturnType<typeof window.quenrix.wallet.deepScan>>) => {}
  const deepScan = () => new Promise<Parameters<typeof answer>[0]>((resolve) => (answer = resolve))
  const { onNote, leave } = show({ wallet: { deepScan } })
  fireEvent.click(screen.getByRole('button', { name: 'Deep scan for hidden assets' }))
  // Makes sure that the scan has begun before the screen goes away.
  await waitFor(() => expect(screen.getByRole('button', { name: 'Working…' })).toBeTruthy())
  leave()
  answer({ scanned: 1240, found: 3, added: 1, truncated: [], state: sampleState() })
  const text = 'Deep scan read 1,240 transactions and found 3 Sigil assets, 1 new.'
  // The note goes to the shell's onNote, which outlives the screen.
  await waitFor(() => expect(onNote.mock.calls[0]?.[0]).toBe(text))
})

test('a site that lost its access because a wallet was added is no longer listed', async () => {
  const grants: PermissionGrant[] = [
    { id: '1', originator: 'shop.example', action: 'app', key: 'app:trusted', grantedAt: 0, expiresAt: null },
  ]
  // Copies the list at each call, so that removing a grant later shows only if the screen asks
  // again.
  const status = (): Brc100Status => ({
    running: false,
    port: 0,
    error: null,
    grants: [...grants],
    trusted: [],
    log: [],
  })
  const { takeState } = show({ brc100: { status } })
  await screen.findByText('shop.example')
  grants.pop()
  const state = sampleState()
  // A copy of the first wallet under a new id. The longer list of wallets is what should make the
  // screen ask for the grants again.
  const added = state.sources.slice(0, 1).map((source) => ({ ...source, id: 'added' }))
  takeState({ ...state, sources: [...state.sources, ...added] })
  await screen.findByText('No application has been given access yet.')
})
