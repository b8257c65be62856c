// Reads the linked web accounts for the screen that lists them.
import { writeStored } from '#common/storage/storage.ts'
import type { WebAccount, WebAccountLink, WebAccountPorts } from '#common/types/web-account.ts'
import { listWebAccountLinks, openKeptWebAccount } from './links.ts'
import { linkedKey } from './renewal.ts'
import { renewShowAsMe } from './show-as-me.ts'
import { finishMadeAccounts } from './sign-up.ts'

export interface LinkedAccount extends WebAccountLink {
  /** The account with its secret; null if this wallet can't open it. */
  account: WebAccount | null
}

export interface LinkedAccounts {
  links: LinkedAccount[]
  /** The maximum number of linked accounts. */
  max: number
}

async function listAndOpen(identity: string, ports: WebAccountPorts): Promise<LinkedAccounts> {
  const { links, max } = await listWebAccountLinks(identity, ports)
  const opened = links.map(async (link) => ({ ...link, account: await openKeptWebAccount(link, ports) }))
  return { links: await Promise.all(opened), max }
}

/**
 * Returns the accounts that are linked to an identity. Also finishes accounts whose creation was interrupted, and
 * renews the passes with which accounts post as the user, if these passes end soon.
 */
export async function loadLinkedAccounts(identity: string, ports: WebAccountPorts): Promise<LinkedAccounts> {
  await finishMadeAccounts(identity, ports)
  const listed = await listAndOpen(identity, ports)
  writeStored(linkedKey(identity), listed.links.length > 0 ? '1' : null)
  const renewed = await Promise.all(listed.links.map((link) => renewShowAsMe(identity, link, ports).catch(() => false)))
  return renewed.includes(true) ? listAndOpen(identity, ports) : listed
}
