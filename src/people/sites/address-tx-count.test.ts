import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { openNetwork } from '../../../network/open.ts'
import { person } from '../../../test/person.ts'
import { addressTxCount } from './address-tx-count.ts'

test('an address is counted by the explorer, then by JungleBus, then by nobody', async () => {
  const network = await openNetwork()
  setHosts(network.hosts)
  const { address } = person('ann')
  network.main.pay(address, 1000)
  network.main.mine()
  network.main.pay(address, 2000)
  expect(await addressTxCount(address)).toBe(2)
  network.fault('explorer', { refuse: { status: 503 } })
  expect(await addressTxCount(address)).toBe(2)
  network.fault('junglebus', { drop: true })
  expect(await addressTxCount(address)).toBeNull()
  await network.close()
})
