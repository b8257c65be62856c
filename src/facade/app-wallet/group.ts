// The `brc100` group: what web pages may do. Each export is a member.
import type { Brc100Status } from '#common/types/facade-services.ts'
import { saveNow } from '../saving.ts'
import { session } from '../session.ts'
import type { PermissionManager } from './permissions/manager.ts'

export async function status(): Promise<Brc100Status> {
  const { permissions } = session
  const grants = permissions?.list() ?? []
  const trusted = permissions?.trustedApps() ?? []
  // Return a copy, because the list itself goes on changing.
  return { running: false, port: 0, error: null, grants: structuredClone(grants), trusted, log: [] }
}

async function changing(change: (permissions: PermissionManager) => void): Promise<true> {
  if (!session.permissions) return true
  change(session.permissions)
  await saveNow()
  return true
}

export const revoke = (grantId: string): Promise<true> => changing((permissions) => permissions.revoke(grantId))

export const revokeApp = (originator: string): Promise<true> =>
  changing((permissions) => permissions.revokeOriginator(originator))

export const trustApp = (originator: string, allowance: number): Promise<true> =>
  changing((permissions) => permissions.trustApp(originator, allowance))
