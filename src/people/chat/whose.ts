// What the chat remembers in the page belongs to one identity: it is forgotten when another comes to the front, and when the
// wallet is locked.
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'

const forgetters = new Set<() => void>()
let owner: string | null = null
let generation = 0

/** Runs `forget` whenever the chat has to forget what it holds. For modules, which live as long as the page. */
export function whenForgotten(forget: () => void): void {
  forgetters.add(forget)
}

/** Forgets pages, keys and the rest in memory; what is kept sealed on the device stays. */
export function forgetChats(): void {
  generation++
  owner = null
  for (const forget of forgetters) forget()
}

/**
 * A number that changes whenever the chat forgets everything. Remember it before an `await`: if it has changed afterwards, the answer may
 * be for an identity that is no longer in front.
 */
export const chatGeneration = (): number => generation

/**
 * Asks the wallet which identity is in front; null while it is locked. If that has changed, everything that the chat remembers is forgotten
 * first.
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

/** Throws if another identity is in front by now. Call this after waiting, so that nothing goes out in the wrong name. */
export async function stillOwn(address: string): Promise<void> {
  if ((await ownAddress()) !== address) throw new Failure('declined', 'You switched to another wallet.')
}

// Never stop listening: the chat's memory lasts as long as the page, too.
listen('quenrix:signer', forgetChats)
