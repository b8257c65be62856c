// Melts pieces into one plain coin: what they carried ends up among its satoshis.
import { LockingScript, Transaction } from '@bsv/sdk'
import { cardsOnTheirWay } from '#chain/land/on-its-way.ts'
import { addCoinInputs, readCoinSources } from '#chain/payments/coin-inputs.ts'
import { feeFor, inputSatoshis, outputSatoshis, settleChange } from '#chain/payments/fee.ts'
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { holdsTokens } from '#chain/tokens/read-token.ts'
import type { Asked } from '#chain/wallet.ts'
import { Failure } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { BurnResult } from '#common/types/payments.ts'
import type { Coin, KeyEntry, Piece } from '#common/types/wallet.ts'
import { saveLists } from '../../holdings/lists.ts'
import { reserve } from '../../holdings/reserve.ts'
import { letGo, spend } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../../payments/coin-keys.ts'
import { broadcastMove } from '../../payments/following/broadcast.ts'
import { fates } from '../../payments/following/still-there.ts'
import { outlinesFirst } from '../../payments/outlines-first.ts'
import { askedNow, withCoins } from '../../payments/with-coins.ts'
import { wasBought } from './bought.ts'
import { chooseFeeCoins, payersFor } from './fee-coins.ts'
import { outputOf, type Parents, withParents } from './parents.ts'
import { keyOf } from './screen.ts'

const FRAME_BYTES = 54
const INPUT_BYTES = 150
const READ_AT_ONCE = 4

/** An output to melt. */
interface Candidate {
  outpoint: string
  txid: string
  vout: number
  satoshis: number
  key: KeyEntry
}

/**
 * Burns outputs of the wallet. Leaves out Sigils, tokens and new deeds of land. Also leaves out what the user has
 * bought, unless `evenBought` is set.
 */
export async function burnOutpoints(
  wallet: MasterWallet,
  outpoints: readonly string[],
  evenBought = false,
): Promise<BurnResult> {
  if (outpoints.length === 0) throw new Failure('invalid', 'Nothing selected to burn.')
  const sigils = new Set(wallet.sigils.map(({ outpoint }) => keyOf(outpoint)))
  const chosen = new Set(outpoints.map(keyOf))
  const newDeeds = newDeedCards(wallet)
  const refused = [...chosen].filter((outpoint) => sigils.has(outpoint) || newDeeds.has(outpoint))
  for (const outpoint of refused) chosen.delete(outpoint)

  const listed = candidatesAmong(wallet, chosen)
  if (listed.length === 0 && refused.some((outpoint) => newDeeds.has(outpoint)))
    throw new Failure(
      'refused',
      'That deed card was drawn a moment ago, and the network may not know yet that it is the real one. Nothing was burned; look again in an hour.',
    )
  if (listed.length === 0)
    throw new Failure(
      'refused',
      refused.length > 0
        ? 'Those are Sigil assets. They are locked in a two-of-two with their issuer, so they cannot be burned from here.'
        : 'None of those outputs are in this wallet.',
    )
  const asked = askedNow(wallet)
  const present = await stillThere(wallet, listed)
  const ours = present.filter(({ key }) => wallet.material.has(key.sourceId))
  const payers = payersFor(
    wallet,
    ours.map(({ key }) => key.sourceId),
  )
  const [first] = ours
  if (!first) throw new Failure('refused', 'None of those outputs can be signed by this wallet.')

  const { address } = await wallet.receiveAddress(wallet.hubSourceId(first.key.sourceId, asked.front))
  return withParents(
    wallet,
    ours.map(({ outpoint }) => outpoint),
    async (parents) => {
      // The index may list tokens as pieces: only the script can tell.
      const tokens = new Set(ours.filter((candidate) => isToken(candidate, parents)).map(({ outpoint }) => outpoint))
      const bought = evenBought ? new Set<string>() : await boughtAmong(wallet, ours, parents)
      const candidates = ours.filter(({ outpoint }) => !tokens.has(outpoint) && !bought.has(outpoint))
      if (candidates.length === 0)
        throw new Failure(
          'refused',
          bought.size > 0
            ? 'You bought that, so it does not count as junk. Nothing was burned.'
            : 'That carries a token, which would be lost for good. Nothing was burned.',
        )
      const tx = await melt(wallet, { candidates, parents, address, payers, asked })
      const fee = inputSatoshis(tx) - outputSatoshis(tx)
      return {
        txid: tx.id('hex'),
        reclaimed: tx.outputs[0]?.satoshis ?? 0,
        gained: Math.max(0, satoshisIn(candidates) - fee),
        burned: candidates.length,
        refused: [...refused, ...tokens],
        ...(bought.size > 0 && { bought: bought.size }),
      }
    },
  )
}

/** Returns those of the outputs that the user has bought. */
export const boughtPieces = (wallet: MasterWallet, outpoints: readonly string[]): Promise<string[]> =>
  withParents(wallet, outpoints, async (parents) => [
    ...(await boughtAmong(wallet, candidatesAmong(wallet, new Set(outpoints.map(keyOf))), parents)),
  ])

/**
 * Deeds of land that are so new that the network may still call them false. A user who burned one for that reason would
 * lose the land.
 */
