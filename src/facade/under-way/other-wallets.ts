// What the notes of one wallet may say about the user's other wallets. Somebody else may know the phrase of a wallet and
// write notes for it, but must not decide whom the other wallets pay.
import { publicKeyOf } from '#chain/keys/curve.ts'
import { toHex } from '#common/bytes.ts'
import { listIn, parseJson } from '#common/json.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { LEAVING, type Note, notesHere, toBeTold } from '../payment-notes.ts'
import { wasOwner } from '../vault/left-behind.ts'
import { hasHeard, nameOf } from './sealed-box.ts'

/** The key that marks a device which has taken over notes of other devices. */
export const HAS_OTHERS = 'quenrix.wallet.notes-of.others'

/**
 * Removes what the notes on this device say about wallets that are only now added to it. These notes came with another
 * wallet, and somebody else may know its phrase.
 */
export function forgetNotesAbout(engine: MasterWallet, added: readonly WalletSource[]): void {
  // Keep the device's own notes: without them, the user could pay twice. While the address book is off, the device does
  // not know which notes are its own.
  if (readStored(HAS_OTHERS) === null || engine.settings.addressBook === false) return
  // A wallet that was here before may have left notes of its own. After the user has started over, these come back with
  // the first wallet that is opened again.
  const isNew = ({ id }: WalletSource) => !wasOwner(engine.identityAddressOf(id) ?? '')
  const keys = added.filter(isNew).flatMap(({ id }) => engine.material.get(id)?.identity ?? [])
  const newBoxes = keys.map(nameOf).filter((name) => !hasHeard(name))
  const names = namesOf(engine, (box) => newBoxes.includes(box))
  for (const note of toBeTold(notesHere())) {
    const [key, text] = withoutOthers(note, names)
    writeStored(key, text || null)
  }
}

/**
 * The identity keys and addresses of the wallets whose boxes `isWanted` chooses, with their addresses on other chains.
 * Leaves out what the user's other wallets have, too.
 */
export function namesOf(engine: MasterWallet, isWanted: (box: string) => boolean): string[] {
  const namesIf = (wanted: boolean) =>
    engine.identities().flatMap(({ sourceId, identityAddress }) => {
      const key = engine.material.get(sourceId)?.identity
      if (!key || isWanted(nameOf(key)) !== wanted) return []
      return [identityAddress, toHex(publicKeyOf(key)), ...engine.chainAddressesOf(sourceId)]
    })
  const names = namesIf(true)
  // Two wallets with the same phrase have the same addresses on other chains.
  const shared = names.length > 0 ? namesIf(false) : []
  return names.filter((name) => !shared.includes(name))
}

/** Returns a note without what it says about other wallets; `names` has their keys and addresses. */
export function withoutOthers([key, text]: Note, names: readonly string[]): Note {
  // These payments may use coins of several wallets. The note may say that the miners took one (`spent`). Ask the
  // network instead: the next start would book the payment, and its coins would be gone.
  const withoutSpent = (field: string, value: unknown) => (field === 'spent' ? undefined : value)
  if (key.startsWith(LEAVING)) return [key, JSON.stringify(listIn(parseJson(text)), withoutSpent)]
  // Who is paid doesn't matter: the user may pay another wallet of their own.
  const withoutPayee = (field: string, value: unknown) => (field === 'recipient' ? undefined : value)
  // Some notes contain JSON in a text, where "\u0031" is another way to write "1". Look at each row of backslashes only
  // once: in a stranger's note, it may be as long as a book, and the app would stand still for hours.
  const plain = (json: string) =>
    json.replace(/(?<!\\)\\+u([\da-f]{4})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))
  // Only whole words count: the hex of a transaction contains the keys of all wallets that helped to pay.
  const wordsIn = (said: unknown) => plain(JSON.stringify([said], withoutPayee)).split(/\W+/)
  const isOwn = (said: unknown) => !wordsIn(said).some((word) => names.includes(word))
  if (!isOwn(key)) return [key, '']
  const said = parseJson(text)
  if (Array.isArray(said)) return [key, JSON.stringify(said.filter(isOwn))]
  return [key, isOwn(said) ? text : '']
}
