import { expect, test } from 'vitest'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { openWallet } from './open-wallet.ts'
import { openChain, paidTo, stranger, walletWith } from './payments/on-chain.ts'

test('a payment that was on its way before anything read of the chain was saved is paid once', async () => {
  const network = await openChain()
  const wallet = await walletWith(network, 50_000, 50_000)
  const { snapshot: _, ...saved } = structuredClone(wallet.export())
  const to = await stranger()
  const payment = { to, satoshis: 4_000 }

  let putBack = () => {}
  await new Promise<void>((gone) => {
    putBack = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      if (!url.startsWith(`${hosts.arc}/v1/tx`)) return answer
      gone()
      return new Promise(() => {})
    })
    void wallet.send(payment)
  })
  putBack()
  network.main.mine()

  const again = await openWallet(saved)
  expect(again.state().cutShort).toMatchObject([{ sent: 4_000 }])
  await again.refresh()
  await again.send(payment)
  expect(paidTo(network, to)).toBe(4_000)
  await network.close()
})
