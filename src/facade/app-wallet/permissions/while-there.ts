// Stops a page's call once the page is gone or was loaded again. Otherwise, the call could still pay, and the page,
// which would not learn of that, would ask for a second payment.
import { Failure } from '#common/errors.ts'
import type { PermissionManager } from './manager.ts'

/** The part of the permission manager that the wallets for pages use. */
export type Permissions = Pick<
  PermissionManager,
  'require' | 'confirm' | 'forOriginator' | 'isConnected' | 'revokeOriginator'
>

export const pageIsGone = (): Failure => new Failure('declined', 'The page that asked for this is gone.')

/** Returns the wallet for one call of a page. Once the page is gone, the call is allowed nothing more. */
export function whileThere<Wallet extends { permissions: Permissions }>(
  wallet: Wallet,
  isThere: () => boolean,
): Wallet {
  const { permissions } = wallet
  const there = () => {
    if (!isThere()) throw pageIsGone()
  }
  const permitted = (ask: 'require' | 'confirm') => async (request: Parameters<Permissions['require']>[0]) => {
    there()
    await permissions[ask](request, isThere)
    there()
  }
  const value: Permissions = {
    require: permitted('require'),
    confirm: permitted('confirm'),
    forOriginator: (originator) => permissions.forOriginator(originator),
    isConnected: (originator) => permissions.isConnected(originator),
    revokeOriginator: (originator) => permissions.revokeOriginator(originator),
  }
  return Object.create(wallet, { permissions: { value }, isThere: { value: isThere } })
}
