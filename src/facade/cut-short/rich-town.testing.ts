// Somebody with money in a town that sells everything, for payments that are pressed more than once.
import { PHRASE } from '#engine/holdings.testing.ts'
import { firstApp, newPhone } from '../../../test/killable-app.ts'
import { settle, type Town } from '../wishes/town.testing.ts'

const COINS = 25

const realNow = Date.now
let ahead = 0

/** Moves the clock forward without waiting, so that later signatures have another time. */
export function passTime(ms: number): void {
  ahead += ms
}

/** Mines a block, and has the wallet read the chain. */
export async function show({ network }: Town): Promise<void> {
  network.main.mine()
  await window.quenrix.wallet.refresh()
}

export async function openRichTown(): Promise<Town> {
  // Don't use a spy: it would be gone after the first test.
  Date.now = () => realNow() + ahead
  const { network } = await firstApp()
  await newPhone(network, PHRASE)
  const town = { network, me: await window.quenrix.wallet.identityAddress() }
  settle(town)
  for (let coins = 0; coins < COINS; coins++) network.main.pay(town.me.address, 100_000_000)
  await show(town)
  return town
}

export async function closeTown({ network }: Town): Promise<void> {
  Date.now = realNow
  await window.quenrix.vault.lock()
  await network.close()
}
