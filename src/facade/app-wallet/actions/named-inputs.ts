// Sorts the outputs that an app wants to spend: those that the app unlocks itself, listings that it buys, and what
// belongs to the user.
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
 * How many transactions a page may leave out of its `inputBEEF`. The wallet has to read those itself, and the user's
 * own reads wait in the meantime.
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
  /** The inputs in the form that the wallet's `ownedInputs` takes. */
  owned: OwnedInput[]
  templates: AppTemplate[]
  /** The outputs that the app opens itself. */
  brought: NamedOutput[]
  /**
   * The user's own outputs that are not money: pieces, tokens, Sigils, listings, and what nobody could name. The wallet
   * unlocks them.
   */
  ownPieces: NamedOutput[]
  /** How many listings are bought. */
  bought: number
}

/**
 * Turns the inputs into the form that the wallet's `ownedInputs` takes. `otherwise` unlocks an input that the wallet
 * cannot unlock itself.
 */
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
 * Sorts the inputs by who unlocks them, the page or the wallet. The wallet decides this in the same way as when it
 * signs, so a page can't pass off the user's coin as its own.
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
 * Whether the output is a RUN token. Its lock looks like that of money, so only the transaction that made the output
 * can tell.
 */
function isJig({ outputs }: Transaction, vout: number): boolean {
  const marker = findRunMarker(outputs.map(({ lockingScript }) => lockingScript.toUint8Array()))
  return marker?.jigVouts.includes(vout) ?? false
}

/**
 * Whether the user made this listing, even with a key that is not in use now. If a page bought it, the user would pay
 * themselves, and the page could take the piece.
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
