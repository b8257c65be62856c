// The outputs that an app wants spent: which of them it brings and opens itself, and which are the user's own.
import { Beef, type ScriptTemplateUnlock, type Transaction, UnlockingScript } from '@bsv/sdk'
import { outpointOf, spendable } from '#chain/payments/spendable.ts'
import { ordLockCancelHash, ordLockPayout } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { findRunMarker } from '#chain/scripts/run/marker.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import type { OwnedInput } from '#chain/wallet.ts'
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { looksOf } from '../keys/looks.ts'
import type { AppWalletState } from '../state.ts'
import type { ActionInput, ActionRequest } from './request.ts'

/**
 * The most transactions to read for a page that does not bring them itself. This happens before the user is asked
 * anything, and holds up the user's own reads.
 */
const READ_MAX = 200

/** The longest unlocking script that is taken from an app. */
const UNLOCK_MAX_BYTES = 100_000

export interface AppTemplate {
  template: ScriptTemplateUnlock
  /** Bytes. */
  length: number
  /** Whether the script came with the action. */
  given: boolean
}

/** An output that is spent. */
export interface NamedOutput {
  /** As "txid_vout". */
  outpoint: string
  /** Hex. */
  script: string
  satoshis: number
}

export interface NamedInputs {
  /** What the wallet needs to resolve the inputs. */
  owned: OwnedInput[]
  templates: AppTemplate[]
  /** The outputs that the app opens itself. */
  brought: NamedOutput[]
  /** Pieces, tokens, Sigils and listings of the user, opened with the wallet's keys. */
  ownPieces: NamedOutput[]
  /** How many listings are bought. */
  bought: number
}

/** Turns the inputs into what the wallet can resolve. `otherwise` opens those for which the wallet has no key. */
export function readNamedInputs({ inputs, inputBEEF }: ActionRequest): Pick<NamedInputs, 'owned' | 'templates'> {
  const beef = inputs.length > 0 && inputBEEF ? readBeef(inputBEEF) : null
  const templates: AppTemplate[] = []
  const owned = inputs.map((input): OwnedInput => {
    const { outpoint, opening } = input
    const parent = parentIn(beef, outpoint)
    const unlock = templateFor(input)
    if (unlock) templates.push(unlock)
    return {
      outpoint,
      buyListing: true,
      opening,
      ...(parent && { parent }),
      ...(unlock && { otherwise: unlock.template }),
    }
  })
  return { owned, templates }
}

/**
 * Sorts the inputs by who opens them, the page or the wallet. The wallet decides that with the same function that it
 * signs with, so a page cannot name a coin of the user and have it counted as its own.
 */
export async function sortNamedInputs(
  app: AppWalletState,
  request: ActionRequest,
  sourceIds: readonly string[],
  site: string,
): Promise<NamedInputs> {
  const { wallet } = app
  const { owned, templates } = readNamedInputs(request)
  if (new Set(owned.flatMap(({ parent, outpoint }) => (parent ? [] : outpoint.slice(0, 64)))).size > READ_MAX)
    throw new Failure('invalid', `More than ${READ_MAX} transactions of these inputs are missing in "inputBEEF".`)
  const sorted: NamedInputs = { owned, templates, brought: [], ownPieces: [], bought: 0 }
  const byApp = new Set(templates.map(({ template }) => template))
  const money = new Set(spendable(wallet.utxos, wallet.protectedSet).map(outpointOf))
  const resolve = () => wallet.ownedInputs(owned, sourceIds, 'soon')
  const inputs = owned.length > 0 ? await looksOf(app, site).inTurn(app, resolve) : []
  for (const { key, parent, vout, satoshis, unlocker, listing } of inputs) {
    const spent = { outpoint: key, script: parent.outputs[vout]?.lockingScript.toHex() ?? '', satoshis }
    if (byApp.has(unlocker)) sorted.brought.push(spent)
    else if (listing && !isOwnListing(wallet, listing.script)) sorted.bought++
    else if (!money.has(key) || isJig(parent, vout)) sorted.ownPieces.push(spent)
  }
  return sorted
}

/**
 * Whether the output is a RUN token. Those have plain locks, and the indexers may not have noticed them, so only their
 * own transaction can tell.
 */
function isJig({ outputs }: Transaction, vout: number): boolean {
  const marker = findRunMarker(outputs.map(({ lockingScript }) => lockingScript.toUint8Array()))
  return marker?.jigVouts.includes(vout) ?? false
}

/**
 * Whether the listing is the user's own, made with another key than the one in use. If a page bought it, the price
 * would only move from one of their pockets to another, and the piece would go wherever the page likes.
 */
function isOwnListing(wallet: MasterWallet, script: Uint8Array): boolean {
  const v2 = decodeV2(script)
  const payout = v2?.payoutScript ?? ordLockPayout(script)?.lockingScript ?? ''
  const owners = [v2?.sellerPkh ?? ordLockCancelHash(script), plainKeyOwnerOf(payout)]
  return owners.some((owner) => owner !== null && wallet.holdsKeyFor(owner))
}

function templateFor({ unlockingScript, unlockingScriptLength }: ActionInput): AppTemplate | null {
  const given = unlockingScript !== undefined
  const length = given ? unlockingScript.length / 2 : unlockingScriptLength
  if (!(length > 0) || length > UNLOCK_MAX_BYTES) return null
  const script = given ? UnlockingScript.fromHex(unlockingScript) : new UnlockingScript([])
  return { length, given, template: { sign: async () => script, estimateLength: async () => length } }
}

function readBeef(bytes: number[]): Beef | null {
  try {
    return Beef.fromBinary(bytes)
  } catch {
    return null
  }
}

function parentIn(beef: Beef | null, outpoint: string): Transaction | undefined {
  try {
    return beef?.findAtomicTransaction(outpoint.slice(0, 64).toLowerCase())
  } catch {
    return undefined
  }
}
