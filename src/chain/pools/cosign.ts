// Gets the network's signatures for a pool's outputs. The network first checks the transaction that spends them.
import { type ScriptTemplateUnlock, Transaction, UnlockingScript } from '@bsv/sdk'
import { isHex } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'

/**
 * Counted in hex characters, two to a byte, and summed over the parents sent: 4,000,000 bytes of
 * transactions at most.
 */
const PARENTS_MAX_CHARS = 8_000_000
const HOUSE_UNLOCK_BYTES = 182
const PATIENCE_MS = 30_000

/** The transaction in hex. Inputs that are not signed yet have an empty unlocking script. */
function hexWhileSigning({ version, inputs, outputs, lockTime }: Transaction): string {
  // The inputs are copied so that the empty scripts never reach the caller's transaction, whose
  // unsigned inputs must stay unsigned.
  const written = inputs.map((input) => ({ ...input, unlockingScript: input.unlockingScript ?? new UnlockingScript() }))
  return new Transaction(version, written, outputs, lockTime).toHex()
}

/**
 * Maps the txid of each input's source transaction to its hex. A parent that would pass the size
 * limit is left out, but a smaller one after it may still fit.
 */
function parentsOf({ inputs }: Transaction): Record<string, string> {
  const parents = new Map<string, string>()
  let size = 0
  for (const { sourceTransaction } of inputs) {
    const txid = sourceTransaction?.id('hex')
    // Two inputs may spend the same parent. Its hex is then neither written nor counted a second
    // time.
    const hex = txid === undefined || parents.has(txid) ? undefined : sourceTransaction?.toHex()
    if (!txid || !hex || size + hex.length > PARENTS_MAX_CHARS) continue
    size += hex.length
    parents.set(txid, hex)
  }
  return Object.fromEntries(parents)
}

async function askHouse(reader: string, token: string, tx: string, parents: Record<string, string>): Promise<unknown> {
  const answer = await request(`${reader}/api/pool/${token}/cosign`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ tx, parents }),
    signal: deadline(PATIENCE_MS),
  }).catch(() => null)
  // The body is read before the status counts, because a refusal carries its reason there. A body
  // that breaks off reads as empty text.
  const body = answer && parseJson(await answer.text().catch(() => ''))
  const unlocks = answer?.ok ? pick(body, 'unlocks') : null
  if (unlocks) return unlocks
  const said = pick(body, 'error')
  throw typeof said === 'string' && said
    ? new Failure('refused', `The pool would not take that swap: ${said}.`)
    : new Failure('busy', 'The pool could not be reached just now. Try again in a moment.')
}

/** Unlocks a pool's outputs with signatures from the network. Outputs signed at the same time share one request. */
export function houseUnlocks(reader: string, token: string): ScriptTemplateUnlock {
  // Holds the promise rather than its result, so a second call can join a request that is still
  // under way.
  let last: { tx: string; unlocks: Promise<unknown> } | null = null
  return {
    estimateLength: async () => HOUSE_UNLOCK_BYTES,
    sign: async (transaction, inputIndex) => {
      const tx = hexWhileSigning(transaction)
      // Nothing is awaited before this line, so inputs 0 and 1 signed in parallel write the same
      // hex and share one request. Once a script is set on input 0, the hex differs and a new
      // request is made.
      if (last?.tx !== tx) last = { tx, unlocks: askHouse(reader, token, tx, parentsOf(transaction)) }
      const unlock = pick(await last.unlocks, String(inputIndex))
      if (typeof unlock !== 'string' || !unlock || !isHex(unlock))
        throw new Failure('refused', 'The house did not sign every part of the pool.')
      return UnlockingScript.fromHex(unlock)
    },
  }
}
