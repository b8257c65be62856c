import { expect, test } from 'vitest'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { SendRequest } from '#common/types/payments.ts'
import type { MasterWallet } from './master-wallet.ts'
import { openWallet } from './open-wallet.ts'
import { fund, openChain, paidTo, stranger, twinOf, walletWith } from './payments/on-chain.ts'

/** The miners get the payment, and the app ends before it hears of that. */
async function cutShort(wallet: MasterWallet, payment: SendRequest): Promise<void> {
  let putBack = () => {}
  await new Promise<void>((gone, failed) => {
    putBack = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      if (!url.startsWith(`${hosts.arc}/v1/tx`)) return answer
      gone()
      return new Promise(() => {})
    })
    wallet.send(payment).catch(failed)
  })
  putBack()
}

test('a payment that was on its way before anything read of the chain was saved is paid once', async () => {
  const network = await openChain()
  const wallet = await walletWith(network, 50_000, 50_000)
  const { snapshot: _, ...saved } = structuredClone(wallet.export())
  const to = await stranger()
  const payment = { to, satoshis: 4_000 }

  await cutShort(wallet, payment)
  network.main.mine()

  const again = await openWallet(saved)
  expect(again.state().cutShort).toMatchObject([{ sent: 4_000 }])
  await again.refresh()
  await again.send(payment)
  expect(paidTo(network, to)).toBe(4_000)
  await network.close()
})

test('a payment from an address that the file does not name yet is paid once', async () => {
  const network = await openChain()
  const wallet = await walletWith(network)
  const saved = structuredClone(wallet.export())
  // What another device of the phrase was paid further on is found after the phrase was restored.
  const other = twinOf(wallet)
  other.updateSettings({ fixedReceiveAddress: false })
  await fund(network, other, 50_000)
  await fund(network, other, 50_000)
  await wallet.rescan(wallet.sources[0]?.id ?? '')
  await wallet.refresh()
  const to = await stranger()
  const payment = { to, satoshis: 70_000 }
  await cutShort(wallet, payment)
  network.main.mine()

  const again = await openWallet(saved)
  expect(wallet.allAddresses().length).toBeGreaterThan(again.allAddresses().length)
  expect(again.state().cutShort).toMatchObject([{ sent: 70_000 }])
  await fund(network, again, 100_000)
  await again.send(payment)
  expect(paidTo(network, to)).toBe(70_000)
  await network.close()
})
