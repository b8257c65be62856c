import type { SendRequest } from '../types/payments.ts'

/**
 * What makes two sends the same: who gets what. The second one may be asked for on another screen, or from another
 * wallet. Only "send everything" means something else for each wallet.
 */
export const sendWish = (request: SendRequest): object => ({
  to: request.to.trim(),
  ...(request.sweep ? { sweep: true, fromSourceIds: request.fromSourceIds } : { satoshis: request.satoshis }),
  extraOutputs: request.extraOutputs?.length ? request.extraOutputs : undefined,
  toLockingScriptHex: request.toLockingScriptHex,
  purpose: request.purpose,
})
