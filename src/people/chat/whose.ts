// Makes the chat forget what it has in memory when another identity becomes active, or when the wallet is locked.
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'

const forgetters = new Set<() => void>()
let owner: string | null = null
let generation = 0

/** Calls `forget` whenever the chat has to forget what it has in memory. */
export function whenForgotten(forget: () => void): void {
  forgetters.add(forget)
}

/** Clears what the chat has in memory. Encrypted copies on the device stay. */
export function forgetChats(): void {
  generation++
  owner = null
  for (const forget of forgetters) forget()
}

/**
 * A number that changes whenever the chat forgets everything. Compare it before and after an `await`: if it has
 * changed, the answer may belong to another identity.
 */
export const chatGeneration = (): number => generation

/**
 * Returns the address of the active identity; null while the wallet is locked. If the identity has changed, clears the
 * chat's memory first.
 */
export async function chatOwner(): Promise<string | null> {
  const address = await window.quenrix.wallet.identityAddress().then(
    (known) => known.address || null,
    () => null,
  )
  if (address !== owner) {
    forgetChats()
    owner = address
  }
  return address
}

export const ownAddress = async (): Promise<string> => (await window.quenrix.wallet.identityAddress()).address

/** Throws if another identity is active by now. Call this after waiting, so that nothing is sent in the wrong name. */
export async function stillOwn(address: string): Promise<void> {
  if ((await ownAddress()) !== address) throw new Failure('declined', 'You switched to another wallet.')
}

// This listener is never removed, since the chat's memory lasts as long as the page.
listen('quenrix:signer', forgetChats)
