/*
 * Restores a wallet from a Twetch phrase on a local chain where that account is already registered
 * and paid. It follows the account's name, its NFT address and its money into the new wallet, then
 * checks that the Quenrix wallet itself is kept away from Twetch.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Network } from '../../../network/open.ts'
import { PHRASE } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { inWallet, openChain } from '../payments/on-chain.testing.ts'
import { twetchUser } from './on-twetch.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('a Twetch phrase opens beside a new wallet, named after its account, with the money of both its addresses', async () => {
  const { address, addressAt, nftAddress } = twetchUser(network, PHRASE, 77, 'm/0/7')
  network.main.pay(address, 9_000)
  network.main.pay(addressAt('m/0/3'), 1_000)
  network.main.mine()

  const wallet = new MasterWallet(null)
  const { source, twetch, recoveryPhrase } = await wallet.restoreFirstFromTwetch(PHRASE)
  // The Quenrix wallet gets a phrase of its own; the Twetch phrase belongs only to the second
  // wallet.
  expect(recoveryPhrase).not.toBe(PHRASE)
  expect(wallet.identitySource()).toBe(source)
  expect(twetch).toMatchObject({
    label: 'Twetch #77',
    origin: 'twetch',
    twetch: { userId: 77, name: 'ann', nftPath: 'm/0/7' },
  })
  expect(wallet.lookupKey(nftAddress)?.sourceId).toBe(twetch.id)
  await wallet.refresh()
  // Both payments must appear, the one to the account's address and the one to `m/0/3`.
  expect(Object.values(inWallet(wallet)).sort()).toEqual([1_000, 9_000])

  await expect(wallet.addTwetch(recoveryPhrase)).rejects.toThrow('That is the phrase of your Quenrix wallet')
  await expect(wallet.lookupTwetchAccount(source.id)).rejects.toThrow('Quenrix never asks Twetch')
})
