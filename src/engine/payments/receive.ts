// Which address takes money that comes in, or the change of a payment.
import { extendSource } from '#chain/discovery/extend-source.ts'
import { IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { templateById } from '#chain/keys/templates.ts'
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { ReceiveTarget } from '#common/types/payments.ts'
import type { Coin, KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { NEW_ADDRESS_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { NATIVE_TEMPLATE } from '../sources/identity-keys.ts'
import { receivingTemplate } from '../sources/keys.ts'
import { findSource } from '../sources/list.ts'

interface ReceiveOptions {
  /**
   * Asks for an address that holds nothing yet, instead of the fixed one. Makes no difference for private keys, or for
   * a wallet from Yours.
   */
  fresh?: boolean
}

/** Returns an address at which somebody can pay the user. By default, it belongs to the wallet that the user is on. */
export async function receiveAddress(
  wallet: MasterWallet,
  sourceId?: string,
  options: ReceiveOptions = {},
): Promise<ReceiveTarget> {
  const target = await wallet.receiveAddressInner(sourceId, options)
  wallet.lastReceive = target.address
  return target
}

/** Like `receiveAddress`, but does not note the address as the last one handed out. */
export async function receiveAddressInner(
  wallet: MasterWallet,
  sourceId?: string,
  { fresh = false }: ReceiveOptions = {},
): Promise<ReceiveTarget> {
  if (wallet.sources.length === 0) throw new Failure('not-found', 'Import a recovery phrase or private key first.')
  const source = findSource(wallet, sourceId ?? wallet.hubSourceId())
  return fixedTarget(wallet, source, fresh) ?? freeTarget(wallet, source) ?? (await newTarget(wallet, source))
}

/** The address at which a wallet always receives; null if it has none, or if `fresh` asks for a new one instead. */
function fixedTarget(wallet: MasterWallet, source: WalletSource, fresh: boolean): ReceiveTarget | null {
  if (source.kind === 'wif') {
    const key = source.keys.find(({ compressed }) => compressed !== false) ?? source.keys[0]
    return key ? targetOf(key) : null
  }
  if (source.origin === 'yours') {
    const key = source.keys.find(({ templateId }) => templateId === 'yours-pay')
    if (key) return targetOf(key)
  }
  if (source.role !== 'native' || fresh || wallet.settings.fixedReceiveAddress === false) return null
  wallet.ensureIdentityKeys()
  const address = wallet.identityAddressOf(source.id)
  return address ? { address, path: IDENTITY_PATH, sourceId: source.id } : null
}

/** Returns the first of the wallet's receiving addresses that holds no coin. */
function freeTarget(wallet: MasterWallet, source: WalletSource): ReceiveTarget | null {
  const template = receivingTemplate(source)
  const reserved = wallet.twetchReservedPaths(source)
  const used = new Set(wallet.utxos.map(({ address }) => address))
  const key = source.keys.find(
    ({ templateId, address, path }) => templateId === template && !used.has(address) && !reserved.has(path),
  )
  return key ? targetOf(key) : null
}

/**
 * Derives more receiving addresses, and returns the first that nobody has used, as far as the chain knows. If there is
 * none, returns one of the earlier addresses.
 */
async function newTarget(wallet: MasterWallet, source: WalletSource): Promise<ReceiveTarget> {
  const root = wallet.material.get(source.id)?.root
  const template = templateById(receivingTemplate(source)) ?? templateById(NATIVE_TEMPLATE)
  if (!root || !template) throw new Failure('invalid', 'This source cannot generate new addresses.')
  // Ask with the highest priority: a payment may be waiting for this address.
  const histories = { history: (addresses: readonly string[]) => wallet.woc.history(addresses, 'now') }
  const extension = extendSource(root, source.id, source.keys, template, histories)
  const found = await within(NEW_ADDRESS_MS, extension, null).catch(() => null)
  if (!found) throw new Failure('busy', 'The chain did not say which addresses are free. Try again in a minute.')
  const { free, used } = found
  // Keep the used addresses as well: another device or app with the same phrase may have left money there, and most
  // later searches only start after the last known key.
  if (free.length + used.length > 0) {
    source.keys = [...source.keys, ...used, ...free]
    wallet.invalidateKeys()
  }
  const reserved = wallet.twetchReservedPaths(source)
  const open = ({ path }: KeyEntry) => !reserved.has(path)
  const key = free.find(open) ?? source.keys.find((entry) => entry.compressed !== false && open(entry))
  if (!key)
    throw new Failure('invalid', "This wallet has no address to receive at that is not one of its Twetch account's.")
  return targetOf(key)
}

const targetOf = ({ address, path, sourceId }: KeyEntry): ReceiveTarget => ({ address, path, sourceId })

/**
 * Returns the wallet that takes change and incoming money, usually the one that the user is on. A wallet that is kept
 * apart takes its own change and money.
 */
export function hubSourceId(
  wallet: MasterWallet,
  sourceId?: string,
  front: string | undefined = wallet.identitySource()?.id,
): string {
  if (sourceId !== undefined && wallet.apartSourceIds().has(sourceId)) return sourceId
  if (wallet.settings.funnelToNative !== false && front !== undefined) return front
  const hub = sourceId ?? front ?? wallet.sources[0]?.id
  if (hub === undefined) throw new Failure('not-found', 'Import a recovery phrase or private key first.')
  return hub
}

/**
 * Returns the address that takes the change of a payment. A wallet that is kept apart takes its own change. So does a
 * Twetch account, unless `changeSourceId` names another wallet.
 */
export async function changeAddressFor(
  wallet: MasterWallet,
  chosen: readonly Coin[],
  changeSourceId?: string,
  front?: string,
): Promise<ReceiveTarget> {
  const [first, ...others] = new Set(chosen.map(({ sourceId }) => sourceId))
  const single = others.length === 0 ? first : undefined
  if (single !== undefined) {
    if (wallet.apartSourceIds().has(single)) return wallet.receiveAddress(single)
    const account = wallet.twetchAccountKey(single)
    if (account && (changeSourceId === undefined || changeSourceId === single)) return targetOf(account)
  }
  return wallet.receiveAddress(changeSourceId ?? wallet.hubSourceId(first, front))
}
