import { expect, test } from 'vitest'
import { phraseWallet } from '../../holdings.testing.ts'

test('of the rests that wait only the newest runs, and everybody hears of its end', async () => {
  const { wallet } = await phraseWallet()
  const heard: string[] = []
  const rest = (name: string) => async () => void heard.push(name)
  const told = (name: string) => () => void heard.push(`told ${name}`)
  wallet.leaveBehind(async () => Promise.reject(new Error('no answer')), told('first'))
  wallet.leaveBehind(rest('second'), told('second'))
  wallet.leaveBehind(rest('third'), told('third'))
  await wallet.settled()
  expect(heard).toEqual(['told first', 'third', 'told second', 'told third'])
})
