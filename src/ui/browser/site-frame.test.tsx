// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import type { PermissionGrant } from '#common/types/app-wallet.ts'
import { browserState, openSite } from '#facade/browser/browser.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { SiteFrame } from './site-frame.tsx'

// Unmounts the frame after each test, so its listener and its text don't reach the next one.
afterEach(cleanup)

const grant = (originator: string): PermissionGrant => ({
  id: originator,
  originator,
  action: 'addresses',
  key: 'addresses',
  grantedAt: 0,
  expiresAt: null,
})

// The expected line has a small "sees", although `appRows` starts the phrase with a capital: the
// bar lowers the first letter.
test.each([
  ['https://shop.example/tea', 'CONNECTED AS ADA · sees your Solana and Ethereum addresses'],
  ['https://other.example/', 'CONNECTED AS ADA · nothing allowed'],
  // Anybody on the way could pretend to be this page, so it has none of the rights of the encrypted one.
  ['http://shop.example/tea', 'CONNECTED AS ADA · nothing allowed'],
])('the bar over %s says what the page may do', async (url, line) => {
  // Only `shop.example` holds a grant, so any page that counts as another originator must read
  // "nothing allowed".
  fakeFacade({
    brc100: { status: { running: false, port: 0, error: null, grants: [grant('shop.example')], trusted: [], log: [] } },
  })
  render(<SiteFrame identity="Ada" />)
  // The frame draws nothing until the browser's state says that a site is open, so the state is
  // announced after rendering.
  act(() => announce('quenrix:browser', { open: true, tucked: false, url, title: '', loading: false }))
  expect(await screen.findByText(line)).toBeTruthy()
})

test('the back key closes a page that is still loading', async () => {
  const { phone } = fakePhone()
  // A promise that never settles keeps the page in its loading state.
  if (phone.webView) phone.webView.open = () => new Promise(() => {})
  usePhone(phone)
  render(<SiteFrame identity="Ada" />)
  // Not awaited, because the phone's `open` never finishes here.
  void openSite('slow.example')
  await screen.findByRole('button', { name: 'Stop' })
  // Stands in for the back key: clears the state of the history entry, then sends the `popstate`
  // event by hand.
  history.replaceState(null, '')
  act(() => void window.dispatchEvent(new PopStateEvent('popstate')))
  expect(browserState().open).toBe(false)
})
