/*
 * Turns a recovery phrase into a wallet source. The new id and the key material come first,
 * because the search in `firstWalk` needs both; `enter` then receives the finished source with
 * that same material.
 */
import { keyMaterial } from '#chain/keys/key-material.ts'
import { YOURS_IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { now } from '#common/clock.ts'
import { newId } from '#common/random.ts'
import type { SourceOrigin, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { refusePocketName } from '../apart.ts'
import { enter } from '../enter.ts'

interface PhraseKind {
  /** The identity key lies where the Yours wallet keeps it. */
  yours?: boolean
  twetch?: boolean
}

/** Adds the wallet of a recovery phrase, with the used keys that the chain or an address book knows. */
export async function addMnemonic(
  wallet: MasterWallet,
  phrase: string,
  label: string,
  onProgress?: OnProgress,
  passphrase = '',
  role: WalletSource['role'] = 'imported',
  { yours = false, twetch = false }: PhraseKind = {},
): Promise<WalletSource> {
  // A refused label fails here, before any search of the chain.
  refusePocketName(label)
  const id = newId()
  // A native wallet never gets the Yours identity path, even if `yours` is set.
  const asYours = yours && role !== 'native'
  const identityPath = asYours ? YOURS_IDENTITY_PATH : undefined
  // The identity path used here is also stored in the source, so the record tells where the
  // identity key lies.
  const material = keyMaterial(phrase, 'mnemonic', passphrase, { identityPath })
  const { keys, activeTemplates, booked } = await wallet.firstWalk(material, id, onProgress, { yours: asYours })
  return enter(
    wallet,
    {
      id,
      kind: 'mnemonic',
      role,
      origin: originOf(role, asYours, twetch),
      label,
      secret: phrase,
      ...(passphrase && { passphrase }),
      createdAt: now(),
      activeTemplates,
      keys,
      ...(identityPath && { identityPath }),
      ...(booked && { walkAll: true }),
    },
    material,
  )
}

/**
 * The order decides: an imported phrase with both flags counts as "yours".
 */
function originOf(role: WalletSource['role'], yours: boolean, twetch: boolean): SourceOrigin {
  if (role === 'native') return 'quenrix'
  if (yours) return 'yours'
  return twetch ? 'twetch' : 'other'
}