function newDeedCards(wallet: MasterWallet): Set<string> {
  const ways = wallet.identities().map(({ identityAddress }) => cardsOnTheirWay(identityAddress).all())
  const isNew = ({ map }: Piece) => map?.p === 'morvik-deed' && ways.some((parcels) => parcels.has(map.parcel ?? ''))
  return new Set(wallet.ordinals.filter(isNew).map(({ outpoint }) => outpoint))
}

async function boughtAmong(
  wallet: MasterWallet,
  candidates: readonly Candidate[],
  parents: Parents,
): Promise<Set<string>> {
  // A piece that still lies where it was made was not bought: there is no need to look.
  const unmoved = new Set(wallet.ordinals.flatMap(({ outpoint, origin }) => (origin === outpoint ? outpoint : [])))
  const bought = new Set<string>()
  await mapLimited(candidates, READ_AT_ONCE, async ({ outpoint, txid, vout }) => {
    const parent = unmoved.has(outpoint) ? undefined : parents.get(txid)
    if (parent && (await wasBought(wallet, parent, vout))) bought.add(outpoint)
  })
  return bought
}

function isToken({ txid, vout }: Candidate, parents: Parents): boolean {
  const parent = parents.get(txid)
  const output = parent && outputOf(parent, vout)
  return output ? holdsTokens(output.script) : false
}

/** The coins and pieces of the wallet at the chosen outputs. */
function candidatesAmong(wallet: MasterWallet, chosen: ReadonlySet<string>): Candidate[] {
  const found = new Map<string, Candidate>()
  for (const item of [...wallet.utxos, ...wallet.ordinals]) {
    const outpoint = outpointOf(item)
    const key = wallet.lookupKey(item.address)
    if (!key || !chosen.has(outpoint) || found.has(outpoint)) continue
    const { txid, vout, satoshis } = item
    found.set(outpoint, { outpoint, txid, vout, satoshis: Math.max(1, satoshis), key })
  }
  return [...found.values()]
}

/**
 * Removes what was spent elsewhere from these outputs, and from the wallet's lists. Throws if none are left. If nobody
 * can say, an output counts as still there.
 */
async function stillThere(wallet: MasterWallet, listed: readonly Candidate[]): Promise<Candidate[]> {
  const wanted = new Set(listed.map(({ outpoint }) => outpoint))
  // Ask the explorer about plain coins, except new ones, which it may not list yet. Ask the indexer about everything:
  // the explorer's lists leave out pieces whose script still holds the inscription.
  const coins = wallet.utxos.filter((coin) => !coin.unconfirmed && wanted.has(outpointOf(coin)))
  const [found, gone] = await Promise.all([fates(wallet, coins, []), wallet.spentAlready([...wanted])])
  for (const [outpoint, fate] of found) if (fate === 'gone') gone.add(outpoint)
  if (gone.size === 0) return [...listed]

  letGo(wallet, gone)
  saveLists(wallet)
  const present = listed.filter(({ outpoint }) => !gone.has(outpoint))
  if (present.length > 0) return present
  const which = listed.length === 1 ? 'one is' : `${listed.length} are`
  throw new Failure(
    'coins-gone',
    `Those ${which} no longer on the chain (spent or burned already); the list has been updated.`,
  )
}

interface Melting {
  candidates: readonly Candidate[]
  parents: Parents
  address: string
  payers: readonly string[]
  asked: Asked
}

/** Sends everything into output 0, with coins for the fee when the pieces do not bring enough. */
function melt(wallet: MasterWallet, { candidates, parents, address, payers, asked }: Melting): Promise<Transaction> {
  const outpoints = candidates.map(({ outpoint }) => outpoint)
  const held = satoshisIn(candidates)
  const fee = feeFor(FRAME_BYTES + INPUT_BYTES * candidates.length, wallet.feePerKb())
  const choose = (): { chosen: Coin[] } =>
    held > fee
      ? { chosen: [] }
      : chooseFeeCoins(wallet, { target: 2 * fee, without: outpoints, fromSourceIds: payers, asked })

  return withCoins(wallet, choose, async ({ chosen }) => {
    const release = reserve(wallet, outpoints)
    try {
      const sources = await readCoinSources(outlinesFirst(wallet), chosen)
      const tx = new Transaction()
      for (const { txid, vout, key } of candidates) {
        const parent = parents.get(txid)
        if (!parent) throw new Failure('busy', 'One of those could not be read from the chain just now. Try again.')
        tx.addInput({
          sourceTransaction: parent,
          sourceTXID: txid,
          sourceOutputIndex: vout,
          sequence: 0xffffffff,
          unlockingScriptTemplate: unlockerFor(keyAt(wallet, key), key.compressed),
        })
      }
      addCoinInputs(tx, chosen, sources, (coin) => keyAt(wallet, coin))
      tx.addOutput({ lockingScript: LockingScript.fromBinary(p2pkhScript(address)), change: true })
      await settleChange(tx, wallet.feePerKb())
      await tx.sign()
      await broadcastMove(wallet, tx)
      spend(wallet, tx)
      wallet.registerChange(tx, address, 0)
      saveLists(wallet)
      return tx
    } finally {
      release()
    }
  })
}
