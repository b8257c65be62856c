// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, newWalletState, sampleState } from '../../../test/samples.ts'
import { MobileShell } from './mobile-shell.tsx'

let putBack = () => {}
beforeEach(() => {
  putBack = answerRequests(async () => new Response(null, { status: 503 }))
  localStorage.clear()
})
afterEach(() => {
  cleanup()
  putBack()
})

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

async function unlock(wallet: FacadeAnswers['wallet'], state: WalletState = newWalletState()) {
  const facade = fakeFacade({
    vault: {
      status: { exists: true, unlocked: false, hint: null, hasBackup: false, mended: null },
      unlock: state,
      lock: true,
    },
    wallet: {
      receiveAddress: { address: IDENTITY.address, path: 'identity', sourceId: MAIN_ID },
      readingNow: null,
      ...wallet,
    },
  })
  render(<MobileShell />)
  fireEvent.change(await screen.findByLabelText('Password'), { target: { value: 'correct horse' } })
  press('Open wallet')
  await screen.findByText(IDENTITY.address)
  return facade
}

test('an unread wallet shows no amount; the folded balance stays folded after a reload', async () => {
  const facade = await unlock({ refresh: undefined })
  expect(screen.getByText('Not read yet')).toBeTruthy()
  act(() => facade.tell('onChanged', sampleState()))
  expect(screen.getByText(/^2\.61500001/)).toBeTruthy()
  expect(screen.getByText('All wallets')).toBeTruthy()
  press('Fold the balance')
  cleanup()
  await unlock({ refresh: undefined }, sampleState())
  expect(screen.getByRole('button', { name: /2\.6150 BSV/ })).toBeTruthy()
})

test('a failed refresh is told in one line that a tap closes', async () => {
  await unlock({ refresh: new Error('The network answered 503.') })
  fireEvent.click(await screen.findByText('The network answered 503.'))
  expect(screen.queryByText('The network answered 503.')).toBeNull()
})

test('nothing that comes after the lock opens the shell again', async () => {
  let finish = (_: WalletState) => {}
  const slow = new Promise<WalletState>((resolve) => {
    finish = resolve
  })
  const facade = await unlock({ refresh: () => slow })
  press('Settings')
  press('Lock')
  await screen.findByLabelText('Password')
  await act(async () => {
    facade.tell('onChanged', sampleState())
    finish(sampleState())
  })
  await waitFor(() => expect(screen.getByRole('button', { name: 'Open wallet' })).toBeTruthy())
})
