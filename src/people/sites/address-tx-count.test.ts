/*
 * Takes the two sources away one after the other: the explorer refuses first, then JungleBus drops
 * its requests too, and the count becomes null rather than 0.
 */
import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { openNetwork } from '../../../network/open.ts'
import { person } from '../../../test/person.ts'
import { addressTxCount } from './address-tx-count.ts'

test('the transactions of an address are counted by the explorer, or by JungleBus if that is down', async () => {
  const network = await openNetwork()
  setHosts(network.hosts)
  const { address } = person('ann')
  network.main.pay(address, 1000)
  network.main.mine()
  // Stays unmined, so a count of 2 needs the unconfirmed history as well.
  network.main.pay(address, 2000)
  expect(await addressTxCount(address)).toBe(2)
  network.fault('explorer', { refuse: { status: 503 } })
  expect(await addressTxCount(address)).toBe(2)
  network.fault('junglebus', { drop: true })
  expect(await addressTxCount(address)).toBeNull()
  await network.close()
})
