/*
 * Builds the journal entry of a payment into a pool by hand and checks that `cutShortPayments`
 * reports the user's own cost.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { person } from '../../../../test/person.ts'
import { coin } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { cutShortPayments } from './journal.ts'

test('a swap that was cut short is listed with what it cost, not with the money in the pool', () => {
  const { address } = person('ann')
  const pool = { lockingScript: LockingScript.fromHex('51'), satoshis: 48_008_000 }
  const back = { lockingScript: LockingScript.fromBinaryView(p2pkhScript(address)), satoshis: 41_990 }
  const tx = new Transaction(1, [], [pool, back], 0)
  const own = coin(1, { satoshis: 50_000, address })
  // Of the total of 48,050,000, the wallet's coin gave 50,000, so 48,000,000 were in the pool
  // before.
  const selection = { chosen: [own], total: 48_050_000, estimatedFee: 10 }
  const wallet = new MasterWallet(null)
  const txid = tx.id('hex')
  wallet.journal.set(txid, {
    tx,
    change: { address, path: '', sourceId: 'main', from: 1 },
    selection,
    request: '{}',
    at: 1,
    state: 'cut short',
  })
  // The pool output of 48,008,000 less those 48,000,000 leaves 8,000. The 41,990 to `address`
  // count as change.
  expect(cutShortPayments(wallet)).toMatchObject([{ txid, sent: 8_000 }])
})
