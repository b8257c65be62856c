// Wallets from the key export of a Yours wallet.
import { parseYoursExport, type YoursExport } from '#chain/backup/yours-export.ts'
import { addressOf } from '#chain/keys/address.ts'
import { derivePath, type HdKey } from '#chain/keys/bip32.ts'
import { loadMnemonic } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { keyMaterial } from '#chain/keys/key-material.ts'
import { loadWif, wifOf } from '#chain/keys/wif.ts'
import { type Bytes, sameBytes } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { newId } from '#common/random.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { refusePocketName } from '../apart.ts'
import { enter } from '../enter.ts'
import { joinKeys } from '../keys.ts'
import { yoursIdentityFromKeys } from '../yours-export.ts'

/** Adds the wallet of an export: all its keys and, if it has a phrase, the used keys of that phrase. */
export async function addYours(
  wallet: MasterWallet,
  exportText: string,
  label: string,
  onProgress?: OnProgress,
): Promise<WalletSource> {
  refusePocketName(label)
  const id = newId()
  const { mnemonic, keys, wifs, identity } = placeKeys(parseYoursExport(exportText), id)
  // A wallet without a phrase keeps all its keys as its secret.
  const secret = mnemonic ?? wifs.join('\n')
  const extra = mnemonic && wifs.length > 0 ? { extraWifs: wifs } : {}
  const kind = mnemonic ? 'mnemonic' : 'wif'
  const material = keyMaterial(secret, kind, '', { ...identity, ...extra })
  const walk = await wallet.firstWalk(material, id, onProgress, { yours: true })
  return enter(
    wallet,
    {
      id,
      kind,
      role: 'imported',
      origin: 'yours',
      label,
      secret,
      createdAt: now(),
      activeTemplates: [...new Set(['yours-pay', 'yours-ord', ...walk.activeTemplates])],
      keys: joinKeys(keys, walk.keys),
      ...identity,
      ...extra,
      ...(walk.booked && { walkAll: true }),
    },
    material,
  )
}

/** Works out where each key of an export lies: on a path of its phrase, or among those the phrase does not make. */
function placeKeys(given: YoursExport, sourceId: string) {
  const { mnemonic, payPk, payPath, ordPk, ordPath, identityPk, identityPath } = given
  const root = mnemonic === undefined ? null : loadMnemonic(mnemonic)
  const wifs: string[] = []
  const pathOf = (wif: string, path?: string): string => {
    if (root && path && makes(root, path, loadWif(wif))) return path
    if (!wifs.includes(wif)) wifs.push(wif)
    return `wif:${wifs.indexOf(wif)}`
  }
  const entry = (wif: string, path: string | undefined, templateId: string): KeyEntry => ({
    address: addressOf(publicKeyOf(loadWif(wif))),
    path: pathOf(wif, path),
    templateId,
    sourceId,
    compressed: true,
  })
  const keys = [entry(payPk, payPath, 'yours-pay'), entry(ordPk, ordPath, 'yours-ord')]

  const identity = (): Pick<WalletSource, 'identityPath' | 'identityWif'> => {
    if (identityPk) {
      const path = pathOf(identityPk, identityPath)
      return path.startsWith('wif:') ? { identityWif: identityPk } : { identityPath: path }
    }
    return root && identityPath ? { identityPath } : { identityWif: wifOf(yoursIdentityFromKeys(payPk, ordPk)) }
  }
  return { mnemonic, keys, identity: identity(), wifs }
}

function makes(root: HdKey, path: string, key: Bytes): boolean {
  try {
    return sameBytes(derivePath(root, path), key)
  } catch {
    return false
  }
}
