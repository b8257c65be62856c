// The web accounts that are linked to the user's identity.
import { toBase64Url, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import type { WebAccount, WebAccountLink, WebAccountPorts } from '#common/types/web-account.ts'
import { isEntropy } from './account.ts'
import { signedAccountPost } from './calls.ts'
import { siteHome } from './sites.ts'

const MAX_LINKS = 3

function readLink(link: unknown): WebAccountLink[] {
  const [username, ts, as, kept] = ['username', 'ts', 'as', 'kept'].map((name) => pick(link, name))
  if (typeof username !== 'string' || !username) return []
  return [{ username, ts: Number(ts) || 0, as: Number(as) || 0, ...(typeof kept === 'string' && kept && { kept }) }]
}

/** Returns the linked accounts, and their maximum number. */
export async function listWebAccountLinks(
  identity: string,
  ports: WebAccountPorts,
): Promise<{ links: WebAccountLink[]; max: number }> {
  const { links, max } = await signedAccountPost(ports, 'links', identity)
  return { links: Array.isArray(links) ? links.flatMap(readLink) : [], max: Number(max) || MAX_LINKS }
}

/** Writes an account as text, so that it can be encrypted and stored. */
export const keptText = ({ username, entropy }: WebAccount): string => JSON.stringify({ v: 1, u: username, e: entropy })

/** Opens the account that is stored with a link; null if there is none, or if this wallet can't open it. */
export async function openKeptWebAccount(
  { username, kept }: Pick<WebAccountLink, 'username' | 'kept'>,
  ports: WebAccountPorts,
): Promise<WebAccount | null> {
  if (!kept || !ports.open) return null
  const opened = parseJson(await ports.open(kept).catch(() => ''))
  const entropy = pick(opened, 'e')
  if (pick(opened, 'v') !== 1 || pick(opened, 'u') !== username || !isEntropy(entropy)) return null
  return { username, entropy }
}

/** Removes the link to an account. The account itself stays as it is. */
export async function unlinkWebAccount(identity: string, username: string, ports: WebAccountPorts): Promise<void> {
  await signedAccountPost(ports, 'unlink', identity, { u: username })
}

/**
 * Creates a pass, with which one account can be linked to the identity. Until the pass is used, the reader only knows
 * its hash.
 */
export async function grantPass(identity: string, ports: WebAccountPorts): Promise<string> {
  const pass = toBase64Url(randomBytes(32))
  await signedAccountPost(ports, 'grant', identity, { k: toHex(sha256(utf8(pass))) })
  return pass
}

/** The address of a site where the user can make an account or log in. That account is then linked to the identity. */
export async function grantSiteLink(site: string, identity: string, ports: WebAccountPorts): Promise<string> {
  const home = siteHome(site)
  return `${home}?pass=${await grantPass(identity, ports)}`
}
