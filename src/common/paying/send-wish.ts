import type { SendRequest } from '../types/payments.ts'

/**
 * What makes two sends the same one: who gets what. The second may be asked for on another screen, or of another wallet. Only
 * everything that one wallet holds is not everything of another.
 */
export const sendWish = (request: SendRequest): object => ({
  to: request.to.trim(),
  ...(request.sweep ? { sweep: true, fromSourceIds: request.fromSourceIds } : { satoshis: request.satoshis }),
  extraOutputs: request.extraOutputs?.length ? request.extraOutputs : undefined,
  toLockingScriptHex: request.toLockingScriptHex,
  purpose: request.purpose,
})
