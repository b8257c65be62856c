import { expect, test } from 'vitest'
import type { PublicSource, WalletSettings } from '#common/types/wallet.ts'
import { MAIN_ID, sampleState, YOURS_ID } from '../../../../test/samples.ts'
import { payingSourceIds, shownSourceIds, spendableOf, summaryOf } from './shown-wallets.ts'

const POCKET: Partial<PublicSource> = { id: 'pocket', label: 'Posting pocket', origin: 'quenrix', role: 'native' }
const APART: Partial<PublicSource> = { id: 'apart', keepApart: true }

test.each<[string, Partial<WalletSettings>, Partial<PublicSource>[], string | null, string[]]>([
  ['the identity wallet alone', {}, [], null, [MAIN_ID]],
  ['the first wallet when no identity is set', { identitySourceId: 'gone' }, [], null, [MAIN_ID]],
  ['the wallet in focus', { spendFromAllWallets: true }, [], YOURS_ID, [YOURS_ID]],
  ['all but pocket and wallets kept apart', { spendFromAllWallets: true }, [POCKET, APART], null, [MAIN_ID, YOURS_ID]],
])('%s pays', (_, settings, more, focus, paying) => {
  const state = sampleState()
  const [first] = state.sources
  const added = more.map((change) => ({ ...first, ...change }) as PublicSource)
  const wallet = { ...state, sources: [...state.sources, ...added], settings: { ...state.settings, ...settings } }
  expect(payingSourceIds(wallet, focus)).toEqual(paying)
})

test('the totals are those of the shown wallets, and all are shown if the chosen one is gone', () => {
  const state = sampleState()
  expect(shownSourceIds(state, 'gone')).toEqual([MAIN_ID, YOURS_ID])
  expect(summaryOf(state, [YOURS_ID])).toMatchObject({ total: 10_000_001, spendable: 10_000_000, inAssets: 1 })
})

test('money in a watched wallet counts towards the balance, but not as money to spend', () => {
  const state = sampleState()
  const watched = { ...state, balances: state.balances.map((balance) => ({ ...balance, kind: 'watch' as const })) }
  expect(summaryOf(watched, [YOURS_ID])).toMatchObject({ total: 10_000_001, spendable: 0 })
  expect(spendableOf(watched, [YOURS_ID])).toBe(0)
})
