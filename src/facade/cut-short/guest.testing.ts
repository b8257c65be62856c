// Somebody else opens their wallet on the phone on which a payment was cut short.
import { vi } from 'vitest'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../../network/open.ts'
import { PASSWORD, startApp } from '../../../test/killable-app.ts'
import { purseOf } from '../wishes/purse.testing.ts'

const GUEST_PHRASE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'

/** Starts over without a wallet. The app reloads its page for that. */
async function startOver(network: Network): Promise<void> {
  let started: Promise<unknown> | null = null
  const reload = () => {
    started = startApp(network)
  }
  vi.stubGlobal('location', { reload })
  await window.quenrix.vault.reset()
  await started
  vi.unstubAllGlobals()
}

/**
 * Opens the guest's wallet, which has money, calls `meanwhile`, and opens the owner's wallet again. Returns how many
 * satoshis the guest lost.
 */
export async function letGuestIn(network: Network, meanwhile: () => Promise<unknown>): Promise<number> {
  await startOver(network)
  const { vault, wallet } = window.quenrix
  await vault.create(PASSWORD, GUEST_PHRASE)
  const guest = await wallet.identityAddress()
  network.main.pay(guest.address, 100_000_000)
  network.main.mine()
  await wallet.refresh()
  const { held } = purseOf({ network, me: guest })
  const before = await held()
  await meanwhile()
  const lost = before - (await held())
  await startOver(network)
  await window.quenrix.vault.create(PASSWORD, PHRASE)
  return lost
}
