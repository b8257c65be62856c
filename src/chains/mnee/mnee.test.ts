/*
 * Checks that the stored note of a slow MNEE payment outlives a lock during its repeat. The first
 * send ends without a txid, as its faked ticket stays at BROADCASTING; the second finds that
 * transfer arrived, or failed and made anew.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { announce } from '#common/events.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { openNetwork } from '../../../network/open.ts'
import { mneeToAtomic } from '../catalogue/mnee-amounts.ts'
import { Mnee } from './mnee.ts'

test.each([
  ['had arrived', null, 7],
  ['was made again', 'FAILED', 9],
])('if the payer locks the wallet, a slow transfer that %s is still known after a restart', async (_, end, payer) => {
  localStorage.clear()
  const network = await openNetwork()
  setHosts(network.hosts)
  const [own = '', bob = ''] = [payer, 8].map((byte) => addressOf(publicKeyOf(new Uint8Array(32).fill(byte))))
  network.mnee.issue(own, mneeToAtomic(5))
  let time = Date.now()
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => time)
  let status: string | null = 'BROADCASTING'
  const mnee = new Mnee(hosts.reader, {
    // Moves the faked clock instead of waiting: at 2,000 ms a look, the 40,000 ms limit is reached
    // after 20 looks.
    sleep: async (ms) => {
      time += ms
    },
    fetcher: async (url, init) => {
      const said = url.includes('/ticket/') ? status : null
      // FAILED is told once, so the ticket of the replacing transfer gets the test network's own
      // answer.
      if (said === 'FAILED') status = null
      return said ? Response.json({ status: said }) : fetch(url, init)
    },
  })
  const send = () => mnee.send(new Uint8Array(32).fill(payer), bob, 1)
  expect(await send()).toMatchObject({ txid: null })
  status = end
  const again = send()
  // `send` calls `hearing()` before its first await, so this lock falls within the payment.
  announce('quenrix:locking')
  expect(await again).toMatchObject({ txid: expect.any(String) })
  clock.mockRestore()
  // By now, a payer who can see the screen has read it.
  await new Promise((resolve) => setTimeout(resolve, 1_100))
  expect(localStorage.getItem('quenrix.chains.begun.v1')).toContain(bob)
  await network.close()
})
