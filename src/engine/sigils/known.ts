// Outputs that the indexer cannot name, but that the wallet may have named before.
import { now } from '#common/clock.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { SigilAsset, UnknownOutput } from '#common/types/wallet.ts'
import { showRead } from '../holdings/learn.ts'
import { letGo } from '../holdings/spend.ts'
import type { MasterWallet } from '../master-wallet.ts'

const AT_ONCE = 8

const keyOf = ({ outpoint }: { outpoint: string }): string => outpoint.replace('.', '_')

/**
 * Shows these outputs as Sigils or as unknown ones, and keeps what the wallet already knows of them. The wallet's other
 * Sigils stay visible, too. Returns those that may have been spent, so that the caller can ask the chain.
 */
export function showNameless(wallet: MasterWallet, outputs: readonly UnknownOutput[]): SigilAsset[] {
  const sigilAt = new Map(wallet.sigils.map((sigil) => [keyOf(sigil), sigil]))
  const lookedAt = new Map(
    wallet.unknown.flatMap((output) => (output.script === null ? [] : [[keyOf(output), output]])),
  )
  const listed: SigilAsset[] = []
  const unknown: UnknownOutput[] = []
  for (const output of outputs) {
    const { address, sourceId, height } = output
    const sigil = sigilAt.get(keyOf(output))
    const looked = lookedAt.get(keyOf(output))
    if (sigil) listed.push({ ...sigil, address, sourceId, height: height ?? sigil.height })
    else unknown.push(looked ? { ...looked, address, sourceId, height: height ?? looked.height } : output)
  }
  // Take the records that are already shown: they may have got their names in the meantime.
  const told = wallet.keepTold(listed).slice(listed.length)
  const sigils = [...listed, ...told.map((sigil) => sigilAt.get(keyOf(sigil)) ?? sigil)]
  const isShown = new Set(sigils.map(keyOf))
  const unlisted = wallet.sigils.filter((sigil) => !isShown.has(keyOf(sigil)) && wallet.lookupKey(sigil.address))
  showRead(wallet, { sigils: [...sigils, ...unlisted], unknown })
  return unlisted
}

/**
 * Removes from the list Sigils that were spent elsewhere. The others stay. Those that the chain calls unspent are not
 * asked about again for a while.
 */
export async function dropSpent(wallet: MasterWallet, sigils: readonly SigilAsset[]): Promise<void> {
  const spent = new Set<string>()
  await mapLimited(sigils, AT_ONCE, async (asset) => {
    const spend = await wallet.woc.spentBy(asset.txid, asset.vout, 'later').catch(() => undefined)
    if (spend) spent.add(keyOf(asset))
    else if (spend === null) wallet.sigilsTold.set(keyOf(asset), { asset, at: now() })
  })
  if (spent.size > 0) letGo(wallet, spent)
}
