import type { Transaction, TransactionOutput } from '@bsv/sdk'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import type { ScriptOutput, SendRequest } from '#common/types/payments.ts'

interface Asked {
  /** Missing if everything is sent. */
  satoshis?: number | undefined
  to?: string
  /** If this is set, `to` doesn't matter. */
  script?: string | undefined
}

function isPaidBy({ to, script, satoshis }: Asked, output: TransactionOutput | undefined): boolean {
  if (!output || (satoshis !== undefined && output.satoshis !== satoshis)) return false
  const { lockingScript } = output
  if (script !== undefined) return lockingScript.toHex() === script.toLowerCase()
  return addressOfP2pkh(lockingScript.toUint8Array()) === to
}

function askedIn(wish: Partial<SendRequest> & { outputs?: readonly ScriptOutput[] }): Asked[] {
  const { outputs, to, satoshis, sweep, toLockingScriptHex, extraOutputs = [] } = wish
  if (outputs) return outputs.map(({ lockingScript, satoshis }) => ({ script: lockingScript, satoshis }))
  if (sweep) return [{ to }]
  const extra = extraOutputs.map((output) =>
    'to' in output ? output : { script: output.lockingScriptHex, satoshis: output.satoshis },
  )
  return [{ to, script: toLockingScriptHex || undefined, satoshis }, ...extra]
}

/**
 * Whether a transaction pays what was asked for. `wish` is what `sendWish` or `scriptWish` returns. Don't rely on the
 * note of a payment for this: it may have come with a wallet file that somebody else made.
 */
export function paysFor({ outputs }: Transaction, wish: object): boolean {
  const asked = askedIn(wish)
  // In some purchases, other outputs come first.
  return outputs.some((_, from) => asked.every((one, place) => isPaidBy(one, outputs[from + place])))
}
