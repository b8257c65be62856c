import type { MasterWallet } from '#engine/master-wallet.ts'
import { saved } from '../with-state.ts'

/** `sendToken(request)` for a function that takes the wallet first. The wallet is saved before the answer. */
export const payingWith =
  <Args extends unknown[], Answer>(reason: string, pay: (engine: MasterWallet, ...args: Args) => Promise<Answer>) =>
  (...args: Args): Promise<Answer> =>
    saved(reason, (engine) => pay(engine, ...args))
