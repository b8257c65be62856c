// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { sampleState } from '../../../test/samples.ts'
import { playServices, type Services } from '../coins/services.testing.ts'
import TokensView from './tokens-view.tsx'

/**
 * Each test sets this before it renders, and `afterEach` stops it.
 */
let services: Services
afterEach(() => {
  cleanup()
  services.stop()
})

test('a token that lies at very many addresses is counted at all of them', async () => {
  const state = sampleState()
  const [token] = state.tokens.filter(({ protocol }) => protocol === 'bsv-21')
  if (!token) throw new Error('There is no token.')
  // The same token at 45 different addresses, so that all of them have to be asked about.
  state.tokens = Array.from({ length: 45 }, (_, at) => ({ ...token, address: person(`holder ${at}`).address }))
  // Answers with 2 tokens for each address in the latest request, read from the first value of its
  // query. The screen reaches 2 × 45 = 90 only if it asks for every address and adds up all
  // answers.
  const held = () => {
    const by =
      services.asked
        .at(-1)
        ?.split('=')[1]
        ?.split(',')
        .map((addr) => ({ addr, confirmed: '2' })) ?? []
    const confirmed = String(2 * by.length)
    return { tokens: [{ id: 'leaf', protocol: 'bsv-21', sym: 'LEAF', dec: 0, confirmed, pending: '0', by }] }
  }
  services = playServices({ '/api/tokens/held': held })
  fakeFacade({ wallet: { identities: [] } })
  render(<TokensView state={state} />)
  expect(await screen.findByText('90')).toBeTruthy()
})

test('a wallet is named once, however many of its addresses got no answer', async () => {
  const state = sampleState()
  const [source] = state.sources
  const [key] = source?.keys ?? []
  if (!source || !key) throw new Error('There is no key.')
  // Three addresses that belong to a single wallet, which is labelled "Savings" below.
  const failed = ['one', 'two', 'three'].map((name) => person(name).address)
  source.label = 'Savings'
  source.keys = failed.map((address) => ({ ...key, address }))
  services = playServices({ '/api/tokens/held': () => ({ tokens: [], failed }) })
  fakeFacade({ wallet: { identities: [] } })
  render(<TokensView state={state} />)
  // The count is of addresses, but the label must stand in the brackets only once.
  expect(await screen.findByText(/did not answer for 3 addresses just now \(Savings\)/)).toBeTruthy()
})
