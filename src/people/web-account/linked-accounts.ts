// Everything the panel of web accounts shows, brought up to date on the way.
import { writeStored } from '#common/storage/storage.ts'
import type { WebAccount, WebAccountLink, WebAccountPorts } from '#common/types/web-account.ts'
import { listWebAccountLinks, openKeptWebAccount } from './links.ts'
import { linkedKey } from './renewal.ts'
import { renewShowAsMe } from './show-as-me.ts'
import { finishMadeAccounts } from './sign-up.ts'

export interface LinkedAccount extends WebAccountLink {
  /** The account itself; null when it is not in this wallet yet. */
  account: WebAccount | null
}

export interface LinkedAccounts {
  links: LinkedAccount[]
  /** How many there may be. */
  max: number
}

async function listAndOpen(identity: string, ports: WebAccountPorts): Promise<LinkedAccounts> {
  const { links, max } = await listWebAccountLinks(identity, ports)
  const opened = links.map(async (link) => ({ ...link, account: await openKeptWebAccount(link, ports) }))
  return { links: await Promise.all(opened), max }
}

/** The accounts of an identity. This also renews passes that end soon, and finishes accounts that were only half made. */
export async function loadLinkedAccounts(identity: string, ports: WebAccountPorts): Promise<LinkedAccounts> {
  await finishMadeAccounts(identity, ports)
  const listed = await listAndOpen(identity, ports)
  writeStored(linkedKey(identity), listed.links.length > 0 ? '1' : null)
  const renewed = await Promise.all(listed.links.map((link) => renewShowAsMe(identity, link, ports).catch(() => false)))
  return renewed.includes(true) ? listAndOpen(identity, ports) : listed
}
