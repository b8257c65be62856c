// The accounts that belong to a wallet identity.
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

/** The linked accounts, and how many there may be. */
export async function listWebAccountLinks(
  identity: string,
  ports: WebAccountPorts,
): Promise<{ links: WebAccountLink[]; max: number }> {
  const { links, max } = await signedAccountPost(ports, 'links', identity)
  return { links: Array.isArray(links) ? links.flatMap(readLink) : [], max: Number(max) || MAX_LINKS }
}

/** An account as a text, which a wallet seals and keeps. */
export const keptText = ({ username, entropy }: WebAccount): string => JSON.stringify({ v: 1, u: username, e: entropy })

/** The account that a link keeps for this wallet; null if the link keeps none, or if this wallet can't open it. */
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

/** Unlinks an account, which keeps everything that it holds. */
export async function unlinkWebAccount(identity: string, username: string, ports: WebAccountPorts): Promise<void> {
  await signedAccountPost(ports, 'unlink', identity, { u: username })
}

/** Makes a pass that links one account to the identity, once. The reader is only told its hash. */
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
