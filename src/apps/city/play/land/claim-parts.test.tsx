/*
 * Checks that `ClaimButton` never pays for anything but what its armed text showed. The button is
 * rendered again with other plots, then with another price, and each change has to cost one more
 * press before `onClaim` is called.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ClaimButton } from './claim-parts.tsx'

test('land is paid for only at the second press, and only if the plots and the price are still those of the first press', () => {
  const onClaim = vi.fn()
  const button = (ids: readonly string[], sats: number) => (
    <ClaimButton
      ids={ids}
      price={{ free: false, sats, usd: null }}
      icon="land"
      what="Claim"
      afterPaying="claim them"
      isBusy={false}
      onClaim={onClaim}
      onAskPrice={() => {}}
    />
  )
  const { rerender } = render(button(['5.1', '5.2'], 1_000))
  const tap = () => fireEvent.click(screen.getByRole('button'), { detail: 1 })
  tap()
  expect(screen.getByRole('button').textContent).toMatch(/^Pay .*2,000 sats.* and claim them$/)
  // A second tap straight after the first must not pay either; the first `not.toHaveBeenCalled`
  // below covers this one too.
  tap()
  // Somebody else has claimed plot 5.2 first, so the next free plot takes its place.
  rerender(button(['5.1', '5.3'], 1_000))
  fireEvent.click(screen.getByRole('button'))
  expect(onClaim).not.toHaveBeenCalled()
  rerender(button(['5.1', '5.3'], 1_500))
  fireEvent.click(screen.getByRole('button'))
  expect(onClaim).not.toHaveBeenCalled()
  // Plots and price are now the same as at the press before, so this one pays: 2 plots at 1,500
  // sats make 3,000.
  fireEvent.click(screen.getByRole('button'))
  expect(onClaim.mock.calls).toEqual([[{ ids: ['5.1', '5.3'], sats: 3_000 }]])
})
