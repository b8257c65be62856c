/*
 * Checks how the wallet recognises a phrase as a Twetch account, which keys it then reserves, and
 * how those keys sign. The tests on accounts and signing start from `withTwetch`, which builds a
 * fresh wallet holding the app's own phrase and an imported one, so changes to a source do not
 * leak between tests. Signatures are checked with `signed` against a public key, not compared with
 * fixed text.
 */
import { BSM, PublicKey, Signature } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { hashOfAddress } from '#chain/keys/address.ts'
import { twetchNftKeys } from '#chain/keys/twetch-keys.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { phraseWallet } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'

const hashOf = (address = ''): string => toHex(hashOfAddress(address) ?? new Uint8Array())

/**
 * `BSM.verify` takes the message as an array of numbers, so the UTF-8 bytes are spread. The
 * signature comes as compact base64 and the key as hex.
 */
const signed = (signature: string, message: string, publicKey: string): boolean =>
  BSM.verify([...utf8(message)], Signature.fromCompact(signature, 'base64'), PublicKey.fromString(publicKey))

/** The app's own wallet, and a phrase that Twetch made. */
async function withTwetch(): Promise<{ wallet: MasterWallet; own: string; twetch: WalletSource }> {
  const { wallet, id: own } = await phraseWallet()
  const { source } = await wallet.createNativeWallet('Twetch')
  // The phrase is created as native, and code such as `twetchWallets` passes over that role, so it
  // is relabelled as imported.
  Object.assign(source, { role: 'imported', origin: 'twetch' })
  const root = wallet.material.get(source.id)?.root
  if (root) source.keys = [...source.keys, ...twetchNftKeys(root, source.id, source.keys, { force: true })]
  // The keys were replaced on the source directly, so the wallet has to be told before addresses
  // are looked up.
  wallet.invalidateKeys()
  return { wallet, own, twetch: source }
}

test('a Twetch account is known once Twetch has named it, and its addresses are reserved', async () => {
  const { wallet, own, twetch } = await withTwetch()
  expect(wallet.twetchAccountKey(twetch.id)).toBeNull()
  // Path 9 lies outside the run from 0 to 3, so the reserved paths below show that `nftPath` is
  // added to that run.
  twetch.twetch = { userId: 5, nftPath: 'm/0/9' }
  expect(wallet.twetchAccountKey(twetch.id)).toMatchObject({ path: 'm/0/0' })
  expect([...wallet.twetchAccountAddresses().values()]).toEqual([twetch.id])
  expect([...wallet.twetchReservedPaths(twetch)]).toEqual(['m/0/0', 'm/0/1', 'm/0/2', 'm/0/3', 'm/0/9'])
  expect(wallet.twetchReservedPaths({ ...twetch, kind: 'wif' }).size).toBe(0)
  // Only the listed sources are searched: user 5 is not found while the list lacks the imported
  // phrase.
  expect(wallet.twetchSourceOf(5, [own])).toBeNull()
  expect(wallet.twetchSourceOf(5, [own, twetch.id])).toBe(twetch.id)
  expect(() => wallet.notTheQuenrixWallet(wallet.sources[0] as WalletSource)).toThrow('Quenrix never asks Twetch')
  expect(() => wallet.notTheQuenrixWallet(twetch)).not.toThrow()
})

test('the owner of a piece signs with the account of its wallet or the key that holds it', async () => {
  const { wallet, twetch } = await withTwetch()
  const nft = hashOf(twetch.keys.find(({ path }) => path === 'm/0/1')?.address)
  // The account's key comes first, then the key that holds the piece, here the one at `m/0/1`.
  const [account = '', holding = ''] = wallet.twetchAccountKeysFor(nft)
  expect(wallet.twetchAccountPublicKeys([twetch.id])).toEqual([account])
  expect(wallet.sigilOwnerPublicKey(nft)).toBe(holding)
  // Passing the key in upper case shows that its hex is matched whatever the case.
  const signature = wallet.signMessageAsTwetchAccount(nft, account.toUpperCase(), 'hello')
  expect(signed(signature, 'hello', account)).toBe(true)
  expect(signed(wallet.signMessageAsSigilOwner(nft, 'hello'), 'hello', holding)).toBe(true)
  expect(() => wallet.signMessageAsTwetchAccount(nft, '02', 'hello')).toThrow('not one of the keys')
  expect(() => wallet.signMessageAsSigilOwner('00'.repeat(20), 'hello')).toThrow('does not hold the key')
})

test('the wallet proves to a site that an address is its own, but not that a stranger’s is', async () => {
  const { wallet } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  // The time has a fraction, which the signed message drops: 1,700,000,000.9 becomes 1700000000.
  const proof = wallet.proveAddress(address, 'site', 1_700_000_000.9) ?? ''
  const publicKey = wallet.sigilOwnerPublicKey(hashOf(address)) ?? ''
  expect(signed(proof, `morvik-link-proof|site|${address}|1700000000`, publicKey)).toBe(true)
  expect(wallet.proveAddress('1BitcoinEaterAddressDontSendf59kuE', 'site', 0)).toBeNull()
  // An address in the testnet form gives null as well, not an error.
  expect(wallet.proveAddress('mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn', 'site', 0)).toBeNull()
})
