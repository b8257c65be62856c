// Two people of the long run, each with three wallets in one app.
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { wifOf } from '#chain/keys/wif.ts'
import { randomBytes } from '#common/random.ts'
import { sharedBooks } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { openWallet } from '../open-wallet.ts'
import type { BookStore } from '../records.ts'

export interface Person {
  wallet: MasterWallet
  books: BookStore
  /** What they keep on paper. */
  paper: { own: string; other: string; key: string }
  /** Payments that the wallet gave up, because they seemed lost or the person cancelled them. */
  takenBack: Set<string>
  /** Every address that was ever theirs, even those of wallets that left the app for a while. */
  addresses: Set<string>
}

export async function newPerson(): Promise<Person> {
  const paper = { own: generateMnemonic(), other: generateMnemonic(), key: wifOf(randomBytes(32)) }
  const { store: books } = sharedBooks()
  const person = {
    wallet: new MasterWallet(null),
    books,
    paper,
    takenBack: new Set<string>(),
    addresses: new Set<string>(),
  }
  person.wallet.setBookStore(books)
  await person.wallet.createNativeWallet('Quenrix', paper.own)
  await addOthers(person.wallet, paper)
  return person
}

async function addOthers(wallet: MasterWallet, { other, key }: Person['paper']): Promise<void> {
  await wallet.addMnemonic(other, 'Old phrase')
  await wallet.addWif(key, 'Paper')
}

/** Stands for a save of the wallet file. The device then drops payment notes that it no longer needs. */
export function save(wallet: MasterWallet): void {
  const { snapshot } = wallet.export()
  if (snapshot) wallet.strikeSaved(snapshot)
}

/** Closes the app and opens it again from its wallet file. `meanwhile` runs while it is closed. */
export async function reopen(person: Person, meanwhile: () => void = () => {}): Promise<void> {
  const file = JSON.stringify(person.wallet.export())
  hearTakenBack(person)
  person.wallet.close()
  meanwhile()
  person.wallet = await openWallet(JSON.parse(file))
  person.wallet.setBookStore(person.books)
}

/** The same wallets on another device, which knows what this one knows now. */
export const otherDevice = ({ wallet }: Person): Promise<MasterWallet> => openWallet(structuredClone(wallet.export()))

/**
 * Rebuilds a person's wallets from what they have on paper and from their address books. The posting pocket is not on
 * paper.
 */
export async function rebuilt({ paper, books }: Person): Promise<MasterWallet> {
  const wallet = new MasterWallet(null)
  wallet.setBookStore(books)
  await wallet.restoreFirst(paper.own)
  await addOthers(wallet, paper)
  await wallet.syncBooks()
  await wallet.refresh(undefined, undefined, { full: true })
  return wallet
}

/** Restores a person's wallets from a backup file. */
export async function restored({ wallet }: Person): Promise<MasterWallet> {
  const again = new MasterWallet(null)
  await again.restoreBackup(JSON.stringify(wallet.backupFile('all')), { first: true })
  await again.refresh(undefined, undefined, { full: true })
  return again
}

export function noteAddresses({ wallet, addresses }: Person): void {
  for (const address of wallet.allAddresses()) addresses.add(address)
}

export function hearTakenBack({ wallet, takenBack }: Person): void {
  for (const { txid } of wallet.unsent) takenBack.add(txid)
}
