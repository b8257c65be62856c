// The accounts on other chains, made from the phrase of the wallet that the user is on.
import { NO_BALANCES, previewOnChain, readChainBalances, sendOnChain } from '#chains/coins.ts'
import { addressProofText, personalSign, solanaSignMessage } from '#chains/keys/address-proof.ts'
import { type ChainAccounts, chainKeysOf, prepareChainKeys } from '#chains/keys/chain-keys.ts'
import { networkNow, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type {
  ChainAddresses,
  ChainBalances,
  ChainId,
  ChainPreview,
  ChainReceipt,
  TellBalance,
} from '#common/types/facade-services.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

type KeysOfActive =
  { source: WalletSource; keys: ChainAccounts } | { source: WalletSource | null; keys: null; why: string }

/** For the wallet that the user is on, returns its keys for other chains, or the reason why it has none. */
export function chainKeysOfActive(wallet: MasterWallet): KeysOfActive {
  const source = wallet.identitySource()
  if (!source) return { source, keys: null, why: 'There is no wallet to make those addresses from yet.' }
  if (source.kind !== 'mnemonic')
    return {
      source,
      keys: null,
      why: 'This wallet is a single key. Solana, Ethereum, HyperEVM, Bells and Saito addresses are made from a recovery phrase: switch to a wallet made from one.',
    }
  const keys = wallet.chainKeysKept.get(source.id) ?? chainKeysOf(source.secret, source.passphrase)
  wallet.chainKeysKept.set(source.id, keys)
  return { source, keys }
}

/**
 * Prepares the keys for other chains in the background. Otherwise, a slow phone would freeze for a third of a second.
 */
export async function prepareChains(wallet: MasterWallet): Promise<void> {
  const source = wallet.identitySource()
  if (source?.kind === 'mnemonic' && !wallet.chainKeysKept.has(source.id))
    await prepareChainKeys(source.secret, source.passphrase)
}

export function chainAccounts(wallet: MasterWallet): ChainAddresses {
  const active = wallet.chainKeysOfActive()
  const sourceId = active.source?.id ?? null
  if (!active.keys) return { sourceId, sol: null, evm: null, bells: null, saito: null, why: active.why }
  const { sol, evm, bells, saito } = active.keys
  return { sourceId, sol: sol.address, evm: evm.address, bells: bells.address, saito: saito.address }
}

function keysOf(wallet: MasterWallet): ChainAccounts {
  const active = wallet.chainKeysOfActive()
  if (!active.keys) throw new Failure('invalid', active.why)
  return active.keys
}

/** Returns a signed text that proves to a site that an address belongs to the user. */
export function chainAddressProof(
  wallet: MasterWallet,
  chain: string,
  { site, challenge, at = networkNow() }: { site: string; challenge: string; at?: number },
): { address: string; message: string; signature: string } {
  const { sol, evm } = keysOf(wallet)
  const { address } = chain === 'sol' ? sol : evm
  const message = addressProofText({ site, chain, address, challenge, at })
  const signature = chain === 'sol' ? solanaSignMessage(sol.secret, message) : personalSign(evm.privateKey, message)
  return { address, message, signature }
}

/**
 * Reads the balances of the accounts; null stands for a balance that could not be read, or an account that the wallet
 * does not have. `tell` is called with each balance as soon as it is known.
 */
export async function chainBalances(wallet: MasterWallet, tell?: TellBalance): Promise<ChainBalances> {
  const at = now()
  await wallet.prepareChains()
  const { keys } = wallet.chainKeysOfActive()
  return { ...(keys ? await readChainBalances(keys, tell) : NO_BALANCES), at }
}

/**
 * The network fee of a payment, and what else the payer should know; null if the payment may already have gone out.
 * Throws if it would be refused, or if the chain does not answer.
 */
export const chainPreview = async (
  wallet: MasterWallet,
  chain: ChainId,
  to: string,
  amount: string,
): Promise<ChainPreview | null> => previewOnChain(keysOf(wallet), chain, to, amount)

/** Sends an amount in coins, such as "0.5", or "all". */
export async function chainSend(
  wallet: MasterWallet,
  chain: string,
  to: string,
  amount: string,
  order?: string,
): Promise<ChainReceipt> {
  return sendOnChain(keysOf(wallet), chain, to.trim(), amount, order)
}
