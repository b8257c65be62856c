import '../../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { keepPurchase, noteHeard, notePaid, noteTold, unheardPurchase } from './purchases.ts'

test('a buyer who heard that it is paid has heard it, though the orders were being read meanwhile', () => {
  const purchase = { id: 'sig', me: '1Ann', listing: 'tea', title: 'Tea', seller: null, total: 5, at: 0 }
  const kept = { ...purchase, toSeller: 5, inEscrow: false, request: { to: '1Bob', satoshis: 5 } }
  keepPurchase(kept)
  const read = notePaid(kept, 'txid')
  expect(unheardPurchase('1Ann', 'tea')).toEqual(read)
  noteHeard(read)
  noteTold(read)
  expect(unheardPurchase('1Ann', 'tea')).toBeNull()
})
