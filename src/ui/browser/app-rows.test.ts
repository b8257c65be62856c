/*
 * Checks the wording and the order that `appRows` gives to permission grants. A table pairs lists
 * of grants with the expected sentence and runs through one test; a second test looks only at the
 * order of the rows.
 */
import { expect, test } from 'vitest'
import type { PermissionGrant } from '#common/types/app-wallet.ts'
import { appRows } from './app-rows.ts'

/**
 * Without changes this is a temporary permission, because `spending` is not among the lasting
 * actions. So `grant({})` twice reads as "2 temporary permissions".
 */
const grant = (change: Partial<PermissionGrant>): PermissionGrant => ({
  id: '1',
  originator: 'shop.example',
  action: 'spending',
  key: 'spend',
  grantedAt: 0,
  expiresAt: null,
  ...change,
})
const trusted = grant({ action: 'app', key: 'app:trusted', remaining: 100_000_000 })
const addresses = grant({ action: 'addresses' })

const cases: [grants: PermissionGrant[], details: string][] = [
  [[trusted], 'Always allowed, 100,000,000 satoshis left to spend without asking'],
  [[grant({ key: 'app:trusted' }), grant({})], 'Always allowed'],
  [[grant({})], '1 temporary permission'],
  [[grant({}), grant({}), addresses], '2 temporary permissions · sees your Solana and Ethereum addresses'],
  [[addresses], 'Sees your Solana and Ethereum addresses'],
]
test.each(cases)('the list of apps says in words what an app may do (case %#)', (grants, details) => {
  expect(appRows(grants)).toEqual([{ originator: 'shop.example', details }])
})

// The second grant of `b` must neither add a row nor move its first one.
test('apps are listed in the order of their first permission', () => {
  const rows = appRows([grant({ originator: 'b' }), grant({ originator: 'a' }), grant({ originator: 'b' })])
  expect(rows.map(({ originator }) => originator)).toEqual(['b', 'a'])
})
