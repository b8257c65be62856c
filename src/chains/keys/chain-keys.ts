// The accounts that a recovery phrase has on other chains. The usual wallets of those chains find the same accounts,
// except on Saito.
import { ed25519 } from '@noble/curves/ed25519.js'
import { base58 } from '@scure/base'
import { HdKey } from '#chain/keys/bip32.ts'
import { isValidMnemonic, normaliseMnemonic, prepareSeed, seedOf } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { evmAddressOf } from './evm-address.ts'
import { segwitAddress } from './segwit-address.ts'
import { slip10Ed25519 } from './slip10.ts'

export interface SolanaKey {
  secret: Bytes
  publicKey: Bytes
  address: string
}

export interface EvmKey {
  privateKey: Bytes
  address: string
}

export interface BellsKey {
  privateKey: Bytes
  publicKey: Bytes
  address: string
}

export interface SaitoKey {
  secret: Bytes
  publicKey: Bytes
  address: string
}

export interface ChainAccounts {
  sol: SolanaKey
  /** One account for Ethereum, HyperEVM and Hyperliquid. */
  evm: EvmKey
  bells: BellsKey
  saito: SaitoKey
}

const PATHS = {
  solana: "m/44'/501'/0'/0'",
  evm: "m/44'/60'/0'/0/0",
  bells: "m/44'/0'/0'/0/0",
  saito: "m/44'/236'/1100'/0/0",
}

/** Bells wallets make their seed with this passphrase when the user has none. */
const BELLS_PASSPHRASE = 'bells'

export const BELLS_PREFIX = 'bel'

/** Lets the browser make the seeds in the background, so that the next `chainKeysOf` finds them ready. */
export async function prepareChainKeys(phrase: string, passphrase = ''): Promise<void> {
  await Promise.all([...new Set([passphrase, passphrase || BELLS_PASSPHRASE])].map((one) => prepareSeed(phrase, one)))
}

/** All accounts of a phrase. Takes a moment: keep the result. */
export function chainKeysOf(phrase: string, passphrase = ''): ChainAccounts {
  if (!isValidMnemonic(phrase)) throw new Failure('invalid', 'That recovery phrase is not valid.')
  const words = normaliseMnemonic(phrase)
  const seed = seedOf(words, passphrase)
  const root = HdKey.fromSeed(seed)
  const bellsRoot = passphrase ? root : HdKey.fromSeed(seedOf(words, BELLS_PASSPHRASE))
  return {
    sol: solanaKey(slip10Ed25519(seed, PATHS.solana).key),
    evm: evmKey(root.at(PATHS.evm).key),
    bells: bellsKey(bellsRoot.at(PATHS.bells).key),
    saito: saitoKey(root.at(PATHS.saito).key),
  }
}

function solanaKey(secret: Bytes): SolanaKey {
  const publicKey = ed25519.getPublicKey(secret) as Bytes
  return { secret, publicKey, address: base58.encode(publicKey) }
}

const evmKey = (privateKey: Bytes): EvmKey => ({
  privateKey,
  address: evmAddressOf(publicKeyOf(privateKey, false)),
})

function bellsKey(privateKey: Bytes): BellsKey {
  const publicKey = publicKeyOf(privateKey)
  return { privateKey, publicKey, address: segwitAddress(BELLS_PREFIX, hash160(publicKey)) }
}

export function saitoKey(secret: Bytes): SaitoKey {
  const publicKey = publicKeyOf(secret)
  return { secret, publicKey, address: base58.encode(publicKey) }
}
