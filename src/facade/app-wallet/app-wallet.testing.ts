// For tests in which web pages use the wallet, or services lose their answers.
import '../../../test/page-in-node.ts'
import type { PermissionAnswer, PermissionRequest } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { walletWith } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../../network/open.ts'
import { QuenrixBRC100Wallet } from './app-wallet.ts'
import type { AppMethod } from './methods.ts'
import { PermissionManager } from './permissions/manager.ts'

export const SITE = 'shop.example'

/** A wallet with coins, a page that calls it, and a user who answers every question with "yes, this once". */
export async function walletForPage(network: Network, ...coins: number[]) {
  const wallet = await walletWith(network, ...coins)
  const asked: PermissionRequest[] = []
  const user = { answer: (_: PermissionRequest): PermissionAnswer | Promise<PermissionAnswer> => ({ approved: true }) }
  const permissions = new PermissionManager([], async (request) => {
    asked.push(request)
    return user.answer(request)
  })
  const app = new QuenrixBRC100Wallet({ rootKey: wallet.identityRootKey(), wallet, permissions })
  // biome-ignore lint/suspicious/noExplicitAny: each test knows what its call answers.
  const call = (method: AppMethod, args: object, site = SITE): Promise<any> =>
    app.call(method, JSON.parse(JSON.stringify(args)), site)
  return { wallet, permissions, app, asked, user, call }
}

/**
 * Until the returned function is called, the miners take payments without an answer, and no other service says whether
 * it has them.
 */
export function loseAnswers(network: Network, { woc }: MasterWallet): () => void {
  const { txKnown, broadcast } = woc
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/hex' })
  woc.txKnown = async () => null
  woc.broadcast = async () => {
    throw new TypeError('fetch failed')
  }
  return () => {
    for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
    Object.assign(woc, { txKnown, broadcast })
  }
}
