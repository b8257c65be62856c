/*
 * Turns pasted text into a source that holds addresses but no keys, and enters it in the wallet.
 * The text is split, checked and filtered before anything is built, so a refusal leaves the wallet
 * as it was. Restoring a backup builds its watch sources here too, but filters their addresses
 * itself.
 */
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { newId } from '#common/random.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { enter } from '../enter.ts'

/** Adds a wallet that only watches the addresses in a text. Leaves out those that are already in the app. */
export function addWatch(wallet: MasterWallet, text: string, label: string): WalletSource {
  const given = [...new Set(text.split(/[\s,]+/).filter((word) => word !== ''))]
  if (given.length === 0) throw new Failure('invalid', 'No addresses found in that text.')
  // Throws at the first word that is not a mainnet address, so one bad word refuses the whole
  // text.
  given.forEach(assertMainnetAddress)
  const addresses = given.filter((address) => !wallet.lookupKey(address))
  if (addresses.length === 0)
    throw new Failure(
      'invalid',
      `This wallet already holds ${given.length === 1 ? 'that address' : 'those addresses'}.`,
    )
  return enter(wallet, watchSource(addresses, label))
}

/** A wallet of addresses without their keys. */
export function watchSource(addresses: readonly string[], label: string): WalletSource {
  // Made first, because each key entry below must name its source.
  const id = newId()
  return {
    id,
    kind: 'watch',
    role: 'imported',
    origin: 'other',
    label,
    secret: '',
    createdAt: now(),
    activeTemplates: ['watch'],
    keys: addresses.map((address, place) => ({
      address,
      path: `watch:${place}`,
      templateId: 'watch',
      sourceId: id,
      compressed: true,
    })),
  }
}
