// A phrase whose account Twetch knows, for tests.
import { addressOf } from '#chain/keys/address.ts'
import { loadMnemonic } from '#chain/keys/bip39.ts'
import { toHex } from '#common/bytes.ts'
import type { Network } from '../../../network/open.ts'
import { addTwetchUser } from '../../../network/services/twetch/accounts.ts'

/** Adds a user with this phrase to Twetch. The user's collectibles are kept at `nftPath`. */
export function twetchUser(network: Network, phrase: string, id: number, nftPath = 'm/0/1') {
  const addressAt = (path: string): string => addressOf(root.at(path).publicKey)
  const root = loadMnemonic(phrase)
  const nftAddress = addressAt(nftPath)
  addTwetchUser(network, { id, name: 'ann', publicKey: toHex(root.at('m/0/0').publicKey), nftAddress })
  return { addressAt, address: addressAt('m/0/0'), nftAddress }
}
