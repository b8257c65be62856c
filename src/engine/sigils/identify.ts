// Sorts the outputs that the ordinals indexer lists without a name: Sigils, tokens of other protocols, and the rest.
import { chunk } from '#chain/explorer/apart.ts'
import { identifyProtocol } from '#chain/scripts/run/identify.ts'
import { findRunMarker, type RunMarker } from '#chain/scripts/run/marker.ts'
import { toSigilAsset } from '#chain/sigils/asset.ts'
import { nameByHash, pushByHash } from '#chain/sigils/preimages.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { breather, within } from '#common/clock.ts'
import type { SigilAsset, UnknownOutput } from '#common/types/wallet.ts'
import { showRead } from '../holdings/learn.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { noteUnread, unreadLately } from '../reading/unread.ts'
import { dropSpent } from './known.ts'
import { nameSigils } from './names.ts'

const SCRIPT_MAX = 3_000
const NAMES_WAIT_MS = 6_000
const READ_BEFORE_SHOWING = 100

type Sorted = { sigil: SigilAsset } | { unknown: UnknownOutput }
type Transaction = ReturnType<typeof readTxHex>

/**
 * Looks at the unknown outputs that have not been read yet, and finds names for the wallet's Sigils. Calls `onUpdate`
 * if names come late. `unlisted` are Sigils that the indexer leaves out: removes those that the chain calls spent.
 */
export async function identifySigils(
  wallet: MasterWallet,
  unlisted: readonly SigilAsset[],
  onUpdate?: () => void,
): Promise<void> {
  const open = new Map<string, UnknownOutput[]>()
  for (const output of wallet.unknown)
    if (output.script === null && !unreadLately(wallet, output.txid))
      open.set(output.txid, [...(open.get(output.txid) ?? []), output])
  for (const part of chunk([...open], READ_BEFORE_SHOWING)) showSorted(wallet, await readOutputs(wallet, part))
  await dropSpent(wallet, unlisted)

  const naming = nameSigils(wallet).then(() => true)
  const inTime = await within(NAMES_WAIT_MS, naming, false)
  if (!inTime) naming.then(onUpdate)
}

async function readOutputs(
  wallet: MasterWallet,
  open: readonly (readonly [txid: string, outputs: readonly UnknownOutput[]])[],
): Promise<Map<string, Sorted>> {
  if (open.length > 1)
    await wallet.woc.rawTxsBulk(
      open.map(([txid]) => txid),
      'later',
    )
  const sorted = new Map<string, Sorted>()
  const breathe = breather()
  for (const [txid, outputs] of open) {
    const transaction = await read(wallet, txid)
    if (!transaction || outputs.some(({ vout }) => !transaction.outputs[vout])) noteUnread(wallet, txid)
    if (!transaction) continue
    const marker = findRunMarker(transaction.outputs.map(({ script }) => script))
    for (const output of outputs) sorted.set(output.outpoint, sortOutput(wallet, output, transaction, marker))
    await breathe()
  }
  return sorted
}

async function read({ woc }: MasterWallet, txid: string): Promise<Transaction | null> {
  try {
    return readTxHex(await woc.rawTx(txid, 'later'))
  } catch {
    return null
  }
}

function sortOutput(
  wallet: MasterWallet,
  output: UnknownOutput,
  transaction: Transaction,
  marker: RunMarker | null,
): Sorted {
  const script = transaction.outputs[output.vout]?.script
  if (script === undefined) return { unknown: output }
  const seen = { ...output, script: script.slice(0, SCRIPT_MAX) }
  if (marker?.jigVouts.includes(output.vout)) {
    const { app, summary } = marker
    return { unknown: { ...seen, guess: app ? `RUN token · ${app}` : 'RUN token', markers: [app ?? 'run', summary] } }
  }
  const sigil = sigilIn(wallet, output, script, transaction)
  if (sigil) return { sigil }
  const { label, detail } = identifyProtocol(script)
  return { unknown: { ...seen, guess: detail ? `${label} · ${detail}` : label, markers: detail ? [detail] : [] } }
}

/** The Sigil in an output's script, with its collection when the transaction shows it; null for any other script. */
export function sigilIn(
  wallet: MasterWallet,
  output: Parameters<typeof toSigilAsset>[0],
  script: string,
  transaction: Transaction,
): SigilAsset | null {
  const parsed = parseSigilScript(script)
  if (!parsed) return null
  const { version, issuer, metadata } = parsed
  const opening = version === 1 ? (pushByHash(transaction, issuer) ?? nameByHash(metadata, issuer)) : null
  if (opening) wallet.sigilKeys.set(issuer, opening)
  const path = wallet.lookupKey(output.address)?.path
  return {
    ...toSigilAsset(output, parsed),
    ...(opening && { collectionId: toHex(opening) }),
    ...(path !== undefined && { path }),
  }
}

/**
 * Moves what was found to the lists of Sigils and of unknown outputs. Leaves out whatever has left the wallet in the
 * meantime.
 */
function showSorted(wallet: MasterWallet, sorted: ReadonlyMap<string, Sorted>): void {
  if (sorted.size === 0) return
  const sigils: SigilAsset[] = []
  const unknown: UnknownOutput[] = []
  for (const output of wallet.unknown) {
    const found = sorted.get(output.outpoint)
    if (found && 'sigil' in found) sigils.push(found.sigil)
    else unknown.push(found?.unknown ?? output)
  }
  showRead(wallet, { unknown, ...(sigils.length > 0 && { sigils: [...wallet.sigils, ...sigils] }) })
}
