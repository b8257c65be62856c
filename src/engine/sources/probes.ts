// Whether a recovery phrase was used before, and by which app: the chain knows its identity and deposit addresses.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { keyMaterial, privateKeyForPath } from '#chain/keys/key-material.ts'
import { depositPaths, IDENTITY_KEY_PATH, IDENTITY_PATH, YOURS_IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import type { MasterWallet } from '../master-wallet.ts'

export interface PhraseUse {
  identityAddress: string
  used: boolean
}

/** Whether this app used the phrase. A chain that does not answer counts as no. */
export const probeQuenrixPhrase = (wallet: MasterWallet, phrase: string, passphrase = ''): Promise<PhraseUse> =>
  probe(wallet, phrase, passphrase, IDENTITY_PATH, depositPaths(1))

/** Whether the Yours wallet used the phrase. */
export const probeYoursPhrase = (wallet: MasterWallet, phrase: string, passphrase = ''): Promise<PhraseUse> =>
  probe(wallet, phrase, passphrase, YOURS_IDENTITY_PATH, depositPaths())

async function probe(
  wallet: MasterWallet,
  phrase: string,
  passphrase: string,
  identityPath: string,
  deposits: readonly string[],
): Promise<PhraseUse> {
  const material = keyMaterial(phrase, 'mnemonic', passphrase, { identityPath })
  const [identityAddress = '', ...others] = [IDENTITY_KEY_PATH, ...deposits].map((path) =>
    addressOf(publicKeyOf(privateKeyForPath(material, path))),
  )
  const here = wallet.sources.some(({ id }) => wallet.identityAddressOf(id) === identityAddress)
  const used = here || (await anyHistory(wallet, [identityAddress, ...others]).catch(() => false))
  return { identityAddress, used }
}

/** Whether a transaction ever touched one of the addresses. */
export async function anyHistory(wallet: MasterWallet, addresses: readonly string[]): Promise<boolean> {
  const rows = await wallet.woc.history(addresses, 'now')
  return rows.some(({ history }) => Array.isArray(history) && history.length > 0)
}
