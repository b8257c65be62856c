// Checks a package that says where an ordinal comes from, because anybody may have made it up.
import { Beef, type ChainTracker, type Transaction } from '@bsv/sdk'
import { messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { isOutpoint, normaliseOutpoint, splitOutpoint } from '../tx/outpoint.ts'
import { ordinalInput } from './ordinal-input.ts'

export type ProvenanceCheck = { ok: true; origin: string; hops: number } | { ok: false; reason: string }

/** Whether a script (hex) holds an inscription. */
function hasOrdEnvelope(scriptHex: string): boolean {
  const start = '0063036f7264'
  const script = scriptHex.toLowerCase()
  const at = script.indexOf(start)
  return at >= 0 && script.includes('68', at + start.length)
}

/** Why a package proves nothing. */
class Refusal extends Error {}

function demand(isMet: unknown, reason: string): asserts isMet {
  if (!isMet) throw new Refusal(reason)
}

/** One output that held the ordinal. */
interface Step {
  outpoint: string
  txid: string
  vout: number
  tx: Transaction
}

/**
 * Checks the package for the ordinal at `outpoint`. Never throws: if something is wrong, `reason` says what. Without a
 * tracker, the merkle proofs are not compared with the blocks of the chain.
 */
export async function verifyProvenance(
  outpoint: string,
  provenance: unknown,
  { chainTracker }: { chainTracker?: ChainTracker } = {},
): Promise<ProvenanceCheck> {
  try {
    const { path, origin, beef } = readPackage(outpoint, provenance)
    const steps = path.map((entry) => stepOf(beef, entry))
    for (const [i, newer] of steps.entries()) {
      const older = steps[i + 1]
      if (older) checkTransfer(beef, newer, older)
      else checkOrigin(beef, newer)
    }
    if (chainTracker) await checkBlocks(beef, chainTracker)
    return { ok: true, origin, hops: path.length - 1 }
  } catch (error) {
    return { ok: false, reason: error instanceof Refusal ? error.message : 'the package does not parse' }
  }
}

function readPackage(outpoint: string, provenance: unknown): { path: string[]; origin: string; beef: Beef } {
  const [path, tip, origin, beefB64] = ['path', 'tip', 'origin', 'beefB64'].map((name) => pick(provenance, name))
  const isPackage = pick(provenance, 'v') === 2 && typeof beefB64 === 'string' && Array.isArray(path) && path.length > 0
  demand(isPackage, 'not a version 2 remittance')
  const named: unknown[] = [outpoint, tip, origin, ...path]
  demand(named.every(isOutpoint), 'an outpoint in the remittance is malformed')
  const [asked = '', last = '', first = '', ...steps] = named.map(normaliseOutpoint)

  const beef = parsed(beefB64)
  demand(beef.isValid(false), 'the package is not structurally valid')
  const isAboutTip = beef.atomicTxid === undefined || beef.atomicTxid === splitOutpoint(last).txid
  demand(isAboutTip, 'the package is about a different transaction')
  demand(last === asked && steps[0] === asked, 'the package is not about this ordinal')
  demand(steps.at(-1) === first, 'the path does not end at the origin it claims')
  return { path: steps, origin: first, beef }
}

function parsed(beefB64: string): Beef {
  try {
    return Beef.fromString(beefB64, 'base64')
  } catch {
    throw new Refusal('the package does not parse')
  }
}

function stepOf(beef: Beef, outpoint: string): Step {
  const { txid, vout } = splitOutpoint(outpoint)
  const entry = beef.findTxid(txid)
  const output = entry?.tx?.outputs[vout]
  demand(entry?.tx && output, `${outpoint} is missing from the package`)
  demand(output.satoshis === 1, `${outpoint} is not a 1-satoshi output`)
  // Anybody can write a transaction that spends a known ordinal, but only the owner's gets into a block.
  demand(entry.bumpIndex !== undefined, `${outpoint} is not proven to be mined`)
  return { outpoint, txid, vout, tx: entry.tx }
}

/**
 * The index of the input whose satoshi went to a step's output, by the amounts in the package; null if there is none.
 */
function carrier(beef: Beef, { tx, vout }: Step): number | null {
  const input = ordinalInput(tx, vout, (i) => {
    const { sourceTXID = '', sourceOutputIndex = 0 } = tx.inputs[i] ?? {}
    return beef.findTxid(sourceTXID)?.tx?.outputs[sourceOutputIndex]?.satoshis
  })
  demand(input !== 'missing', 'an input the satoshi arithmetic needs is missing from the package')
  return input
}

function checkTransfer(beef: Beef, newer: Step, older: Step): void {
  // Outputs of one transaction never hold the same satoshi.
  demand(newer.txid !== older.txid, `${newer.outpoint} and ${older.outpoint} are outputs of one transaction`)
  const index = carrier(beef, newer)
  demand(index !== null, `${newer.outpoint} did not receive the satoshi from ${older.outpoint}`)
  const input = newer.tx.inputs[index]
  demand(
    input?.sourceTXID === older.txid && input.sourceOutputIndex === older.vout,
    `${newer.outpoint} received its satoshi from somewhere other than ${older.outpoint}`,
  )
}

function checkOrigin(beef: Beef, origin: Step): void {
  const script = origin.tx.outputs[origin.vout]?.lockingScript.toHex() ?? ''
  demand(hasOrdEnvelope(script), 'the claimed origin carries no inscription')
  demand(carrier(beef, origin) === null, 'the claimed origin continues an earlier chain')
}

/** Checks every merkle path, because the library's own check skips those that mark no transaction. */
async function checkBlocks(beef: Beef, chainTracker: ChainTracker): Promise<void> {
  for (const bump of beef.bumps) {
    let isInChain: boolean
    try {
      isInChain = await chainTracker.isValidRootForHeight(bump.computeRoot(), bump.blockHeight)
    } catch (error) {
      throw new Refusal(`the chain could not be checked: ${messageOf(error)}`)
    }
    demand(isInChain, 'the merkle proofs do not match the chain')
  }
}
