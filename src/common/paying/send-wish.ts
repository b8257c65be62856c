import type { SendRequest } from '../types/payments.ts'

/**
 * Returns what a payment is about, so that the same request can be recognised when it comes again from another screen.
 * Which wallet pays only matters if everything in it is sent.
 */
export const sendWish = (request: SendRequest): object => ({
  to: request.to.trim(),
  ...(request.sweep ? { sweep: true, fromSourceIds: request.fromSourceIds } : { satoshis: request.satoshis }),
  extraOutputs: request.extraOutputs?.length ? request.extraOutputs : undefined,
  toLockingScriptHex: request.toLockingScriptHex,
  purpose: request.purpose,
})
