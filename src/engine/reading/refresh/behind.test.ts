/*
 * Checks in which order background reads run and report their end, first with made-up runs and
 * then with real reads of a local chain. A run that is under way is left to finish; one that still
 * waits can be replaced, but its caller is told all the same.
 */
import { expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { inscribe } from '../../../../network/assets.ts'
import { phraseWallet } from '../../holdings.testing.ts'
import { openChain, walletWith } from '../../payments/on-chain.testing.ts'

test('if several reads wait to be finished in the background, only the newest is, and all their callers hear of its end', async () => {
  const { wallet } = await phraseWallet()
  const heard: string[] = []
  const rest = (name: string) => async () => void heard.push(name)
  const told = (name: string) => () => void heard.push(`told ${name}`)
  // This run starts at once, as none is under way. It fails, which must not keep the waiting ones
  // from starting.
  wallet.leaveBehind(async () => Promise.reject(new Error('no answer')), told('first'))
  wallet.leaveBehind(rest('second'), told('second'))
  wallet.leaveBehind(rest('third'), told('third'))
  await wallet.settled()
  // The third run starts only after a yield to the page, so `told first` comes before it.
  expect(heard).toEqual(['told first', 'third', 'told second', 'told third'])
})

test('a piece is shown, though the read that found it made way for a newer one', async () => {
  const network = await openChain()
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  // By now the next read also looks for new addresses, but no assets are due to be read again.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  let goOn = () => {}
  const slow = new Promise<void>((resolve) => {
    goOn = resolve
  })
  // Holds back requests for a history until `goOn`, so that reads can overlap.
  const putBack = answerRequests(async (url, init) => {
    if (url.includes('/history/')) await slow
    return fetch(url, init)
  })
  try {
    const read = () => wallet.refresh(undefined, undefined, { background: true })
    await read()
    const piece = inscribe(network.main, address)
    network.main.pay(address, 5_000)
    network.main.mine()
    await read()
    await read()
    goOn()
    await wallet.settled()
    expect(wallet.ordinals).toMatchObject([{ outpoint: piece }])
  } finally {
    putBack()
    vi.useRealTimers()
    await network.close()
  }
})
